/*
 * Checks the active tasks for leftovers of teams sent out by branches, and then holds the single
 * explorers to the limits of autonomous exploration. The explorers are counted by
 * AutonomousActionRound, so the check shares its way of counting with the autonomy rules.
 */
import { findWar, isEngaged } from '../../../src/diplomacy/wars/warRecords';
import {
  AUTONOMOUS_EXPLORATION_GLOBAL_LIMIT,
  AUTONOMOUS_EXPLORATION_SOURCE_LIMIT,
  AutonomousActionRound,
} from '../../../src/expansion/autonomy/WorldAutonomousRules';
import { WorldTerritoryBuildingService } from '../../../src/expansion/territory/WorldTerritoryBuildingService';
import { isTeamCommitted } from '../../../src/tasks/TaskEntry';
import { TaskRepository } from '../../../src/tasks/TaskRepository';
import { type Invariant, requireAll } from '../Invariant';

export const AUTONOMY_INVARIANTS: readonly Invariant[] = [
  {
    name: 'autonomous teams',
    *check() {
      const tasks = TaskRepository.listActive();
      for (const task of tasks) {
        const { id, branchSectBuildingId, branchDefenseWarId } = task;
        // Null stands both for a task that defends nothing and for a war that is no longer on
        // record; the rule below tells them apart by the id.
        const war = branchDefenseWarId ? findWar(branchDefenseWarId) : null;
        // A defending team passes while its war is engaged, or once the team is no longer
        // committed. A committed team whose war has ended or cannot be found fails.
        yield* requireAll(task, {
          'it is not the placeholder of a team being formed': !id.startsWith('branch-departure:'),
          'its branch exists':
            !branchSectBuildingId ||
            WorldTerritoryBuildingService.getBranchById(branchSectBuildingId) !== null,
          'defenders go home when their war is over':
            !branchDefenseWarId || !isTeamCommitted(task) || (war !== null && isEngaged(war)),
        });
      }
      // The player can turn any team into explorers, so only the lone ones are held to the limits.
      const round = new AutonomousActionRound(
        null,
        tasks.filter(({ discipleIds }) => discipleIds.length === 1),
      );
      // With no explorers out the map has no values and the rule for sources passes.
      yield* requireAll(round.explorersBySource, {
        'no source has too many explorers out': [...round.explorersBySource.values()].every(
          count => count <= AUTONOMOUS_EXPLORATION_SOURCE_LIMIT,
        ),
        'the sect has not too many explorers out':
          round.totalExplorers <= AUTONOMOUS_EXPLORATION_GLOBAL_LIMIT,
      });
    },
  },
];
