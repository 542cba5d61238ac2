/*
 * Runs the monthly growth of the living members and keeps the speed stored on each of them up to
 * date. The game clock calls advanceMonths, which takes the members one at a time through ageing,
 * technique switch, rest, healing, speed and at last progress with the months that remain. The
 * stored speed is a cached result, so a changed policy, formation, aura or boost has to be
 * followed by a refresh. The formulas live in the neighbouring modules; what this class owns is
 * the order of the steps, the subscriptions and two listener sets. ensureStarted comes first,
 * since it connects the clock.
 */
import { callGuarded } from '../../base/guard';
import { ListenerSet } from '../../base/ListenerSet';
import { once } from '../../base/once';
import { toWholeNumber } from '../../base/rounding';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isMemberAutonomyPaused } from '../../members/memberAutonomy';
import { isLiving } from '../../members/membership';
import { isSwitchingGongfa } from '../../members/techniques/GongfaAssignment';
import { SectPolicyRepository } from '../../sect/SectPolicyRepository';
import { SectStewardService } from '../../sect/SectStewardService';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { computeAge, refreshLifespanOnRealmChange } from './AgeingRules';
import { type CultivationAdvanceEvent, cultivate } from './CultivationProgress';
import {
  computeSpeed,
  computeSpeedBeforePregnancy,
  computeSpeedFactors,
  getApplicableSpiritGatherPercent,
  type MemberSpeedFactors,
  refreshSpeed,
} from './CultivationSpeed';
import { EnvironmentAura } from './EnvironmentAura';
import { endRestIfDue, healAtHome, shortenRest } from './MemberRecovery';
import {
  getBoostRemainingMonths,
  getBoostUntilMonth,
  SECT_CULTIVATION_BOOST_DURATION_MONTHS,
} from './SectCultivationBoost';

/** The reason stored for members who die of old age. */
export const OLD_AGE = '寿元耗尽';

/** Ages, heals and cultivates every living member month by month, and answers how fast a member cultivates. */
export class CultivationService {
  private static readonly advanced = new ListenerSet<CultivationAdvanceEvent>('CultivationService');
  private static readonly ready = new ListenerSet<DiscipleRecord>('CultivationService');

  static ensureStarted(): void {
    CultivationService.subscribe();
    // Without a saved aura the lookup in the land runs in the background. Until it finishes, the
    // speeds computed below rest on the aura held in memory, and resolveAura refreshes them if the
    // result differs.
    if (!EnvironmentAura.readFromSave()) {
      callGuarded('CultivationService', CultivationService.resolveAura, undefined);
    }
    // Speeds are not saved.
    CultivationService.refreshAllSpeedPercents();
  }

  /**
   * The handlers are passed without binding. That works because they name CultivationService and
   * do not use `this`.
   */
  private static readonly subscribe = once(() => {
    SectPolicyRepository.onChanged(CultivationService.publishSpeeds);
    WorldFixedFormationService.onChanged(CultivationService.publishSpeeds);
    GameTimeService.onMonthPassed(CultivationService.advanceMonths, 'CultivationService');
  });

  static onAdvance(listener: (event: CultivationAdvanceEvent) => void): () => void {
    return CultivationService.advanced.add(listener);
  }

  /** Called when a member can cultivate again after an injury or a technique switch. */
  static onReadyForCultivation(listener: (member: DiscipleRecord) => void): () => void {
    return CultivationService.ready.add(listener);
  }

  /**
   * advanceMember calls this after refreshSpeed, so that listeners find the new speed on the
   * member. Another caller has to refresh it first too.
   */
  static emitReadyForCultivation(member: DiscipleRecord): void {
    CultivationService.ready.notify(member);
  }

  // The month step

  static advanceMonths(months: number): void {
    // Written this way round, the test also turns away NaN, which `months <= 0` would let through.
    if (!(months > 0)) return;
    // Read once for the whole batch, so a steward who falls during the loop still counts for the
    // members after him.
    const hasSteward = SectStewardService.hasActiveSteward('residence');
    const advance = (member: DiscipleRecord) => CultivationService.advanceMember(member, months, hasSteward);
    for (const member of DiscipleRepository.getLivingGrowthSnapshot()) {
      // The list is a snapshot, and the step of an earlier member may have changed a later one, so
      // each is checked again. The guard is per member, to keep one failure from ending the loop.
      if (isLiving(member)) callGuarded('CultivationService', advance, member);
    }
  }

