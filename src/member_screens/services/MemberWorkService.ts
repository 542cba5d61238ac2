/*
 * Stops a member's current work and keeps automatic work away until the player allows it again.
 * `stopWork` sets the pause, waits out an open month settlement, looks the member up afresh and
 * passes the record to `endCurrentWork`. That frees places in facilities and on the training
 * ground, then picks one way home: journey, task, branch, or none for a member who is already
 * there. The pause is kept by roster index within the save, so nothing may be changed once another
 * save is loaded.
 */
import { type ActionResult, succeed } from '../../base/ActionResult';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { BranchSectRecord } from '../../expansion/territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import { refreshSpeed } from '../../growth/cultivation/CultivationSpeed';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import type { DiscipleStatus } from '../../members/DiscipleTypes';
import { isMemberAutonomyPaused, setMemberAutonomyPaused } from '../../members/memberAutonomy';
import { isFallen } from '../../members/membership';
import type { TripKind } from '../../members/tripTable';
import { getTripKind, HOME_LOCATION } from '../../members/whereabouts';
import { listFacilities } from '../../production/facilities';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { isTeamCommitted } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { TrainingGroundRepository } from '../../training/ground/TrainingGroundRepository';

export type WorkControlAction = 'stop' | 'resume';

/**
 * 'cultivating' and 'injured' are absent: members with these statuses are offered 'stop' only
 * through a `currentTask` or, when not paused, through their branch.
 */
const WORKING_STATUSES: readonly DiscipleStatus[] = [
  'training',
  'alchemy',
  'crafting',
  'talisman',
  'formation',
  'gardening',
  'out',
];
/** The trips of members who have left their team and walk home alone. */
const WAYS_HOME: readonly (TripKind | null)[] = ['woundedReturn', 'recalledFromBranch', 'recalled'];
const UNTIL_RESUMED = '只修炼，等待玩家恢复自主';
const TRY_LATER = '请稍后重试';

/**
 * Null for an unknown or fallen member and for one without a roster index. The index is compared
 * with null because 0 is a valid number but falsy.
 */
function findLiving(memberId: string): { member: DiscipleRecord; rosterIndex: number } | null {
  const member = DiscipleRepository.getById(memberId);
  const rosterIndex = DiscipleRepository.getRosterIndex(memberId);
  return member && !isFallen(member) && rosterIndex !== null ? { member, rosterIndex } : null;
}

const findBranch = ({ id }: DiscipleRecord) =>
  WorldTerritoryBuildingService.getBranchForMemberRosterIndex(DiscipleRepository.getRosterIndex(id));

function endJourney({ id, name }: DiscipleRecord, branch: BranchSectRecord | null): string {
  if (branch) {
    // Otherwise the journey would end at the branch.
    const rosterIndex = DiscipleRepository.getRosterIndex(id);
    // The setter takes the whole list, so the others stationed there have to be passed along.
    const staying = branch.stationedMemberRosterIndices.filter(index => index !== rosterIndex);
    WorldTerritoryBuildingService.setBranchStationedMembers(branch.id, staying);
  }
  // The answer of the recall is ignored and the journey is read instead. A journey that is gone or
  // returning counts as ended, also when it was returning before this call; a suspended one
  // doesn't.
  DiscipleTrainingService.recall(id);
  const journey = DiscipleTrainingService.getJourney(id);
  return !journey || (journey.phase === 'returning' && !journey.suspended)
    ? `${name}已结束历练，返宗后${UNTIL_RESUMED}`
    : '已暂停自主，历练召回暂未完成，请在历练行程中重试';
}

function leaveTask(member: DiscipleRecord, taskId: string, branch: BranchSectRecord | null): string {
  const { id, name } = member;
  const task = TaskRepository.getActiveById(taskId);
  if (!task && !WAYS_HOME.includes(getTripKind(member))) {
    return '已暂停自主；当前为特殊行程，请在对应玩法中结束行程后返宗';
  }
  // Taken before the orders below, so that the message tells in which state the team was found,
  // not what the recall made of it.
  const isCommitted = task !== null && isTeamCommitted(task);
  // Stays a success when no order is needed: the member has no branch, and the team is already
  // returning or he walks home alone.
  let result: ActionResult<unknown> = succeed();
  // A member of a branch sect needs the order even on the way back, which ends at the branch.
  if (branch) result = TaskDispatchService.leaveBranch(branch.id, id);
  else if (isCommitted) result = WorldRealtimeCombatService.recallTaskMember(taskId, id);
  // `||` also replaces an empty reason with the general advice.
  if (!result.ok) return `已暂停自主，召回未完成：${result.reason || TRY_LATER}`;
  if (!task) return `${name}已在返宗途中，之后不再接受自动工作`;
  return isCommitted
    ? `${name}已响应召回，返宗后${UNTIL_RESUMED}`
    : `${name}正在返宗或结算，之后${UNTIL_RESUMED}`;
}

