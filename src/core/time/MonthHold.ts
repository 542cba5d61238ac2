import { Time } from '../../engine/Time';
import { GameTimeService } from './GameTimeService';

const LABEL = 'MonthHold';

/**
 * While it lasts, the next month that is settled stays open after its last job. Time goes on for the eye, but no month
 * changes the game while a save is being read.
 */
export class MonthHold {
  private isHolding = false;
  private isReleased = false;
  private lastFrame = -1;
  private readonly stopListening = GameTimeService.onMonthPassed(
    () => GameTimeService.deferMonthUiTask(this.keepOpen, LABEL),
    { label: LABEL, phase: 'ui' },
  );

  /** Whether no month is half settled. */
  get isQuiet(): boolean {
    return this.isHolding || !GameTimeService.isMonthSettlementInProgress();
  }

  release(): void {
    this.isReleased = true;
    this.stopListening();
  }

  private readonly keepOpen = (): void => {
    // Twice within one frame means that somebody finishes the month at once: he must not wait for us.
    this.isHolding = !this.isReleased && Time.frameCount !== this.lastFrame;
    this.lastFrame = Time.frameCount;
    if (this.isHolding) GameTimeService.continueMonthSettlementNextFrame(this.keepOpen, LABEL);
  };
}
