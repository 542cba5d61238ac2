import { ListenerSet } from '../../base/ListenerSet';
import { toWholeNumber } from '../../base/rounding';
import { formatMonth, MONTHS_PER_YEAR } from './calendar';
import { GameTimeDriver } from './GameTimeDriver';
import { type MonthListener, type MonthPhase, MonthSettlement } from './MonthSettlement';
import { type PausedSimulationJob, PausedSimulationQueue } from './PausedSimulationQueue';

export type { MonthListener, MonthPhase } from './MonthSettlement';
export type { PausedSimulationJob } from './PausedSimulationQueue';

export type GameSpeed = 0 | 1 | 2 | 3;
export type TimeUnit = 'month' | 'day';
type Unsubscribe = () => void;

export interface GameTimeSaveState {
  totalMonths: number;
  speed: number;
  monthProgress: number;
}

export interface GameDate {
  year: number;
  /** 1 to 12 */
  month: number;
  /** 1 to 30 */
  day: number;
}

export interface MonthListenerOptions {
  /** Names the owner in logs. */
  label?: string;
  phase?: MonthPhase;
}

const DAYS_PER_MONTH = 30;
const SECONDS_PER_MONTH: Readonly<Record<TimeUnit, number>> = { month: 1.5, day: 30 };
const MAX_MONTH_PROGRESS = 0.999999;
/** Sums of frame times fall a hair short of whole months and days. */
const PROGRESS_TOLERANCE = 0.00000001;
const SETTLEMENT_BUDGET_MS = 4;
const LONGEST_BACKGROUND_FRAME_SECONDS = 0.05;

/**
 * The game's one clock. It counts whole months and the part of the month that has passed, and has every month that
 * passes settled by its listeners: phase by phase, in the order in which they registered, a slice a frame.
 */
export class GameTimeService {
  private static months = 0;
  private static monthProgress = 0;
  /** What accrues while a settlement is open; it keeps moving things smooth and is added when the settlement closes. */
  private static pendingMonthProgress = 0;
  private static chosenSpeed: GameSpeed = 0;
  private static unit: TimeUnit = 'month';
  private static readonly dailyModeRequests = new Set<string>();
  private static skipNextFlowTickAfterDailyMode = false;

  private static readonly pauses = new Set<{ owner: string }>();
  /** The record that the clock was reset from: no other record may be stamped with its time. */
  private static clockRecord: object | null = null;

  private static settlement: MonthSettlement | null = null;
  private static readonly settlementWaiters = new Set<() => void>();
  private static readonly monthListeners = new Map<MonthListener, Required<MonthListenerOptions>>();
  private static nextListenerId = 1;
  private static nextDeferredTaskId = 1;
  private static readonly pausedJobs = new PausedSimulationQueue();

  private static readonly backgroundFrame = new ListenerSet<number>('GameTimeService');
  private static readonly speedChanged = new ListenerSet<GameSpeed>('GameTimeService');
  private static readonly dayPassed = new ListenerSet<number>('GameTimeService');
  private static readonly timeUnitChanged = new ListenerSet<TimeUnit>('GameTimeService');

  // Life

  static ensureStarted(): void {
    GameTimeDriver.ensureStarted();
  }

  /**
   * Sets the whole clock to a save's time, or to the beginning; time stands still afterwards. Whoever puts another
   * record in charge does it in the same step and names it as `record`, so that clock and game never part.
   */
  static initFromSave(time?: Partial<GameTimeSaveState> | null, record: object | null = null): void {
    GameTimeService.pausedJobs.cancelAll();
    GameTimeService.settlement?.drop();
    GameTimeService.settlement = null;
    GameTimeService.pendingMonthProgress = 0;

    const { totalMonths, monthProgress } = time ?? {};
    GameTimeService.months = toWholeNumber(totalMonths);
    GameTimeService.monthProgress = Number.isFinite(monthProgress)
      ? Math.min(MAX_MONTH_PROGRESS, Math.max(0, monthProgress!))
      : 0;
    GameTimeService.chosenSpeed = 0;
    GameTimeService.clockRecord = record;

    GameTimeService.unit = 'month';
    GameTimeService.dailyModeRequests.clear();
    GameTimeService.skipNextFlowTickAfterDailyMode = false;
    GameTimeService.pauses.clear();

    GameTimeService.resolveSettlementWaiters();
    GameTimeDriver.ensureStarted();
    GameTimeService.speedChanged.notify(0);
  }