  /**
   * The order counts: a member who dies of age gains nothing more, and a technique switch uses up
   * months before cultivation gets the rest.
   */
  private static advanceMember(member: DiscipleRecord, months: number, hasSteward: boolean): void {
    const now = GameTimeService.totalMonths;
    const isIdle = member.status === 'idle' && !member.currentTask;
    if (isIdle && isMemberAutonomyPaused(DiscipleRepository.getStableIndexOf(member))) {
      member.status = 'cultivating';
    }

    const previousAge = member.age;
    member.age = computeAge(member, now, months);
    // Tested only when the age changes: turning 80 with a lifespan of 80 is already fatal. Members
    // who were past their lifespan before are left to reconcileExpiredLifespans.
    if (member.age !== previousAge && member.age >= member.lifespan) {
      DiscipleRepository.markFallen(member.id, OLD_AGE);
      return;
    }

    // Taken before the switch advances, because the end of a switch shows only as a difference
    // between before and after.
    const wasSwitching = isSwitchingGongfa(member);
    const monthsLeft = DiscipleRepository.advanceGongfaSwitch(member, months);
    const hasSwitched = wasSwitching && !isSwitchingGongfa(member);
    // Care comes before the check for the end of the rest. A rest until month 10.1 becomes 10
    // after one month of care, and so ends in month 10 itself.
    if (hasSteward) shortenRest(member, months);
    const hasRested = endRestIfDue(member, now);
    healAtHome(member, months);
    // Has to follow the switch and the rest, since either of them holds the speed at 0 while it
    // lasts.
    refreshSpeed(member);
    if (member.status === 'injured') return;

    // A switch and a rest that end together are announced once. A switch that ends during an
    // injury is not announced here until the rest is over.
    if (hasSwitched || hasRested) CultivationService.emitReadyForCultivation(member);
    if (monthsLeft > 0)
      cultivate(member, monthsLeft, now, event => CultivationService.advanced.notify(event));
  }

  /** Lets the members fall whose lifespan was already spent when the game was loaded. */
  static reconcileExpiredLifespans(): void {
    for (const { id, age, lifespan } of DiscipleRepository.getLivingGrowthSnapshot()) {
      if (age >= lifespan) DiscipleRepository.markFallen(id, OLD_AGE);
    }
  }

  static refreshLifespanOnRealmChange(member: DiscipleRecord, previousRealm: number): void {
    // The bare name is the imported function, not this static method, so there is no recursion.
    // The wrappers below work the same way.
    refreshLifespanOnRealmChange(member, previousRealm);
  }

  // Speed, with the sect's current boost

  static computeSpeedFactors(member: DiscipleRecord): MemberSpeedFactors {
    return computeSpeedFactors(member);
  }

  static computeSpeedPercent(member: DiscipleRecord): number {
    return computeSpeed(member);
  }

  static computeSpeedPercentBeforePregnancyPenalty(member: DiscipleRecord): number {
    return computeSpeedBeforePregnancy(member);
  }

  /** What spirit-gathering formations add to the speed. `task` defaults to the member's active commission. */
  static getApplicableSpiritGatherPercent(member: DiscipleRecord, task?: ActiveTaskEntry | null): number {
    return getApplicableSpiritGatherPercent(member, task);
  }

  static refreshAllSpeedPercents(): void {
    for (const member of DiscipleRepository.getLivingGrowthSnapshot()) refreshSpeed(member);
  }

  /**
   * Refreshes first, so that whoever reacts to the change reads the new speeds.
   */
  private static publishSpeeds(): void {
    CultivationService.refreshAllSpeedPercents();
    DiscipleRepository.notifyChanged();
  }

  // The aura of the headquarters

  static getEnvironmentAura(): number {
    return EnvironmentAura.get();
  }

  /** The caller writes `world.sectAura`. */
  static setEnvironmentAura(aura: number): void {
    // The aura is rounded and clamped before it is compared: 60.4 on top of 60 counts as no change
    // and refreshes nothing.
    if (EnvironmentAura.set(aura)) CultivationService.refreshAllSpeedPercents();
  }

  private static async resolveAura(): Promise<void> {
    if (await EnvironmentAura.resolveFromLand()) CultivationService.refreshAllSpeedPercents();
  }

  // The sect-wide boost that a rewarded ad grants

  static getSectCultivationBoostRemainingMonths(): number {
    return getBoostRemainingMonths();
  }

  /** Returns the month in which the boost ends, or null without a game. A running boost is not extended. */
  static activateSectCultivationBoost(month = GameTimeService.totalMonths): number | null {
    const save = getCurrentSave();
    if (!save) return null;
    // Started in month 100, a boost ends in month 1300, and a second call in month 200 still
    // returns 1300. From month 1300 on, a new one can start.
    if (getBoostRemainingMonths(month) === 0) {
      save.sect.cultivationBoostUntilMonth = toWholeNumber(month) + SECT_CULTIVATION_BOOST_DURATION_MONTHS;
      // Must come after the write above, because the speed reads the boost from the save.
      CultivationService.publishSpeeds();
    }
    return getBoostUntilMonth();
  }
}
