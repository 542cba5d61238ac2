import { Time } from '../../engine/Time';
import { GameTimeService } from './GameTimeService';
import { runUntil, type Steps } from './steps';

const SLICE_MS = 1;

/**
 * Runs the computation in short jobs of the open month settlement, or of one that is opened for it. No month passes and
 * no save is written until it ends, but the player can act between two steps. Loading a game abandons it.
 */
export function runStepsInSettlement(steps: Steps<void>, label: string): void {
  const runSlice = () => {
    const isDone = runUntil(steps, Time.now() + SLICE_MS);
    if (!isDone) GameTimeService.continueMonthSimulation(runSlice, label, true);
  };
  GameTimeService.enqueueSimulationInitialization(runSlice, label);
}
