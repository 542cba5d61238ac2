import { once } from '../../base/once';
import { Time } from '../../engine/Time';
import { GameTimeService } from './GameTimeService';

/** Advances the clock once per frame, across scene changes and also when headless. */
export class GameTimeDriver {
  /** What the clock's work has cost in the current frame. */
  static frameWorkMs = 0;

  static readonly ensureStarted = once(() => {
    Time.on('beforeUpdate', GameTimeDriver.update);
  });

  static update(deltaSeconds: number): void {
    const startedAt = Time.now();
    const wasBusy =
      GameTimeService.isMonthSettlementInProgress() || GameTimeService.isPausedSimulationInProgress();
    const month = GameTimeService.totalMonths;
    GameTimeService.tick(deltaSeconds);
    // A month counts as work even when it is settled at once, so that background work doesn't depend on that speed.
    GameTimeService.runBackgroundFrame(deltaSeconds, wasBusy || GameTimeService.totalMonths !== month);
    GameTimeDriver.frameWorkMs = Time.now() - startedAt;
  }
}
