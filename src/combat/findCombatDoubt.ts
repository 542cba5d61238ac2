import type { DiscipleRecord } from '../members/DiscipleRecord';
import { getHighestTier } from '../members/DiscipleTypes';
import { calculateDiscipleCombatPower, sumPower } from '../members/stats/CombatPowerService';

/** What a team lacks: a fighter of the enemy's major realm, power in total, or power in its single members. */
export type CombatDoubt = 'realm' | 'total' | 'single';

/** In a thousand trial battles against the holders of cells, no team with this lead has lost. */
const SAFE_LEAD = 1.2;
/** The lead in total power that comes to the same when all fighters are equal. */
const SAFE_TOTAL_LEAD = 1.5;

/**
 * The sum of powers misleads, since a weak attack hardly gets through a strong defence: nineteen fighters can lose to
 * three who have a third of their total. So each fighter counts with the square of its power.
 */
function measureStrength(fighters: readonly DiscipleRecord[]): number {
  return Math.hypot(...fighters.map(fighter => calculateDiscipleCombatPower(fighter)));
}

/** Why an attack can't be recommended, or null if it can. `boost` is what a team formation makes of the team's power. */
export function findCombatDoubt(
  team: readonly DiscipleRecord[],
  enemies: readonly DiscipleRecord[],
  boost = 1,
): CombatDoubt | null {
  if (boost * measureStrength(team) >= SAFE_LEAD * measureStrength(enemies)) return null;
  if (getHighestTier(team) < getHighestTier(enemies)) return 'realm';
  return boost * sumPower(team) < SAFE_TOTAL_LEAD * sumPower(enemies) ? 'total' : 'single';
}
