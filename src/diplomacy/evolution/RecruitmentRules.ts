import { fnv1a32, npcHash, npcRoll } from '../../base/random';
import { APTITUDE_TIERS, type AptitudeTier, getAptitudeTierRank } from '../../members/npc/AptitudeTier';
import type { ForceDefinition } from '../../world/forces/ForceCatalog';
import { getForceRosterStructure } from '../../world/rosters/ForceRosterStructureTable';

export const RECRUIT_INTERVAL_MONTHS = 120;

/** The chance of each tier or a lower one. */
const CUMULATIVE_TIER_CHANCES: readonly number[] = [0.6, 0.85, 0.95, 0.985, 0.998, 1];
const TIER_SALT = 3000;

/** A force recruits until it has this many living members. Annexation and defectors can take it higher. */
export function getRosterCapacity({ level }: Pick<ForceDefinition, 'level'>): number {
  return getForceRosterStructure(level).total[1];
}

/** The first month after `month` in the cycle of passes that includes `cycleMonth`. */
export function getNextRecruitMonth(cycleMonth: number, month: number): number {
  const cycles = Math.floor((month - cycleMonth) / RECRUIT_INTERVAL_MONTHS) + 1;
  return cycleMonth + cycles * RECRUIT_INTERVAL_MONTHS;
}

/** Spreads the passes of all forces evenly over the cycle. */
export function getStaggeredCycleMonth(forceIndex: number, forceCount: number): number {
  return Math.floor((forceIndex * RECRUIT_INTERVAL_MONTHS) / forceCount) + 1;
}

export function getRecruitSeed(forceId: string, setupSeed: number, sequence: number): number {
  return npcHash(fnv1a32(forceId, setupSeed), sequence);
}

export function getRecruitTier({ level }: Pick<ForceDefinition, 'level'>, seed: number): AptitudeTier {
  const roll = npcRoll(seed, TIER_SALT);
  const rank = CUMULATIVE_TIER_CHANCES.findIndex(chance => roll < chance);
  return APTITUDE_TIERS[Math.min(rank, getAptitudeTierRank(getForceRosterStructure(level).maxTier))];
}
