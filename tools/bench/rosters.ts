import { createInitialGameSave } from '../../src/core/save/GameSave';
import { createTestSetup } from '../../src/testing/createTestSetup';
import {
  ensureForceRostersInSave,
  ensureForceRostersInSaveSteps,
} from '../../src/world/rosters/ForceRosterRepository';

export interface ForceRosterBenchResult {
  persons: number;
  /** From a new record to one in which all forces have their people, code still cold. */
  drawMs: number;
  /** The longest piece between two looks at the clock: what a loading cover can stand still. */
  longestStepMs: number;
  /** What every load of a game pays to find that all is in order. */
  checkMs: number;
}

/** Draws the people of the whole world, as every new game does. */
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
