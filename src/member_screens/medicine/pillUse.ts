/*
 * Gives a chosen medicine to a member and tells the player what came of it. One entry point takes
 * any kind of medicine option and passes member pills on to the other, which also deals with
 * awakenings. Once under way, both close the popup and refresh the screen before they look the
 * member up by id. A result that is not a success ends the work at succeededOrToast. Only an
 * awakening is followed by a save to disk, through one module-wide action that also keeps a second
 * awakening out while the first is being written.
 */
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import { getCurrentSave } from '../../core/save/currentSave';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import { MemberAutoBreakthroughService } from '../../growth/automation/MemberAutoBreakthroughService';
import { CultivationPillService } from '../../growth/pills/CultivationPillService';
import { EnlightenmentPillService } from '../../growth/pills/EnlightenmentPillService';
import { MemberPillService } from '../../growth/pills/MemberPillService';
import { RevivePillService } from '../../growth/pills/RevivePillService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { AwaitedAction } from '../AwaitedAction';
import { openFactorPopup } from '../breakdowns/factorPopup';
import type { MemberScreen } from '../MemberScreen';
import type { MemberMedicineOption } from './medicineOptions';
import { describeEnlightenmentResult } from './medicineSheets';

/**
 * Shared by the whole module, so the running check holds whichever screen or member started the
 * save.
 */
const awakeningSave = new AwaitedAction();

/** An awakening is random, so it is written at once: a reload must not offer another draw. */
async function saveAwakening(): Promise<void> {
  // Kept to compare after the wait: if another save has become current by then, neither toast is
  // shown, since it would speak of the wrong game.
  const save = getCurrentSave();
  try {
    await RuntimeSaveSync.flushToDiskAfterFrameImmediately(true);
    if (getCurrentSave() === save) ToastCenter.show('觉醒结果已保存');
  } catch (error) {
    console.warn('[MemberPanelView] 觉醒结果保存未完成', error);
    if (getCurrentSave() === save) ToastCenter.show('天赋已觉醒，保存未完成，请手动保存后再退出。', true);
  }
}

/** Closes the popup and gives the pill. Returns the talent slot that it awakened, if any. */
export function useMemberPill(
  screen: MemberScreen,
  memberId: string,
  productId: string,
  targetRootId?: string,
): number | null {
  const pill = MemberPillService.getDefinition(productId);
  // Checked before the popup closes, so the player can confirm again once the save is done. Other
  // pills pass even during the save.
  if (pill?.effect.kind === 'awakening' && awakeningSave.isRunning) {
    ToastCenter.show('正在保存觉醒结果，请稍候');
    return null;
  }
  screen.closePopup();
  screen.refresh();
  const member = DiscipleRepository.getById(memberId);
  if (!member || !pill) return null;
  // Asked before the pill takes effect. Null means that this pill awakens nothing here, and the
  // plain toast below follows.
  const slot = MemberPillService.getTalentAwakeningSlot(member, productId);
  if (!succeededOrToast(MemberPillService.use(member, pill, { targetRootId }))) return null;
  if (slot === null) {
    ToastCenter.show(`${pill.name}已服用`);
    return null;
  }
  ToastCenter.show('天赋已觉醒，正在保存…');
  // Not awaited: the caller gets its slot at once, and saveAwakening catches its own failure and
  // reports it.
  void awakeningSave.run(saveAwakening);
  MemberAutoBreakthroughService.notifyTalentChanged(member);
  return slot;
}

/** Closes the confirmation and gives the pill. */
export function useMedicine(
  screen: MemberScreen,
  memberId: string,
  option: MemberMedicineOption,
  targetRootId?: string,
): void {
  if (option.kind === 'member') {
    useMemberPill(screen, memberId, option.item.id, targetRootId);
    return;
  }
  screen.closePopup();
  screen.refresh();
  const member = DiscipleRepository.getById(memberId);
  if (!member) return;
  if (option.kind === 'cultivation') {
    succeededOrToast(CultivationPillService.apply(member, option.pill));
  } else if (option.kind === 'revive') {
    if (succeededOrToast(RevivePillService.use(member, option.pill)))
      ToastCenter.show(`${member.name}已复生`);
  } else {
    const result = EnlightenmentPillService.use(member);
    if (!succeededOrToast(result)) return;
    openFactorPopup(screen, { ...describeEnlightenmentResult(result.value), action: { label: '确定' } });
  }
}
