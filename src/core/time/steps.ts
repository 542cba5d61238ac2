import type { FrameSlices } from './FrameSlices';

/** A computation that can be suspended before each piece of work. It yields progress values. */
export type Steps<Result, Progress = void> = Generator<Progress, Result, void>;

/** Does the whole computation at once. */
export function finishSteps<Result>(steps: Steps<Result, unknown>): Result {
  let step = steps.next();
  while (!step.done) step = steps.next();
  return step.value;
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
