import { getCurrentSave, perSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { TaskRepository } from '../TaskRepository';

/** Marks what the cleanup may delete. Objectives and groups without it come from older saves and stay. */
export const TASK_CLEANUP_VERSION = 1;
export const TASK_OBJECTIVE_ID_PREFIX = 'task-objective:';

const TASK_GROUP_ID_PREFIX = 'wild:task-';

interface Generated {
  readonly id: string;
  readonly taskCleanupVersion?: number;
  readonly createdAtMonth: number;
}

const getBatch = perSave(() => ({ isOpen: false, isCleanupPending: false }));

/** What was made this month is spared, because a refill that is still running may be about to post it. */
function isDisposable(
  key: string,
  { id, taskCleanupVersion, createdAtMonth }: Generated,
  prefix: string,
): boolean {
  return (
    taskCleanupVersion === TASK_CLEANUP_VERSION &&
    key === id &&
    key.startsWith(prefix) &&
    createdAtMonth < GameTimeService.totalMonths
  );
}

/** The targets of all commissions, and the groups that travellers are fighting. */
function collectReferencedIds({ training }: GameSave): Set<string> {
  const tasks = [...TaskRepository.getBoardRuntimeView(), ...TaskRepository.getActiveRuntimeView()];
  const journeys = [training?.active, training?.unresolvedActive].flatMap(byId => Object.values(byId ?? {}));
  return new Set([
    ...tasks.map(({ targetId }) => targetId),
    ...journeys.flatMap(({ combat }) => combat?.groupId ?? []),
  ]);
}

/** Deletes the objectives and enemy groups that no commission or journey refers to any more. */
export function cleanupUnreferencedTaskCombatGroups(): void {
  const batch = getBatch();
  batch.isCleanupPending = batch.isOpen;
  const save = getCurrentSave();
  if (batch.isOpen || !save?.world.wildNpcGroups) return;
  const { wildNpcGroups: groups, taskObjectives: objectives = {} } = save.world;
  const referenced = collectReferencedIds(save);

  for (const [key, objective] of Object.entries(objectives)) {
    const isNeeded = referenced.has(key) || referenced.has(objective.threatGroupId);
    if (!isNeeded && isDisposable(key, objective, TASK_OBJECTIVE_ID_PREFIX)) delete objectives[key];
  }
  for (const { threatGroupId } of Object.values(objectives)) referenced.add(threatGroupId);
  for (const [key, group] of Object.entries(groups)) {
    const isNeeded = referenced.has(key) || group.sourceForceId || group.sourceLocalControllerCellId;
    if (!isNeeded && isDisposable(key, group, TASK_GROUP_ID_PREFIX)) delete groups[key];
  }
}

/** Runs `work`, and the cleanups that it asks for only once, afterwards. */
export function batchCombatGroupCleanup<Result>(work: () => Result): Result {
  const batch = getBatch();
  if (batch.isOpen) return work();
  batch.isOpen = true;
  try {
    return work();
  } finally {
    batch.isOpen = false;
    if (batch.isCleanupPending && batch === getBatch()) cleanupUnreferencedTaskCombatGroups();
  }
}
