import { type ActionResult, type CodedRefusal, refuse, succeed } from '../../base/ActionResult';
import type { MapPoint } from '../../base/MapPoint';
import { once } from '../../base/once';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { MonthSettlement } from '../../core/time/MonthSettlement';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isFallen, isInjuredAt } from '../../members/membership';
import type { CultivationAttribute } from '../../members/stats/DiscipleAttributeRules';
import { loadWorldCells } from '../../world/cells/loadWorldCells';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { TrainingYears } from './DiscipleTrainingCatalog';
import { checkStart, type JourneyObstacle, startJourney } from './departure';
import * as growth from './events/journeyGrowth';
import { finishWithoutReturn } from './homecoming';
import { JourneyDispatcher } from './JourneyDispatcher';
import { JourneyScheduler } from './JourneyScheduler';
import * as texts from './journeyTexts';
import { canRecall, recallTraveller } from './recall';
import type { TrainingDirection, TrainingJourney, TrainingJourneyReport } from './TrainingJourney';
import { TrainingRepository } from './TrainingRepository';
import {
  type TrainingDispatchQueue,
  type TrainingDispatchReport,
  type TrainingProgress,
  trainingSection,
} from './TrainingSection';
import { getMaximumTrainingForceLevel, JourneyLand } from './travel/JourneyLand';
import { getPosition } from './travel/legs';

const getScheduler = perSave(() => new JourneyScheduler());
const getDispatcher = perSave(() => new JourneyDispatcher());

/** Journeys must work without the world map ever being opened. */
function prepareWorld(): void {
  if (getCurrentSave() && !WorldMapCellData.shared) void loadWorldCells();
}

function settleMonth(): void {
  if (WorldMapCellData.shared) getScheduler().settleMonth();
  else prepareWorld();
}

/** Runs in every frame, also while the clock is stopped. */
function workInBackground(): void {
  if (!getCurrentSave() || GameTimeService.isMonthSettlementInProgress()) return;
  const queue = TrainingRepository.state.dispatchQueue;
  const startedAt = Time.now();
  if (queue) getDispatcher().step(queue);
  else getScheduler().restoreOneTimeline();
  getDispatcher().notifyIfDue();
  if (queue)
    MonthSettlement.jobTimed.notify({ label: 'DiscipleTrainingDispatch', ms: Time.now() - startedAt });
}

function endJourneyOfFallen({ id }: DiscipleRecord): void {
  const journey = TrainingRepository.getJourney(id);
  if (!journey) return;
  getScheduler().interrupt(journey);
  finishWithoutReturn(journey, 'fallen');
}

const registerListeners = once(() => {
  Time.on('afterUpdate', workInBackground);
  GameTimeService.onMonthPassed(settleMonth, 'DiscipleTrainingService');
  // Screens that refused a start for want of the land can offer it now.
  WorldMapCellData.onSharedReady(() => trainingSection.commit());
  DiscipleRepository.onFallen(endJourneyOfFallen);
});

/** Members' journeys through the world: the one entry point for screens, map markers and other services. */
export class DiscipleTrainingService {
  static ensureStarted(): void {
    // Binds the loaded game, which gives the travellers their locations back.
    TrainingRepository.listActive();
    prepareWorld();
    registerListeners();
  }

  static onChanged(listener: () => void): () => void {
    return trainingSection.onChanged(listener);
  }

  // Journeys

  static getJourney(memberId: string): TrainingJourney | null {
    return TrainingRepository.getJourney(memberId);
  }

  static listActive(): readonly TrainingJourney[] {
    return TrainingRepository.listActive();
  }

  /** Creates the record when the member has none. */
  static getProgress(memberId: string): TrainingProgress {
    return TrainingRepository.getProgress(memberId);
  }

  /** Why a member can't start a journey, or null. */
  static checkStart(memberId: string, ignoresQueue = false): CodedRefusal<JourneyObstacle> | null {
    DiscipleTrainingService.ensureStarted();
    return checkStart(memberId, ignoresQueue);
  }

  static getStartBlockReason(memberId: string, ignoresQueue = false): string | null {
    return DiscipleTrainingService.checkStart(memberId, ignoresQueue)?.reason ?? null;
  }

