/*
 * Defines how the sect's two balances begin and how they are read back from a save, as whole
 * numbers. EconomyRepository works on this section's state.
 */
import { readObject } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { SaveSection } from '../../core/save/SaveSection';
import { collectStartingGrants } from '../StarterContent';

export interface EconomyState {
  lingShi: number;
  shengWang: number;
}

/**
 * The bonus is rounded down and can't lower the base: 50.9 gives 150, and -20 still gives 100.
 */
export function createInitialEconomy(bonusLingShi = 0): EconomyState {
  return { lingShi: 100 + Math.max(0, Math.floor(bonusLingShi)), shengWang: 0 };
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    economy: EconomyState;
  }
}

export const economySection: SaveSection<'economy', EconomyState> = new SaveSection({
  key: 'economy',
  // Without a setup there are no grants to collect, so both balances start at zero.
  create: ({ setup }) =>
    setup ? createInitialEconomy(collectStartingGrants(setup).bonusLingShi) : { lingShi: 0, shengWang: 0 },
  normalize: stored => readObject<EconomyState>(stored, { lingShi: toWholeNumber, shengWang: toWholeNumber }),
});
