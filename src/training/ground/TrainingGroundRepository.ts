import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { once } from '../../base/once';
import { toWholeNumber } from '../../base/rounding';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { AUTONOMY_PAUSED_REASON, isMemberAutonomyPaused } from '../../members/memberAutonomy';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { scheduleAutomaticFill, startAutomaticFill } from './automaticFill';
import {
  commitSeats,
  countFreeSeats,
  freeSeat,
  getRecordAt,
  getSeats,
  getTrainingLimits,
  getUnavailableReason,
  isSeated,
  leaveSeatForOtherActivity,
  TRAINING_GROUND_ID,
  takeSeat,
} from './seats';
import {
  normalizeAutomaticSettings,
  type TrainingGroundAutomaticSettings,
  type TrainingGroundMemberRecord,
  trainingGroundSection,
} from './TrainingGroundSection';
import { trainMembers } from './trainMembers';

const NO_SUCH_MEMBER = '成员不存在';

/**
 * The training ground: a seated member gains a point of martial skill every year, up to the level's cap. Automatic work
 * leaves seated members alone; the player's own orders take them away.
 */
export class TrainingGroundRepository {
  private static readonly listen = once(() => {
    GameTimeService.onMonthPassed(TrainingGroundRepository.onMonthPassed, 'TrainingGroundRepository');
    DiscipleRepository.onFallen(({ id }) => TrainingGroundRepository.interruptForOtherActivity(id));
    DiscipleRepository.onChanged(scheduleAutomaticFill);
    BuildingRepository.onChanged(scheduleAutomaticFill);
  });

  static ensureStarted(): void {
    TrainingGroundRepository.ensureInitialized();
    TrainingGroundRepository.listen();
    startAutomaticFill();
  }

  /** Gives the seated members of a newly loaded game their status back. */
  static ensureInitialized(): void {
    getSeats();
  }

  static onChanged(listener: () => void): () => void {
    return trainingGroundSection.onChanged(listener);
  }

  static onMonthPassed(monthsPassed: number): void {
    scheduleAutomaticFill();
    BuildingRepository.resolveCompletedUpgrade(TRAINING_GROUND_ID);
    trainMembers(toWholeNumber(monthsPassed));
  }

  // Seats

  static getGainCap(): number {
    return getTrainingLimits().gainCap;
  }

  static getActiveCount(): number {
    return getSeats().size;
  }

  static getFreeSeatCount(): number {
    return countFreeSeats();
  }

  static isTraining(memberId: string): boolean {
    return isSeated(DiscipleRepository.getRosterIndex(memberId));
  }

  static getRecord(memberId: string): Readonly<TrainingGroundMemberRecord> {
    TrainingGroundRepository.ensureInitialized();
    return getRecordAt(DiscipleRepository.getRosterIndex(memberId));
  }

  /** In seat order. */
  static listActiveMembers(): DiscipleRecord[] {
    return [...getSeats()].flatMap(index => DiscipleRepository.getByRosterIndex(index) ?? []);
  }

  static getUnavailableReason(member: DiscipleRecord): string | null {
    return getUnavailableReason(member);
  }

  /** The player's order also seats a member whose work has been stopped; automatic training doesn't. */
  static startTraining(memberId: string, automatic = false): ActionResult {
    const rosterIndex = DiscipleRepository.getRosterIndex(memberId);
    if (rosterIndex === null) return refuse(NO_SUCH_MEMBER);
    if (automatic && isMemberAutonomyPaused(rosterIndex)) return refuse(AUTONOMY_PAUSED_REASON);
    const member = DiscipleRepository.getById(memberId)!;
    const reason = getUnavailableReason(member);
    if (reason) return refuse(reason);
    if (countFreeSeats() === 0) return refuse('演武席位已满');
    takeSeat(member, rosterIndex, automatic);
    commitSeats([rosterIndex]);
    return succeed();
  }

  /** Also excludes the member from automatic training, which would otherwise undo the order at once. */
  static stopTraining(memberId: string): ActionResult {
    const rosterIndex = DiscipleRepository.getRosterIndex(memberId);
    if (rosterIndex === null) return refuse(NO_SUCH_MEMBER);
    if (!isSeated(rosterIndex)) return refuse('该成员不在演武堂');
    const { state } = trainingGroundSection;
    state.automatic.excludedRosterIndices.push(rosterIndex);
    state.automatic = normalizeAutomaticSettings(state.automatic);
    freeSeat(rosterIndex);
    commitSeats([rosterIndex]);
    return succeed();
  }

  /** Call it right before setting the member's new status. Returns whether the member held a seat. */
  static interruptForOtherActivity(memberId: string): boolean {
    return leaveSeatForOtherActivity(DiscipleRepository.getRosterIndex(memberId));
  }

  // Automatic training

  /** A copy, which the caller may edit. */
  static getAutomaticSettings(): TrainingGroundAutomaticSettings {
    return structuredClone(trainingGroundSection.state.automatic);
  }

  /** Members who are already seated stay. */
  static setAutomaticSettings(settings: TrainingGroundAutomaticSettings): void {
    TrainingGroundRepository.ensureStarted();
    trainingGroundSection.state.automatic = normalizeAutomaticSettings(settings);
    trainingGroundSection.commit();
    scheduleAutomaticFill();
  }
}