  static start(memberId: string, direction: TrainingDirection, years: TrainingYears): ActionResult {
    DiscipleTrainingService.ensureStarted();
    return startJourney(memberId, { direction, years });
  }

  /** False for a traveller who is on the way home already. */
  static canRecall(journey: TrainingJourney): boolean {
    return canRecall(journey);
  }

  /** Succeeds when the member is then on the way home, or not on a journey at all. */
  static recall(memberId: string): ActionResult {
    const journey = TrainingRepository.getJourney(memberId);
    if (!journey) return succeed();
    const member = DiscipleRepository.getById(memberId);
    const land = JourneyLand.find(member ?? undefined);
    // A member who has left his branch sect meanwhile is sent on to the headquarters at once.
    const leadsHome = !land || land.branchName === journey.returnBranchName;
    if (!canRecall(journey) && leadsHome) return succeed();
    if (!land) return refuse('大世界或宗门位置尚未就绪，请稍后召回');
    getScheduler().interrupt(journey);
    if (!member || isFallen(member)) {
      finishWithoutReturn(journey, 'gone');
      return succeed();
    }
    const result = recallTraveller({ journey, member, land });
    TrainingRepository.notifyChanged();
    return result;
  }

  // Batch dispatch

  /** Each member is checked when its turn comes; the result is toasted and kept as the last report. */
  static enqueueDispatch(
    memberIds: readonly string[],
    direction: TrainingDirection,
    years: TrainingYears,
  ): ActionResult {
    DiscipleTrainingService.ensureStarted();
    return getDispatcher().enqueue(memberIds, { direction, years });
  }

  static cancelQueuedDispatches(): number {
    return getDispatcher().cancel();
  }

  static getDispatchQueue(): TrainingDispatchQueue | null {
    return TrainingRepository.state.dispatchQueue ?? null;
  }

  static getLastDispatchReport(): TrainingDispatchReport | null {
    return TrainingRepository.state.lastDispatchReport ?? null;
  }

  // The map

  /** `month` is fractional and defaults to now. */
  static position(journey: TrainingJourney, month?: number): MapPoint {
    return getPosition(journey, month);
  }

  static getMapStatus(journey: TrainingJourney): string {
    const member = DiscipleRepository.getById(journey.memberId);
    return texts.getMapStatus(journey, member !== null && isInjuredAt(member, GameTimeService.totalMonths));
  }

  static getMapEventTitle(journey: TrainingJourney): string {
    return texts.getMapEventTitle(journey);
  }

  static getMaximumTrainingForceLevel(): number {
    return getMaximumTrainingForceLevel();
  }

  // Reports

  static getReturnDetails(
    record: TrainingJourney | TrainingJourneyReport,
  ): texts.TrainingReturnDetails | null {
    return texts.getReturnDetails(record);
  }

  static getPlannedTrainingMonths(record: TrainingJourney | TrainingJourneyReport): number | null {
    return texts.getPlannedTrainingMonths(record);
  }

  static formatTrainingDuration(months: number | null): string {
    return texts.formatTrainingDuration(months);
  }

  // Growth

  static getAttribute(member: DiscipleRecord, key: CultivationAttribute): number {
    return growth.getAttribute(member, key);
  }

  static getRareEncounterChance(member: DiscipleRecord): number {
    return growth.getRareEncounterChance(member);
  }

  static getNormalGrowthLimit(member: DiscipleRecord): number {
    return growth.getGrowthLimit(member);
  }

  static getRareGrowthLimit(member: DiscipleRecord): number {
    return growth.getGrowthLimit(member);
  }

  static getNormalGrowthLimitHint(member: DiscipleRecord): string {
    return growth.getGrowthLimitHint(member);
  }

  static getRemainingNormalGrowth(member: DiscipleRecord, key: CultivationAttribute): number {
    return growth.getRemainingGrowth(member, key, 'normal');
  }

  static getRemainingRareGrowth(member: DiscipleRecord, key: CultivationAttribute): number {
    return growth.getRemainingGrowth(member, key, 'rare');
  }
}
