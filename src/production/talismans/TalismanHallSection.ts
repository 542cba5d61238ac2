/*
 * Defines the saved state of the talisman hall, its starting values and how stored data is brought
 * into shape. The list of factor names drives both the type of a desk's success lock and the
 * reading of that lock, so the two stay in step. The section object hands creation and normalizing
 * to the save code.
 */
import { readFields } from '../../base/fields';
import { SaveSection } from '../../core/save/SaveSection';
import { readDeskHall } from '../facility/stored/readDeskHall';
import { readLevel, readPercent, readSuccessLock } from '../facility/stored/readStoredSlots';
import { type CraftingSlot, createCraftingSlots, NO_SUCCESS_LOCK, type SuccessLock } from '../ProductionSlot';

/**
 * `as const` keeps the literal names, from which TalismanSuccessFactors derives its keys.
 */
export const TALISMAN_FACTORS = ['fulu', 'divineSense', 'fortune', 'desk', 'aura'] as const;

export type TalismanSuccessFactors = Record<(typeof TALISMAN_FACTORS)[number], number>;

export type TalismanDesk = CraftingSlot & SuccessLock<TalismanSuccessFactors>;

export interface TalismanHallState {
  auraLevel: number;
  selectedDeskId: string;
  desks: TalismanDesk[];
}

export function createInitialTalismanHallState(): TalismanHallState {
  return {
    auraLevel: 1,
    selectedDeskId: 'talisman_desk_1',
    desks: createCraftingSlots('talisman_desk_', 3, NO_SUCCESS_LOCK),
  };
}

/**
 * Accepts stored data of unknown shape. A desk that isn't working has its success factors read
 * from an empty object, so leftovers of an earlier batch aren't carried over.
 */
function normalizeTalismanHall(value: unknown): TalismanHallState {
  return {
    auraLevel: readLevel(readFields(value).auraLevel),
    ...readDeskHall<SuccessLock<TalismanSuccessFactors>>(
      value,
      createInitialTalismanHallState().desks,
      (desk, isWorking) => ({
        ...readSuccessLock(isWorking ? desk : {}, TALISMAN_FACTORS),
        doubleYieldChancePercent: readPercent(desk.doubleYieldChancePercent),
        doubleYieldRoll: readPercent(desk.doubleYieldRoll),
      }),
    ),
  };
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    talismanHall: TalismanHallState;
  }
}

export const talismanHallSection: SaveSection<'talismanHall', TalismanHallState> = new SaveSection({
  key: 'talismanHall',
  create: createInitialTalismanHallState,
  normalize: normalizeTalismanHall,
});
