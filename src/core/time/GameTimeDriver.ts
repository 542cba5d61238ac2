import { Time } from '../../engine/Time';
import type { GameTimeService } from './GameTimeService';

type Clock = typeof GameTimeService;

/** Advances the clock once per frame, across scene changes and also when headless. */
export class GameTimeDriver {
  /** What the clock's work has cost in the current frame. */
  static frameWorkMs = 0;
  private static clock: Clock | null = null;

  static ensureStarted(clock: Clock): void {
    if (GameTimeDriver.clock) return;
    GameTimeDriver.clock = clock;
    Time.on('beforeUpdate', GameTimeDriver.update);
  }

  static update(deltaSeconds: number): void {
    const clock = GameTimeDriver.clock!;
    const startedAt = Time.now();
    const wasBusy = clock.isMonthSettlementInProgress() || clock.isPausedSimulationInProgress();
    const month = clock.totalMonths;
    clock.tick(deltaSeconds);
    // A month counts as work even when it is settled at once, so that background work doesn't depend on that speed.
    clock.runBackgroundFrame(deltaSeconds, wasBusy || clock.totalMonths !== month);
    GameTimeDriver.frameWorkMs = Time.now() - startedAt;
  }
}