  /** Whether the clock tells the time of this very record. */
  static isClockOf(record: object | null | undefined): boolean {
    return record != null && GameTimeService.clockRecord === record;
  }

  static toSaveState(): GameTimeSaveState {
    return {
      totalMonths: GameTimeService.months,
      speed: GameTimeService.chosenSpeed,
      monthProgress: GameTimeService.monthProgress,
    };
  }

  /** One frame. The clock is in one state at a time: settling, at a paused job, standing or flowing. */
  static tick(deltaSeconds: number): void {
    if (GameTimeService.settlement) {
      GameTimeService.accruePendingProgress(deltaSeconds);
      GameTimeService.workOnSettlement(SETTLEMENT_BUDGET_MS);
    } else if (!GameTimeService.pausedJobs.isEmpty) {
      GameTimeService.pausedJobs.work();
    } else if (GameTimeService.isFlowing() && deltaSeconds > 0 && Number.isFinite(deltaSeconds)) {
      GameTimeService.flow(deltaSeconds);
    }
  }

  /** Work that may only use frames in which time flows and nothing else is due. */
  static runBackgroundFrame(deltaSeconds: number): void {
    if (GameTimeService.settlement || !GameTimeService.isFlowing()) return;
    if (!(deltaSeconds > 0 && deltaSeconds <= LONGEST_BACKGROUND_FRAME_SECONDS)) return;
    GameTimeService.backgroundFrame.notify(deltaSeconds);
  }

  // Date

  /** Whole months since the beginning: the current month of everything that is dated. */
  static get totalMonths(): number {
    return GameTimeService.months;
  }

  static get speed(): GameSpeed {
    return GameTimeService.chosenSpeed;
  }

  static get timeUnit(): TimeUnit {
    return GameTimeService.unit;
  }

  static getDate(): GameDate {
    return {
      year: Math.floor(GameTimeService.months / MONTHS_PER_YEAR),
      month: (GameTimeService.months % MONTHS_PER_YEAR) + 1,
      day: Math.min(DAYS_PER_MONTH, GameTimeService.getPassedDaysOfMonth() + 1),
    };
  }

  static formatDate(): string {
    return formatMonth(GameTimeService.months);
  }

  static formatDetailedDate(): string {
    return `${GameTimeService.formatDate()}${GameTimeService.getDate().day}日`;
  }

  /** Whole days since the beginning. */
  static getElapsedDaySerial(): number {
    return GameTimeService.months * DAYS_PER_MONTH + GameTimeService.getPassedDaysOfMonth();
  }

  static getMonthProgress(): number {
    return Math.min(1, Math.max(0, GameTimeService.monthProgress));
  }

  /** A position in time without jumps, for things that move on the map. */
  static getVisualTotalMonths(): number {
    return GameTimeService.months + GameTimeService.monthProgress + GameTimeService.pendingMonthProgress;
  }

  static isVisualTimeFlowing(): boolean {
    if (!GameTimeService.isFlowing() || !GameTimeService.pausedJobs.isEmpty) return false;
    if (!GameTimeService.settlement) return true;
    const progress = GameTimeService.monthProgress + GameTimeService.pendingMonthProgress;
    return GameTimeService.settlement.monthsPassed > 0 && progress < MAX_MONTH_PROGRESS;
  }

  /** Infinite while the speed is 0; pauses don't count. */
  static getSecondsPerMonthAtCurrentSpeed(): number {
    return SECONDS_PER_MONTH[GameTimeService.unit] / GameTimeService.chosenSpeed;
  }

  // Speed and pauses

  static setSpeed(speed: number): void {
    const next = speed === 1 || speed === 2 || speed === 3 ? speed : 0;
    if (next === GameTimeService.chosenSpeed) return;
    GameTimeService.chosenSpeed = next;
    GameTimeDriver.ensureStarted();
    GameTimeService.speedChanged.notify(next);
  }

  static pause(): void {
    GameTimeService.setSpeed(0);
  }

  /**
   * Stops the clock until the returned function is called. Calling it again, or after another save was loaded,
   * does nothing. `owner` names the holder in diagnostics.
   */
  static acquirePause(owner = 'unnamed'): () => void {
    const pause = { owner };
    GameTimeService.pauses.add(pause);
    return () => void GameTimeService.pauses.delete(pause);
  }

