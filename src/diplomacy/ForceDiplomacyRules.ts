/*
 * Computes what a diplomatic mission gains and what its gift costs. The envoy's skill sets a base
 * gain and a gift adds a bonus for its tier. This planned gain ignores the present favour; the
 * actual gain is then limited by the room left below the action's cap.
 */
import { clamp } from '../base/rounding';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../members/stats/DiscipleEffectiveStats';
import type { DiplomacyAction, DiplomacyGiftTier } from '../tasks/TaskEntry';
import type { ForceDefinition } from '../world/forces/ForceCatalog';

/** Plain visits and gift visits share this cooldown. */
export const FORCE_DIPLOMACY_VISIT_COOLDOWN_MONTHS = 120;
export const FORCE_DIPLOMACY_TRADE_NEGOTIATION_COOLDOWN_MONTHS = 120;
export const FORCE_DIPLOMACY_VISIT_RELATION_CAP = 60;
export const FORCE_DIPLOMACY_GIFT_RELATION_CAP = 80;
/** Below this favour a force receives only envoys who bring a gift. */
export const FORCE_DIPLOMACY_VISIT_MIN_FAVOR = -40;

export const FORCE_DIPLOMACY_GIFT_TIER_NAMES = Object.freeze({
  small: '薄礼',
  medium: '厚礼',
  large: '重礼',
});
export const FORCE_DIPLOMACY_GIFT_BONUS = Object.freeze({ small: 5, medium: 10, large: 15 });
export const FORCE_DIPLOMACY_GIFT_COST_MULTIPLIER = Object.freeze({ small: 1, medium: 3, large: 6 });

export function getForceDiplomacyVisitGain(envoy: DiscipleRecord): number {
  // Skill 57 gives 5. Below 20 the minimum of 2 applies, and from 100 on the maximum of 10.
  return clamp(Math.floor(getEffectiveDiscipleSkill(envoy, 'waiwu') / 10), 2, 10);
}

export function getForceDiplomacyPlannedGain(
  envoy: DiscipleRecord,
  action: DiplomacyAction,
  tier?: DiplomacyGiftTier,
): number {
  // The bonus comes on top of the clamped visit gain, so a large gift can reach 25. A tier passed
  // with another action is ignored.
  return (
    getForceDiplomacyVisitGain(envoy) + (action === 'gift' && tier ? FORCE_DIPLOMACY_GIFT_BONUS[tier] : 0)
  );
}

export function getForceDiplomacyRelationCap(action: DiplomacyAction): number {
  return action === 'gift' ? FORCE_DIPLOMACY_GIFT_RELATION_CAP : FORCE_DIPLOMACY_VISIT_RELATION_CAP;
}

export function getForceDiplomacyActualGain(
  favor: number,
  plannedGain: number,
  action: DiplomacyAction,
): number {
  // At favour 75, a gift planned at 20 gains 80 - 75 = 5. Favour above the cap gives 0, so it
  // isn't lowered.
  return Math.max(0, Math.min(Math.floor(plannedGain), getForceDiplomacyRelationCap(action) - favor));
}

export function getForceDiplomacyGiftLingShiCost(force: ForceDefinition, tier: DiplomacyGiftTier): number {
  // The price doubles with each level from 1 to 12: a medium gift at level 6 costs 100 * 32 * 3 =
  // 9600.
  return 100 * 2 ** (clamp(Math.floor(force.level), 1, 12) - 1) * FORCE_DIPLOMACY_GIFT_COST_MULTIPLIER[tier];
}
