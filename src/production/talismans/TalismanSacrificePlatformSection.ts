/*
 * Defines the saved state of the sacrifice platform: a selected slot and four slots, each of which
 * can hold a talisman and the buff it gives. A new state starts with empty slots, and the section
 * registers that creator under its key.
 */
import type { Grade } from '../../base/Grade';
import { SaveSection } from '../../core/save/SaveSection';
import { createSlots } from '../ProductionSlot';

const SLOT_COUNT = 4;

export type SacrificeEffectKind = 'attack' | 'defense' | 'movement' | 'explore';

/** The five fields from `startedAtMonth` to `lockedGrade` describe the buff; they are all set or all null. */
export interface SacrificeSlot {
  id: string;
  talismanProductId: string | null;
  continuousSacrifice: boolean;
  startedAtMonth: number | null;
  /**
   * The buff counts only while this is greater than the current month: with 12 it still counts in
   * month 11, but no longer in month 12.
   */
  expiresAtMonth: number | null;
  lockedEffectKind: SacrificeEffectKind | null;
  lockedEffectPercent: number | null;
  lockedGrade: Grade | null;
  /**
   * Left out of a new slot, so readers must expect undefined here, unlike the null of the other
   * fields.
   */
  continuousWaitReason?: string;
}

export interface TalismanSacrificePlatformState {
  selectedSlotId: string;
  slots: SacrificeSlot[];
}

function createEmptySlot(slotNumber: number): SacrificeSlot {
  return {
    id: `talisman_sacrifice_slot_${slotNumber}`,
    talismanProductId: null,
    continuousSacrifice: false,
    startedAtMonth: null,
    expiresAtMonth: null,
    lockedEffectKind: null,
    lockedEffectPercent: null,
    lockedGrade: null,
  };
}

/**
 * The selected id must match what createEmptySlot builds for number 1.
 */
export function createInitialTalismanSacrificePlatformState(): TalismanSacrificePlatformState {
  return { selectedSlotId: 'talisman_sacrifice_slot_1', slots: createSlots(createEmptySlot, SLOT_COUNT) };
}

export const talismanSacrificePlatformSection: SaveSection<
  'talismanSacrificePlatform',
  TalismanSacrificePlatformState
> = new SaveSection({
  key: 'talismanSacrificePlatform',
  create: createInitialTalismanSacrificePlatformState,
});
