/*
 * Moves members between the main peak and the other peaks. The card shows a summary with two
 * buttons, or one of two lists; the hall's mode says which, and `hall.show` changes it. A row's
 * action calls the management service, which may refuse; a refusal is handled at the tapped node,
 * and a success is announced by a toast. Recalling an office holder goes through a confirmation
 * first, because it costs the member the office.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DISCIPLE_IDENTITY_NAMES, SECT_PEAK_NAMES } from '../../../members/DiscipleTypes';
import { SectMemberManagementService } from '../../../members/SectMemberManagementService';
import { describeSwitchAtNewPost } from '../../../members/screens/describeSwitchAtNewPost';
import type { MemberRowStyle } from '../../../members/screens/memberRow';
import { button, column, grow, palette, row, section, text } from '../../../ui';
import { describeRealm, memberChooser } from '../offices/memberChooser';
import { openOfficeConfirmation } from '../offices/officeConfirmation';
import { succeededOrTip } from '../offices/succeededOrTip';
import type { HallSection } from './HallSection';

/** The list that the card shows; null for the summary. */
export type PersonnelMode = 'recall' | 'steward' | null;

type PersonnelHall = HallSection<PersonnelMode>;

/**
 * Used both by plain rows and by the confirmation, which needs the boolean to learn whether the
 * recall went through.
 */
function recall(member: DiscipleRecord, anchor: GameNode): boolean {
  if (!succeededOrTip(SectMemberManagementService.recallMemberToMainPeak(member.id), anchor)) return false;
  ToastCenter.show(`${member.name}已调回主峰并设为手动留任`);
  return true;
}

function askToRecall(panel: GameNode, member: DiscipleRecord): void {
  const peakName = SECT_PEAK_NAMES[member.peak];
  // Expects a peak master or an elder, the two identities for which a row asks first. Anyone else
  // would get the elder's wording.
  const vacancy = member.identity === 'peak_master' ? '峰主位将暂时空缺' : '将空出一个长老席位';
  openOfficeConfirmation({
    owner: panel,
    title: '撤 职 并 调 回 主 峰',
    member,
    question: `${member.name} · ${peakName}${DISCIPLE_IDENTITY_NAMES[member.identity]}`,
    effects: [peakName + vacancy, '该成员将恢复普通弟子身份，并固定留在主峰'],
    cancelLabel: '暂不调回',
    confirmLabel: '确认调回',
    confirmKind: 'danger',
    confirm: anchor => recall(member, anchor),
  });
}

function release(member: DiscipleRecord, anchor: GameNode): void {
  if (!succeededOrTip(SectMemberManagementService.releaseMainPeakMemberToSteward(member.id), anchor)) return;
  // Read after the service call on purpose: the toast names the peak where the member is now. If
  // it is still the main peak, no peak master has placed the member yet, and the text says so.
  const { name, peak } = member;
  ToastCenter.show(
    peak === 'main' ? `${name}已交由诸峰峰主安排` : `${name}已由峰主分入${SECT_PEAK_NAMES[peak]}`,
  );
}

function describeRecallable(member: DiscipleRecord, panel: GameNode): MemberRowStyle {
  // These two lose their office by a recall, so their button is marked as dangerous and opens the
  // confirmation. Other members are recalled at once.
  const holdsOffice = member.identity === 'peak_master' || member.identity === 'elder';
  return {
    detail: `来源 ${SECT_PEAK_NAMES[member.peak]} · ${describeRealm(member)}`,
    warning: describeSwitchAtNewPost(member, 'main'),
    action: holdsOffice
      ? { label: '撤职调回', kind: 'danger', run: () => askToRecall(panel, member) }
      : { label: '调 回', kind: 'plain', run: anchor => recall(member, anchor) },
  };
}

function describePinned(member: DiscipleRecord): MemberRowStyle {
  return {
    detail: `固定留任主峰 · ${describeRealm(member)}`,
    action: { label: '交由托管', kind: 'plain', width: 176, run: anchor => release(member, anchor) },
  };
}

/**
 * The keys are the modes other than null, so a new mode needs an entry here. The members are
 * listed by functions, so that each call reads the current state and not that of module load.
 */
const LISTS = {
  recall: {
    title: '诸峰待调人员',
    emptyText: '诸峰暂无可调回成员',
    listMembers: () => SectMemberManagementService.listMainPeakRecallCandidates(),
    describe: describeRecallable,
  },
  steward: {
    title: '主峰手动留任',
    emptyText: '主峰暂无手动留任弟子',
    listMembers: () => SectMemberManagementService.listManualMainPeakCandidates(),
    describe: describePinned,
  },
};

function transferList(parent: GameNode, hall: PersonnelHall, mode: keyof typeof LISTS): void {
  const { title, emptyText, listMembers, describe } = LISTS[mode];
  // Listed once, so the number in the title matches the rows.
  const members = listMembers();
  memberChooser(parent, {
    title: `${title} · ${members.length} 人`,
    onBack: () => hall.show(null),
    members,
    emptyText,
    // Both describers are called with the panel, which the recall list needs as the owner of its
    // popup; `describePinned` ignores it.
    describe: member => ({ tag: DISCIPLE_IDENTITY_NAMES[member.identity], ...describe(member, hall.panel) }),
  });
}

function summary(parent: GameNode, hall: PersonnelHall): void {
  // Calls the same functions as the lists, so the numbers match what the buttons open.
  const counts = `可调回 ${LISTS.recall.listMembers().length} 人 · 主峰手动留任 ${LISTS.steward.listMembers().length} 人`;
  column(parent, { gap: 8 }, [
    slot => text(slot, '诸峰往来 · 人事归一', { style: 'label' }),
    slot => text(slot, counts, { style: 'detail', color: palette.inkSoft }),
    slot =>
      row(slot, { gap: 24, padding: { top: 12 } }, [
        grow(slot => button(slot, '从诸峰调回', () => hall.show('recall'))),
        grow(slot => button(slot, '交由峰主安排', () => hall.show('steward'), { kind: 'plain' })),
      ]),
  ]);
}

/** Recalls members from the peaks, and hands those who are pinned to the main peak back to the peak masters. */
export function personnelSection(parent: GameNode, hall: PersonnelHall): GameNode {
  return section(parent, '主峰人员调度', { name: 'Personnel', padding: 30 }, [
    slot => (hall.mode ? transferList(slot, hall, hall.mode) : summary(slot, hall)),
  ]);
}
