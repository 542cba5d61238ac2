// Reads and writes furnaces, desks and herb fields alike, although they store some fields under different names.
import { GRADES, type Grade } from '../../base/Grade';
import type { AlchemyProficiencySnapshot } from '../alchemy/AlchemyRoomSection';
import type { HerbField } from '../herbs/HerbGardenSection';
import type { CraftingSlot, ProductionProficiencySnapshot } from '../ProductionSlot';

export type WorkSlot = CraftingSlot<ProductionProficiencySnapshot | AlchemyProficiencySnapshot> | HerbField;

export interface Timer {
  readonly startedAtMonth: number;
  readonly completesAtMonth: number;
}

function isField(slot: WorkSlot): slot is HerbField {
  return 'herbItemId' in slot;
}

export function getSlotGrade(slot: WorkSlot): Grade {
  return isField(slot) ? GRADES[slot.level - 1] : slot.grade;
}

export function setSlotLevel(slot: WorkSlot, level: number): void {
  slot.level = level;
  if (!isField(slot)) slot.grade = GRADES[level - 1];
}

/** A field's recipe is its seed. */
export function getRecipeId(slot: WorkSlot): string | null {
  return isField(slot) ? slot.herbItemId : slot.recipeId;
}

export function setRecipeId(slot: WorkSlot, recipeId: string | null): void {
  if (isField(slot)) slot.herbItemId = recipeId;
  else slot.recipeId = recipeId;
}

export function isContinuous(slot: WorkSlot): boolean {
  return isField(slot) ? slot.continuousPlanting : slot.continuousCrafting;
}

export function setContinuous(slot: WorkSlot, isOn: boolean): void {
  if (isField(slot)) slot.continuousPlanting = isOn;
  else slot.continuousCrafting = isOn;
  delete slot.continuousWaitReason;
}

/** Whether a batch is running. */
export function isWorking({ status }: WorkSlot): boolean {
  return status === 'crafting' || status === 'growing';
}

export function setWorking(slot: WorkSlot, timer: Timer): void {
  Object.assign(slot, { status: isField(slot) ? 'growing' : 'crafting', ...timer });
  delete slot.continuousWaitReason;
}

/** Whether a batch could start here. */
export function isReady({ built, unlocked, status }: WorkSlot): boolean {
  return built && unlocked && status === 'idle';
}

/** On continuous work, but unable to start the next batch. */
export function isWaiting(slot: WorkSlot): boolean {
  return slot.status === 'idle' && isContinuous(slot);
}

/** On continuous work with no batch running: waiting, or being upgraded. */
export function isBetweenBatches(slot: WorkSlot): boolean {
  return isContinuous(slot) && !isWorking(slot);
}

/** The months of whatever the slot is doing; null while it is idle. */
export function getSlotTimer(slot: WorkSlot): Timer | null {
  const startedAtMonth = slot.startedAtMonth ?? slot.upgradeStartedAtMonth ?? slot.constructionStartedAtMonth;
  const completesAtMonth =
    slot.completesAtMonth ?? slot.upgradeCompletesAtMonth ?? slot.constructionCompletesAtMonth;
  return startedAtMonth === null || completesAtMonth === null ? null : { startedAtMonth, completesAtMonth };
}

export function getSnapshot({
  proficiencySnapshot: snapshot,
}: WorkSlot): ProductionProficiencySnapshot | undefined {
  if (!snapshot || !('effectiveDandao' in snapshot)) return snapshot;
  return { ...snapshot, effectiveSkill: snapshot.effectiveDandao, requiredSkill: snapshot.requiredDandao };
}
