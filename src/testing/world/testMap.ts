import { createInitialGameSave, type GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { SceneDirector, View } from '../../engine';
import { buildWorldMapPreview } from '../../worldmap/WorldMapPreview';
import { WorldMapTilePreview } from '../../worldmap/WorldMapTilePreview';
import { createTestSetup } from '../createTestSetup';
import { play } from '../testHub';

/** Longer than the look at the continent and the flight down. */
const OPENING_SECONDS = 4;

/** Puts a new game in charge. */
export function beginGame(): GameSave {
  const save = createInitialGameSave(createTestSetup(), 'slot_1');
  GameSaveService.replaceCurrentSave(save);
  return save;
}

/** Enters the world in a page of a phone's size; the land is read from the disk. */
export async function enterWorld(seconds = OPENING_SECONDS): Promise<WorldMapTilePreview> {
  View.setWindowSize(1080, 2400);
  SceneDirector.register('WorldMapPreview', buildWorldMapPreview);
  await SceneDirector.load('WorldMapPreview');
  const [map] = SceneDirector.scene!.getComponentsInChildren(WorldMapTilePreview);
  while (!map!.isOpen && map!.isValid) await play(0.05);
  await play(seconds);
  return map!;
}
