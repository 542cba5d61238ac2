import { getCurrentSave } from '../../core/save/currentSave';
import { WORLD_RESOURCE_GENERATION_VERSION, WORLD_RESOURCE_SEED } from '../WorldState';
import { WorldMapCellData } from './WorldMapCellData';

const BUNDLE = 'world_map';
const CELL_DATA_PATH = 'cells/world_cells';

let running: Promise<WorldMapCellData | null> | null = null;

/**
 * Loads the map model once per game and publishes it with the start guarantee applied. Resolves to null if the document
 * can't be read.
 */
export function loadWorldCells(): Promise<WorldMapCellData | null> {
  const { shared } = WorldMapCellData;
  if (shared) {
    shared.refreshStrongholds();
    return Promise.resolve(shared);
  }
  running ??= loadForRunningGame().finally(() => {
    running = null;
  });
  return running;
}

async function loadForRunningGame(): Promise<WorldMapCellData | null> {
  for (;;) {
    const save = getCurrentSave();
    const version = save?.world?.resourceGenerationVersion ?? WORLD_RESOURCE_GENERATION_VERSION;
    const model = new WorldMapCellData(BUNDLE, CELL_DATA_PATH, WORLD_RESOURCE_SEED, version);
    await new Promise<void>(resolve => model.load(resolve));
    // Another game may have been loaded meanwhile, and needs its own model.
    if (getCurrentSave() === save) return WorldMapCellData.shared;
  }
}
