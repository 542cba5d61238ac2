/*
 * Opens the world map from code and shows a team on it without a tap. visitTeam waits for
 * visitMap, looks up an active task by its title and hands both to showTeam, which chooses the
 * panel. Both visiting functions throw when their target is missing, so a caller never gets null.
 */
import { Engine, SceneDirector } from '../../engine';
import { WORLD_SCENE } from '../../hud/PeakTable';
import { isKind } from '../../tasks/kinds/isKind';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { openBeastTideLeader } from '../../worldmap/travellers/sources/beastTides';
import { WorldMapTilePreview } from '../../worldmap/WorldMapTilePreview';

const POLL_MS = 20;
const MAX_POLLS = 1000;
const FLIGHT_STEP_SECONDS = 0.2;

export function findOpenMap(): WorldMapTilePreview | null {
  const map = SceneDirector.scene?.getChild('WorldMap')?.getComponent(WorldMapTilePreview);
  return map?.isOpen ? map : null;
}

/** Does what a tap on the marker of a team, or of its enemies, does. */
export function showTeam(map: WorldMapTilePreview, task: ActiveTaskEntry, showsEnemies: boolean): void {
  // Becomes false when enemies are not wanted; otherwise it depends on whether the target's group
  // already exists.
  const enemies = showsEnemies && WorldNpcGenerator.getExistingGroup(task.targetId);
  if (enemies) map.panels.openEnemyTeamStatusPanel(enemies);
  else if (showsEnemies && isKind(task, 'beast_tide')) openBeastTideLeader(map, task.targetId);
  else map.panels.openTaskTeamStatusPanel(task.id);
}

/** Loads the world map and fast-forwards its opening flight. */
export async function visitMap(): Promise<WorldMapTilePreview> {
  await SceneDirector.load(WORLD_SCENE);
  // Polls until the map can focus. After 1000 polls of 20 ms, about 20 seconds, an open map is
  // returned even if it cannot focus yet.
  for (let polls = 0; polls < MAX_POLLS && !findOpenMap()?.canFocus; polls++) {
    // The step is zero until the map is open, so game time moves only during the flight.
    Engine.step(findOpenMap() ? FLIGHT_STEP_SECONDS : 0);
    await new Promise(resolve => setTimeout(resolve, POLL_MS));
  }
  const map = findOpenMap();
  if (!map) throw new Error('the world map did not open');
  return map;
}

/** Loads the world map and shows the first team whose commission's title contains the text. */
export async function visitTeam(title: string, showsEnemies: boolean): Promise<void> {
  const map = await visitMap();
  const tasks = TaskRepository.listActive();
  const task = tasks.find(each => each.title.includes(title));
  if (!task) throw new Error(`no team is called ${title}; try ${tasks.map(each => each.title).join(', ')}`);
  showTeam(map, task, showsEnemies);
}
