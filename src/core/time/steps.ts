import { Time } from '../../engine/Time';
import type { FrameSlices } from './FrameSlices';

/** A computation that can be suspended before each piece of work. It yields progress values. */
export type Steps<Result, Progress = void> = Generator<Progress, Result, void>;

/** Does the whole computation at once. */
export function finishSteps<Result>(steps: Steps<Result, unknown>): Result {
  let step = steps.next();
  while (!step.done) step = steps.next();
  return step.value;
}

/** Does as much as fits before the deadline, but at least one step. Returns whether the computation has ended. */
export function runUntil(
  steps: Steps<unknown>,
  deadline: number,
  maxSteps = Number.POSITIVE_INFINITY,
): boolean {
  for (let count = 0; count < maxSteps; count++) {
    if (steps.next().done) return true;
    if (Time.now() >= deadline) break;
  }
  return false;
}

/** Spreads the computation over frames and reports its progress before each pause. */
export async function runStepsInSlices<Result, Progress>(
  steps: Steps<Result, Progress>,
  slices: FrameSlices,
  onProgress: (progress: Progress) => void = () => {},
): Promise<Result> {
  let step = steps.next();
  while (!step.done) {
    if (slices.isSpent) {
      onProgress(step.value);
      await slices.rest();
    }
    step = steps.next();
  }
  return step.value;
}
