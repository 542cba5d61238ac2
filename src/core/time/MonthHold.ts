import { Time } from '../../engine/Time';
import { GameTimeService } from './GameTimeService';

const LABEL = 'MonthHold';

/**
 * While held, the next settlement stays open after its last job. Visual time keeps running, but no further month
 * changes the game during a save snapshot.
 */
export class MonthHold {
  private isHolding = false;
  private isReleased = false;
  private lastFrame = -1;
  private readonly stopListening = GameTimeService.onMonthPassed(
    () => GameTimeService.deferMonthUiTask(this.keepOpen, LABEL),
    { label: LABEL, phase: 'ui' },
  );

  /** True unless a month is partly settled. */
  get isQuiet(): boolean {
    return this.isHolding || !GameTimeService.isMonthSettlementInProgress();
  }

  release(): void {
    this.isReleased = true;
    this.stopListening();
  }

  private readonly keepOpen = (): void => {
    // A second call in one frame means that the month is being finished synchronously, which the hold must not block.
    this.isHolding = !this.isReleased && Time.frameCount !== this.lastFrame;
    this.lastFrame = Time.frameCount;
    if (this.isHolding) GameTimeService.continueMonthSettlementNextFrame(this.keepOpen, LABEL);
  };
}
