import { clamp } from '../../base/rounding';
import {
  getDaoHeartBreakthroughBonus,
  getPlayerBreakthroughSuccessRate,
  getTribulationFailureLifespanLoss,
  isBreakthroughGate,
  isTribulationPreparationGate,
} from '../../members/cultivation/CultivationMath';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getMajorRealmTier, MAX_REALM_INDEX } from '../../members/DiscipleTypes';
import {
  getEffectiveDaoHeart,
  getEffectiveRealmCeiling,
  getEffectiveSpiritRootTrait,
} from '../../members/stats/DiscipleEffectiveStats';
import { getTalentAdjustedHealingMonths } from '../../members/talents/TalentEffectService';
import { getPillBreakthroughEffect, UNAIDED_BREAKTHROUGH } from './BreakthroughPillTable';
import { FULL_CULTIVATION } from './CultivationProgress';
import { isHeldAtCeiling } from './isHeldAtCeiling';

export interface BreakthroughFailurePenalty {
  keepCultivationPercent: number;
  injuredMonths: number;
  /** In years. */
  lifespanLoss: number;
  willExhaustLifespan: boolean;
}

/** The terms of a success rate. Rates, bonuses and the penalty are in percent. */
export interface BreakthroughRateBreakdown {
  /** How many major realms the ceiling lies above the target realm. */
  realmMargin: number;
  baseRate: number;
  /** The effective dao heart, without the pill. */
  daoHeart: number;
  /** What the dao heart adds to the rate, the pill's dao heart included. */
  daoHeartBonus: number;
  /** The dao heart that the pill adds. */
  pillDaoHeartBonus: number;
  pillSuccessBonus: number;
  spiritRootRisk: number;
  tribulationRiskPenalty: number;
  /** The base rate and the dao heart bonus alone. */
  personalRate: number;
  rawRate: number;
  finalRate: number;
  cappedAt95: boolean;
}

const MAX_RATE = 95;
const MAX_TRIBULATION_PENALTY = 20;
const RISK_PER_PENALTY_POINT = 5;

export function getBreakthroughBlockReason(member: DiscipleRecord): string | null {
  if (member.status === 'injured') return '受伤静养中，无法突破';
  if (member.cultivation < FULL_CULTIVATION) return '修为尚未修满';
  if (member.realm >= MAX_REALM_INDEX || isHeldAtCeiling(member)) return '已达境界上限，无法突破';
  return isBreakthroughGate(member.realm) && member.status !== 'fallen' ? null : '当前不在突破关口';
}

/** For a member who cannot break through, only the dao heart and the risk are filled in. */
export function computeRateBreakdown(
  member: DiscipleRecord,
  pillId?: string | null,
): BreakthroughRateBreakdown {
  const daoHeart = getEffectiveDaoHeart(member);
  const spiritRootRisk = Math.max(0, Math.round(getEffectiveSpiritRootTrait(member, 'risk')));
  const tribulationRiskPenalty = isTribulationPreparationGate(member.realm)
    ? Math.min(MAX_TRIBULATION_PENALTY, Math.round(spiritRootRisk / RISK_PER_PENALTY_POINT))
    : 0;
  const traits = { daoHeart, spiritRootRisk, tribulationRiskPenalty };
  if (getBreakthroughBlockReason(member) !== null) {
    const bonuses = { daoHeartBonus: 0, pillDaoHeartBonus: 0, pillSuccessBonus: 0 };
    const rates = { baseRate: 0, personalRate: 0, rawRate: 0, finalRate: 0 };
    return { ...traits, ...bonuses, ...rates, realmMargin: 0, cappedAt95: false };
  }

  const pill = getPillBreakthroughEffect(pillId) ?? UNAIDED_BREAKTHROUGH;
  const target = member.realm + 1;
  // Only a tribulation can lead above the ceiling.
  const ceiling = Math.max(getEffectiveRealmCeiling(member), target);
  const aidedDaoHeart = daoHeart + pill.daoHeartBonus;
  const baseRate = getPlayerBreakthroughSuccessRate(target, ceiling, 0);
  const daoHeartBonus = getDaoHeartBreakthroughBonus(aidedDaoHeart);
  const rawRate = baseRate + daoHeartBonus + pill.successBonus - tribulationRiskPenalty;
  return {
    ...traits,
    realmMargin: getMajorRealmTier(ceiling) - getMajorRealmTier(target),
    baseRate,
    daoHeartBonus,
    pillDaoHeartBonus: pill.daoHeartBonus,
    pillSuccessBonus: pill.successBonus,
    personalRate: getPlayerBreakthroughSuccessRate(target, ceiling, aidedDaoHeart),
    rawRate,
    finalRate: clamp(rawRate, 0, MAX_RATE),
    cappedAt95: rawRate > MAX_RATE,
  };
}

export function computeFailurePenalty(
  member: DiscipleRecord,
  pillId?: string | null,
): BreakthroughFailurePenalty {
  const { keepCultivationPercent, injuredMonths } = getPillBreakthroughEffect(pillId) ?? UNAIDED_BREAKTHROUGH;
  const lifespanLoss = getTribulationFailureLifespanLoss(member.realm);
  return {
    keepCultivationPercent,
    injuredMonths: injuredMonths > 0 ? getTalentAdjustedHealingMonths(member, injuredMonths) : 0,
    lifespanLoss,
    willExhaustLifespan: lifespanLoss > 0 && member.lifespan - lifespanLoss <= member.age,
  };
}
