import { ensureForceRostersInSaveSteps } from '../../../world/rosters/ForceRosterRepository';
import { FrameSlices } from '../../time/FrameSlices';
import { runStepsInSlices } from '../../time/steps';
import type { StartSetupRecord } from '../StartSetupData';
import { createInitialGameSave } from './createInitialGameSave';
import {
  applyFarmlandInheritance,
  type FarmlandInheritance,
  type SaveWithInheritance,
} from './FarmlandInheritance';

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
  onProgress?.(1);
  return save;
}
