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
    GameTimeService.tick(deltaSeconds);
    // A frame that already did other work gets no background work on top.
    if (!wasBusy && !GameTimeService.isPausedSimulationInProgress()) {
      GameTimeService.runBackgroundFrame(deltaSeconds);
    }
  }
}
