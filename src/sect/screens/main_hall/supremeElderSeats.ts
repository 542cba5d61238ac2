/*
 * Shows the supreme elders' seats, their chances of comprehending techniques, and the chooser for
 * a vacant seat. An appointment runs from a vacant row to the chooser, then to a confirmation that
 * compares the monthly chances with and without the candidate, and on success back to the seats.
 * Dismissal is a direct action on the elder's row.
 */
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { SUPREME_ELDER_SLOT_LIMIT } from '../../../members/offices/SectOffices';
import { SectMemberManagementService } from '../../../members/SectMemberManagementService';
import { type MemberRowStyle, memberRow } from '../../../members/screens/memberRow';
import { type Build, column, palette, text } from '../../../ui';
import { type GradeChance, PeakElderComprehensionService } from '../../peaks/PeakElderComprehensionService';
import {
  formatBestChance,
  formatChanceChange,
  formatChancePercent,
  getChanceOfGrade,
} from '../offices/chanceTexts';
import { describeRealm, memberChooser } from '../offices/memberChooser';
import { openOfficeConfirmation } from '../offices/officeConfirmation';
import { succeededOrTip } from '../offices/succeededOrTip';
import type { OfficeHall } from './HallSection';
import { officeHeader } from './officeHeader';

function describeAptitude(member: DiscipleRecord): string {
  return `悟道资质 ${PeakElderComprehensionService.getSupremeElderComprehensionAptitude(member)}`;
}

function describeElder(member: DiscipleRecord): string {
  return `${describeRealm(member)} · ${describeAptitude(member)}`;
}

/** Two lines on what one more elder changes: the total monthly chance, and that of the highest grade. */
export function formatSupremeElderChanceComparison(
  before: readonly GradeChance[],
  after: readonly GradeChance[],
): string[] {
  // The last entry counts as the highest grade, so the chances must be ordered from low to high.
  // An empty list means that no technique is left to comprehend, and two fixed lines replace the
  // comparison.
  const best = after.at(-1);
  if (!best) return ['宗门功法已经全部收录', '本次册封暂无领悟率变化'];
  // Sums the chances over the grades. Chances of 2 and 1 before, and 3 and 1.5 after, give totals
  // of 3 and 4.5 and a gain of 1.5.
  const [oldTotal, newTotal] = [before, after].map(chances =>
    chances.reduce((sum, { chancePercent }) => sum + chancePercent, 0),
  );
  return [
    `每月总概率：${formatChanceChange(oldTotal, newTotal)}（+${formatChancePercent(newTotal - oldTotal)}%）`,
    `最高${best.gradeName}：${formatChanceChange(getChanceOfGrade(before, best.grade), best.chancePercent)}`,
  ];
}

export function supremeElderSummary(parent: GameNode): void {
  const seats = `${DiscipleRepository.getSupremeElders().length}/${SUPREME_ELDER_SLOT_LIMIT}`;
  const chance = formatBestChance(PeakElderComprehensionService.getSupremeElderGongfaChances(), '功法');
  column(parent, { gap: 4, padding: { bottom: 8 } }, [
    slot => text(slot, `太上长老 ${seats} 位 · 每月有概率领悟未拥有功法`, { style: 'label' }),
    slot => text(slot, chance, { style: 'detail', color: palette.accent }),
    slot => text(slot, '悟道资质＝天资＋当前灵根评分（最高200）', { style: 'caption' }),
  ]);
}

function describeSeated(elder: DiscipleRecord): MemberRowStyle {
  // Returns the outcome to the row; a refusal is shown at the tapped node.
  const dismiss = (anchor: GameNode) =>
    succeededOrTip(SectMemberManagementService.removeSupremeElder(elder.id), anchor);
  return { detail: describeElder(elder), action: { label: '撤 职', kind: 'danger', run: dismiss } };
}

function describeVacant(hall: OfficeHall, seat: number): MemberRowStyle {
  return {
    vacantName: `第${seat}席`,
    detail: '仅可从主峰弟子中册封',
    action: { label: '册 封', kind: 'plain', run: () => hall.show({ view: 'supremeElder' }) },
  };
}

export function supremeElderRows(hall: OfficeHall): Build[] {
  // Read once for all rows, so they agree on who sits where.
  const elders = DiscipleRepository.getSupremeElders();
  // Makes one row per seat up to the limit. Elders fill the first rows and the rest are vacant:
  // with one elder, index 0 is seated and index 1 becomes seat 2.
  return Array.from({ length: SUPREME_ELDER_SLOT_LIMIT }, (_, index) => slot => {
    // `at` gives undefined past the last elder, and the row expects null for a vacant seat.
    const elder = elders.at(index) ?? null;
    const style = elder ? describeSeated(elder) : describeVacant(hall, index + 1);
    memberRow(slot, elder, { name: `Seat_supremeElder${index + 1}`, tag: '太上长老', ...style });
  });
}

function askToAppoint(hall: OfficeHall, member: DiscipleRecord): void {
  // The second call counts the candidate as one more elder without appointing anyone. The
  // comparison is fixed when the popup opens.
  const comparison = formatSupremeElderChanceComparison(
    PeakElderComprehensionService.getSupremeElderGongfaChances(),
    PeakElderComprehensionService.getSupremeElderGongfaChances(member),
  );
  openOfficeConfirmation({
    owner: hall.panel,
    title: '册 封 太 上 长 老',
    member,
    question: `册封 ${member.name} 为太上长老？`,
    notes: ['太上长老每月有机会领悟未收录功法'],
    effects: [describeAptitude(member), ...comparison],
    cancelLabel: '暂不册封',
    confirmLabel: '确认册封',
    // On a refusal it returns false and leaves the chooser as it is. The seats are shown only
    // after the appointment, so that their rows include the new elder.
    confirm: anchor => {
      if (!succeededOrTip(SectMemberManagementService.appointSupremeElder(member.id), anchor)) return false;
      hall.show({ view: 'seats' });
      return true;
    },
  });
}

export function supremeElderChooser(parent: GameNode, hall: OfficeHall): void {
  memberChooser(parent, {
    ...officeHeader(hall, '册封太上长老'),
    members: SectMemberManagementService.listSupremeElderCandidates(),
    emptyText: '主峰没有可册封的弟子',
    // The button opens the confirmation and doesn't appoint yet, unlike the one for peak masters.
    describe: member => ({
      detail: describeElder(member),
      action: { label: '册 封', kind: 'plain', run: () => askToAppoint(hall, member) },
    }),
  });
}
