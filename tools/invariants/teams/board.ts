/*
 * Checks the commissions on the board and the enemies generated for them. The second check goes
 * both ways: a commission's enemies must exist, and generated objectives and groups must still be
 * needed by some commission.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { OPENING_AID_REQUEST_TASK_ID } from '../../../src/tasks/board/openingAid';
import { getSectTaskPrototype } from '../../../src/tasks/catalog/SectTaskCatalog';
import { TaskRefreshService } from '../../../src/tasks/TaskRefreshService';
import { findUnstorableValues, type Invariant, requireAll, requireUnique } from '../Invariant';

export const BOARD_INVARIANTS: readonly Invariant[] = [
  {
    name: 'commission board',
    *check({ tasks: { board, active } }) {
      const month = GameTimeService.totalMonths;
      // The opening aid request takes no place in the hall and is exempt from the rules for
      // definition and expiry. It still takes part in the checks for storable values and unique
      // ids.
      const offers = board.filter(({ id }) => id !== OPENING_AID_REQUEST_TASK_ID);
      yield* findUnstorableValues(board, 'save.tasks.board');
      yield* requireUnique([...board, ...active], 'commission id', ({ id }) => id);
      yield* requireAll(offers, {
        'the offers fit the hall': offers.length <= TaskRefreshService.getTaskBoardCapacity(),
      });
      for (const offer of offers) {
        // The expiry month itself is excluded: an offer that appears in month 10 and expires in 13
        // is valid in 10, 11 and 12.
        yield* requireAll(offer, {
          'it has a definition': getSectTaskPrototype(offer.prototypeId) !== null,
          'it has not expired': offer.appearsAtMonth <= month && month < offer.expiresAtMonth,
        });
      }
    },
  },
  {
    name: 'enemies of commissions',
    *check({ tasks: { board, active }, world: { taskObjectives = {}, wildNpcGroups = {} } }) {
      const tasks = [...board, ...active];
      // A target can be an objective that names its threat group, or the group itself, in which
      // case the id stands for both.
      const getGroupId = (targetId: string) => taskObjectives[targetId]?.threatGroupId ?? targetId;
      // Both ids are kept, because the cleanup rule below looks at objectives as well as groups.
      const needed = new Set(tasks.flatMap(({ targetId }) => [targetId, getGroupId(targetId)]));
      for (const task of tasks) {
        const hasEnemies = task.objectiveKind !== undefined || task.targetId.startsWith('wild:task-');
        yield* requireAll(task, {
          'its enemies exist': !hasEnemies || getGroupId(task.targetId) in wildNpcGroups,
        });
      }
      const generated = [...Object.values(taskObjectives), ...Object.values(wildNpcGroups)];
      for (const record of generated.filter(({ taskCleanupVersion }) => taskCleanupVersion === 1)) {
        const isNeeded = needed.has(record.id) || needed.has(getGroupId(record.id));
        // An unneeded record is tolerated in the month it was created. From the next month on, it
        // has to belong to a commission on the board or in progress.
        yield* requireAll(record, {
          'a commission needs it, or it is new':
            isNeeded || record.createdAtMonth === GameTimeService.totalMonths,
        });
      }
    },
  },
];
