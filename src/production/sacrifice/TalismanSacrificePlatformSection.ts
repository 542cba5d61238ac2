/*
 * Defines what the sacrifice platform keeps in the save and rebuilds it from what a load finds
 * there. One function, normalize, makes both the initial state and the repaired one, so the two
 * have the same shape. The repository changes the slots in place and then commits the section.
 */
import { isNumber, isOneOf, readFields, readOneOf, readText } from '../../base/fields';
import { GRADES, type Grade } from '../../base/Grade';
import type { GameSave } from '../../core/save/GameSave';
import { SaveSection } from '../../core/save/SaveSection';
import { PLATFORM_SLOT_COUNT, type PlatformState, readSelectedSlotId } from '../PlatformRules';
import { SACRIFICE_EFFECT_KINDS, SACRIFICE_PLATFORM_ID, type SacrificeEffectKind } from './SacrificeRules';

/** Fixed when the talismans are burned. The fields are all set or all null. */
interface LockedBuff {
  startedAtMonth: number | null;
  /** The first month in which the buff no longer counts. */
  expiresAtMonth: number | null;
  lockedEffectKind: SacrificeEffectKind | null;
  lockedEffectPercent: number | null;
  lockedGrade: Grade | null;
}

export interface SacrificeSlot extends LockedBuff {
  id: string;
  /** Stays chosen after a buff ends; renewals burn this product. */
  talismanProductId: string | null;
  continuousSacrifice: boolean;
  /** Why the last automatic sacrifice failed. A load drops it. */
  continuousWaitReason?: string;
}

export type TalismanSacrificePlatformState = PlatformState<SacrificeSlot>;

/**
 * Written over a slot when its buff ends. The chosen talisman and the switch aren't among these
 * fields and so survive.
 */
export const NO_BUFF: Readonly<LockedBuff> = {
  startedAtMonth: null,
  expiresAtMonth: null,
  lockedEffectKind: null,
  lockedEffectPercent: null,
  lockedGrade: null,
};

function readBuff(stored: unknown): LockedBuff {
  const { startedAtMonth, expiresAtMonth, lockedEffectKind, lockedEffectPercent, lockedGrade } =
    readFields<LockedBuff>(stored);
  // Without a readable end and a known kind the whole buff is dropped. Other unreadable fields
  // become null on their own, and a null percent adds 0 to the sect's buff.
  if (!isNumber(expiresAtMonth) || !isOneOf(lockedEffectKind, SACRIFICE_EFFECT_KINDS)) return NO_BUFF;
  return {
    startedAtMonth: isNumber(startedAtMonth) ? Math.floor(startedAtMonth) : null,
    expiresAtMonth: Math.floor(expiresAtMonth),
    lockedEffectKind,
    lockedEffectPercent: isNumber(lockedEffectPercent) ? Math.max(0, lockedEffectPercent) : null,
    lockedGrade: readOneOf(lockedGrade, GRADES, null),
  };
}

function normalize(stored: unknown, save: GameSave | null): TalismanSacrificePlatformState {
  const fields = readFields<TalismanSacrificePlatformState>(stored);
  const storedSlots = readFields(fields.slots);
  // The number and the ids of the slots come from the platform, not from the save, so missing
  // slots are filled in and surplus ones dropped. Slots that the building's level still locks are
  // included.
  const slots = Array.from({ length: PLATFORM_SLOT_COUNT }, (_, index): SacrificeSlot => {
    const slot = readFields<SacrificeSlot>(storedSlots[index]);
    return {
      id: `talisman_sacrifice_slot_${index + 1}`,
      talismanProductId: readText(slot.talismanProductId, null),
      continuousSacrifice: Boolean(slot.continuousSacrifice),
      ...readBuff(slot),
    };
  });
  // A stored selection is passed on only together with stored slots.
  const selected = fields.slots && fields.selectedSlotId;
  return { selectedSlotId: readSelectedSlotId(selected, slots, SACRIFICE_PLATFORM_ID, save), slots };
}

export function createInitialTalismanSacrificePlatformState(): TalismanSacrificePlatformState {
  return normalize(null, null);
}

/**
 * Merges the key into the type of the save; it has no effect at run time.
 */
declare module '../../core/save/GameSave' {
  interface GameSave {
    talismanSacrificePlatform: TalismanSacrificePlatformState;
  }
}

export const talismanSacrificePlatformSection: SaveSection<
  'talismanSacrificePlatform',
  TalismanSacrificePlatformState
> = new SaveSection({
  key: 'talismanSacrificePlatform',
  create: createInitialTalismanSacrificePlatformState,
  normalize,
});
