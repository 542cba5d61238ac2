/*
 * Derives what a cell offers from its index, height, raw population and terrain, without stored
 * state: equal input gives equal output. `createCellRoll` supplies the numbers, `previewCell`
 * turns them into the five values, and `composeResources` splits an abundance among the entries
 * that `listTerrainResources` found for the terrain. `scoreStronghold` rates a cell by its
 * previewed population and aura. Salts, factors and the order of picks are part of the result, so
 * changing one changes the cells of existing seeds.
 */
import { compareNames } from '../../base/collation';
import type { Grade } from '../../base/Grade';
import { clamp } from '../../base/rounding';
import type { WorldCell } from '../cells/WorldCell';
import type { ForceDefinition, ForceType } from '../forces/ForceCatalog';
import { type DangerLevel, getDangerLevel } from '../terrain/DangerLevel';
import type { TerrainCategory } from '../terrain/TerrainCategory';
import {
  NATURAL_RESOURCE_CHANCES,
  type WorldResourceDefinition,
  type WorldResourceKind,
} from './WorldResourceTable';

export interface CellResourcePreview {
  /** 0 to 100, like the aura. */
  readonly population: number;
  readonly aura: number;
  /** Abundance from 0 to 5, like that of the ores. */
  readonly herb: number;
  readonly ore: number;
  readonly danger: DangerLevel;
}

export interface CellResourceEntry {
  readonly id: string;
  readonly name: string;
  /**
   * At least 1. The entries of one kind add up to the abundance that was distributed.
   */
  readonly abundance: number;
  readonly grade: Grade;
}

export interface CellDetailedResourcePreview extends CellResourcePreview {
  readonly herbEntries: readonly CellResourceEntry[];
  readonly oreEntries: readonly CellResourceEntry[];
}

/** What is guaranteed for a cell, regardless of its rolls. */
export interface CellGuarantees {
  /**
   * The length of this list also acts as the minimum abundance in the preview, and likewise for
   * the ores.
   */
  readonly herbs: readonly WorldResourceDefinition[];
  readonly ores: readonly WorldResourceDefinition[];
  /** The minimum population. */
  readonly population: number;
  /**
   * Replaces the computed danger outright, whereas the population is a lower bound.
   */
  readonly danger?: DangerLevel;
}

export interface WeightedResource extends WorldResourceDefinition {
  /** The weight in the queried terrain. */
  readonly weight: number;
}

/** Returns a deterministic number in [0, 1) for a cell and a salt. */
export type CellRoll = (cell: Pick<WorldCell, 'index'>, salt: number) => number;

/**
 * `VARIETY_STEPS` has a row for each abundance from 1 to this number. Raising it without adding
 * rows would make the lookup in `composeResources` fail.
 */
export const MAXIMUM_ABUNDANCE = 5;

/** Salts of the rolls for one kind: whether a cell holds any, and how much. */
const ABUNDANCE_SALTS: Readonly<Record<WorldResourceKind, number>> = { herb: 3101, ore: 4201 };

/** The minimum roll for each abundance above 1. */
const ABUNDANCE_STEPS = [0.4, 0.66, 0.83, 0.93];

/** The minimum roll for a second and a third kind of resource, by abundance. */
const VARIETY_STEPS: Readonly<Record<number, readonly number[]>> = {
  1: [],
  2: [0.85],
  3: [0.55],
  4: [0.25, 0.8],
  5: [0.1, 0.55],
};

/**
 * Binds the seed and version once, so that callers pass just a cell and a salt. Because 131 ×
 * version is added to the salt, salt 331 in version 1 rolls the same as salt 200 in version 2.
 */
export function createCellRoll(resourceSeed: number, generationVersion: number): CellRoll {
  return ({ index }, salt) => {
    let bits = resourceSeed;
    // The added 1 keeps cell 0 from contributing nothing. `Math.imul` stays within 32 bits, where
    // a plain product could lose its low digits.
    bits ^= Math.imul(Math.abs(index || 0) + 1, 2654435761);
    bits ^= Math.imul(salt + 131 * generationVersion, 2246822507);
    bits = Math.imul(bits ^ (bits >>> 16), 2146121005);
    bits = Math.imul(bits ^ (bits >>> 15), 2221713035);
    // `>>> 0` makes the bits unsigned, and dividing by 2^32 keeps the result below 1.
    return ((bits ^ (bits >>> 16)) >>> 0) / 4294967296;
  };
}

