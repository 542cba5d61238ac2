import { readFields, readNumber, readOneOf } from '../base/fields';
import { GRADES, type Grade } from '../base/Grade';
import type { GameSave } from '../core/save/GameSave';
import { getBuildingLevelConfig } from '../sect/buildings/BuildingCatalog';

/** The buildings with four slots, which open one by one as the building's level rises. */
export type SlotPlatformId = 'talismanSacrificePlatform' | 'mountainGuardArrayNexus';

export const PLATFORM_SLOT_COUNT = 4;

export interface PlatformLimits {
  /** The first slots in order are the unlocked ones. */
  readonly slotCount: number;
  /** The highest grade that a slot takes. */
  readonly gradeCap: Grade;
}

export interface PlatformState<Slot> {
  /** The slot that the panel shows and that the player's actions apply to. */
  selectedSlotId: string;
  slots: Slot[];
}

export function getPlatformLimits(buildingId: SlotPlatformId, level: number): PlatformLimits {
  const config = getBuildingLevelConfig(buildingId, level);
  return {
    slotCount: config?.talismanSacrificeSlots ?? config?.mountainGuardArraySlots ?? 1,
    gradeCap: config?.talismanSacrificeGradeCap ?? config?.mountainGuardArrayGradeCap ?? 'common',
  };
}

/** The building level at which a slot opens. `index` counts from 0. */
export function getSlotUnlockLevel(buildingId: SlotPlatformId, index: number): number {
  return GRADES.findIndex((_, step) => getPlatformLimits(buildingId, step + 1).slotCount > index) + 1;
}

export function isGradeWithin(grade: Grade, cap: Grade): boolean {
  return GRADES.indexOf(grade) <= GRADES.indexOf(cap);
}

export function findUnlockedSlot<Slot extends { id: string }>(
  slots: readonly Slot[],
  unlockedCount: number,
  slotId: string,
): Slot | null {
  return slots.find((slot, index) => slot.id === slotId && index < unlockedCount) ?? null;
}

/** Keeps a stored selection only if that slot is unlocked in the given save. */
export function readSelectedSlotId(
  stored: unknown,
  slots: readonly { id: string }[],
  buildingId: SlotPlatformId,
  save: GameSave | null,
): string {
  const level = readNumber(readFields(save?.buildings?.levels)[buildingId], 1);
  const unlockedIds = slots.slice(0, getPlatformLimits(buildingId, level).slotCount).map(({ id }) => id);
  return readOneOf(stored, unlockedIds, slots[0].id);
}
