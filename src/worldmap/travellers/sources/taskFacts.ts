import type { CaveIncident } from '../../../events/caves/CaveIncident';
import { WorldCaveIncidentService } from '../../../events/caves/WorldCaveIncidentService';
import { RETIRED_TEST_SCENARIO_ID } from '../../../tasks/board/withdrawals';
import {
  WORLD_CAVE_EXPEDITION_TASK_PROTOTYPE,
  WORLD_CONQUEST_TASK_PROTOTYPE,
} from '../../../tasks/catalog/SectTaskCatalog';
import { type ActiveTaskEntry, isTaskRecalled } from '../../../tasks/TaskEntry';

export function findCaveOf(task: ActiveTaskEntry): CaveIncident | null {
  if (task.prototypeId !== WORLD_CAVE_EXPEDITION_TASK_PROTOTYPE.id) return null;
  return WorldCaveIncidentService.getById(task.caveIncidentId ?? task.targetId);
}

export function isInsideCave(task: ActiveTaskEntry): boolean {
  const cave = findCaveOf(task);
  return cave?.status === 'player_exploring' && cave.playerTaskId === task.id;
}

/** Whether the commission is in a battle whose enemies have a marker of their own. */
export function facesEnemyMarker(task: ActiveTaskEntry): boolean {
  if (task.status !== 'fighting' || task.combatResult || isTaskRecalled(task)) return false;
  if (task.prototypeId === WORLD_CAVE_EXPEDITION_TASK_PROTOTYPE.id)
    return findCaveOf(task)?.status !== 'player_exploring';
  return (
    task.prototypeId === WORLD_CONQUEST_TASK_PROTOTYPE.id ||
    task.sourceType === 'beast_tide' ||
    isTestBattle(task)
  );
}

/** The retired test commission, which may still be under way in an older save. */
export function isTestBattle(task: ActiveTaskEntry): boolean {
  return task.testScenarioId === RETIRED_TEST_SCENARIO_ID;
}
