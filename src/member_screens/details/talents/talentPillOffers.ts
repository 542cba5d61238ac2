/*
 * Offers the pills that awaken an empty talent slot or raise a talent's grade, and applies a
 * promotion once it is confirmed. Both offers show the pill's cost and ask MemberPillService for a
 * reason against its use, which replaces the usual note and disables or removes the action. A
 * confirmed promotion runs through one shared AwaitedAction: it changes the talent, shows it, and
 * then waits for the save to reach the disk. Success in either flow leads back to the talent
 * detail.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { getCurrentSave } from '../../../core/save/currentSave';
import { RuntimeSaveSync } from '../../../core/save/RuntimeSaveSync';
import { MemberAutoBreakthroughService } from '../../../growth/automation/MemberAutoBreakthroughService';
import { type MemberPillDefinition, TALENT_AWAKENING_PILLS } from '../../../growth/pills/MemberPillCatalog';
import { MemberPillService } from '../../../growth/pills/MemberPillService';
import { PillToxicityService } from '../../../growth/pills/PillToxicityService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { describeTalent, type TalentDescription, UNAWAKENED } from '../../../members/screens/talentTexts';
import { TalentReshapeService } from '../../../members/talents/TalentReshapeService';
import { formatNumber, gradeColor } from '../../../ui';
import { AwaitedAction } from '../../AwaitedAction';
import type { FactorRow } from '../../breakdowns/FactorSheet';
import { openFactorPopup } from '../../breakdowns/factorPopup';
import type { MemberScreen } from '../../MemberScreen';
import { useMemberPill } from '../../medicine/pillUse';
import { openTalentDetail } from './talentDetail';

/** In the order of the awakening pills. */
const AWAKENING_HINTS = [
  '服用灵级灵台启窍丹，可依次开启前三个未觉醒槽位。',
  '前三槽全部觉醒后，可服用道级灵台显真丹开启。',
  '前四槽全部觉醒后，可服用仙级太一衍命丹开启。',
];

/**
 * Shared by all members and slots, so while one promotion is still being saved, findPromotion
 * turns down the next.
 */
const talentPromotion = new AwaitedAction();

function isBusy(): boolean {
  return talentPromotion.isRunning || TalentReshapeService.isBusy();
}

/**
 * Takes the definition apart for the two fields it needs. The quantity is fixed at ×1, as a use
 * consumes one pill.
 */
function describeCost({ name, productId }: MemberPillDefinition): FactorRow {
  const stock = InventoryRepository.getQuantity(productId);
  const detail = `库存 ${formatNumber(stock)} 粒 · 丹毒 +${PillToxicityService.getToxicity(productId)}`;
  return { name: '所需丹药', value: `${name} ×1`, detail };
}

/** Offers the pill that awakens this slot. The first pill fills the lowest empty one of the first three slots. */
export function openTalentAwakening(screen: MemberScreen, member: DiscipleRecord, slot: number): void {
  // The index picks both the pill and its hint, so AWAKENING_HINTS must stay in step with the
  // pills. The slot has to be one that an awakening pill covers; without a match the index is -1
  // and there is no pill to read.
  const index = TALENT_AWAKENING_PILLS.findIndex(
    ({ effect }) => effect.kind === 'awakening' && effect.slots.includes(slot),
  );
  const pill = TALENT_AWAKENING_PILLS[index];
  // The slot that the pill would fill, which can differ from the tapped one: with slots 2 and 3
  // empty, a tap on 3 offers to awaken 2.
  const target = MemberPillService.getTalentAwakeningSlot(member, pill.productId);
  // The member can come from findPerson without being in this repository. Such a member gets a
  // fixed reason, and the pill service isn't asked.
  const block = DiscipleRepository.getById(member.id)
    ? MemberPillService.getUseBlockReason(member, pill)
    : '成员启蒙入宗后可使用觉醒丹';
  const awaken = () => {
    // Holds the slot that was awakened, whose detail opens next, or null when there is nothing to
    // show.
    const awakened = useMemberPill(screen, member.id, pill.productId);
    if (awakened !== null) openTalentDetail(screen, member.id, awakened);
  };
  openFactorPopup(screen, {
    title: UNAWAKENED,
    rows: [{ name: '效果', value: '', detail: AWAKENING_HINTS[index] }, describeCost(pill)],
    total: { name: '天赋', value: UNAWAKENED },
    note: block ?? `消耗一粒丹药，觉醒第 ${target} 个天赋槽`,
    isNoteWarning: !!block,
    action: { label: '天赋觉醒', enabled: !block, run: block ? () => ToastCenter.show(block) : awaken },
  });
}

