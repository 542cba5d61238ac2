/*
 * Leads the player from the list of pills to a confirmation, by way of a choice of spirit root if
 * the pill offers one. The confirmation step is entered twice in that case: first without a root,
 * which opens the choice, then with the root picked there. Member and pill are checked again on
 * each entry, and going back opens a freshly built list. The pill itself is used by useMedicine,
 * after the player has confirmed.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameNode } from '../../engine';
import { MemberPillService } from '../../growth/pills/MemberPillService';
import type { SpiritRootPromotionChoice } from '../../growth/pills/spiritRootPills';
import { getSpiritRootById } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { button, buttonRow, divider, type Item, text } from '../../ui';
import { openFactorPopup } from '../breakdowns/factorPopup';
import { openFittedPopup } from '../breakdowns/fittedPopup';
import type { MemberScreen } from '../MemberScreen';
import { memberHeading } from '../memberHeading';
import { openMedicineList } from './medicineList';
import {
  getAvailableMemberMedicineOptions,
  getMedicineBlockReason,
  type MemberMedicineOption,
} from './medicineOptions';
import { describeGongfaRoot, describeMedicine, getSpiritRootName } from './medicineSheets';
import { useMedicine } from './pillUse';

function openSpiritRootPromotionChoicePopup(
  screen: MemberScreen,
  member: DiscipleRecord,
  option: MemberMedicineOption,
  choices: readonly SpiritRootPromotionChoice[],
): void {
  const title = option.item.id === 'pill_jiuzhuanjindan' ? '选择天灵根方向' : '选择灵根升品方向';
  const choiceButton = (
    slot: GameNode,
    { targetRootId, targetRootName, targetGradeName }: SpiritRootPromotionChoice,
  ) => {
    // The first two tendencies are enough for a button. Parts that are empty drop out of the
    // caption, so no double space is left where one is missing.
    const tendencies = getSpiritRootById(targetRootId)!.tendency.slice(0, 2).join('、');
    const caption = [targetRootName, targetGradeName, tendencies].filter(Boolean).join('　');
    // Returns to the confirmation with the chosen root, which is validated there against a new
    // list of choices.
    const choose = () => openMemberMedicineConfirm(screen, member.id, option, targetRootId);
    button(slot, caption, choose, { name: `Root_${targetRootId}`, size: 30, kind: 'plain' });
  };
  // Leads to the list and not to the confirmation, which would open this same choice again for
  // want of a root.
  const back = () => openMemberMedicinePopup(screen, member.id);
  const gongfa = describeGongfaRoot(member);
  const items: Item[] = [
    slot => memberHeading(slot, member, `当前：${getSpiritRootName(member)}`),
    slot => text(slot, '请选择要保留的五行方向；下一页确认后才会消耗丹药', { style: 'caption' }),
    !!gongfa && (slot => text(slot, `当前内功：${gongfa}`, { style: 'caption' })),
    ...choices.map(choice => (slot: GameNode) => choiceButton(slot, choice)),
    divider(),
    slot => buttonRow(slot, [{ label: '返 回', kind: 'plain', run: back }]),
  ];
  // The escape key or gesture does the same as the button, so the player doesn't drop out of the
  // whole course.
  openFittedPopup(screen, 'SpiritRootChoicePopup', title, items, { escape: back });
}

/**
 * Takes the id and fetches the member anew, because this step can come long after the list was
 * drawn.
 */
function openMemberMedicineConfirm(
  screen: MemberScreen,
  memberId: string,
  option: MemberMedicineOption,
  targetRootId?: string,
): void {
  const member = DiscipleRepository.getById(memberId);
  if (!member) return;
  const back = () => openMemberMedicinePopup(screen, memberId);
  // The option may have become invalid since the list was opened, for instance because the last
  // pill was used elsewhere. The reason is shown, and the list is rebuilt without it.
  const reason = getMedicineBlockReason(member, option);
  if (reason) {
    ToastCenter.show(reason);
    back();
    return;
  }
  const choices = MemberPillService.listSpiritRootPromotionChoices(member, option.item.id);
  // For a pill without a choice of roots the list is empty and choice stays undefined, so it
  // passes straight on to the sheet. With choices, a missing root and one that is no longer on
  // offer are treated alike: the player is asked again.
  const choice = choices.find(each => each.targetRootId === targetRootId);
  if (choices.length > 0 && !choice) {
    openSpiritRootPromotionChoicePopup(screen, member, option, choices);
    return;
  }
  openFactorPopup(screen, {
    ...describeMedicine(member, option, choice),
    cancel: { label: '返 回', run: back },
    action: {
      label: option.kind === 'revive' ? '确认复生' : '确认服用',
      // Passes the root from the validated choice, not the raw argument, so a root that doesn't
      // belong to this pill is dropped.
      run: () => useMedicine(screen, memberId, option, choice?.targetRootId),
    },
  });
}

/** Lists the pills in the warehouse that the member can take right now. */
export function openMemberMedicinePopup(screen: MemberScreen, memberId: string): void {
  // A member who no longer exists opens nothing, without a toast.
  const member = DiscipleRepository.getById(memberId);
  if (!member) return;
  const options = getAvailableMemberMedicineOptions(member);
  openMedicineList(screen, member, {
    options,
    emptyHint: '当前没有可服用的成员丹药',
    emptyText: '库房中没有当前成员可直接服用的丹药。',
    choose: option => openMemberMedicineConfirm(screen, memberId, option),
  });
}
