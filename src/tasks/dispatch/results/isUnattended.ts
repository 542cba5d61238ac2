import type { RoutineKind } from '../../../core/log/RoutineDigest';
import { getTaskKind } from '../../kinds/getTaskKind';
import type { ActiveTaskEntry } from '../../TaskEntry';
import { TaskRepository } from '../../TaskRepository';

/** Whether the commission goes on without the player: for a preset, a branch sect or the task hall's steward. */
export function isUnattended(task: ActiveTaskEntry): boolean {
  const isFromBoard = getTaskKind(task).pay === 'logged' && task.publisherSourceId !== 'player';
  return (
    Boolean(task.headquartersPresetId || task.branchSectBuildingId) ||
    (isFromBoard && TaskRepository.isAutoDispatchEnabled())
  );
}

/** What a team's return as planned counts as. */
export function getReturnRoutine(task: ActiveTaskEntry): RoutineKind {
  if (getTaskKind(task).describeHomecoming) return isUnattended(task) ? 'homecoming' : 'ownHomecoming';
  return isUnattended(task) ? 'commission' : 'ownCommission';
}
