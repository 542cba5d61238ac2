/*
 * Brings members and running commissions back into step after a load. Detached retreats are
 * handled first and then each active commission, which gets an encounter if it lacks one and has
 * its team list and its members' whereabouts renewed. Without a loaded world nothing is touched.
 */
import { toWholeNumber } from '../../base/rounding';
import { getCurrentSave } from '../../core/save/currentSave';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isFallen } from '../../members/membership';
import { notifyMembers, rosterIndexOf, sendOut } from '../../members/whereabouts';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import type { WorldState } from '../../world/WorldState';
import { getSectTaskPrototype } from '../catalog/SectTaskCatalog';
import { planRoutineEncounter } from '../kinds/routines';
import { type ActiveTaskEntry, isTaskRecalled } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import { describeMemberLocation, describeTeamLocation } from './locations';
import { describeRetreatLocation } from './retreats';
import { hasDeparted, isAttached, listOriginalTeam, markDeparted } from './team';

/** Older saves have escorts, searches and guards without a planned encounter. */
function planMissingEncounter(task: ActiveTaskEntry, world: WorldState): void {
  if (task.status === 'claimable' || isTaskRecalled(task) || task.routineEncounter) return;
  const isGeneral = getSectTaskPrototype(task.prototypeId)?.category === 'general';
  // A month that is already planned stays, so loading again doesn't plan a second time.
  if (!isGeneral || task.routineEncounterAtWorkMonth !== undefined) return;
  const month = planRoutineEncounter(task, task.workMonths, task.startMonth);
  if (month === undefined) return;
  task.routineEncounterAtWorkMonth = month;
  const threat = WorldNpcGenerator.getExistingGroup(
    world.taskObjectives?.[task.targetId]?.threatGroupId ?? '',
  );
  // An enemy power that the save already holds is kept.
  task.routineEncounterEnemyPower ??= toWholeNumber(
    threat && WorldNpcGenerator.getGroupCombatPower(threat),
    1,
  );
}

function reattachTeam(task: ActiveTaskEntry): void {
  let team = listOriginalTeam(task);
  // If the saved list finds nobody, the living members who are still attached to the commission
  // make up the team. If that fails too, the saved lists stay as they are.
  if (team.length === 0) team = DiscipleRepository.listLiving().filter(member => isAttached(task, member));
  if (team.length === 0) return;
  // Both lists come from the same team in the same order, so equal positions mean the same member.
  task.discipleIds = team.map(({ id }) => id);
  task.discipleRosterIndices = team.map(rosterIndexOf);
  for (const member of team) {
    if (isFallen(member) || hasDeparted(task, member)) continue;
    // Someone busy with another task is struck off this team instead of being pulled back. An
    // injured member already on this task just gets a new location, and the others, including
    // those without a current task, are sent out again.
    if (member.currentTask && member.currentTask !== task.id) markDeparted(task, member);
    else if (member.currentTask && member.status === 'injured')
      member.location = describeMemberLocation(task, member);
    else sendOut(member, task, describeTeamLocation(task));
  }
  notifyMembers(team);
}

/** The roster is rebuilt at every load, apart from the commissions. This brings the two into agreement again. */
export function reconcileActiveTasks(): void {
  const world = getCurrentSave()?.world;
  if (!world) return;
  // This has to come before the teams are checked: members on a lone retreat are sent out under
  // the retreat's id, not that of their old commission.
  for (const retreat of TaskRepository.listDetachedRetreats()) {
    const member = DiscipleRepository.getByRosterIndex(retreat.rosterIndex);
    if (member && !isFallen(member)) sendOut(member, retreat.id, describeRetreatLocation(retreat));
  }
  TaskRepository.updateActiveEntries(task => {
    planMissingEncounter(task, world);
    reattachTeam(task);
    return true;
  });
}
