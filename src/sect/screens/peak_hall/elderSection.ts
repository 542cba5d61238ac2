/*
 * Shows a peak's elders with their monthly chance of comprehending something new, and lets the
 * player appoint or dismiss them. The section has two faces, chosen by the hall's
 * isChoosing.elders: the list of elders, or a chooser of candidates. A candidate leads to a
 * confirmation that compares the chances before and after, and only its confirm button reaches
 * appoint. Switching faces goes through hall.setChoosing, which rebuilds the panel.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { computePromisedLingShi } from '../../../members/cultivation/CultivationRationTable';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { DISCIPLE_SKILL_NAMES } from '../../../members/DiscipleTypes';
import { PEAK_ELDER_SLOT_LIMIT } from '../../../members/offices/SectOffices';
import { SectMemberManagementService } from '../../../members/SectMemberManagementService';
import { describeSwitchAtNewPost } from '../../../members/screens/describeSwitchAtNewPost';
import { memberRow } from '../../../members/screens/memberRow';
import { getEffectiveDiscipleSkill } from '../../../members/stats/DiscipleEffectiveStats';
import { button, formatNumber, type Item, palette, section, text } from '../../../ui';
import { COMPREHENSION_FIELDS } from '../../peaks/ElderComprehensionRules';
import { type GradeChance, PeakElderComprehensionService } from '../../peaks/PeakElderComprehensionService';
import {
  formatBestChance,
  formatChanceChange,
  formatChancePercent,
  getChanceOfGrade,
} from '../offices/chanceTexts';
import { describeRealm, memberChooser } from '../offices/memberChooser';
import { openOfficeConfirmation } from '../offices/officeConfirmation';
import type { PeakHall } from './PeakHall';

/**
 * Taken off the service as bare functions, so neither may rely on `this`.
 */
const { getCurrentGradeChances, getTargetName } = PeakElderComprehensionService;

function describeSkill({ peak }: PeakHall, member: DiscipleRecord): string {
  // The assertion requires a skill in COMPREHENSION_FIELDS for each peak whose hall lists elders
  // or candidates.
  const skill = COMPREHENSION_FIELDS[peak].skill!;
  return `${describeRealm(member)} · ${DISCIPLE_SKILL_NAMES[skill]} ${getEffectiveDiscipleSkill(member, skill)}`;
}

/** Two grades to a line. */
function formatScriptureChanceComparison(
  before: readonly GradeChance[],
  after: readonly GradeChance[],
  target: string,
): string[] {
  // No grade left in the outcome means nothing remains to comprehend, so a single sentence
  // replaces the comparison.
  if (after.length === 0) return [`未拥有${target}已经全部领悟`];
  // The earlier chance is looked up by grade rather than by position, so the two lists need not
  // have the same length or order.
  const items = after.map(
    ({ grade, gradeName, chancePercent }) =>
      `${gradeName} ${formatChanceChange(getChanceOfGrade(before, grade), chancePercent)}`,
  );
  // Even positions join themselves with the next item, and odd ones return an empty array, which
  // flatMap drops. Five items give three lines, from positions 0, 2 and 4, the last holding one
  // item.
  return items.flatMap((_, index) =>
    index % 2 === 0 ? items.slice(index, index + 2).join('\u3000\u3000') : [],
  );
}

function appoint(hall: PeakHall, member: DiscipleRecord): void {
  const { peak, peakName } = hall;
  // Must be taken before the appointment, since the toast reports the gain against it.
  const before = getCurrentGradeChances(peak);
  const result = SectMemberManagementService.appointPeakElder(member.id, peak);
  // When the candidate has left the peak, the list stays open for another choice.
  if (DiscipleRepository.getById(member.id)?.peak === peak) hall.setChoosing('elders', false);
  if (!succeededOrToast(result)) return;
  // Finds the first grade whose chance rose, in the service's order; other grades that rose go
  // unmentioned. When none rose, the toast leaves the gain out.
  const raised = getCurrentGradeChances(peak).find(
    ({ grade, chancePercent }) => chancePercent > getChanceOfGrade(before, grade),
  );
  const gain = raised
    ? `，${raised.gradeName}${getTargetName(peak)}领悟率提升至${formatChancePercent(raised.chancePercent)}%`
    : '';
  ToastCenter.show(`${member.name}已任${peakName}长老${gain}`, true);
}