  static listPauseOwners(): string[] {
    return [...GameTimeService.pauses].map(({ owner }) => owner);
  }

  static isPauseRequested(): boolean {
    return GameTimeService.pauses.size > 0;
  }

  static isFlowing(): boolean {
    return GameTimeService.chosenSpeed > 0 && GameTimeService.pauses.size === 0;
  }

  static onSpeedChanged(listener: (speed: GameSpeed) => void): Unsubscribe {
    return GameTimeService.speedChanged.add(listener);
  }

  // Day mode: a month takes twenty times as long and every day is told

  /** Day mode lasts as long as anybody asks for it. */
  static setDailyModeRequest(key: string, on: boolean): void {
    const name = key.trim();
    if (!name) return;
    if (on) GameTimeService.dailyModeRequests.add(name);
    else GameTimeService.dailyModeRequests.delete(name);

    const unit: TimeUnit = GameTimeService.dailyModeRequests.size > 0 ? 'day' : 'month';
    if (unit === GameTimeService.unit) return;
    GameTimeService.unit = unit;
    // The frame time of a fight's last day would count twentyfold.
    if (unit === 'month') GameTimeService.skipNextFlowTickAfterDailyMode = true;
    GameTimeService.timeUnitChanged.notify(unit);
  }

  static onTimeUnitChanged(listener: (unit: TimeUnit) => void): Unsubscribe {
    return GameTimeService.timeUnitChanged.add(listener);
  }

  static onDayPassed(listener: (daysPassed: number) => void): Unsubscribe {
    return GameTimeService.dayPassed.add(listener);
  }

  // Month settlement

  /** Registering again keeps place and label and changes the phase only. */
  static onMonthPassed(listener: MonthListener, options: string | MonthListenerOptions = {}): Unsubscribe {
    const { label, phase = 'simulation' } = typeof options === 'string' ? { label: options } : options;
    const name =
      GameTimeService.monthListeners.get(listener)?.label ||
      label?.trim() ||
      listener.name ||
      `listener-${GameTimeService.nextListenerId++}`;
    GameTimeService.monthListeners.set(listener, { label: name, phase });
    return () => {
      GameTimeService.monthListeners.delete(listener);
    };
  }

  /**
   * For a job with more work than a frame should carry: runs `callback` first in the next frame, and again as often as
   * it asks. False when no settlement is open.
   */
  static continueMonthSettlementNextFrame(callback: () => void, label: string): boolean {
    GameTimeService.settlement?.continueNextFrame(callback, label);
    return GameTimeService.settlement !== null;
  }

  /** Runs `callback` right after the running job, in this frame if there is time left; at once with no settlement open. */
  static continueMonthSimulation(callback: () => void, label: string, replaceCurrent = false): void {
    if (GameTimeService.settlement) {
      GameTimeService.settlement.continueSimulation(callback, label, replaceCurrent);
    } else {
      callback();
    }
  }

  /** Time-sliced work that needs no month: part of the open settlement, or one of its own from the next frame on. */
  static enqueueSimulationInitialization(callback: () => void, label: string): void {
    if (GameTimeService.settlement) {
      GameTimeService.settlement.continueSimulation(callback, label, false);
    } else {
      GameTimeDriver.ensureStarted();
      GameTimeService.openSettlement(0, [{ callback, label, phase: 'simulation' }]);
    }
  }

  /** For what the player shall see when the month is done: runs last in the open settlement, or at once. */
  static deferMonthUiTask(callback: () => void, label?: string): void {
    if (!GameTimeService.settlement) {
      callback();
      return;
    }
    const name = label?.trim() || `deferred-ui-${GameTimeService.nextDeferredTaskId++}`;
    GameTimeService.settlement.appendUiTask(callback, name);
  }

  static isMonthSettlementInProgress(): boolean {
    return GameTimeService.settlement !== null;
  }

  static waitForMonthSettlementComplete(): Promise<void> {
    if (!GameTimeService.settlement) return Promise.resolve();
    return new Promise(resolve => GameTimeService.settlementWaiters.add(resolve));
  }

  /** For a page that may not get another frame. */
  static finishMonthSettlementImmediately(): void {
    while (GameTimeService.settlement) GameTimeService.workOnSettlement(Number.POSITIVE_INFINITY);
  }

  // Paused simulation and background work

