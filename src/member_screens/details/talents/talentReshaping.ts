/*
 * Runs a talent reroll from the request to the player's choice. A request waits for the service
 * and then reopens the talent detail, which finds the new result and shows the two talents side by
 * side. Choosing one waits for the service again and returns to the detail. The result is held by
 * TalentReshapeService and not here, so a popup closed without a choice can be opened again later.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { MemberAutoBreakthroughService } from '../../../growth/automation/MemberAutoBreakthroughService';
import { SectOffspringService } from '../../../growth/kinship/SectOffspringService';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { describeTalent } from '../../../members/screens/talentTexts';
import { TALENT_RESHAPE_DAILY_LIMIT } from '../../../members/talents/TalentReshapeRepository';
import { TalentReshapeService } from '../../../members/talents/TalentReshapeService';
import { gradeColor } from '../../../ui';
import { openFactorPopup } from '../../breakdowns/factorPopup';
import type { MemberScreen } from '../../MemberScreen';
import { openTalentDetail } from './talentDetail';

export function formatRerollsLeft(memberId: string, slot: number): string {
  return `${TalentReshapeService.getRemaining(memberId, slot)} / ${TALENT_RESHAPE_DAILY_LIMIT}`;
}

/** Rerolls the slot, unless an earlier reroll of this member still awaits the player's choice. */
export async function requestTalentReshape(
  screen: MemberScreen,
  memberId: string,
  slot: number,
): Promise<void> {
  const pendingSlot = TalentReshapeService.getPendingSlot(memberId);
  // The waiting result may belong to another slot: if slot 2 has one, a request for slot 4 shows
  // the choice for slot 2 and rerolls nothing. If no result is found there, the request goes on.
  if (pendingSlot !== null && openTalentReshapeResult(screen, memberId, pendingSlot)) return;
  const block = TalentReshapeService.getBlockReason(memberId, slot);
  if (block) {
    ToastCenter.show(block);
    return;
  }
  // Closed before the wait, so that the reroll button can't be pressed again in the meantime.
  screen.closePopup();
  ToastCenter.show('正在准备天赋重塑…');
  const reason = await TalentReshapeService.request(memberId, slot);
  screen.refresh();
  if (reason) ToastCenter.show(reason);
  // The player may have left the screen during the wait. Otherwise this one call serves both
  // outcomes, as the detail shows a pending result before the talent.
  if (screen.node.activeInHierarchy) openTalentDetail(screen, memberId, slot);
}

async function chooseTalent(screen: MemberScreen, memberId: string, slot: number, replace: boolean) {
  if (TalentReshapeService.isBusy()) return;
  const reason = await TalentReshapeService.choose(memberId, slot, replace);
  // Null for a member who isn't in the repository yet, such as a child. There is then nobody to
  // notify, and the message says that the talent takes effect later.
  const member = DiscipleRepository.getById(memberId);
  // Comes before the visibility test below, because the choice counts even if the screen has been
  // hidden.
  if (!reason && member) MemberAutoBreakthroughService.notifyTalentChanged(member);
  screen.refresh();
  if (!screen.node.activeInHierarchy) return;
  const replaced = member ? '新天赋已生效，品质保持不变' : '新天赋已保留，启蒙后生效，品质保持不变';
  ToastCenter.show(reason ?? (replace ? replaced : '已保留原天赋'));
  openTalentDetail(screen, memberId, slot);
}

/** Lets the player choose between the old and the rerolled talent. Returns false when the slot has no such result. */
export function openTalentReshapeResult(screen: MemberScreen, memberId: string, slot: number): boolean {
  const pending = TalentReshapeService.getPending(memberId, slot);
  if (!pending) return false;
  const { grade } = pending;
  const color = gradeColor(grade);
  const isChild = SectOffspringService.isChild(memberId);
  const talentRow = (name: string, talentId: string) => {
    // Both talents are described at the pending grade, since a reroll changes the talent and keeps
    // the grade. The assertion relies on both ids having a description.
    const { title, effect, body } = describeTalent({ talentId, grade })!;
    return { name, value: title, detail: isChild ? `${effect}\n（启蒙后生效）` : body, color };
  };
  // Returns a handler, so that building the popup doesn't already make the choice.
  const choose = (replace: boolean) => () => void chooseTalent(screen, memberId, slot, replace);
  // Disables the replacement alone; keeping the original talent stays possible.
  const block = TalentReshapeService.getReplacementBlockReason(memberId, slot);
  openFactorPopup(screen, {
    title: '选择重塑结果',
    rows: [
      talentRow('原天赋', pending.originalId),
      talentRow('新天赋', pending.candidateId),
      {
        name: `第${slot}槽今日剩余`,
        value: formatRerollsLeft(memberId, slot),
        detail: block ?? '本次次数已计入，保留或替换均不再扣次数；关闭后结果保留。',
      },
    ],
    total: { name: '品质保持', value: GRADE_NAMES[grade], color },
    note: isChild
      ? '幼年重塑保留至启蒙，不提前增加永久属性。'
      : '仅替换此槽天赋效果；旧档未记录来源的历史寿元保留。',
    cancel: { label: '保留原天赋', run: choose(false) },
    action: { label: '替换新天赋', enabled: !block, run: choose(true) },
  });
  return true;
}
