import { ListenerSet } from '../../base/ListenerSet';
import { Time } from '../../engine/Time';
import { MONTH_PHASES, MONTH_WORK, type MonthPhase } from './monthOrder';
import { warnMonthPerf } from './monthPerf';

export type MonthListener = (monthsPassed: number) => void;

export interface MonthJob {
  /** The month listener that this job calls; follow-up work has none. */
  listener?: MonthListener;
  callback: () => void;
  label: string;
  phase: MonthPhase;
}

const SLOW_JOB_MS = 4;
const SLOW_SETTLEMENT_MS = 16;

/** Work that was queued before the month comes first in its phase. Screens keep the order of their registration. */
function getPlaceInPhase({ listener, label, phase }: MonthJob): number {
  return listener && phase !== 'ui' ? MONTH_WORK.indexOf(label) : -1;
}

function compareJobs(a: MonthJob, b: MonthJob): number {
  const phases = MONTH_PHASES.indexOf(a.phase) - MONTH_PHASES.indexOf(b.phase);
  return phases || getPlaceInPhase(a) - getPlaceInPhase(b);
}

/** The jobs that are due because months have passed. The list runs one slice per frame and may grow while it runs. */
export class MonthSettlement {
  /** Reports the label of every job before it runs, for the simulator's audits. */
  static readonly jobStarted = new ListenerSet<string>('MonthSettlement');
  /** Reports the duration of every job, for the simulator's cost table. */
  static readonly jobTimed = new ListenerSet<{ label: string; ms: number }>('MonthSettlement');

  private readonly jobs: MonthJob[];
  /** Index of the next job; the job before it is the one that runs. */
  private cursor = 0;
  private frames = 0;
  private workMs = 0;
  private yieldNextFrame = false;
  /** While set, the settlement stays open after its last job, unless it must be finished at once. */
  isHeld = false;

  /** `monthsPassed` is 0 for time-sliced work that isn't tied to a month. */
  constructor(
    readonly monthsPassed: number,
    jobs: readonly MonthJob[],
    private readonly isRegistered: (listener: MonthListener) => boolean,
  ) {
    this.jobs = [...jobs].sort(compareJobs);
  }

  /** Runs jobs until the frame's budget is used up; true when it can close. At least one job runs in every frame. */
  work(budgetMs: number): boolean {
    this.frames++;
    const startedAt = Time.now();
    while (this.cursor < this.jobs.length) {
      const job = this.jobs[this.cursor++];
      // Skip listeners that were removed in the meantime.
      if (job.listener && !this.isRegistered(job.listener)) continue;
      this.run(job);

      const yields = this.yieldNextFrame;
      this.yieldNextFrame = false;
      const isFrameUsedUp = Number.isFinite(budgetMs) && (yields || Time.now() - startedAt >= budgetMs);
      if (isFrameUsedUp && this.cursor < this.jobs.length) return false;
    }
    if (this.isHeld && Number.isFinite(budgetMs)) return false;
    this.isHeld = false;
    this.warnIfSlow();
    return true;
  }

  /** Discards the remaining jobs. Safe to call from a running job that replaces the game. */
  drop(): void {
    this.isHeld = false;
    this.jobs.length = 0;
    this.cursor = 0;
  }

  /** Runs `callback` first thing in the next frame, before every job that still waits. */
  continueNextFrame(callback: () => void, label: string): void {
    if (!this.repeatRunningJob(callback, label)) {
      this.insertNext({ callback, label, phase: this.runningJob?.phase ?? 'world' });
    }
    this.yieldNextFrame = true;
  }

  /** Runs `callback` right after the running job; `replaceCurrent` repeats that job if it is this very callback. */
  continueSimulation(callback: () => void, label: string, replaceCurrent: boolean): void {
    if (replaceCurrent && this.repeatRunningJob(callback, label, 'simulation')) return;
    this.insertNext({ callback, label, phase: 'simulation' });
  }

  appendUiTask(callback: () => void, label: string): void {
    this.jobs.push({ callback, label, phase: 'ui' });
  }

  get isDone(): boolean {
    return this.cursor === this.jobs.length;
  }

  /** The number of jobs, done or waiting, that may change the game: screens only show it. */
  get gameJobCount(): number {
    return this.jobs.filter(({ phase }) => phase !== 'ui').length;
  }

  get waitingJobs(): MonthJob[] {
    return this.jobs.slice(this.cursor);
  }

  private get runningJob(): MonthJob | undefined {
    return this.jobs[this.cursor - 1];
  }

  private repeatRunningJob(callback: () => void, label: string, phase?: MonthPhase): boolean {
    const job = this.runningJob;
    if (!job || job.listener || job.callback !== callback || job.label !== label) return false;
    if (phase && job.phase !== phase) return false;
    this.cursor--;
    return true;
  }

  private insertNext(job: MonthJob): void {
    this.jobs.splice(this.cursor, 0, job);
  }

  private run(job: MonthJob): void {
    MonthSettlement.jobStarted.notify(job.label);
    const startedAt = Time.now();
    try {
      job.callback();
    } catch (error) {
      console.error(`[MonthSettlement] ${job.label} 执行失败，已跳过`, error);
    }
    const ms = Time.now() - startedAt;
    this.workMs += ms;
    MonthSettlement.jobTimed.notify({ label: job.label, ms });
    if (ms >= SLOW_JOB_MS) {
      warnMonthPerf(`listener:${job.label}`, `${job.label}: ${Math.round(ms)}ms (${job.phase})`);
    }
  }

  private warnIfSlow(): void {
    if (this.workMs < SLOW_SETTLEMENT_MS) return;
    const listenerCount = this.jobs.filter(job => job.listener).length;
    warnMonthPerf(
      'batch',
      `total: ${Math.round(this.workMs)}ms / ${listenerCount} listeners / ${this.frames} frames`,
    );
  }
}