  static enqueuePausedSimulation(job: PausedSimulationJob): void {
    const release = GameTimeService.acquirePause('paused simulation');
    GameTimeDriver.ensureStarted();
    GameTimeService.pausedJobs.add(job, release);
  }

  static isPausedSimulationInProgress(): boolean {
    return !GameTimeService.pausedJobs.isEmpty;
  }

  static onBackgroundFrame(listener: (deltaSeconds: number) => void): Unsubscribe {
    return GameTimeService.backgroundFrame.add(deltaSeconds => {
      try {
        listener(deltaSeconds);
      } catch (error) {
        console.error('[GameTimeService] 后台步骤执行失败', error);
      }
    });
  }

  // Inside

  private static getPassedDaysOfMonth(): number {
    return Math.floor(GameTimeService.monthProgress * DAYS_PER_MONTH + PROGRESS_TOLERANCE);
  }

  private static getProgressOf(deltaSeconds: number): number {
    return (deltaSeconds * GameTimeService.chosenSpeed) / SECONDS_PER_MONTH[GameTimeService.unit];
  }

  private static flow(deltaSeconds: number): void {
    if (GameTimeService.skipNextFlowTickAfterDailyMode) {
      GameTimeService.skipNextFlowTickAfterDailyMode = false;
      return;
    }
    const dayBefore = GameTimeService.getElapsedDaySerial();
    const progress = GameTimeService.monthProgress + GameTimeService.getProgressOf(deltaSeconds);
    const monthsPassed = Math.floor(progress + PROGRESS_TOLERANCE);
    GameTimeService.monthProgress = Math.max(0, progress - monthsPassed);
    GameTimeService.months += monthsPassed;
    GameTimeService.tellPassedDays(dayBefore);
    if (monthsPassed > 0) GameTimeService.settleMonths(monthsPassed);
  }

  /** Never up to a whole month: no month can pass while one is being settled. */
  private static accruePendingProgress(deltaSeconds: number): void {
    const isMonth = GameTimeService.settlement!.monthsPassed > 0;
    if (!isMonth || !GameTimeService.isFlowing() || !GameTimeService.pausedJobs.isEmpty) return;
    if (!(deltaSeconds > 0 && Number.isFinite(deltaSeconds))) return;
    const room = Math.max(0, MAX_MONTH_PROGRESS - GameTimeService.monthProgress);
    GameTimeService.pendingMonthProgress = Math.min(
      room,
      GameTimeService.pendingMonthProgress + GameTimeService.getProgressOf(deltaSeconds),
    );
  }

  private static tellPassedDays(dayBefore: number): void {
    const daysPassed = GameTimeService.getElapsedDaySerial() - dayBefore;
    if (GameTimeService.unit === 'day' && daysPassed > 0) GameTimeService.dayPassed.notify(daysPassed);
  }

  private static settleMonths(monthsPassed: number): void {
    const jobs = [...GameTimeService.monthListeners].map(([listener, { label, phase }]) => ({
      listener,
      callback: () => listener(monthsPassed),
      label,
      phase,
    }));
    GameTimeService.openSettlement(monthsPassed, jobs);
    GameTimeService.workOnSettlement(SETTLEMENT_BUDGET_MS);
  }

  private static openSettlement(
    monthsPassed: number,
    jobs: ConstructorParameters<typeof MonthSettlement>[1],
  ): void {
    GameTimeService.settlement = new MonthSettlement(monthsPassed, jobs, listener =>
      GameTimeService.monthListeners.has(listener),
    );
  }

  private static workOnSettlement(budgetMs: number): void {
    const settlement = GameTimeService.settlement!;
    const isDone = settlement.work(budgetMs);
    // A job may itself have finished the settlement or replaced the game.
    if (isDone && GameTimeService.settlement === settlement) GameTimeService.closeSettlement();
  }

  private static closeSettlement(): void {
    GameTimeService.settlement = null;
    const dayBefore = GameTimeService.getElapsedDaySerial();
    GameTimeService.monthProgress += GameTimeService.pendingMonthProgress;
    GameTimeService.pendingMonthProgress = 0;
    GameTimeService.tellPassedDays(dayBefore);
    GameTimeService.resolveSettlementWaiters();
  }

  private static resolveSettlementWaiters(): void {
    const waiters = [...GameTimeService.settlementWaiters];
    GameTimeService.settlementWaiters.clear();
    for (const resolve of waiters) resolve();
  }
}
