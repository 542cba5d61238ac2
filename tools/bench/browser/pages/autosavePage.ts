import { RuntimeSaveSync } from '../../../../src/core/save/RuntimeSaveSync';
import { GameTimeService } from '../../../../src/core/time/GameTimeService';
import { Time } from '../../../../src/engine';
import { startHudServices } from '../../../../src/hud/services/HudServiceTable';

const TOP_SPEED = 2;
const IDLE_MS = 5000;

const idle = () => new Promise<void>(resolve => setTimeout(resolve, IDLE_MS));

export const autosaveBench = {
  /** Without a scene, no notice stops the clock. */
  warmUp(): Promise<void> {
    startHudServices();
    GameTimeService.ensureStarted();
    GameTimeService.setSpeed(TOP_SPEED);
    return idle();
  },

  /** Watches the frames during an autosave, or for some seconds without one. */
  async watch(saves: boolean): Promise<{ seconds: number; longestGapMs: number; lostSeconds: number }> {
    const begunAt = Time.now();
    let frameAt = begunAt;
    let month = GameTimeService.getVisualTotalMonths();
    let longestGapMs = 0;
    let lostSeconds = 0;
    const stop = Time.on('afterDraw', deltaSeconds => {
      GameTimeService.setSpeed(TOP_SPEED);
      longestGapMs = Math.max(longestGapMs, Time.now() - frameAt);
      frameAt = Time.now();
      if (GameTimeService.getVisualTotalMonths() === month) lostSeconds += deltaSeconds;
      month = GameTimeService.getVisualTotalMonths();
    });
    await (saves ? RuntimeSaveSync.flushToDiskAfterFrameImmediately() : idle());
    const seconds = (Time.now() - begunAt) / 1000;
    // The stored text is indexed afterwards, for the save on leaving the page.
    await idle();
    stop();
    return { seconds, longestGapMs, lostSeconds };
  },
};

export type AutosaveBench = typeof autosaveBench;
