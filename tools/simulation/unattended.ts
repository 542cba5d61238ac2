import { GameTimeService } from '../../src/core/time/GameTimeService';
import { passMonths, runFrame } from '../../src/testing/headless';
import { EVENTS } from './eventTable';

const ANSWER_SEED = 1;

/** Takes the decisions for which an event has stopped the clock. */
export function answerWaitingEvents(): void {
  if (!GameTimeService.isPauseRequested()) return;
  for (const event of EVENTS) event.answer?.(ANSWER_SEED);
}

/** Lets the game run by itself, without the simulator's checks and reloads. */
export function passUnattendedMonths(count: number): Promise<void> {
  return passMonths(count, () => {
    answerWaitingEvents();
    return runFrame();
  });
}
