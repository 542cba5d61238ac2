import { toWholeNumber } from '../../base/rounding';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../DiscipleRecord';
import { getMajorRealmTier } from '../DiscipleTypes';

/** Years, from 筑基 to 大罗金仙. */
export const MAJOR_REALM_BASE_LIFESPANS: readonly number[] = Object.freeze([
  150, 300, 500, 1000, 2000, 3000, 4000, 5000, 9100, 11700, 14300, 16900, 19500, 23400, 26000, 32500,
]);

export function getMajorRealmBaseLifespan(realm: number): number {
  const index = toWholeNumber(realm);
  const tier = getMajorRealmTier(index);
  if (tier > 0) return MAJOR_REALM_BASE_LIFESPANS[Math.min(MAJOR_REALM_BASE_LIFESPANS.length, tier) - 1];
  return index === 0 ? 65 : 85 + 2 * index;
}

/** The lifespan in years for a realm and bone root. A random source that returns 0 gives the minimum. */
export function generateLifespan(
  realm: number,
  boneRoot: number,
  random: () => number = Time.random,
): number {
  const boneRootFactor = toWholeNumber(realm) === 0 ? 1 : 1 + 0.004 * boneRoot;
  return Math.round(getMajorRealmBaseLifespan(realm) * boneRootFactor * (1 + 0.1 * random()));
}

/**
 * Raises the lifespan to what the realm and bone root give, less the years lost to failed tribulations, and returns the
 * years gained. Without a random source this is the minimum.
 */
export function raiseToNaturalLifespan(member: DiscipleRecord, random: () => number = () => 0): number {
  const natural = generateLifespan(member.realm, member.boneRoot, random);
  const years = Math.max(0, natural - (member.tribulationLifespanLoss ?? 0) - member.lifespan);
  member.lifespan += years;
  return years;
}