/**
 * What the offer displays and what the confirmed promotion applies, gathered once so that both
 * speak of the same pill and grades.
 */
interface Promotion {
  member: DiscipleRecord;
  slot: number;
  pill: MemberPillDefinition;
  before: TalentDescription;
  after: TalentDescription;
}

/** Returns the reason when the slot has no promotion to offer. */
function findPromotion(memberId: string, slot: number): Promotion | string {
  if (isBusy()) return '正在处理天赋，请稍候';
  const member = DiscipleRepository.getById(memberId);
  if (!member) return '成员启蒙入宗后可使用升品丹';
  const entry = member.talents.find(talent => talent.slot === slot);
  const before = entry && describeTalent(entry);
  if (!before) return '请先觉醒这个天赋槽';
  const pill = MemberPillService.getTalentPromotionForGrade(before.grade);
  // Catches a grade without a further pill as well as a pill of another kind, and narrows the type
  // so that `toGrade` can be read.
  if (pill?.effect.kind !== 'promotion') return '当前升品丹最高可将天赋提升至道级';
  // `after` describes a copy of the entry with the raised grade, so the preview leaves the
  // member's record as it is.
  return { member, slot, pill, before, after: describeTalent({ ...entry, grade: pill.effect.toGrade })! };
}

async function promoteTalent(screen: MemberScreen, { member, slot, pill, after }: Promotion): Promise<void> {
  // Asked again because a reshape can start while the confirmation is open. isBusy() won't do
  // here, since it also counts talentPromotion, through which this very call runs.
  if (TalentReshapeService.isBusy()) return;
  // Kept to notice after the wait whether the player has moved to another save.
  const save = getCurrentSave();
  // Tells the two kinds of failure apart: before the pill took effect, and after it, when just the
  // saving failed.
  let isApplied = false;
  try {
    isApplied = succeededOrToast(MemberPillService.use(member, pill, { slot }));
    if (!isApplied) return;
    openTalentDetail(screen, member.id, slot);
    ToastCenter.show(`天赋已提升至${GRADE_NAMES[after.grade]}`);
    await RuntimeSaveSync.flushToDiskAfterFrameImmediately();
  } catch (error) {
    console.warn('[MemberPanelView] 天赋升品未完成', error);
    const message = isApplied
      ? '升品已生效，保存未完成，请手动保存后再退出。'
      : '升品未完成，请重新打开天赋详情';
    // An error that belongs to a save the player has left is logged but not shown.
    if (getCurrentSave() === save) ToastCenter.show(message, true);
  } finally {
    // Placed in `finally` because the promotion counts even when writing it to disk failed. The
    // early return above leaves isApplied false and so skips this.
    if (isApplied && getCurrentSave() === save) MemberAutoBreakthroughService.notifyTalentChanged(member);
  }
}

/** Offers the pill that raises this talent by one grade. */
export function openTalentPromotion(screen: MemberScreen, memberId: string, slot: number): void {
  const promotion = findPromotion(memberId, slot);
  // A string is the reason against an offer; an object is the offer itself.
  if (typeof promotion === 'string') {
    ToastCenter.show(promotion);
    return;
  }
  const { member, pill, before, after } = promotion;
  const block = MemberPillService.getUseBlockReason(member, pill, slot);
  openFactorPopup(screen, {
    title: '天赋升品',
    rows: [
      { name: before.name, value: `${GRADE_NAMES[before.grade]} → ${GRADE_NAMES[after.grade]}` },
      { name: '当前效果', value: '', detail: before.effect },
      { name: '升品效果', value: '', detail: after.effect },
      describeCost(pill),
    ],
    total: { name: '升品后', value: after.title, color: gradeColor(after.grade) },
    note: block ?? '必定升品，保留原天赋',
    isNoteWarning: !!block,
    cancel: { label: '返回天赋', run: () => openTalentDetail(screen, memberId, slot) },
    action: block
      ? undefined
      : { label: '确认升品', run: () => void talentPromotion.run(() => promoteTalent(screen, promotion)) },
  });
}