function askToAppoint(hall: PeakHall, member: DiscipleRecord): void {
  const { peak, peakName } = hall;
  const target = getTargetName(peak);
  // The second call counts the candidate as if already appointed, so the comparison can be shown
  // with nothing stored.
  const [before, after] = [getCurrentGradeChances(peak), getCurrentGradeChances(peak, member)];
  const gongfaSwitch = describeSwitchAtNewPost(member, peak);
  openOfficeConfirmation({
    owner: hall.panel,
    title: '册 封 长 老',
    member,
    question: `册封 ${member.name} 为${peakName}长老？`,
    notes: [
      `职位加成：修炼速度+25%；每月有概率领悟未拥有${target}`,
      `满额月俸：${formatNumber(computePromisedLingShi('elder', member.realm))} 灵石/月（外门弟子标准）`,
    ],
    effects: [
      ...(gongfaSwitch ? [gongfaSwitch] : []),
      '册封前 → 册封后',
      ...formatScriptureChanceComparison(before, after, target),
    ],
    cancelLabel: '暂不册封',
    confirmLabel: '确认册封',
    // Returns true even when the appointment is refused; appoint deals with the refusal itself.
    confirm: () => {
      appoint(hall, member);
      return true;
    },
  });
}

function candidateList(parent: GameNode, hall: PeakHall, elderCount: number): void {
  memberChooser(parent, {
    title: `册封${hall.peakName}长老（${elderCount}/${PEAK_ELDER_SLOT_LIMIT}）`,
    // Going back only closes the chooser and appoints nobody.
    onBack: () => hall.setChoosing('elders', false),
    members: DiscipleRepository.getAppointableCandidates(hall.peak),
    emptyText: '本峰没有可册封的弟子',
    describe: member => ({
      detail: describeSkill(hall, member),
      action: { label: '册 封', kind: 'plain', run: () => askToAppoint(hall, member) },
    }),
  });
}

function elderList(hall: PeakHall, elders: readonly DiscipleRecord[]): Item[] {
  const { peak, peakName } = hall;
  const target = getTargetName(peak);
  const seats = PEAK_ELDER_SLOT_LIMIT;
  // The +25% is fixed text, here and in askToAppoint, so both have to follow a change of the
  // bonus.
  const duties = `职位加成：修炼速度+25%；每月有概率领悟${target}\n月俸：外门弟子标准`;
  // Returns a builder, so the same centred line serves for an empty list and for full seats.
  const notice = (words: string) => (slot: GameNode) =>
    text(slot, words, { align: 'center', color: palette.inkSoft, height: 64 });
  return [
    slot => text(slot, `长老 ${elders.length}/${seats} 位 · 在本殿任免`, { style: 'label' }),
    slot => text(slot, duties, { style: 'caption', wrap: true }),
    slot =>
      text(slot, formatBestChance(getCurrentGradeChances(peak), target), {
        style: 'detail',
        color: palette.accent,
      }),
    elders.length === 0 && notice(`暂无${peakName}长老`),
    ...elders.map(
      elder => (slot: GameNode) =>
        memberRow(slot, elder, {
          tag: `${peakName}·长老`,
          detail: describeSkill(hall, elder),
          action: { label: '撤 职', kind: 'danger', run: () => DiscipleRepository.removePeakElder(elder.id) },
        }),
    ),
    elders.length < seats
      ? slot =>
          button(slot, `+ 册封${peakName}长老`, () => hall.setChoosing('elders', true), {
            kind: 'plain',
          })
      : notice(`长老席位已满（${seats}/${seats}）`),
  ];
}

export function elderSection(parent: GameNode, hall: PeakHall): GameNode {
  // hall.members holds just the living members of this peak, so no further filter is needed.
  const elders = hall.members.filter(({ identity }) => identity === 'elder');
  // Closes a chooser left open when the last seat was filled. setChoosing changes the shared flags
  // at once, so the test below already draws the elder list in this build. The refresh it requests
  // finds the flag false and does not come back here.
  if (hall.isChoosing.elders && elders.length >= PEAK_ELDER_SLOT_LIMIT) hall.setChoosing('elders', false);
  return section(
    parent,
    `${hall.peakName}长老`,
    { name: 'Elders', padding: 30 },
    hall.isChoosing.elders ? [slot => candidateList(slot, hall, elders.length)] : elderList(hall, elders),
  );
}
