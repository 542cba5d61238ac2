/*
 * Turns the resources, danger and terrain of a cell into points, so that possible start cells can
 * be ranked. A ranking with founding choices adds the base score and the wishes of origin and
 * pursuit, both computed by `weigh` from preference tables; one without them uses the opening
 * score alone. The functions are pure and keep no state, so equal traits score equally, apart from
 * the jitter that callers add by cell index.
 */
import { clamp } from '../../base/rounding';
import type { CellResourcePreview } from '../../world/resources/CellResourceRules';
import type { DangerLevel } from '../../world/terrain/DangerLevel';
import type { TerrainCategory } from '../../world/terrain/TerrainCategory';

/** The cell properties used to score a start cell. */
export interface SeatTraits {
  readonly preview: CellResourcePreview;
  readonly terrain: TerrainCategory;
}

/**
 * The scale that the preferences weigh, where more danger can be a merit. The base scores use the
 * separate penalties below.
 */
const DANGER_SCORES: Readonly<Record<DangerLevel, number>> = {
  禁区: 100,
  凶地: 96,
  绝危: 90,
  极高: 82,
  高: 68,
  中: 48,
  偏低: 26,
  低: 12,
};

const DANGER_PENALTIES: Readonly<Record<DangerLevel, number>> = {
  禁区: 70,
  凶地: 58,
  绝危: 48,
  极高: 36,
  高: 24,
  中: 10,
  偏低: 2,
  低: 0,
};

/**
 * Flat points, not weights. A terrain that isn't listed counts as 0.
 */
const TERRAIN_BONUSES: Readonly<Partial<Record<TerrainCategory, number>>> = {
  plain: 9,
  coast: 8,
  hill: 7,
  forest: 4,
  wetland: 4,
  desert: 1,
  snowfield: 1,
  canyon: -2,
  glacier: -2,
  mountain: -4,
  volcano: -7,
};

export function getDangerScore(danger: string): number {
  // An unknown label counts as the lowest level, 12, which agrees with the penalty of 0 it gets
  // below.
  return DANGER_SCORES[danger as DangerLevel] ?? DANGER_SCORES.低;
}

export function getOpeningDangerPenalty(danger: string): number {
  return DANGER_PENALTIES[danger as DangerLevel] ?? 0;
}

export function getOpeningTerrainBonus(terrain: TerrainCategory): number {
  return TERRAIN_BONUSES[terrain] ?? 0;
}

/** Converts an abundance of 0 to 5 to the 0 to 100 scale of population and aura. */
const toHundred = (abundance: number) => 20 * clamp(abundance, 0, 5);

/** How a founding choice scores a cell: weights for its traits and bonuses for preferred terrains. */
interface StartPreference {
  readonly population?: number;
  readonly aura?: number;
  readonly herb?: number;
  readonly ore?: number;
  readonly danger?: number;
  /** A penalty: this weight times the distance from the preferred danger. */
  readonly dangerNear?: readonly [share: number, liked: number];
  /**
   * Points added once if the cell has this terrain, on top of the weighted traits.
   */
  readonly terrains?: Readonly<Partial<Record<TerrainCategory, number>>>;
}

/**
 * Gives several terrains the same points: `each(12, 'hill', 'canyon')` is `{ hill: 12, canyon: 12
 * }`. When results are spread together, a terrain named twice keeps the later points.
 */
const each = (points: number, ...terrains: TerrainCategory[]) =>
  Object.fromEntries(terrains.map(terrain => [terrain, points]));

/**
 * For `mortal_foundation`, a plain with population 60 and danger 中 scores 0.38 * 60 - 0.28 * 48 +
 * 18 = 27.36.
 */
const ORIGIN_PREFERENCES: Readonly<Record<string, StartPreference>> = {
  fallen_legacy: {
    aura: 0.16,
    dangerNear: [0.16, 45],
    terrains: { ...each(12, 'hill', 'canyon'), ...each(8, 'mountain', 'snowfield') },
  },
  mortal_foundation: { population: 0.38, danger: -0.28, terrains: each(18, 'plain', 'coast') },
  ancient_site: { aura: 0.3, dangerNear: [0.12, 62], terrains: each(14, 'mountain', 'hill', 'glacier') },
  hidden_sect: {
    herb: 0.24,
    danger: -0.12,
    terrains: { ...each(18, 'forest', 'wetland'), ...each(8, 'hill', 'canyon') },
  },
  ore_sect: { ore: 0.42, terrains: { ...each(18, 'mountain', 'volcano'), ...each(8, 'hill', 'canyon') } },
  frontier: {
    danger: 0.26,
    aura: 0.14,
    ore: 0.12,
    terrains: each(8, 'mountain', 'forest', 'desert', 'snowfield'),
  },
};

