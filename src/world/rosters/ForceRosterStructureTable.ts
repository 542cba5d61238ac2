import type { Weighted } from '../../base/random';
import { APTITUDE_TIERS, type AptitudeTier } from '../../members/npc/AptitudeTier';
import type { ForcePostCategory } from './ForcePosts';

/** Both limits are included. */
export type CountRange = readonly [lowest: number, highest: number];

export interface ForceRosterRealmBand {
  /** [0, 0] marks the last band, which takes all remaining members. */
  readonly count: CountRange;
  readonly realms: CountRange;
}

export interface ForceRosterTierBucket {
  readonly minRealm: number;
  readonly tiers: readonly Weighted<AptitudeTier>[];
}

/** The size of a force's roster and the distribution of its members over posts, realms and aptitudes. */
export interface ForceRosterStructure {
  readonly total: CountRange;
  readonly supreme: CountRange;
  readonly high: CountRange;
  readonly manager: CountRange;
  readonly core: CountRange;
  /** Shares of the total. */
  readonly outerRatio: CountRange;
  /** From the highest realms down. */
  readonly bands: readonly ForceRosterRealmBand[];
  readonly maxTier: AptitudeTier;
  readonly tierBuckets: readonly ForceRosterTierBucket[];
  /** The chance that a member follows the force's own craft. */
  readonly specialtyBias: Readonly<Record<ForcePostCategory, number>>;
}

/** The highest realm at which a member of each tier is generated. Members may grow beyond it. */
export const ROSTER_REALM_LIMITS: Readonly<Record<AptitudeTier, number>> = Object.freeze({
  T1: 5,
  T2: 11,
  T3: 22,
  T4: 39,
  T5: 64,
  T6: 89,
});

/** The lowest aptitude tier that can reach a realm. */
export function getLowestTierForRealm(realm: number): AptitudeTier {
  return APTITUDE_TIERS.find(tier => ROSTER_REALM_LIMITS[tier] >= realm) ?? 'T6';
}

/** The minimum share of a roster in the lowest two major realms, so that a force has a next generation. */
export const LOW_REALM_SHARE = 0.35;
export const HIGHEST_LOW_REALM = 14;

const TIER_BUCKET_ROWS: readonly (readonly [number, Readonly<Partial<Record<AptitudeTier, number>>>])[] = [
  [1, { T1: 65, T2: 33, T3: 2 }],
  [6, { T2: 90, T3: 10 }],
  [12, { T3: 85, T4: 15 }],
  [24, { T4: 90, T5: 10 }],
  [36, { T4: 90, T5: 10 }],
  [40, { T5: 90, T6: 10 }],
  [50, { T5: 80, T6: 20 }],
  [65, { T6: 100 }],
];
const TIER_BUCKETS: readonly ForceRosterTierBucket[] = Object.freeze(
  TIER_BUCKET_ROWS.map(([minRealm, weights]) => ({
    minRealm,
    tiers: Object.entries(weights).map(([tier, weight]) => ({ value: tier as AptitudeTier, weight })),
  })),
);
const SPECIALTY_BIAS = Object.freeze({ head: 1, high: 1, manager: 1, core: 0.75, outer: 0.6, base: 0.45 });

/** Count and realms of a band: lowest and highest of each. */
type BandRow = readonly [number, number, number, number];

function describeLevel(
  total: CountRange,
  mostSupreme: number,
  maxTier: AptitudeTier,
  highestFillRealm: number,
  bands: readonly BandRow[],
): ForceRosterStructure {
  return Object.freeze<ForceRosterStructure>({
    total,
    supreme: [0, mostSupreme],
    high: [1, 3],
    manager: [2, 4],
    core: [3, 5],
    outerRatio: [0.18, 0.3],
    bands: [...bands, [0, 0, 1, highestFillRealm] as const].map(([fewest, most, lowest, highest]) => ({
      count: [fewest, most],
      realms: [lowest, highest],
    })),
    maxTier,
    tierBuckets: TIER_BUCKETS,
    specialtyBias: SPECIALTY_BIAS,
  });
}

