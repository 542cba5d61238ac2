import { GameTimeService } from '../../core/time/GameTimeService';
import { WORLD_GARRISON_TASK_PROTOTYPE } from '../catalog/SectTaskCatalog';
import { type ActiveTaskEntry, clearFight, getTaskPlaceName, isTeamCommitted } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import { isKind } from './isKind';
import type { TaskKind } from './TaskKind';

/** Where a member lies who was hurt in defence of the cell. */
export const FIELD_WOUND_LOCATION = '战场·负伤';

/** A garrison stays until it is recalled or joins a branch sect. */
export const GARRISON_KIND: TaskKind = {
  getTitle: ({ locationName }) => `驻守·${locationName}`,
  getWorkLocation: task => `驻守·${getTaskPlaceName(task)}`,
  advance: (task, { hasReached }) => (hasReached(task.outboundMonths) ? 'working' : 'travelling'),
};

export function describeGarrisonTarget(cellId: string, cellName: string) {
  return {
    prototypeId: WORLD_GARRISON_TASK_PROTOTYPE.id,
    sourceType: 'world_garrison',
    targetId: `player-territory:${cellId}`,
    targetName: `${cellName}驻地`,
  } as const;
}

/** Whether the commission is a garrison at its cell or on the way there. */
export function isActiveGarrison(task: ActiveTaskEntry): boolean {
  return isKind(task, 'garrison') && isTeamCommitted(task);
}

/** Also true for a garrison that has been recalled from the cell. */
export function isGarrisonAt(task: ActiveTaskEntry, cellId: string): boolean {
  return isKind(task, 'garrison') && task.locationId === cellId;
}

export function isStandingGarrison(task: ActiveTaskEntry): boolean {
  return isActiveGarrison(task) && task.status === 'working';
}

export function hasActiveWorldGarrison(cellId: string): boolean {
  return TaskRepository.getActiveRuntimeView().some(
    task => task.locationId === cellId && isActiveGarrison(task),
  );
}

/** Gives a team a new commission where it stands. */
export function restartInPlace(task: ActiveTaskEntry, fields: Partial<ActiveTaskEntry>): void {
  clearFight(task);
  task.startMonth = GameTimeService.totalMonths;
  task.startMonthProgress = GameTimeService.getMonthProgress();
  task.outboundMonths = 0;
  task.workMonths = 1;
  Object.assign(task, fields);
}

/** A team that has won its cell, or held it, stays as its garrison. */
export function turnIntoGarrison(task: ActiveTaskEntry): void {
  const { locationId, locationName } = task;
  restartInPlace(task, {
    ...describeGarrisonTarget(locationId, locationName),
    title: `驻守·${locationName}`,
    status: 'working',
    durationMonths: 1,
  });
}
