import { ArrayPlateInstanceRepository } from '../../../src/catalogs/instances/ArrayPlateInstanceRepository';
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { listAuctions } from '../../../src/events/auction/auctionRecords';
import { findRepresentative } from '../../../src/events/auction/representative';
import { WorldCaveIncidentService } from '../../../src/events/caves/WorldCaveIncidentService';
import { listTravellers } from '../../../src/events/tournament/representatives';
import { DiscipleTrainingService } from '../../../src/growth/journeys/DiscipleTrainingService';
import type { DiscipleRecord } from '../../../src/members/DiscipleRecord';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { MountainGuardArrayNexusRepository } from '../../../src/production/guard_array/MountainGuardArrayNexusRepository';
import { findRetreatingMember } from '../../../src/tasks/dispatch/retreats';
import { hasDeparted, listAttachedMembers } from '../../../src/tasks/dispatch/team';
import { isStandingGarrison } from '../../../src/tasks/kinds/garrisons';
import type { ActiveTaskEntry } from '../../../src/tasks/TaskEntry';
import { TaskRepository } from '../../../src/tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../../src/tasks/WorldRealtimeCombatService';
import { findUnstorableValues, type Invariant, requireAll, requireUnique } from '../Invariant';

/** A battle or an encounter can make a commission this much longer than planned. */
const LONGEST_DELAY_MONTHS = 24;

function getLatestEnd(task: ActiveTaskEntry): number {
  const end =
    task.recalledAtMonth === undefined
      ? task.startMonth + task.durationMonths
      : task.recalledAtMonth + (task.recallReturnMonths ?? 0);
  return end + LONGEST_DELAY_MONTHS;
}

/** A cave's contest waits for as long as the player likes. */
function hasWaitedForPlayer({ caveIncidentId = '' }: ActiveTaskEntry): boolean {
  return WorldCaveIncidentService.getById(caveIncidentId)?.encounter?.decisionNoticeDismissed === true;
}

/** Only the wounded of a garrison lie in the field; everybody else who is hurt goes on. */
const isAway = ({ status, currentTask }: DiscipleRecord) =>
  status === 'out' || (status === 'injured' && currentTask !== null);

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
        yield* requireAll(task, {
          'somebody is on it': members.length > 0 || isInBattle(task),
          'its members are out': members.every(member => isAway(member) && !hasDeparted(task, member)),
          'it is settled as soon as it is home': task.status !== 'claimable',
          'its end is in sight':
            isStandingGarrison(task) ||
            hasWaitedForPlayer(task) ||
            GameTimeService.totalMonths <= getLatestEnd(task),
        });
      }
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
    *check({ sect: { kunlunTournament: tournament } }) {
      const retreats = TaskRepository.listDetachedRetreats();
      yield* requireUnique(retreats, 'retreating member', ({ rosterIndex }) => rosterIndex);
      const travellers = [
        ...TaskRepository.listActive().flatMap(listAttachedMembers),
        ...retreats.map(findRetreatingMember),
        ...(tournament ? listTravellers(tournament) : []),
        ...listAuctions().map(findRepresentative),
        ...DiscipleTrainingService.listActive().map(({ memberId }) => DiscipleRepository.getById(memberId)),
      ];
      for (const member of DiscipleRepository.listLiving()) {
        const trips = travellers.filter(traveller => traveller === member).length;
        yield* requireAll(member, {
          'a member who is out is on exactly one commission, journey or way home':
            trips === Number(isAway(member)),
        });
      }
    },
  },
  {
    name: 'plates on their way',
    *check() {
      for (const plate of ArrayPlateInstanceRepository.listAll()) {
        if (plate.assignmentKind !== 'fixed_deploy') continue;
        const holder = TaskRepository.getActiveById(plate.assignmentId);
        yield* requireAll(plate, {
          'a commission carries it': holder?.fixedFormationPlateInstanceId === plate.instanceId,
        });
      }
    },
  },
];