const PURSUIT_PREFERENCES: Readonly<Record<string, StartPreference>> = {
  path_formation: {
    aura: 0.24,
    ore: 0.16,
    terrains: { ...each(14, 'mountain', 'canyon'), ...each(9, 'hill', 'glacier') },
  },
  recruitment: { population: 0.36, terrains: each(10, 'plain', 'coast') },
  alchemy: { herb: 0.38, terrains: each(12, 'forest', 'wetland') },
  crafting: { ore: 0.38, terrains: each(12, 'mountain', 'volcano', 'canyon') },
  demon_slaying: { danger: 0.3, aura: 0.08, ore: 0.08 },
  path_talisman: {
    aura: 0.2,
    herb: 0.14,
    population: 0.1,
    danger: -0.05,
    terrains: each(8, 'forest', 'wetland', 'desert'),
  },
};

function weigh(
  tastes: Readonly<Record<string, StartPreference>>,
  id: string,
  { preview, terrain }: SeatTraits,
): number {
  // An unknown id adds nothing. Checking own keys also keeps inherited names such as `constructor`
  // from matching.
  if (!Object.hasOwn(tastes, id)) return 0;
  const preference = tastes[id]!;
  const danger = getDangerScore(preview.danger);
  // Without a preferred danger the share is 0 and the term drops out. With `[0.16, 45]`, danger 高
  // costs 0.16 * |68 - 45| = 3.68 points, and a cell that is too calm loses points in the same
  // way.
  const [share, liked] = preference.dangerNear ?? [0, 0];
  return (
    (preference.population ?? 0) * preview.population +
    (preference.aura ?? 0) * preview.aura +
    (preference.herb ?? 0) * toHundred(preview.herb) +
    (preference.ore ?? 0) * toHundred(preview.ore) +
    (preference.danger ?? 0) * danger -
    share * Math.abs(danger - liked) +
    (preference.terrains?.[terrain] ?? 0)
  );
}

export function getStartSetupOriginScore(traits: SeatTraits, origin: string): number {
  return weigh(ORIGIN_PREFERENCES, origin, traits);
}

export function getStartSetupPursuitScore(traits: SeatTraits, pursuit: string): number {
  return weigh(PURSUIT_PREFERENCES, pursuit, traits);
}

/** A tie-breaker below one point, so that the first of several equal cells doesn't always win. */
export function getSeatJitter(index: number): number {
  // Index 3 gives 111 % 100 = 11, so 0.11. As 37 and 100 share no factor, 100 successive indexes
  // from 0 up get 100 different values, and a cell's value stays the same on each call.
  return ((37 * Math.abs(index)) % 100) / 100;
}

/** The base score of a cell for any new sect. */
export function getSeatScore({ preview, terrain }: SeatTraits): number {
  const { population, aura, herb, ore, danger } = preview;
  // Population 50, aura 40, herb 2, ore 1 on a plain with danger 高 give 14 + 9.6 + 5.6 + 2.8 + 9 -
  // 14.4 = 26.6.
  return (
    0.28 * population +
    0.24 * aura +
    0.14 * toHundred(herb) +
    0.14 * toHundred(ore) +
    getOpeningTerrainBonus(terrain) -
    0.6 * getOpeningDangerPenalty(danger)
  );
}

/** The score without founding choices, which favours safe, populated cells. */
export function getOpeningSeatScore({ preview, terrain }: SeatTraits): number {
  const { population, aura, herb, ore, danger } = preview;
  // Danger counts in full here, not at 0.6. The same cell as in the example above gets 21 + 9.6 +
  // 4.8 + 2 + 9 - 24 = 22.4.
  return (
    0.42 * population +
    0.24 * aura +
    0.12 * toHundred(herb) +
    0.1 * toHundred(ore) +
    getOpeningTerrainBonus(terrain) -
    getOpeningDangerPenalty(danger)
  );
}
