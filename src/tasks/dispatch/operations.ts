import { callGuarded } from '../../base/guard';

let isBusy = false;
const waiting = new Set<() => void>();

/**
 * Runs work that changes commissions. Such work notifies listeners, and they call back into the dispatch service, so
 * whatever they ask for with `runWhenIdle` waits until the outermost work is complete.
 */
export function runExclusively<Result>(work: () => Result): Result {
  if (isBusy) return work();
  isBusy = true;
  try {
    return work();
  } finally {
    // The loop also reaches the jobs that these jobs add.
    for (const job of waiting) {
      waiting.delete(job);
      callGuarded('TaskDispatchService', job, undefined);
    }
    isBusy = false;
  }
}

/** Runs the job now, or once after the work in progress, however often it is asked for meanwhile. */
export function runWhenIdle(job: () => void): void {
  if (isBusy) waiting.add(job);
  else runExclusively(job);
}
