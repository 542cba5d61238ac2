import { Time } from '../../engine/Time';

/** Work that needs game time paused, done in short steps so that the UI stays responsive. */
export interface PausedSimulationJob {
  /** Called once, when the job is queued. */
  start?(): void;
  /** Works until `deadline` (milliseconds of `Time.now`) at the latest; true when all is done. */
  step(deadline: number): boolean;
  complete(): void;
  failed(error: unknown): void;
  /** Called when another game replaces this one before the job is done. */
  cancel(): void;
}

interface QueuedJob {
  job: PausedSimulationJob;
  /** The first frame of a job only marks it ready, so that a cover or a message is drawn before the work begins. */
  ready: boolean;
  releasePause: () => void;
}

const STEP_MS = 2;

/** Runs paused simulation jobs one after the other; each holds a clock pause from its queuing to its end. */
export class PausedSimulationQueue {
  private readonly queue: QueuedJob[] = [];

  get isEmpty(): boolean {
    return this.queue.length === 0;
  }

  add(job: PausedSimulationJob, releasePause: () => void): void {
    const entry: QueuedJob = { job, ready: false, releasePause };
    this.queue.push(entry);
    try {
      job.start?.();
    } catch (error) {
      this.fail(entry, error);
    }
  }

  /** One frame of work on the first job. */
  work(): void {
    const entry = this.queue[0];
    if (!entry) return;
    if (!entry.ready) {
      entry.ready = true;
      return;
    }
    let isDone: boolean;
    try {
      isDone = entry.job.step(Time.now() + STEP_MS);
    } catch (error) {
      this.fail(entry, error);
      return;
    }
    // The step itself may have loaded another game, which cancelled the job.
    if (!isDone || !this.queue.includes(entry)) return;
    try {
      entry.job.complete();
    } finally {
      this.remove(entry);
      entry.releasePause();
    }
  }

  cancelAll(): void {
    for (const { job, releasePause } of this.queue.splice(0)) {
      try {
        job.cancel();
      } catch (error) {
        console.error('[GameTimeService] 暂停任务取消失败', error);
      }
      releasePause();
    }
  }

  private fail(entry: QueuedJob, error: unknown): void {
    if (!this.remove(entry)) return;
    try {
      entry.job.failed(error);
    } finally {
      entry.releasePause();
    }
  }

  private remove(entry: QueuedJob): boolean {
    const index = this.queue.indexOf(entry);
    if (index >= 0) this.queue.splice(index, 1);
    return index >= 0;
  }
}
