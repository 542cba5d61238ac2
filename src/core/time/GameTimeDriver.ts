import { once } from '../../base/once';
import { Time } from '../../engine/Time';
import { GameTimeService } from './GameTimeService';

/** Advances the clock once per frame, across scene changes and also when headless. */
export class GameTimeDriver {
  static readonly ensureStarted = once(() => {
    Time.on('beforeUpdate', GameTimeDriver.update);
  });

  static update(deltaSeconds: number): void {
    const wasBusy =
      GameTimeService.isMonthSettlementInProgress() || GameTimeService.isPausedSimulationInProgress();
    const month = GameTimeService.totalMonths;
    GameTimeService.tick(deltaSeconds);
    // A month counts as work even when it is settled at once, so that background work doesn't depend on that speed.
    GameTimeService.runBackgroundFrame(deltaSeconds, wasBusy || GameTimeService.totalMonths !== month);
  }
}
