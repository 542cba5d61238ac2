/*
 * Turns a formation plate into changes of a team's combat stats, of the damage it takes and of its
 * power figures. resolveActiveTeamFormation picks the formation first, and its result, which may
 * be null, goes to the other functions, which then leave their input as it is. On the player side
 * the formation raises stats or cuts the damage taken; on the enemy side only `suppress` has an
 * effect. A member's power runs from the derived final stats through the formation to the combat
 * power, and a team's power is the sum over its members.
 */
import { type ArrayPlateDefinition, getArrayPlateDefinition } from '../../catalogs/recipes/ArrayPlateCatalog';
import type { TeamFormationType } from '../../catalogs/recipes/FormationTypes';
import type { DiscipleRecord } from '../DiscipleRecord';
import { calculateCombatPower, calculateCombatPowerBreakdown } from './CombatPowerService';
import { deriveFinalCombatStats, type FinalCombatStats } from './FinalCombatStatsService';

/** `player` is the team that carries the plate. */
export type CombatSide = 'player' | 'enemy';

type ScaledStat = 'hp' | 'attack' | 'defense' | 'speed';

/** The lower limit of a formation's weakening factor. */
const MIN_FACTOR = 0.05;

/** What a formation raises on its own side. */
const RAISED_STATS: Readonly<Partial<Record<TeamFormationType, readonly ScaledStat[]>>> = {
  unite_strike: ['attack'],
  empower: ['hp', 'attack', 'defense'],
  swift: ['speed'],
};
/**
 * Applied to the enemy side only, by a `suppress` formation.
 */
const SUPPRESSED_STATS: readonly ScaledStat[] = ['hp', 'attack', 'defense', 'speed'];

/** The percent of a formation of the given type, 0 for any other. */
function percentOf(formation: ArrayPlateDefinition | null, type: TeamFormationType): number {
  // A missing or negative percent counts as 0, so callers can read 0 as "no effect".
  return formation?.formationType === type ? Math.max(0, formation.percentEffect ?? 0) : 0;
}

function scaleStats(stats: FinalCombatStats, keys: readonly ScaledStat[], factor: number): FinalCombatStats {
  // Rounding comes before the floor: hp, attack and speed stay at 1 or more, while defense may
  // drop to 0. An attack of 101 at factor 1.15 gives 116.15 and so 116.
  const scaled = keys.map(key => [key, Math.max(key === 'defense' ? 0 : 1, Math.round(stats[key] * factor))]);
  return { ...stats, ...Object.fromEntries(scaled) };
}

/** The formation that a plate gives a team; null for a non-team plate or an empty team. */
export function resolveActiveTeamFormation(
  productId: string | null | undefined,
  memberCount: number,
): ArrayPlateDefinition | null {
  // An empty team gets null without a catalog lookup.
  const plate = memberCount >= 1 ? getArrayPlateDefinition(productId) : null;
  return plate?.formationClass === 'team' ? plate : null;
}

export function applyTeamFormationToCombatStats(
  stats: FinalCombatStats,
  formation: ArrayPlateDefinition | null,
  side: CombatSide,
): FinalCombatStats {
  const percent = Math.max(0, formation?.percentEffect ?? 0);
  if (!formation || percent === 0) return stats;
  if (side === 'player') {
    const raised = RAISED_STATS[formation.formationType as TeamFormationType];
    // A `defend` formation has no entry in the table, so the stats come back unchanged; it works
    // through getTeamFormationDamageTakenMultiplier instead.
    return raised ? scaleStats(stats, raised, 1 + percent / 100) : stats;
  }
  if (formation.formationType !== 'suppress') return stats;
  // A percent of 100 would give a factor of 0; the limit keeps a twentieth of each stat.
  return scaleStats(stats, SUPPRESSED_STATS, Math.max(MIN_FACTOR, 1 - percent / 100));
}

/** The factor on every hit that a member of the side takes. */
export function getTeamFormationDamageTakenMultiplier(
  formation: ArrayPlateDefinition | null,
  side: CombatSide,
): number {
  return side === 'player' ? Math.max(MIN_FACTOR, 1 - percentOf(formation, 'defend') / 100) : 1;
}

/** Damage reduction counts as proportionally longer survival. */
export function calculateTeamFormationStatsPower(
  stats: FinalCombatStats,
  formation: ArrayPlateDefinition | null,
  side: CombatSide,
): number {
  const adjusted = applyTeamFormationToCombatStats(stats, formation, side);
  const damageTaken = getTeamFormationDamageTakenMultiplier(formation, side);
  // Without damage reduction the ordinary combat power applies, so the split into offense and
  // survival is needed only below this line.
  if (damageTaken === 1) return calculateCombatPower(adjusted);
  const { offense, survival } = calculateCombatPowerBreakdown(adjusted);
  // With offense 500, survival 900 and 10 percent less damage taken, survival counts as 900 / 0.9
  // = 1000 and the power is 1500. The divisor can't be 0, because the multiplier never falls below
  // MIN_FACTOR.
  return Math.max(1, Math.round(offense + survival / damageTaken));
}

export function calculateTeamFormationMemberPower(
  member: DiscipleRecord,
  formation: ArrayPlateDefinition | null,
): number {
  return calculateTeamFormationStatsPower(deriveFinalCombatStats(member), formation, 'player');
}

export function calculateTeamFormationPower(
  members: readonly DiscipleRecord[],
  formation: ArrayPlateDefinition | null,
): number {
  // Each member's power is rounded before it is added; an empty team gives 0.
  return members.reduce((sum, member) => sum + calculateTeamFormationMemberPower(member, formation), 0);
}

/** Not rounded. */
export function applyTeamFormationToEnemyPower(
  enemyPower: number,
  formation: ArrayPlateDefinition | null,
): number {
  const percent = percentOf(formation, 'suppress');
  // From 100 percent upwards the product is 0 or less, and the result stays at 1.
  return percent > 0 ? Math.max(1, enemyPower * (1 - percent / 100)) : enemyPower;
}

/** Not rounded. */
export function applyTeamFormationMovementSpeed(
  speed: number,
  formation: ArrayPlateDefinition | null,
): number {
  const percent = percentOf(formation, 'swift');
  return percent > 0 ? Math.max(1, speed * (1 + percent / 100)) : speed;
}
