/*
 * Turns a talisman into the sect buff that it gives when burned: its type picks the effect kind,
 * its grade the percent. A null talisman, or a type without a kind, gives null and 0, so callers
 * can pass a failed lookup straight in.
 */
import { GRADES } from '../../base/Grade';
import type { FupuDefinition } from '../../catalogs/recipes/FupuCatalog';
import type { TalismanType } from '../../catalogs/recipes/rows/TalismanEffects';

export const SACRIFICE_PLATFORM_ID = 'talismanSacrificePlatform';
export const TALISMANS_PER_SACRIFICE = 3;
export const SACRIFICE_MONTHS = 12;

/**
 * Stored kinds are checked against this list at a load.
 */
export const SACRIFICE_EFFECT_KINDS = ['attack', 'defense', 'movement', 'explore'] as const;

export type SacrificeEffectKind = (typeof SACRIFICE_EFFECT_KINDS)[number];

export const SACRIFICE_KIND_NAMES: Readonly<Record<SacrificeEffectKind, string>> = {
  attack: '攻伐',
  defense: '护身',
  movement: '神行',
  explore: '探灵',
};

/** The other talisman types can't be sacrificed. */
const EFFECT_KINDS_BY_TYPE: Partial<Record<TalismanType, SacrificeEffectKind>> = {
  attack: 'attack',
  guard: 'defense',
  speed: 'movement',
  explore: 'explore',
};

/** One value for each grade, from common to immortal. */
const SACRIFICE_EFFECT_PERCENTS: Readonly<Record<SacrificeEffectKind, readonly number[]>> = {
  attack: [2, 3, 4, 6, 8, 12],
  defense: [3, 5, 7, 10, 15, 20],
  movement: [3, 5, 7, 10, 15, 20],
  explore: [5, 8, 12, 16, 22, 30],
};

export function getEffectKind(talisman: FupuDefinition | null): SacrificeEffectKind | null {
  return (talisman && EFFECT_KINDS_BY_TYPE[talisman.talismanType]) ?? null;
}

export function getEffectPercent(talisman: FupuDefinition | null): number {
  const kind = getEffectKind(talisman);
  // The grade's place in GRADES is the index, so each row must follow that order. Index 3 of
  // defense, for example, gives 10.
  return talisman && kind ? SACRIFICE_EFFECT_PERCENTS[kind][GRADES.indexOf(talisman.grade)] : 0;
}