export function rollNaturalAbundance(
  roll: CellRoll,
  cell: Pick<WorldCell, 'index'>,
  terrain: TerrainCategory,
  kind: WorldResourceKind,
): number {
  const salt = ABUNDANCE_SALTS[kind];
  // The first roll decides whether there is anything, so a chance of 0 can never succeed. The next
  // salt gives an independent amount: 0.7 passes 0.4 and 0.66 and makes 3.
  if (roll(cell, salt) >= NATURAL_RESOURCE_CHANCES[terrain][kind]) return 0;
  const amount = roll(cell, salt + 1);
  return 1 + ABUNDANCE_STEPS.filter(least => amount >= least).length;
}

interface TerrainValues {
  readonly population: number;
  readonly aura: number;
  readonly danger: number;
}

/** `height` from 0 to 100, `people` the raw population, `spread` varies neighbouring cells without a roll. */
type TerrainFormula = (
  height: number,
  people: number,
  spread: (factor: number, range: number) => number,
) => TerrainValues;

/**
 * Adds nothing up to the height `from`, then `factor` for each point above it. For a hill of
 * height 55, an aura factor of 0.55 gives 11.
 */
const above = (height: number, from: number, factor: number) =>
  Math.max(0, Math.round(factor * (height - from)));

/**
 * Raw values, which may have fractions or exceed 100; `previewCell` rounds and limits them at the
 * end. A mountain of height 80 has an aura of 72 + 14 plus a spread of 0 to 15.
 */
const TERRAIN_FORMULAS: Readonly<Record<TerrainCategory, TerrainFormula>> = {
  plain: (height, people, spread) => ({
    population: 41.5 + 1.8 * people + spread(23, 18),
    aura: 28 + Math.round(0.75 * height) + spread(13, 20),
    danger: 12 + spread(19, 34),
  }),
  hill: (height, people, spread) => ({
    population: 22 + 1.9 * people + spread(23, 14),
    aura: 54 + above(height, 35, 0.55) + spread(13, 24),
    danger: 26 + above(height, 35, 0.28) + spread(19, 34),
  }),
  mountain: (height, people, spread) => ({
    population: 8 + 1.8 * people + spread(23, 10),
    aura: 72 + above(height, 60, 0.7) + spread(13, 16),
    danger: 56 + above(height, 55, 0.55) + spread(19, 34),
  }),
  forest: (height, people, spread) => ({
    population: 12 + 1.6 * people + spread(23, 12),
    aura: 38 + Math.round(0.65 * height) + spread(13, 20),
    danger: 34 + above(height, 30, 0.18) + spread(19, 40),
  }),
  wetland: (height, people, spread) => ({
    population: 18 + 1.5 * people + spread(23, 13),
    aura: 42 + Math.round(0.45 * height) + spread(13, 23),
    danger: 36 + spread(19, 38),
  }),
  desert: (height, people, spread) => ({
    population: 8 + 0.9 * people + spread(23, 9),
    aura: 30 + Math.round(0.45 * height) + spread(13, 25),
    danger: 42 + spread(19, 40),
  }),
  snowfield: (height, people, spread) => ({
    population: 6 + people + spread(23, 8),
    aura: 48 + Math.round(0.45 * height) + spread(13, 24),
    danger: 48 + spread(19, 38),
  }),
  glacier: (height, people, spread) => ({
    population: 1 + 0.4 * people + spread(23, 5),
    aura: 62 + Math.round(0.45 * height) + spread(13, 20),
    danger: 62 + spread(19, 34),
  }),
  volcano: (height, people, spread) => ({
    population: 1 + 0.3 * people + spread(23, 4),
    aura: 70 + Math.round(0.35 * height) + spread(13, 18),
    danger: 78 + spread(19, 22),
  }),
  canyon: (height, people, spread) => ({
    population: 10 + 1.1 * people + spread(23, 10),
    aura: 50 + Math.round(0.4 * height) + spread(13, 20),
    danger: 56 + spread(19, 36),
  }),
  coast: (height, people, spread) => ({
    population: 35 + 1.7 * people + spread(23, 17),
    aura: 34 + Math.round(0.5 * height) + spread(13, 20),
    danger: 20 + spread(19, 32),
  }),
  // Ignores the people, so water starts with a population of 0. Below height 30 the danger rises:
  // height 10 adds 5.
  water: (height, _people, spread) => ({
    population: 0,
    aura: 34 + Math.round(0.25 * height) + spread(13, 28),
    danger: 18 + Math.max(0, Math.round(0.25 * (30 - height))) + spread(19, 40),
  }),
};

