/*
 * Turns the state of a commission into the Chinese place text that screens show, and writes that
 * text into the members' records. The status of the task picks the text, with the kind of work, a
 * branch or a recall changing the wording. An injured member of a standing garrison is the
 * exception, as there the member's own status decides.
 */
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { notifyMembers } from '../../members/whereabouts';
import { FIELD_WOUND_LOCATION, isStandingGarrison } from '../kinds/garrisons';
import { getTaskKind } from '../kinds/getTaskKind';
import { type ActiveTaskEntry, getTaskPlaceName, isTaskRecalled } from '../TaskEntry';
import { listAttachedMembers } from './team';

/** Where the member screens say that the members of a team are. */
export function describeTeamLocation(task: ActiveTaskEntry): string {
  const { branchReturnName: branch } = task;
  switch (task.status) {
    case 'travelling':
      return `前往${task.objectiveKind === 'escort' ? task.locationName : getTaskPlaceName(task)}`;
    case 'working':
      return getTaskKind(task).getWorkLocation?.(task) ?? getTaskPlaceName(task);
    case 'fighting':
      return task.combatMode ? '交战区域' : '战斗中';
    case 'returning':
      return branch ? `返回${branch}` : isTaskRecalled(task) ? '返回宗门（已召回）' : '返回宗门';
    case 'claimable':
      return branch ? `${branch}（等待返舵）` : '宗门驻地（待领取报酬）';
  }
}

/** The wounded of a garrison lie where they fought until they are back on guard. */
export function describeMemberLocation(task: ActiveTaskEntry, { status }: DiscipleRecord): string {
  return status === 'injured' && isStandingGarrison(task) ? FIELD_WOUND_LOCATION : describeTeamLocation(task);
}

/**
 * The default is worked out at the call, so set the new status first. Passing undefined selects it
 * too.
 */
export function updateTeamLocation(task: ActiveTaskEntry, location = describeTeamLocation(task)): void {
  const members = listAttachedMembers(task);
  for (const member of members) member.location = location;
  notifyMembers(members);
}
