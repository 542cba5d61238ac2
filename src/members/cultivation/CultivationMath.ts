import { clamp } from '../../base/rounding';
import { FIRST_MAJOR_REALM, getMajorRealmTier, MAX_REALM_INDEX } from '../DiscipleTypes';

// Points are months of cultivation at a speed of 100 percent.
export const MORTAL_ENTRY_POINTS = 24;
/** The points needed from each layer of Qi refining to the next. */
export const QI_REFINEMENT_POINTS: readonly number[] = Object.freeze([24, 36, 36, 48, 48, 60, 72, 84]);
export const QI_TO_FOUNDATION_POINTS = 120;
/** The points needed per stage within each major realm. */
export const MAJOR_REALM_MINOR_POINTS: readonly number[] = Object.freeze([
  72, 84, 192, 348, 660, 1116, 1632, 2232, 2700, 3060, 3420, 3720, 3960, 4200, 4440, 4800,
]);
/** The cost of a major realm's last stage, relative to its other stages. */
export const BREAKTHROUGH_POINT_MULTIPLIER = 3;
export const DEFAULT_ENVIRONMENT_AURA = 50;
export const MIN_SPEED_PERCENT = 10;
/** The first realm that ends in a tribulation: 渡劫大圆满. Beyond it, progress no longer depends on aptitude. */
export const TRIBULATION_PERFECTION_REALM = 49;

const LAST_QI_LAYER = FIRST_MAJOR_REALM - 1;

/** Whether the next realm begins a major one. */
export function isBreakthroughGate(realm: number): boolean {
  return getMajorRealmTier(realm + 1) > getMajorRealmTier(realm);
}

/** Tribulation gates ignore the realm ceiling, and failing one costs lifespan. */
export function isTribulationPreparationGate(realm: number): boolean {
  return realm >= TRIBULATION_PERFECTION_REALM && realm < MAX_REALM_INDEX && isBreakthroughGate(realm);
}

export function requiredPointsForAdvance(realm: number): number {
  if (realm <= 0) return MORTAL_ENTRY_POINTS;
  if (realm < LAST_QI_LAYER) return QI_REFINEMENT_POINTS[realm - 1];
  if (realm === LAST_QI_LAYER) return QI_TO_FOUNDATION_POINTS;
  const tier = Math.min(MAJOR_REALM_MINOR_POINTS.length, getMajorRealmTier(realm));
  const points = MAJOR_REALM_MINOR_POINTS[tier - 1];
  return isBreakthroughGate(realm) ? points * BREAKTHROUGH_POINT_MULTIPLIER : points;
}

export function computeRootSpeedBonus(cultivationTrait: number): number {
  return 2 * (cultivationTrait - 50);
}

export function computeInsightSpeedBonus(insight: number): number {
  return Math.ceil(insight / 2);
}

export function computeEnvironmentSpeedBonus(aura: number): number {
  return 2 * (aura - DEFAULT_ENVIRONMENT_AURA);
}

/** Cultivation slows down in the last steps below the ceiling. */
export function computeBottleneckSpeedPenalty(stepsLeft: number): number {
  if (stepsLeft >= 5) return 0;
  if (stepsLeft >= 3) return -40;
  return stepsLeft >= 1 ? -70 : 0;
}

/** Percentage points, each added to the base speed of 100. */
export interface CultivationSpeedFactors {
  root: number;
  insight: number;
  environment: number;
  bottleneck?: number;
  talent?: number;
  position?: number;
  stone?: number;
  pill?: number;
  policy?: number;
  sectBlessing?: number;
}

export function computeSpeedPercent(factors: CultivationSpeedFactors): number {
  const { root, insight, environment, bottleneck = 0, talent = 0, position = 0 } = factors;
  const { stone = 0, pill = 0, policy = 0, sectBlessing = 0 } = factors;
  const sum =
    100 +
    root +
    insight +
    environment +
    bottleneck +
    talent +
    position +
    stone +
    pill +
    policy +
    sectBlessing;
  return Math.max(MIN_SPEED_PERCENT, Math.round(sum * 10) / 10);
}

export function getForceEnvironmentAura(forceLevel: number): number {
  return DEFAULT_ENVIRONMENT_AURA + 3 * Math.max(0, forceLevel - 1);
}

/** Indexed by the major tier of the target realm. */
const NPC_BREAKTHROUGH_CHANCES: readonly number[] = [
  0, 0.8, 0.65, 0.55, 0.45, 0.38, 0.3, 0.24, 0.19, 0.15, 0.12, 0.095, 0.075, 0.06, 0.048, 0.038, 0.03,
];

/** The breakthrough chance of an NPC, from 0 to 1. */
export function getBreakthroughSuccessRate(targetRealm: number, forceLevel: number, ceiling: number): number {
  if (targetRealm > ceiling) return 0;
  const tier = Math.min(NPC_BREAKTHROUGH_CHANCES.length - 1, getMajorRealmTier(targetRealm));
  const chance = NPC_BREAKTHROUGH_CHANCES[tier] * (0.45 + 0.05 * Math.max(0, forceLevel - 1));
  return clamp(chance, 0.01, 0.95);
}

/** Indexed by how many major realms the ceiling lies above the target realm. */
const PLAYER_BREAKTHROUGH_PERCENTS: readonly number[] = [20, 30, 40, 50];

/** In percentage points. */
export function getDaoHeartBreakthroughBonus(daoHeart: number): number {
  return 2 * Math.floor(Math.max(0, daoHeart) / 10);
}

/** The chance of a sect member in percent, before pills and the risk of tribulations. */
export function getPlayerBreakthroughSuccessRate(
  targetRealm: number,
  ceiling: number,
  daoHeart: number,
): number {
  if (targetRealm > ceiling) return 0;
  const margin = getMajorRealmTier(ceiling) - getMajorRealmTier(targetRealm);
  const base = PLAYER_BREAKTHROUGH_PERCENTS[Math.min(PLAYER_BREAKTHROUGH_PERCENTS.length - 1, margin)];
  return Math.min(95, base + getDaoHeartBreakthroughBonus(daoHeart));
}

/** In years. */
export function getTribulationFailureLifespanLoss(realm: number): number {
  if (!isTribulationPreparationGate(realm)) return 0;
  return 50 * (getMajorRealmTier(realm) - getMajorRealmTier(TRIBULATION_PERFECTION_REALM) + 1);
}