/** Mines and herb grounds leave less room to live. */
function thinOut(population: number, herb: number, ore: number): number {
  // Herbs 2 and ores 1 take 0.09 + 0.06 + 0.08 = 23% of the population. The limit of 0.55 leaves
  // at least 45%, even when both are at 5.
  const share = 0.045 * herb + 0.06 * ore + (herb > 0 && ore > 0 ? 0.08 : 0);
  return population * (1 - Math.min(0.55, share));
}

/** Population lowers danger and danger lowers population, each computed from the other's original value. */
function balance(population: number, danger: number): { population: number; danger: number } {
  // With 60 for both, population falls by 5 to 55 and danger by 32 to 28. Using the reduced
  // population for the danger would give 32 instead.
  return {
    population: danger >= 52 ? Math.max(0, population - Math.round(0.5 * (danger - 50))) : population,
    danger: population >= 20 ? Math.max(0, danger - Math.round(0.8 * (population - 20))) : danger,
  };
}

const toPercent = (value: number) => clamp(Math.round(value), 0, 100);

/** The five values of a cell that the game shows and plays with. */
export function previewCell(
  cell: WorldCell,
  terrain: TerrainCategory,
  roll: CellRoll,
  guarantees: CellGuarantees,
): CellResourcePreview {
  // Negative indexes count as positive, here as in the roll.
  const position = Math.abs(cell.index || 0);
  const height = clamp(cell.height ?? 20, 0, 100);
  const people = Math.max(0, cell.population ?? 0);
  // Gives 0 to `range` - 1 for a whole index. Index 10 with factor 23 and range 18 gives 230 % 18
  // = 14.
  const spread = (factor: number, range: number) => (position * factor) % range;
  const base = TERRAIN_FORMULAS[terrain](height, people, spread);

  // A guarantee lifts the roll and isn't added to it: a roll of 3 with one promised herb stays 3.
  const herb = Math.max(rollNaturalAbundance(roll, cell, terrain, 'herb'), guarantees.herbs.length);
  const ore = Math.max(rollNaturalAbundance(roll, cell, terrain, 'ore'), guarantees.ores.length);
  // The thinned population enters the balance, so rich mines also weaken the effect that people
  // have on danger. Herb and ore are not yet capped at this point.
  const { population, danger } = balance(thinOut(base.population, herb, ore), base.danger);
  // The minimum population is applied after the balance. Danger can't push the population below
  // it, and the raised number doesn't lower the danger.
  return {
    population: toPercent(Math.max(population, guarantees.population)),
    aura: toPercent(base.aura),
    herb: Math.min(herb, MAXIMUM_ABUNDANCE),
    ore: Math.min(ore, MAXIMUM_ABUNDANCE),
    danger: guarantees.danger ?? getDangerLevel(toPercent(danger)),
  };
}

export function listTerrainResources(
  definitions: readonly WorldResourceDefinition[],
  terrain: TerrainCategory,
): WeightedResource[] {
  // Resources without a positive weight in this terrain drop out. The rest are copies with the
  // weight added, so compare them with the definitions by id, not by reference.
  return definitions.flatMap(definition => {
    const weight = definition.weights[terrain] ?? 0;
    return weight > 0 ? [{ ...definition, weight }] : [];
  });
}

