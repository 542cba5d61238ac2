import { createInitialGameSave } from '../../src/core/save/newGame/createInitialGameSave';
import { createTestSetup } from '../../src/testing/createTestSetup';
import {
  ensureForceRostersInSave,
  ensureForceRostersInSaveSteps,
} from '../../src/world/rosters/ForceRosterRepository';

export interface ForceRosterBenchResult {
  persons: number;
  /** Generating the rosters of all forces for a new record, without warm-up. */
  drawMs: number;
  /** The longest uninterruptible step, which is how long the loading screen can freeze. */
  longestStepMs: number;
  /** The validation that every load runs on intact rosters. */
  checkMs: number;
}

/** Measures generating the rosters of all forces, as every new game does. */
export function benchForceRosters(): ForceRosterBenchResult {
  const save = createInitialGameSave(createTestSetup(), 'slot_1');
  const startedAt = performance.now();
  let longestStepMs = 0;
  let lastStep = startedAt;
  for (const _ of ensureForceRostersInSaveSteps(save)) {
    const now = performance.now();
    longestStepMs = Math.max(longestStepMs, now - lastStep);
    lastStep = now;
  }
  const drawnAt = performance.now();
  ensureForceRostersInSave(save);
  return {
    persons: Object.values(save.world.forceRosters!).reduce((sum, roster) => sum + roster.length, 0),
    drawMs: drawnAt - startedAt,
    longestStepMs,
    checkMs: performance.now() - drawnAt,
  };
}
