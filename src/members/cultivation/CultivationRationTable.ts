import {
  DISCIPLE_IDENTITY_NAMES,
  type DiscipleIdentity,
  getMajorRealmTier,
  HOLY_SON_POSITION,
} from '../DiscipleTypes';

/** Spirit stones that one cultivator needs a month, from mortals and Qi refining up to the last major realm. */
export const MAJOR_REALM_MONTHLY_DEMAND: readonly number[] = Object.freeze([
  50, 100, 200, 500, 800, 1500, 3000, 10000, 30000, 60000, 100000, 200000, 400000, 700000, 1000000, 2000000,
  3000000,
]);
export const REALM_DEMAND_CAP_TIER = MAJOR_REALM_MONTHLY_DEMAND.length - 1;

/** Replaces the identity's multiplier for a member who has reached the realm ceiling. */
export const CAPPED_SUPPLY_MULTIPLIER = 1;

export interface IdentityRationScheme {
  readonly identity: DiscipleIdentity;
  readonly multiplier: number;
  readonly pillPolicy: 'none';
}

/** Families, dynasties, merchants and escorts share these nine ranks, from ancestor down to servant. */
const OTHER_FORCE_RANK_MULTIPLIERS: readonly number[] = [3, 3, 3, 3, 2, 3, 2, 2, 1];
const OTHER_FORCE_PREFIX = /^(family|dynasty|merchant|escort)_/;

function buildSchemes(): Record<DiscipleIdentity, IdentityRationScheme> {
  const identities = Object.keys(DISCIPLE_IDENTITY_NAMES) as DiscipleIdentity[];
  const ranksSeen: Record<string, number> = {};
  const multiplierOf = (identity: DiscipleIdentity) => {
    const prefix = OTHER_FORCE_PREFIX.exec(identity)?.[1];
    if (!prefix) return 1;
    const rank = ranksSeen[prefix] ?? 0;
    ranksSeen[prefix] = rank + 1;
    return OTHER_FORCE_RANK_MULTIPLIERS[rank];
  };
  const schemes = identities.map(identity => [
    identity,
    Object.freeze({ identity, multiplier: multiplierOf(identity), pillPolicy: 'none' }),
  ]);
  return Object.fromEntries(schemes);
}

export const IDENTITY_RATION_SCHEMES: Readonly<Record<DiscipleIdentity, IdentityRationScheme>> =
  Object.freeze(buildSchemes());

export function getRealmMonthlyDemand(realm: number): number {
  return MAJOR_REALM_MONTHLY_DEMAND[Math.min(REALM_DEMAND_CAP_TIER, getMajorRealmTier(realm))];
}

export function computePromisedLingShi(identity: DiscipleIdentity, realm: number): number {
  return IDENTITY_RATION_SCHEMES[identity].multiplier * getRealmMonthlyDemand(realm);
}

/** The stipend's effect on cultivation speed. The ratio is the amount delivered divided by the realm's demand. */
export function computeStoneSupportModifier(satisfactionRatio: number): number {
  const ratio = Number.isFinite(satisfactionRatio) ? Math.max(0, satisfactionRatio) : 0;
  if (ratio < 1) return Math.round(-80 * (1 - ratio));
  return Math.min(30, Math.round(10 * (ratio - 1)));
}

const RANK_SPEED_BONUS: Readonly<Partial<Record<DiscipleIdentity, number>>> = {
  inner_disciple: 10,
  true_disciple: 20,
  elder: 25,
  peak_master: 30,
  sect_master: 35,
  supreme_elder: 35,
};
const HOLY_SON_SPEED_BONUS = 30;

export function getPositionCultivationSpeedBonus(
  identity: DiscipleIdentity,
  position: string | null | undefined,
): number {
  if (identity === 'true_disciple' && position?.trim() === HOLY_SON_POSITION) return HOLY_SON_SPEED_BONUS;
  return RANK_SPEED_BONUS[identity] ?? 0;
}
