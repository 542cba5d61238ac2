import { ListenerSet } from '../../base/ListenerSet';
import { clamp, toWholeNumber } from '../../base/rounding';
import { Time } from '../../engine/Time';
import { DAYS_PER_MONTH, formatMonth, MONTHS_PER_YEAR } from './calendar';
import { GameTimeDriver } from './GameTimeDriver';
import { type MonthListener, MonthSettlement } from './MonthSettlement';
import { getPhaseOfWork, type MonthPhase, type MonthWork } from './monthOrder';
import { type PausedSimulationJob, PausedSimulationQueue } from './PausedSimulationQueue';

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

/** Registers a screen, which only shows what the month has changed. */
export interface MonthScreenOptions {
  /** Names the owner in logs. */
  label?: string;
  phase: 'ui';
}

const SECONDS_PER_MONTH: Readonly<Record<TimeUnit, number>> = { month: 1.5, day: 30 };
const MAX_MONTH_PROGRESS = 0.999999;
/** Summed frame times fall slightly short of whole months and days because of floating-point error. */
const PROGRESS_TOLERANCE = 0.00000001;
const SETTLEMENT_BUDGET_MS = 4;
const MAX_BACKGROUND_FRAME_SECONDS = 0.05;
const MAX_BACKGROUND_WAIT_SECONDS = 1;

/**
 * The game clock. It counts whole months and the elapsed fraction of the current one. Each passed month is settled by
 * calling the listeners in the order of `monthOrder.ts`, one slice per frame.
 */
export class GameTimeService {
  private static months = 0;
  private static monthProgress = 0;
  /** Progress accrued during a settlement. It keeps map movement smooth and is added when the settlement closes. */
  private static pendingMonthProgress = 0;
  private static chosenSpeed: GameSpeed = 0;
  private static unit: TimeUnit = 'month';
  private static readonly dailyModeRequests = new Set<string>();
  private static skipNextFlowTickAfterDailyMode = false;

  private static readonly pauses = new Set<{ owner: string }>();
  /** The record that the clock was reset from: no other record may be stamped with its time. */
  private static clockRecord: object | null = null;

  private static settlement: MonthSettlement | null = null;
  private static isSettlingAtOnce = false;
  private static readonly settlementWaiters = new Set<() => void>();
  private static readonly monthListeners = new Map<MonthListener, { label: string; phase: MonthPhase }>();
  private static nextListenerId = 1;
  private static nextDeferredTaskId = 1;
  private static readonly pausedJobs = new PausedSimulationQueue();

  private static secondsWithoutBackgroundFrame = 0;
  private static readonly backgroundFrame = new ListenerSet<number>('GameTimeService');
  private static readonly speedChanged = new ListenerSet<GameSpeed>('GameTimeService');
  private static readonly dayPassed = new ListenerSet<number>('GameTimeService');
  private static readonly timeUnitChanged = new ListenerSet<TimeUnit>('GameTimeService');

  // Lifecycle

  static ensureStarted(): void {
    GameTimeDriver.ensureStarted(GameTimeService);
  }

  /**
   * Resets the clock to a save's time, or to the start, and leaves it stopped. When switching games, call it in the
   * same step and pass the new `record`, so that clock and game always match.
   */
  static initFromSave(time?: Partial<GameTimeSaveState> | null, record: object | null = null): void {
    GameTimeService.pausedJobs.cancelAll();
    GameTimeService.settlement?.drop();
    GameTimeService.settlement = null;
    GameTimeService.pendingMonthProgress = 0;

    const { totalMonths, monthProgress } = time ?? {};
    GameTimeService.months = toWholeNumber(totalMonths);
    GameTimeService.monthProgress = Number.isFinite(monthProgress)
      ? clamp(monthProgress!, 0, MAX_MONTH_PROGRESS)
      : 0;
    GameTimeService.chosenSpeed = 0;
    GameTimeService.clockRecord = record;

    GameTimeService.unit = 'month';
    GameTimeService.dailyModeRequests.clear();
    GameTimeService.skipNextFlowTickAfterDailyMode = false;
    GameTimeService.pauses.clear();
    GameTimeService.secondsWithoutBackgroundFrame = 0;

    GameTimeService.resolveSettlementWaiters();
    GameTimeDriver.ensureStarted(GameTimeService);
    GameTimeService.speedChanged.notify(0);
  }

