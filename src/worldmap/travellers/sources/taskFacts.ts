import type { CaveIncident } from '../../../events/caves/CaveIncident';
import { WorldCaveIncidentService } from '../../../events/caves/WorldCaveIncidentService';
import { RETIRED_TEST_SCENARIO_ID } from '../../../tasks/board/withdrawals';
import { isKind } from '../../../tasks/kinds/isKind';
import { type ActiveTaskEntry, isTaskRecalled } from '../../../tasks/TaskEntry';

export function findCaveOf(task: ActiveTaskEntry): CaveIncident | null {
  if (!isKind(task, 'cave')) return null;
  return WorldCaveIncidentService.getById(task.caveIncidentId ?? task.targetId);
}

export function isInsideCave(task: ActiveTaskEntry): boolean {
  const cave = findCaveOf(task);
  return cave?.status === 'player_exploring' && cave.playerTaskId === task.id;
}

/** Whether the commission is in a battle whose enemies have a marker of their own. */
export function facesEnemyMarker(task: ActiveTaskEntry): boolean {
  if (task.status !== 'fighting' || task.combatResult || isTaskRecalled(task)) return false;
  if (isKind(task, 'cave')) return findCaveOf(task)?.status !== 'player_exploring';
  return isKind(task, 'conquest', 'beast_tide') || isTestBattle(task);
}

/** The retired test commission, which may still be under way in an older save. */
export function isTestBattle(task: ActiveTaskEntry): boolean {
  return task.testScenarioId === RETIRED_TEST_SCENARIO_ID;
}
