/*
 * Compares the three places that describe a team on the road: the active tasks, the disciples'
 * status and current task, and the plates assigned to a commission. The first check starts from
 * the tasks and looks for their people, the second starts from the living disciples and looks for
 * their trip, and the third starts from the plates. A link that is kept on one side alone
 * therefore shows up in one of them. The helpers at the top decide which long absences and battles
 * are legitimate.
 */
import { ArrayPlateInstanceRepository } from '../../../src/catalogs/instances/ArrayPlateInstanceRepository';
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { WorldCaveIncidentService } from '../../../src/events/caves/WorldCaveIncidentService';
import type { DiscipleRecord } from '../../../src/members/DiscipleRecord';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { listTripsUnderWay } from '../../../src/members/tripTable';
import { MountainGuardArrayNexusRepository } from '../../../src/production/guard_array/MountainGuardArrayNexusRepository';
import { hasDeparted, listAttachedMembers } from '../../../src/tasks/dispatch/team';
import { isStandingGarrison } from '../../../src/tasks/kinds/garrisons';
import type { ActiveTaskEntry } from '../../../src/tasks/TaskEntry';
import { TaskRepository } from '../../../src/tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../../src/tasks/WorldRealtimeCombatService';
import { findUnstorableValues, type Invariant, requireAll, requireUnique } from '../Invariant';

/** A battle or an encounter can make a commission this much longer than planned. */
const LONGEST_DELAY_MONTHS = 24;

/**
 * A recall replaces the planned end. Started in month 10 for 6 months, a task may last until 16 +
 * 24 = 40; recalled in month 12 with 3 months of return, until 15 + 24 = 39. A recall without
 * return months counts as home at once.
 */
function getLatestEnd(task: ActiveTaskEntry): number {
  const end =
    task.recalledAtMonth === undefined
      ? task.startMonth + task.durationMonths
      : task.recalledAtMonth + (task.recallReturnMonths ?? 0);
  return end + LONGEST_DELAY_MONTHS;
}

/** A cave's contest waits for as long as the player likes. */
function hasWaitedForPlayer({ caveIncidentId = '' }: ActiveTaskEntry): boolean {
  // Anything short of an explicit `true` is false, so a task without an incident, or an incident
  // without an encounter, gets no extra time.
  return WorldCaveIncidentService.getById(caveIncidentId)?.encounter?.decisionNoticeDismissed === true;
}

/** Only the wounded of a garrison lie in the field; everybody else who is hurt goes on. */
const isAway = ({ status, currentTask }: DiscipleRecord) =>
  status === 'out' || (status === 'injured' && currentTask !== null);

/**
 * A snapshot exists per task id, so this tells whether this very commission is fighting, not
 * whether a battle is going on somewhere.
 */
const isInBattle = ({ id }: ActiveTaskEntry) => WorldRealtimeCombatService.getSnapshotForTask(id) !== null;

export const TEAM_INVARIANTS: readonly Invariant[] = [
  {
    name: 'commissions under way',
    *check() {
      const tasks = TaskRepository.listActive();
      yield* requireUnique(tasks, 'commission id', ({ id }) => id);
      for (const task of tasks) {
        const members = listAttachedMembers(task);
        yield* findUnstorableValues(task, task.id);
        // Counted from the roster's side, while `members` comes from the task's side. A disciple
        // who has left the team but still carries its id makes the two numbers differ.
        const bearers = DiscipleRepository.listLiving().filter(({ currentTask }) => currentTask === task.id);
        // An empty team is accepted during a battle. The limit on the end is waived for standing
        // garrisons and for caves that wait for the player; for other tasks the last permitted
        // month is itself still in time.
        yield* requireAll(task, {
          'only its team carries its id': bearers.length === members.length,
          'somebody is on it': members.length > 0 || isInBattle(task),
          'its members are out': members.every(member => isAway(member) && !hasDeparted(task, member)),
          'it is settled as soon as it is home': task.status !== 'claimable',
          'its end is in sight':
            isStandingGarrison(task) ||
            hasWaitedForPlayer(task) ||
            GameTimeService.totalMonths <= getLatestEnd(task),
        });
      }
      // Asked once for the whole list, because time is shared: a single battle among the tasks is
      // enough to explain a time unit other than the month.
      yield* requireAll(tasks, {
        'days pass one by one only in a battle, a siege or a cave':
          GameTimeService.timeUnit === 'month' ||
          tasks.some(isInBattle) ||
          MountainGuardArrayNexusRepository.getState().underAttack ||
          WorldCaveIncidentService.getCurrentIncident()?.status === 'player_exploring',
      });
    },
  },
  {
    name: 'members who are away',
    *check(save) {
      const retreats = TaskRepository.listDetachedRetreats();
      yield* requireUnique(retreats, 'retreating member', ({ rosterIndex }) => rosterIndex);
      const tripsUnderWay = listTripsUnderWay(save);
      for (const member of DiscipleRepository.listLiving()) {
        // Comparing the two booleans checks both directions: a member who is away without a trip
        // fails, and so does one whose trip is under way while the status says otherwise.
        yield* requireAll(member, {
          'a member is out during a trip, and only then':
            isAway(member) === tripsUnderWay.has(member.currentTask ?? ''),
        });
      }
    },
  },
  {
    name: 'plates on their way',
    *check() {
      for (const plate of ArrayPlateInstanceRepository.listAll()) {
        if (plate.assignmentKind !== 'fixed_deploy') continue;
        // The plate names its task, and the task has to name the same plate. If the task is no
        // longer active, `holder` gives undefined and the rule fails.
        const holder = TaskRepository.getActiveById(plate.assignmentId);
        yield* requireAll(plate, {
          'a commission carries it': holder?.fixedFormationPlateInstanceId === plate.instanceId,
        });
      }
    },
  },
];