  /** Whether the clock was initialized from this record object. */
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

  /** Advances one frame. The clock is either settling a month, running a paused job, stopped or running. */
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

  /**
   * Runs background work while the clock is running, in short frames that had no other work. On a device too slow to
   * have such frames, it runs about once a second.
   */
  static runBackgroundFrame(deltaSeconds: number, wasFrameBusy = false): void {
    if (!GameTimeService.isFlowing() || !(deltaSeconds > 0)) return;
    GameTimeService.secondsWithoutBackgroundFrame += deltaSeconds;
    if (GameTimeService.settlement) return;
    const waitedSeconds = GameTimeService.secondsWithoutBackgroundFrame;
    const hasRoom = !wasFrameBusy && deltaSeconds <= MAX_BACKGROUND_FRAME_SECONDS;
    if (!hasRoom && waitedSeconds < MAX_BACKGROUND_WAIT_SECONDS) return;
    GameTimeService.secondsWithoutBackgroundFrame = 0;
    GameTimeService.backgroundFrame.notify(Math.min(waitedSeconds, MAX_BACKGROUND_WAIT_SECONDS));
  }

  // Date

  /** Whole months since the game began. All stored dates use this scale. */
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
    return clamp(GameTimeService.monthProgress, 0, 1);
  }

  /** The whole months plus the part of the current month that has passed. */
  static getExactMonth(): number {
    return GameTimeService.totalMonths + GameTimeService.getMonthProgress();
  }

  /** Continuous time in months, for animating movement on the map. */
  static getVisualTotalMonths(): number {
    return GameTimeService.months + GameTimeService.monthProgress + GameTimeService.pendingMonthProgress;
  }

  /** Whether `getVisualTotalMonths` rises from frame to frame. It stops before the end of a month that is being settled. */
  static isVisualTimeFlowing(): boolean {
    if (!GameTimeService.isFlowing() || !GameTimeService.pausedJobs.isEmpty) return false;
    if (!GameTimeService.settlement) return true;
    const { monthsPassed, isHeld } = GameTimeService.settlement;
    const progress = GameTimeService.monthProgress + GameTimeService.pendingMonthProgress;
    return (monthsPassed > 0 || isHeld) && progress < MAX_MONTH_PROGRESS;
  }

  /** Infinite at speed 0. Pauses don't count. */
  static getSecondsPerMonthAtCurrentSpeed(): number {
    return SECONDS_PER_MONTH[GameTimeService.unit] / GameTimeService.chosenSpeed;
  }

  // Speed and pauses

  static setSpeed(speed: number): void {
    const next = speed === 1 || speed === 2 || speed === 3 ? speed : 0;
    if (next === GameTimeService.chosenSpeed) return;
    GameTimeService.chosenSpeed = next;
    GameTimeDriver.ensureStarted(GameTimeService);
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

  // Day mode: a month takes twenty times as long and listeners are notified of every day

  /** Day mode stays on while at least one request is active. */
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

  /**
   * Game work is registered by its name in `monthOrder.ts`, which sets its place in the month; screens give options.
   * Registering a listener again keeps its position and label and changes only its phase.
   */
  static onMonthPassed(listener: MonthListener, options: MonthWork | MonthScreenOptions): Unsubscribe {
    const { label, phase }: Partial<MonthScreenOptions> =
      typeof options === 'string' ? { label: options } : options;
    const name =
      GameTimeService.monthListeners.get(listener)?.label ||
      label?.trim() ||
      listener.name ||
      `listener-${GameTimeService.nextListenerId++}`;
    GameTimeService.monthListeners.set(listener, { label: name, phase: phase ?? getPhaseOfWork(name) });
    return () => {
      GameTimeService.monthListeners.delete(listener);
    };
  }

  /**
   * Lets a job spread its work over frames: runs `callback` first in the next frame, and may be called again from it.
   * Returns false when no settlement is open.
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

  /**
   * Queues time-sliced work that isn't tied to a month. It joins the open settlement, or starts one in the next frame.
   */
  static enqueueSimulationInitialization(callback: () => void, label: string): void {
    if (GameTimeService.settlement) {
      GameTimeService.settlement.continueSimulation(callback, label, false);
    } else {
      GameTimeDriver.ensureStarted(GameTimeService);
      GameTimeService.openSettlement(0, [{ callback, label, phase: 'simulation' }]);
    }
  }

  /** Runs a UI update at the end of the open settlement, or immediately when none is open. */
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

  /** Used when the page may not get another frame. */
  static finishMonthSettlementImmediately(): void {
    GameTimeService.settleAtOnce(() => {
      while (GameTimeService.settlement) GameTimeService.workOnSettlement(Number.POSITIVE_INFINITY);
    });
  }

  /** Whether the game goes on by itself at this moment, as opposed to doing what the player has just asked for. */
  static get isGoingOn(): boolean {
    return Time.isRunningFrame || GameTimeService.isSettlingAtOnce;
  }

  /** Keeps the open settlement, or else an empty one, from closing: nothing but the player then changes the game. */
  static holdSettlement(): MonthSettlement {
    if (!GameTimeService.settlement) GameTimeService.openSettlement(0, []);
    GameTimeService.settlement!.isHeld = true;
    return GameTimeService.settlement!;
  }

  static releaseSettlement(settlement: MonthSettlement): void {
    if (!settlement.isHeld) return;
    settlement.isHeld = false;
    // Not left to the next frame, which a hidden page never draws.
    if (settlement.isDone) GameTimeService.settleAtOnce(GameTimeService.closeSettlement);
  }

  // Paused simulation and background work

  static enqueuePausedSimulation(job: PausedSimulationJob): void {
    const release = GameTimeService.acquirePause('paused simulation');
    GameTimeDriver.ensureStarted(GameTimeService);
    GameTimeService.pausedJobs.add(job, release);
  }

  static isPausedSimulationInProgress(): boolean {
    return !GameTimeService.pausedJobs.isEmpty;
  }

  /** The listener gets the seconds that the clock has run since the last background frame, at most one. */
  static onBackgroundFrame(listener: (deltaSeconds: number) => void): Unsubscribe {
    return GameTimeService.backgroundFrame.add(deltaSeconds => {
      try {
        listener(deltaSeconds);
      } catch (error) {
        console.error('[GameTimeService] 后台步骤执行失败', error);
      }
    });
  }

  // Internals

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
    GameTimeService.emitPassedDays(dayBefore);
    if (monthsPassed > 0) GameTimeService.settleMonths(monthsPassed);
  }

  /** Capped below a whole month, because no month can pass while one is being settled. */
  private static accruePendingProgress(deltaSeconds: number): void {
    if (!GameTimeService.isVisualTimeFlowing()) return;
    if (!(deltaSeconds > 0 && Number.isFinite(deltaSeconds))) return;
    const room = Math.max(0, MAX_MONTH_PROGRESS - GameTimeService.monthProgress);
    GameTimeService.pendingMonthProgress = Math.min(
      room,
      GameTimeService.pendingMonthProgress + GameTimeService.getProgressOf(deltaSeconds),
    );
  }

  private static emitPassedDays(dayBefore: number): void {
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
    // The listeners of the month's first day have run already, and may have queued work.
    GameTimeService.openSettlement(monthsPassed, [
      ...(GameTimeService.settlement?.waitingJobs ?? []),
      ...jobs,
    ]);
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

  /** Marks what the clock does outside of a frame. */
  private static settleAtOnce(work: () => void): void {
    GameTimeService.isSettlingAtOnce = true;
    work();
    GameTimeService.isSettlingAtOnce = false;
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
    GameTimeService.emitPassedDays(dayBefore);
    GameTimeService.resolveSettlementWaiters();
  }

  private static resolveSettlementWaiters(): void {
    const waiters = [...GameTimeService.settlementWaiters];
    GameTimeService.settlementWaiters.clear();
    for (const resolve of waiters) resolve();
  }
}