/**
 * Reached only without a journey or a task, so the member is at the branch or idle. A refusal
 * leaves the pause in place, and the message says so.
 */
function leaveBranch({ id, name }: DiscipleRecord, branchId: string): string {
  const result = TaskDispatchService.leaveBranch(branchId, id);
  return result.ok
    ? `${name}已从分舵召回，返宗后${UNTIL_RESUMED}`
    : `已暂停自主，分舵召回未完成：${result.reason || TRY_LATER}`;
}

function endCurrentWork(member: DiscipleRecord, rosterIndex: number): string {
  let freedSlots = 0;
  // Asks each facility, because the status alone isn't relied on to tell where the member holds a
  // slot.
  for (const facility of listFacilities()) freedSlots += facility.stopMemberWork(rosterIndex);
  TrainingGroundRepository.interruptForOtherActivity(member.id);

  // Looked up before `endJourney` can take the member off the branch's list. A journey goes before
  // `currentTask`, so a member with both is handled as a traveller.
  const branch = findBranch(member);
  if (DiscipleTrainingService.getJourney(member.id)) return endJourney(member, branch);
  if (member.currentTask) return leaveTask(member, member.currentTask, branch);
  if (branch) return leaveBranch(member, branch.id);
  // Returns before the lines below, which would otherwise put a member who is away straight back
  // home.
  if (member.status === 'out') return '已暂停自主，外出行程尚未就绪，请稍后重试召回';

  // An injured member keeps the status, so stopping work doesn't cut the recovery short.
  if (member.status !== 'injured') member.status = 'cultivating';
  member.location = HOME_LOCATION;
  return freedSlots > 0
    ? `${member.name}已停止工作，未完成批次已作废；等待玩家恢复自主`
    : `${member.name}已停止自主工作，留宗修炼（有伤先静养）`;
}

/**
 * Takes one member out of all automatic work, and gives the member back to it. Stopping can succeed in part, so both
 * actions return the message for the player instead of an `ActionResult`.
 */
export class MemberWorkService {
  static isAutonomyPaused(member: DiscipleRecord): boolean {
    return isMemberAutonomyPaused(DiscipleRepository.getRosterIndex(member.id));
  }

  /**
   * Work is checked before the pause. A paused member who is still on a task therefore gets
   * 'stop', which allows a failed recall to be tried again; 'resume' appears once he is idle.
   */
  static getControlAction(member: DiscipleRecord): WorkControlAction | null {
    if (isFallen(member)) return null;
    if (member.currentTask || WORKING_STATUSES.includes(member.status)) return 'stop';
    if (MemberWorkService.isAutonomyPaused(member)) return 'resume';
    return findBranch(member) ? 'stop' : null;
  }

  static resumeAutonomy(memberId: string): string {
    const found = findLiving(memberId);
    if (!found) return '该成员当前无法恢复自主';
    setMemberAutonomyPaused(found.rosterIndex, false);
    DiscipleRepository.notifyRuntimeChanged(found.member);
    DiscipleRepository.notifyLoadoutEligibilityChanged([memberId]);
    return `${found.member.name}已恢复自主，按现有设置接受自动安排`;
  }

  /** The member stays paused even when the current work can't be ended. */
  static async stopWork(memberId: string): Promise<string> {
    // Kept to be compared by identity after the wait; the roster index found here has a meaning
    // only in this save.
    const save = getCurrentSave();
    const found = save && findLiving(memberId);
    if (!found) return '该成员当前无法停止工作';
    if (MemberWorkService.getControlAction(found.member) !== 'stop') return '该成员当前没有正在进行的工作';

    // Set before the wait, so that the rest of an open settlement doesn't assign the member again.
    setMemberAutonomyPaused(found.rosterIndex, true);
    await GameTimeService.waitForMonthSettlementComplete();
    if (getCurrentSave() !== save) return '存档已切换，请重新选择成员';
    // The member may have fallen during the wait. The pause set above then stays.
    const member = findLiving(memberId)?.member;
    if (!member) return '该成员状态已变化，已取消后续自动工作';
    try {
      return endCurrentWork(member, found.rosterIndex);
    } finally {
      // Runs after each message of `endCurrentWork` and also when it throws, since part of the
      // work may have ended by then. A replaced save or record is left alone.
      if (getCurrentSave() === save && DiscipleRepository.getById(memberId) === member) {
        refreshSpeed(member);
        DiscipleRepository.notifyRuntimeChanged(member);
      }
    }
  }
}