/** A weighted pick, where `share` in [0, 1) is the position within the total weight. */
function pickByShare(share: number, entries: readonly WeightedResource[]): WeightedResource {
  // With weights 3 and 1, a share of 0.8 gives 3.2. The first entry leaves 0.2, the second goes
  // below zero and is picked. The last entry is the fallback for rounding errors, so the list must
  // not be empty.
  let rest = share * entries.reduce((sum, { weight }) => sum + weight, 0);
  return entries.find(({ weight }) => (rest -= weight) <= 0) ?? entries.at(-1)!;
}

/** Distributes a cell's abundance among the resources of its terrain. Guaranteed ones come first. */
export function composeResources(
  abundance: number,
  cell: Pick<WorldCell, 'index'>,
  resources: readonly WeightedResource[],
  salt: number,
  guaranteed: readonly WorldResourceDefinition[],
  roll: CellRoll,
): CellResourceEntry[] {
  const total = clamp(Math.round(abundance), 0, MAXIMUM_ABUNDANCE);
  // An abundance of 0 has no row in `VARIETY_STEPS`, so it has to leave here.
  if (total === 0 || resources.length === 0) return [];

  const varietyRoll = roll(cell, salt);
  // An abundance of 4 with a roll of 0.5 passes 0.25 but not 0.8, which makes two kinds.
  const rolledVariety = 1 + VARIETY_STEPS[total]!.filter(least => varietyRoll >= least).length;
  // Capped by `total` because each kind takes at least one unit, and by the number of resources
  // because the loop below could not find more.
  const variety = Math.min(Math.max(rolledVariety, guaranteed.length), total, resources.length);

  // The order is that of `resources`, not of the guarantees, and whatever exceeds `variety` is cut
  // off.
  const chosen = resources.filter(({ id }) => guaranteed.some(entry => entry.id === id)).slice(0, variety);
  while (chosen.length < variety) {
    // Leaving out the chosen ones prevents duplicates. The salt grows with the number chosen, so
    // each pick has its own roll.
    const left = resources.filter(resource => !chosen.includes(resource));
    chosen.push(pickByShare(roll(cell, salt + 17 + 97 * chosen.length), left));
  }
  // Everything chosen starts with one unit. The loop then hands out the other `total - variety` by
  // weight, so the sum is exactly `total`.
  const amounts = new Map(chosen.map(resource => [resource, 1]));
  for (let unit = 0; unit < total - variety; unit++) {
    const resource = pickByShare(roll(cell, salt + 1009 + 13 * unit), chosen);
    amounts.set(resource, amounts.get(resource)! + 1);
  }
  // Largest amount first. Equal amounts go by name, so the order of the picks doesn't show.
  return [...amounts]
    .map(([{ id, name, grade }, amount]) => ({ id, name, abundance: amount, grade }))
    .sort((a, b) => b.abundance - a.abundance || compareNames(a.name, b.name));
}

interface StrongholdPreference {
  /**
   * A factor for the cell's population, as `aura` is for its aura. The `terrain` numbers are flat
   * bonuses.
   */
  readonly population: number;
  readonly aura: number;
  readonly terrain: Readonly<Partial<Record<TerrainCategory, number>>>;
}

const STRONGHOLD_PREFERENCES: Readonly<Partial<Record<ForceType, StrongholdPreference>>> = {
  dynasty: { population: 6, aura: 1, terrain: { plain: 180, coast: 150, hill: 100, wetland: 40 } },
  sect: { population: 1, aura: 6, terrain: { hill: 90, mountain: 90, forest: 60 } },
  family: { population: 4, aura: 3, terrain: { plain: 100, hill: 70, forest: 70 } },
};

/** Scores how well a cell suits a force's stronghold. */
export function scoreStronghold(
  force: Pick<ForceDefinition, 'type'>,
  terrain: TerrainCategory,
  { population, aura }: Pick<CellResourcePreview, 'population' | 'aura'>,
): number {
  const preference = STRONGHOLD_PREFERENCES[force.type];
  // Force types without a preference score 0 everywhere, so the score can't rank cells for them.
  if (!preference) return 0;
  // A sect on a hill with population 20 and aura 80 scores 20 + 480 + 90 = 590. A terrain that
  // isn't listed adds nothing but doesn't rule the cell out.
  return preference.population * population + preference.aura * aura + (preference.terrain[terrain] ?? 0);
}
