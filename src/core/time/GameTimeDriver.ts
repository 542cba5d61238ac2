import { once } from '../../base/once';
import { Time } from '../../engine/Time';
import { GameTimeService } from './GameTimeService';

/** Moves the clock once a frame, through every change of scene, with or without a screen. */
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