export const FORCE_ROSTER_STRUCTURES: Readonly<Record<number, ForceRosterStructure>> = Object.freeze({
  1: describeLevel([15, 20], 0, 'T3', 9, [[1, 2, 10, 11]]),
  2: describeLevel([20, 30], 1, 'T4', 9, [
    [0, 1, 20, 20],
    [2, 4, 15, 19],
    [5, 8, 10, 14],
  ]),
  3: describeLevel([25, 35], 1, 'T4', 9, [
    [1, 2, 25, 27],
    [2, 3, 20, 24],
    [3, 5, 15, 19],
    [3, 5, 10, 14],
  ]),
  4: describeLevel([30, 40], 1, 'T4', 9, [
    [1, 2, 30, 32],
    [2, 3, 25, 29],
    [3, 4, 20, 24],
    [3, 5, 15, 19],
    [3, 4, 10, 14],
  ]),
  5: describeLevel([35, 45], 1, 'T4', 14, [
    [1, 2, 33, 34],
    [2, 3, 30, 34],
    [3, 4, 25, 29],
    [3, 5, 20, 24],
    [4, 6, 15, 19],
  ]),
  6: describeLevel([40, 55], 1, 'T5', 14, [
    [1, 2, 38, 39],
    [2, 3, 35, 39],
    [3, 4, 30, 34],
    [3, 5, 25, 29],
    [3, 5, 20, 24],
    [3, 5, 15, 19],
  ]),
  7: describeLevel([50, 65], 2, 'T5', 14, [
    [1, 1, 43, 44],
    [1, 1, 40, 42],
    [3, 4, 35, 39],
    [4, 6, 30, 34],
    [5, 7, 25, 29],
    [5, 6, 20, 24],
  ]),
  8: describeLevel([65, 80], 2, 'T5', 14, [
    [1, 1, 48, 49],
    [1, 2, 45, 47],
    [1, 2, 40, 44],
    [3, 5, 35, 39],
    [5, 7, 30, 34],
    [5, 8, 25, 29],
    [6, 8, 20, 24],
  ]),
  9: describeLevel([80, 100], 2, 'T5', 14, [
    [1, 2, 50, 54],
    [2, 3, 45, 49],
    [3, 5, 40, 44],
    [4, 7, 35, 39],
    [6, 10, 30, 34],
    [8, 12, 25, 29],
    [8, 10, 20, 24],
  ]),
  10: describeLevel([100, 130], 2, 'T6', 14, [
    [0, 1, 60, 60],
    [1, 2, 55, 59],
    [2, 3, 50, 54],
    [3, 5, 45, 49],
    [4, 7, 40, 44],
    [6, 9, 35, 39],
    [8, 12, 30, 34],
    [10, 16, 25, 29],
  ]),
  11: describeLevel([130, 170], 2, 'T6', 14, [
    [1, 1, 70, 74],
    [1, 1, 60, 64],
    [1, 2, 55, 59],
    [3, 5, 50, 54],
    [4, 7, 45, 49],
    [6, 10, 40, 44],
    [8, 12, 35, 39],
    [12, 18, 25, 34],
  ]),
  12: describeLevel([170, 220], 2, 'T6', 14, [
    [0, 1, 80, 89],
    [1, 1, 75, 79],
    [1, 2, 70, 74],
    [1, 2, 65, 69],
    [2, 3, 60, 64],
    [2, 4, 55, 59],
    [3, 5, 50, 54],
    [4, 7, 45, 49],
    [6, 10, 40, 44],
    [10, 16, 30, 39],
  ]),
});

const FALLBACK_LEVEL = 11;

export function getForceRosterStructure(level: number): ForceRosterStructure {
  return FORCE_ROSTER_STRUCTURES[level] ?? FORCE_ROSTER_STRUCTURES[FALLBACK_LEVEL];
}

export function isFillBand({ count }: ForceRosterRealmBand): boolean {
  return count[0] === 0 && count[1] === 0;
}
