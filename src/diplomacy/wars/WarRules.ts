import { fnv1a32 } from '../../base/random';
import { clamp } from '../../base/rounding';
import { type ForceDefinition, getForceDefinition } from '../../world/forces/ForceCatalog';
import type { TerrainCategory } from '../../world/terrain/TerrainCategory';

/** The least and the most months, inclusive. */
export type MonthRange = readonly [min: number, max: number];

export interface WarStrength {
  readonly power: number;
  readonly maxMemberPower: number;
}

export const MAX_ACTIVE_WARS = 4;
export const MAX_BORDER_TARGETS_TO_EVALUATE = 8;
export const TRUCE_MONTHS: MonthRange = [48, 60];

export const TERRAIN_DEFENSE_MULTIPLIERS: Readonly<Record<TerrainCategory, number>> = Object.freeze({
  plain: 1,
  hill: 1.06,
  mountain: 1.14,
  forest: 1.08,
  wetland: 1.05,
  desert: 1.03,
  snowfield: 1.07,
  glacier: 1.1,
  volcano: 1.12,
  canyon: 1.1,
  coast: 1.02,
  water: 1,
});

const MIN_STRONGEST_MEMBER_RATIO = 0.78;
const MIN_WIN_CHANCE = 0.22;
const MAX_WIN_CHANCE = 0.84;
const MAX_INJURIES_PER_SIDE = 24;

/** From 0 to 1, both included. Every roll of a war hashes a key, so a slot replays the same wars. */
export function unitRoll(key: string): number {
  return fnv1a32(key) / 0xffffffff;
}

export function isNonAggressive(force: ForceDefinition | null): boolean {
  return force?.type === 'merchant' || force?.type === 'escort';
}

/** Families and dynasties stay out of the wars between forces. */
export function canBeWarTarget(force: ForceDefinition): boolean {
  return force.type === 'sect' || isNonAggressive(force);
}

/** Merchants and escorts never attack, and only demonic sects attack them. */
export function canNpcAttackParty(attackerId: string, targetId?: string): boolean {
  const attacker = getForceDefinition(attackerId);
  if (isNonAggressive(attacker)) return false;
  if (!isNonAggressive(getForceDefinition(targetId))) return true;
  return attacker?.type === 'sect' && attacker.alignment === 'demonic';
}

/** An attacker needs both the larger army and a champion who can face the defenders' best. */
export function isAttackSensible(
  attackers: WarStrength,
  defenders: WarStrength,
  defenderPower: number,
  ratio: number,
): boolean {
  return (
    attackers.power >= defenderPower * ratio &&
    attackers.maxMemberPower >= defenders.maxMemberPower * MIN_STRONGEST_MEMBER_RATIO
  );
}

export function getWinChance(attackerPower: number, defenderPower: number): number {
  return clamp(attackerPower / (attackerPower + defenderPower), MIN_WIN_CHANCE, MAX_WIN_CHANCE);
}

/** At least one member of a side that has any. */
export function selectInjuredIds(ids: readonly string[], fraction: number, salt: string): string[] {
  return ids
    .map(id => ({ id, order: fnv1a32(`${salt}:${id}`) }))
    .sort((a, b) => a.order - b.order)
    .slice(0, clamp(Math.ceil(ids.length * fraction), 1, MAX_INJURIES_PER_SIDE))
    .map(({ id }) => id);
}

/** The chance that a hostile neighbour declares war on the player when it has the opportunity. */
export function getDeclarationChance(favor: number): number {
  if (favor >= -40) return 0.1;
  if (favor >= -60) return 0.3;
  return favor >= -80 ? 0.6 : 0.9;
}
