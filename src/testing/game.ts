import type { GameSave } from '../core/save/GameSave';
import { type GameNode, SceneDirector } from '../engine';
import type { HUDRootBottomNav } from '../hud/HUDRootBottomNav';
import { SECT_SCENE, WORLD_SCENE } from '../hud/PeakTable';
import type { PanelId } from '../hud/panels/PanelTable';
import type { WorldMapTilePreview } from '../worldmap/WorldMapTilePreview';
import { type EngineOptions, play, startEngine } from './engine';
import { FRAME_SECONDS, type GameOptions, loadScene, startNewGame } from './headless';
import { findShown } from './screen';

/** Longer than the map's opening view of the continent plus the flight to the sect. */
const MAP_OPENING_SECONDS = 4;

/**
 * Starts a new, paused game with the real services, and cleans up when the test ends. It has no scene until
 * `openPanel`, `enterScene` or `enterWorld` opens one. `seed` seeds both the founding and `Time.random`.
 */
export function startGame(options: GameOptions & EngineOptions = {}): Promise<GameSave> {
  const { pictures, fakeTimers, storage, ...game } = options;
  startEngine({ pictures, fakeTimers, storage, seed: game.seed });
  return startNewGame(game);
}

async function findHub(): Promise<HUDRootBottomNav | undefined> {
  const { HUDRootBottomNav } = await import('../hud/HUDRootBottomNav');
  return SceneDirector.scene?.getComponentsInChildren(HUDRootBottomNav)[0];
}

/** Enters the sect base or a peak and returns its hub. */
export async function enterScene(name: string = SECT_SCENE): Promise<HUDRootBottomNav> {
  await loadScene(name);
  await play();
  const hub = await findHub();
  if (!hub) throw new Error(`The scene ${name} has no hub.`);
  return hub;
}

/** Enters the world map with the real land, then plays for `seconds`: by default past the opening flight. */
export async function enterWorld(seconds = MAP_OPENING_SECONDS): Promise<WorldMapTilePreview> {
  const { WorldMapTilePreview } = await import('../worldmap/WorldMapTilePreview');
  await loadScene(WORLD_SCENE);
  const [map] = SceneDirector.scene!.getComponentsInChildren(WorldMapTilePreview);
  while (!map!.isOpen && map!.isValid) await play(FRAME_SECONDS);
  await play(seconds);
  return map!;
}

/** Opens a panel in the hub, entering the sect base first if no scene is open. Returns the frame around it. */
export async function openPanel(id: PanelId): Promise<GameNode> {
  const { panels } = (await findHub()) ?? (await enterScene());
  panels.open(id);
  await play();
  if (!(await panels.whenBuilt())) throw new Error(`The panel ${id} could not be built.`);
  return findShown('PanelPreview')!;
}
