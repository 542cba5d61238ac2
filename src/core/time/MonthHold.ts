import { Time } from '../../engine/Time';
import { FrameSlices, waitForNextDraw } from './FrameSlices';
import { GameTimeService } from './GameTimeService';
import type { MonthSettlement } from './MonthSettlement';

const LABEL = 'MonthHold';
/** After this many waits without a frame (two seconds), nothing moves the clock, so no month will end. */
const MAX_IDLE_WAITS = 50;

/**
 * Stops a game's time for a save, by keeping a settlement open. The date that players see goes on until the end of the
 * month. So while months pass, the hold begins when one has just been settled, and mostly ends unnoticed.
 */
export class MonthHold {
  private settlement: MonthSettlement | null = null;

  constructor(private readonly record: object) {}

  /** Resolves when no work is under way. Returns false if game time may have passed since the last call. */
  async waitUntilQuiet(): Promise<boolean> {
    const before = this.settlement;
    while (GameTimeService.isClockOf(this.record)) {
      if (!this.settlement?.isHeld) await this.begin();
      else if (this.settlement.isDone) return this.settlement === before;
      else await waitForNextDraw();
    }
    // The clock belongs to another game now, and no longer changes this record.
    this.release();
    this.settlement = null;
    return before === null;
  }

  release(): void {
    if (this.settlement) GameTimeService.releaseSettlement(this.settlement);
  }

  private async begin(): Promise<void> {
    this.settlement = null;
    const hold = () => {
      // Another game may have been loaded during the wait.
      if (GameTimeService.isClockOf(this.record)) this.settlement = GameTimeService.holdSettlement();
    };
    const stopListening = GameTimeService.onMonthPassed(hold, { label: LABEL, phase: 'ui' });
    for (let idleWaits = 0; idleWaits < MAX_IDLE_WAITS && isMonthComing(); idleWaits++) {
      const frame = Time.frameCount;
      await waitForNextDraw();
      if (Time.frameCount !== frame) idleWaits = 0;
    }
    stopListening();
    if (!this.settlement) hold();
  }
}

/** Whether it is worth waiting for the next month: not in a page that is about to be closed. */
function isMonthComing(): boolean {
  return (
    !FrameSlices.isHurried &&
    !GameTimeService.isMonthSettlementInProgress() &&
    GameTimeService.isVisualTimeFlowing() &&
    GameTimeService.timeUnit === 'month'
  );
}
