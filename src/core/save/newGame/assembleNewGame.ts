import { resolveGrowth } from '../../../diplomacy/evolution/growthRecords';
import { ensureForceRostersInSaveSteps } from '../../../world/rosters/ForceRosterRepository';
import { FrameSlices } from '../../time/FrameSlices';
import { runStepsInSlices, type Steps } from '../../time/steps';
import type { GameSave } from '../GameSave';
import type { StartSetupRecord } from '../StartSetupData';
import { createInitialGameSave } from './createInitialGameSave';
import {
  applyFarmlandInheritance,
  type FarmlandInheritance,
  type SaveWithInheritance,
} from './FarmlandInheritance';

/**
 * The other forces' people would get these records in the first seconds of play. Made before the first write, they
 * don't count as changes since then, for which a closing page has little room.
 */
function* beginGrowth({ world, time }: GameSave): Steps<void> {
  for (const roster of Object.values(world.forceRosters ?? {})) {
    for (const member of roster) member.growth = resolveGrowth(member, time.totalMonths);
    yield;
  }
}

/** The complete record of a new game. Generating the force rosters takes several frames; `onProgress` gets 0 to 1. */
export async function assembleNewGame(
  setup: StartSetupRecord,
  slotId: string,
  inheritance: FarmlandInheritance | undefined,
  onProgress?: (share: number) => void,
): Promise<SaveWithInheritance> {
  const save: SaveWithInheritance = createInitialGameSave(setup, slotId);
  if (inheritance) applyFarmlandInheritance(save, inheritance);
  await runStepsInSlices(ensureForceRostersInSaveSteps(save), new FrameSlices(), onProgress);
  await runStepsInSlices(beginGrowth(save), new FrameSlices());
  onProgress?.(1);
  return save;
}
