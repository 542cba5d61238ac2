/*
 * Turns the state of a member into a cultivation speed in percent. The factors are gathered first,
 * then adjusted for travel or work, raised to a minimum, increased by formations and finally
 * halved by pregnancy; that order decides which parts a penalty touches. A member who cannot
 * cultivate gets 0 before any of this. Nothing here is stored except by refreshSpeed, which writes
 * the result to the member.
 */
import { roundTo } from '../../base/rounding';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import {
  type CultivationSpeedFactors,
  computeBottleneckSpeedPenalty,
  computeEnvironmentSpeedBonus,
  computeInsightSpeedBonus,
  computeRootSpeedBonus,
  computeSpeedPercent,
  DEFAULT_ENVIRONMENT_AURA,
  MIN_SPEED_PERCENT,
} from '../../members/cultivation/CultivationMath';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import {
  getEffectiveRealmCeiling,
  getEffectiveSpiritRootTrait,
} from '../../members/stats/DiscipleEffectiveStats';
import { getTalentSpeedEntries, getTalentTravelRelief } from '../../members/talents/TalentEffectService';
import { isSwitchingGongfa } from '../../members/techniques/GongfaAssignment';
import { SectPolicyRepository } from '../../sect/SectPolicyRepository';
import { isStandingGarrison } from '../../tasks/kinds/garrisons';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { getPlayerHeadquartersCellId } from '../../world/WorldState';
import { TrainingRepository } from '../journeys/TrainingRepository';
import { isPregnant } from '../kinship/KinshipRules';
import { getActivePillSpeedBonus } from '../pills/CultivationPillRules';
import { CultivationRationService } from '../stipend/CultivationRationService';
import { EnvironmentAura } from './EnvironmentAura';
import { isHeldAtCeiling } from './isHeldAtCeiling';
import { getBoostPercent } from './SectCultivationBoost';

/**
 * Required, because applyOccupation adds up all values and a single undefined would make the sum
 * NaN.
 */
export type MemberSpeedFactors = Required<CultivationSpeedFactors>;

/**
 * In percentage points, before the relief from talents is taken off.
 */
const TRAVEL_PENALTY_PERCENT = 50;
/** The share of the speed that a member keeps while working at a furnace or a desk. */
const WORKING_SHARE = 0.6;
const PREGNANCY_SHARE = 0.5;
const INSIGHT_BOTTLENECK_SHARE = 0.5;

function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}

/**
 * The end month itself no longer counts: an effect until month 12 is over in month 12. A missing
 * month counts as 0.
 */
function isRunning(untilMonth: number | null | undefined): boolean {
  return (untilMonth ?? 0) > GameTimeService.totalMonths;
}

function canCultivate(member: DiscipleRecord): boolean {
  const journey = TrainingRepository.state.active[member.id];
  // A member hurt on a journey keeps the status "out", so the status test below would miss the
  // injury; the stored month shows it.
  if (journey && (journey.phase === 'fighting' || isRunning(member.injuredUntilMonth))) return false;
  return member.status !== 'injured' && !isSwitchingGongfa(member) && !isHeldAtCeiling(member);
}

function getBottleneckPenalty(member: DiscipleRecord): number {
  // The penalty depends on how many realms remain below the ceiling. A running insight halves it.
  const penalty = computeBottleneckSpeedPenalty(getEffectiveRealmCeiling(member) - member.realm);
  const hasInsight = isRunning(TrainingRepository.state.members[member.id]?.insightUntilMonth);
  return hasInsight ? penalty * INSIGHT_BOTTLENECK_SHARE : penalty;
}

export function computeSpeedFactors(
  member: DiscipleRecord,
  boostPercent = getBoostPercent(),
): MemberSpeedFactors {
  // Away from home the aura of the headquarters has no effect; the default replaces it, for the
  // talents as well.
  const aura = member.status === 'out' ? DEFAULT_ENVIRONMENT_AURA : EnvironmentAura.get();
  return {
    root: computeRootSpeedBonus(getEffectiveSpiritRootTrait(member, 'cultivation')),
    insight: computeInsightSpeedBonus(member.insight),
    environment: computeEnvironmentSpeedBonus(aura),
    bottleneck: getBottleneckPenalty(member),
    talent: roundTo(sum(getTalentSpeedEntries(member, aura).map(({ value }) => value)), 1),
    position: CultivationRationService.getPositionModifier(member),
    stone: CultivationRationService.getStoneModifier(member),
    pill: getActivePillSpeedBonus(member, GameTimeService.totalMonths),
    policy: SectPolicyRepository.getCultivationSpeedBonusPercent(),
    sectBlessing: boostPercent,
  };
}

/** The cell whose formations reach the member: the headquarters, or the cell that the member garrisons. */
function getCultivationCellId(member: DiscipleRecord, task?: ActiveTaskEntry | null): string | null {
  if (member.status !== 'out') return getPlayerHeadquartersCellId(getCurrentSave()?.world);
  // Both undefined and null fall back to the member's current task. An absent member who is not on
  // a standing garrison gets no cell, and so no formation bonus.
  const duty = task ?? TaskRepository.getActiveById(member.currentTask);
  return duty && isStandingGarrison(duty) ? duty.locationId : null;
}

export function getApplicableSpiritGatherPercent(
  member: DiscipleRecord,
  task?: ActiveTaskEntry | null,
): number {
  const cellId = getCultivationCellId(member, task);
  return cellId ? WorldFixedFormationService.getSpiritGatherPercent(cellId) : 0;
}

function applyOccupation(member: DiscipleRecord, factors: MemberSpeedFactors): number {
  if (member.status === 'out') {
    const penalty = TRAVEL_PENALTY_PERCENT - getTalentTravelRelief(member);
    // With factors that add up to 40 and a relief of 20, the penalty is 30 and the speed 140 * 70
    // / 100 = 98.
    return ((100 + sum(Object.values(factors))) * (100 - penalty)) / 100;
  }
  const isWorking = member.status === 'alchemy' || member.status === 'crafting';
  return computeSpeedPercent(factors) * (isWorking ? WORKING_SHARE : 1);
}

export function computeSpeedBeforePregnancy(
  member: DiscipleRecord,
  boostPercent = getBoostPercent(),
): number {
  if (!canCultivate(member)) return 0;
  const speed = applyOccupation(member, computeSpeedFactors(member, boostPercent));
  // Formations are added after the minimum and the occupation, so neither the travel penalty nor
  // the working share reduces them: 98 and a formation of 10 give 108.
  return roundTo(Math.max(MIN_SPEED_PERCENT, speed) + getApplicableSpiritGatherPercent(member), 1);
}

/** The speed in percent, to one decimal; 0 when the member cannot cultivate. */
export function computeSpeed(member: DiscipleRecord, boostPercent = getBoostPercent()): number {
  const speed = computeSpeedBeforePregnancy(member, boostPercent);
  // Halves everything, formations and minimum included: 108 becomes 54, and the result can lie
  // below MIN_SPEED_PERCENT.
  return isPregnant(member) ? roundTo(speed * PREGNANCY_SHARE, 1) : speed;
}

/** Call after changing anything that the speed depends on. */
export function refreshSpeed(member: DiscipleRecord): void {
  member.cultivationSpeedPercent = computeSpeed(member);
}
