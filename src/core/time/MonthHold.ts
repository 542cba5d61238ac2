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
  private gameJobCount = 0;

  constructor(private readonly record: object) {}

  /** Resolves when no work is under way. Returns false if time may have passed or work was done since the last call. */
  async waitUntilQuiet(): Promise<boolean> {
    const { settlement: before, gameJobCount } = this;
    while (GameTimeService.isClockOf(this.record)) {
      if (!this.settlement?.isHeld) await this.begin();
      else if (!this.settlement.isDone) await waitForNextDraw();
      else {
        this.gameJobCount = this.settlement.gameJobCount;
        return this.settlement === before && this.gameJobCount === gameJobCount;
      }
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
    for (let idleWaits = 0; idleWaits < MAX_IDLE_WAITS && this.isMonthComing(); idleWaits++) {
      const frame = Time.frameCount;
      await waitForNextDraw();
      if (Time.frameCount !== frame) idleWaits = 0;
    }
    stopListening();
    if (!this.settlement) hold();
  }

  /** Whether it is worth waiting for the game's next month: not in a page that is about to be closed. */
  private isMonthComing(): boolean {
    return (
      GameTimeService.isClockOf(this.record) &&
      !FrameSlices.isHurried &&
      !GameTimeService.isMonthSettlementInProgress() &&
      GameTimeService.isVisualTimeFlowing() &&
      GameTimeService.timeUnit === 'month'
    );
  }
}
