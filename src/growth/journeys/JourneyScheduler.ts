import { readNumber } from '../../base/fields';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { Steps } from '../../core/time/steps';
import { Time } from '../../engine/Time';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { advanceJourney } from './advanceJourney';
import { SUSPENDED_TITLE } from './journeyTexts';
import { suspendJourney } from './recall';
import { isMoving, NEVER, type TrainingJourney } from './TrainingJourney';
import { TrainingRepository } from './TrainingRepository';
import { ensureTimeline, lacksTimeline } from './travel/legs';

const FRAME_BUDGET_MS = 2;

export function getDueMonth(journey: TrainingJourney, month: number): number {
  if (journey.recoveryPending) return journey.retryAfterMonth ?? month;
  if (journey.suspended) return NEVER;
  let due = isMoving(journey) ? journey.arrivalMonth : journey.nextActionMonth;
  if (journey.phase === 'travelling' || journey.phase === 'studying') {
    due = Math.min(due, journey.nextEventMonth, journey.returnStartMonth ?? journey.plannedEndMonth);
  }
  return Math.max(journey.retryAfterMonth ?? 0, readNumber(due, month + 1));
}

function isDue(journey: TrainingJourney): boolean {
  const month = GameTimeService.totalMonths;
  return getDueMonth(journey, month) <= month && TrainingRepository.isActive(journey);
}

/**
 * Advances the due journeys within the month settlement, a slice in each frame. They take their turns in the order of
 * departure, which a reload preserves: travellers compete for encounters and enemies. One for each game.
 */
export class JourneyScheduler {
  private queue: TrainingJourney[] = [];
  /** The unfinished advance of the first journey in the queue. */
  private steps: Steps<void> | null = null;
  private readonly withoutTimeline = TrainingRepository.listActive().filter(lacksTimeline);

  settleMonth(): void {
    this.queue = TrainingRepository.listActive().filter(isDue);
    this.runSlice();
  }

  /** Drops a half-done advance, for a journey that is changed from outside between two slices. */
  interrupt(journey: TrainingJourney): void {
    if (this.queue[0] === journey) this.steps = null;
  }

  /** Gives one leg from an older save its timeline, so that its marker moves at the right pace. */
  restoreOneTimeline(): void {
    const cells = WorldMapCellData.shared;
    if (!cells) return;
    const journey = this.withoutTimeline.shift();
    if (!journey || journey.suspended) return;
    try {
      ensureTimeline(journey, cells);
    } catch (error) {
      suspendJourney(journey);
      console.error(`[DiscipleTraining] ${journey.id} 路线恢复已暂停`, error);
      TrainingRepository.notifyChanged();
    }
  }

  private readonly runSlice = (): void => {
    const deadline = Time.now() + FRAME_BUDGET_MS;
    while (this.queue.length > 0) {
      this.step(this.queue[0]);
      if (this.queue.length > 0 && Time.now() >= deadline) {
        GameTimeService.continueMonthSettlementNextFrame(this.runSlice, 'DiscipleTrainingBatch');
        return;
      }
    }
    TrainingRepository.notifyIfChanged();
  };

  /** A journey keeps its turn while it is due, so a fight runs to its end within the month. */
  private step(journey: TrainingJourney): void {
    if (!this.steps && !isDue(journey)) {
      this.queue.shift();
      return;
    }
    try {
      this.steps ??= advanceJourney(journey);
      if (this.steps.next().done) this.steps = null;
    } catch (error) {
      this.steps = null;
      suspendJourney(journey);
      TrainingRepository.log(
        journey,
        SUSPENDED_TITLE,
        '当地行程无法继续，宗门可召回该弟子；已记录的收获保留。',
      );
      console.error(`[DiscipleTraining] ${journey.id} 行程已暂停`, error);
    }
  }
}
