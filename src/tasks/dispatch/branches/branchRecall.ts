/*
 * Takes members off a branch sect and sends them to the headquarters: a chosen group, one member
 * wherever he is, or everybody when the branch closes. The stationed roster and the journeys are
 * separate records, and both have to change, since a member left on the roster still belongs to
 * the branch. walkToHeadquarters moves those without a task and those already on a retreat, while
 * members on a commission are recalled through WorldRealtimeCombatService. recallBranchMembers and
 * closeBranch collect the travel times and return the longest.
 */
import { type ActionResult, refuse, succeed } from '../../../base/ActionResult';
import type { MapPoint } from '../../../base/MapPoint';
import { getCurrentSave } from '../../../core/save/currentSave';
import type { TerritoryBuildingRecord } from '../../../expansion/territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService } from '../../../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { isFallen } from '../../../members/membership';
import { listTripsUnderWay } from '../../../members/tripTable';
import { bringHome, rosterIndexOf } from '../../../members/whereabouts';
import { getCellPoint, getHeadquartersPoint } from '../../../world/cells/cellLookup';
import { isGarrisonAt } from '../../kinds/garrisons';
import type { ActiveTaskEntry } from '../../TaskEntry';
import { TaskRepository } from '../../TaskRepository';
import { WorldRealtimeCombatService } from '../../WorldRealtimeCombatService';
import type { RecallOutcome } from '../recall';
import {
  advanceDetachedCombatRetreats,
  BRANCH_SOURCE_PREFIX,
  getRetreatPosition,
  startRetreat,
} from '../retreats';
import { listAttachedMembers } from '../team';
import { getTravelMonths } from '../travel';

/**
 * Members who returned immediately are included in recalledCount. Skipped ones are the different
 * ids asked for that couldn't leave.
 */
export interface BranchRecallSummary {
  readonly recalledCount: number;
  readonly skippedCount: number;
  readonly returnedImmediatelyCount: number;
  readonly longestReturnMonths: number;
  /** Why the first skipped member was skipped. */
  readonly reason?: string;
}

export interface BranchClosingSummary {
  readonly returningMemberCount: number;
  readonly longestReturnMonths: number;
}

/** Stands in for both ends of a route that can't be found, so that the way takes no time. */
const NOWHERE: MapPoint = { x: 0, y: 0 };

export function listStationedMembers(branch: TerritoryBuildingRecord): DiscipleRecord[] {
  const members = (branch.stationedMemberRosterIndices ?? []).map(DiscipleRepository.getByRosterIndex);
  return members.filter(member => member !== null).filter(member => !isFallen(member));
}

/**
 * A member on a retreat carries its id in currentTask, so a match means he is already walking.
 */
const findRetreat = ({ currentTask }: DiscipleRecord) =>
  TaskRepository.listDetachedRetreats().find(({ id }) => id === currentTask);

/** Starts a member's way to the headquarters, or reroutes a retreat that is under way. Returns its months. */
function walkToHeadquarters(
  member: DiscipleRecord,
  branchId: string,
  branchPoint: MapPoint,
  to: MapPoint,
): number {
  const retreat = findRetreat(member);
  // A retreat is rerouted from where the member is now. The branch's point serves only for
  // somebody who hasn't set out.
  const from = retreat ? getRetreatPosition(retreat) : branchPoint;
  // Compared by identity, so a real headquarters at x 0, y 0 isn't taken for a missing one.
  const returnMonths = to === NOWHERE ? 0 : getTravelMonths(from, to, [member]);
  // Only a member without a retreat is brought home on the spot. One who is under way keeps his
  // retreat, even when 0 months are left.
  if (!retreat && returnMonths === 0) {
    bringHome([member]);
    return 0;
  }
  // A retreat keeps its id because the member's currentTask points to it.
  const id =
    retreat?.id ??
    `task_recall:branch:${branchId}:${rosterIndexOf(member)}:${TaskRepository.getNextSequence()}`;
  // The old fields are spread first, so that the new route and source below replace them.
  startRetreat(member, {
    ...retreat,
    id,
    sourceTaskId: BRANCH_SOURCE_PREFIX + branchId,
    from,
    to,
    returnMonths,
  });
  return returnMonths;
}

export function recallBranchMembers(
  branchId: string,
  memberIds: readonly string[],
): ActionResult<BranchRecallSummary> {
  const branch = WorldTerritoryBuildingService.getBranchById(branchId);
  if (!branch || !WorldTerritoryBuildingService.isComplete(branch)) return refuse('分舵尚未建成或已经不存在');
  if (branch.relocation) return refuse('分舵正在迁移，请抵达新址后再调回成员');
  const [from, to] = [getCellPoint(branch.cellId), getHeadquartersPoint()];
  if (!from || !to) return refuse('大地图位置尚未就绪，暂时无法调回');

  const stationed = listStationedMembers(branch);
  const leaving: DiscipleRecord[] = [];
  const notes: string[] = [];
  // The Set drops repeated ids, which would otherwise start the same member's walk twice. For a,
  // a, b with b already on the way back, a leaves, and the summary says 1 recalled and 1 skipped.
  for (const memberId of new Set(memberIds)) {
    const member = stationed.find(({ id }) => id === memberId);
    if (!member) notes.push('部分成员已不在此分舵驻守');
    else if (findRetreat(member)) notes.push('部分成员已经在返回总驻地途中');
    else if (member.currentTask) notes.push('部分成员正在执行分舵行动');
    else leaving.push(member);
  }
  if (leaving.length === 0) return refuse(notes[0] ?? '当前没有可以调回的成员');
  const staying = stationed.filter(member => !leaving.includes(member)).map(rosterIndexOf);
  // The roster is rewritten before anybody starts to walk, so a refusal here leaves everyone in
  // place.
  if (!WorldTerritoryBuildingService.setBranchStationedMembers(branchId, staying)) {
    return refuse('分舵驻守名单已变化，未能调回成员');
  }
  const months = leaving.map(member => walkToHeadquarters(member, branchId, from, to));
  // At least one member is leaving by now, so Math.max has a number to work with.
  return succeed({
    recalledCount: leaving.length,
    skippedCount: notes.length,
    returnedImmediatelyCount: months.filter(count => count === 0).length,
    longestReturnMonths: Math.max(...months),
    reason: notes[0],
  });
}

export function recallBranchMember(branchId: string, memberId: string): ActionResult<RecallOutcome> {
  const result = recallBranchMembers(branchId, [memberId]);
  if (!result.ok) return result;
  const returnMonths = result.value.longestReturnMonths;
  return succeed({ returnMonths, returnedImmediately: returnMonths === 0 });
}

/**
 * Takes a member off the branch sect and sends him to the headquarters from wherever he is. Left to himself, a member
 * on the road would go back to the branch.
 */
export function leaveBranch(branchId: string, memberId: string): ActionResult<unknown> {
  const branch = WorldTerritoryBuildingService.getBranchById(branchId);
  const stationed = branch ? listStationedMembers(branch) : [];
  const member = stationed.find(({ id }) => id === memberId);
  // A missing branch and a member who isn't stationed there take this way too, and
  // recallBranchMembers then gives the refusal.
  if (!member?.currentTask) return recallBranchMember(branchId, memberId);
  const headquarters = getHeadquartersPoint();
  if (!headquarters) return refuse('大地图位置尚未就绪，暂时无法调回');
  if (findRetreat(member)) {
    // The branch's point isn't read for a member on a retreat, so the headquarters only fills its
    // place.
    walkToHeadquarters(member, branchId, headquarters, headquarters);
  } else {
    const result = WorldRealtimeCombatService.recallTaskMember(member.currentTask, memberId, headquarters);
    if (!result.ok) return result;
  }
  // Comes after the recall, so that a refused one leaves the member on the roster.
  const staying = stationed.filter(other => other !== member).map(rosterIndexOf);
  WorldTerritoryBuildingService.setBranchStationedMembers(branchId, staying);
  return succeed();
}

function isTiedToBranch(
  task: ActiveTaskEntry,
  branch: TerritoryBuildingRecord,
  stationed: DiscipleRecord[],
): boolean {
  // Any one link is enough. The last one also catches a commission that didn't start from the
  // branch but has one of its members on it.
  return (
    task.branchSectBuildingId === branch.id ||
    isGarrisonAt(task, branch.cellId) ||
    stationed.some(({ currentTask }) => currentTask === task.id)
  );
}

/** Finds somebody whose trip no longer exists. */
function findLostMember(members: readonly DiscipleRecord[]): DiscipleRecord | undefined {
  const trips = listTripsUnderWay(getCurrentSave()!);
  return members.find(({ currentTask }) => currentTask && !trips.has(currentTask));
}

/**
 * Sends everybody who is tied to a branch sect to the headquarters and removes the branch. Those on a journey, at a
 * tournament or at an auction go on, and return to the headquarters. Dismantling can be refused, before anybody has left;
 * a destruction always ends with the branch gone.
 */
export function closeBranch(branchId: string, isDestroyed: boolean): ActionResult<BranchClosingSummary> {
  const branch = WorldTerritoryBuildingService.getBranchById(branchId);
  if (!branch) return refuse('分舵已经不存在');
  const stationed = listStationedMembers(branch);
  const tasks = TaskRepository.listActive().filter(task => isTiedToBranch(task, branch, stationed));
  const branchPoint = getCellPoint(branch.cellId);
  // Stays empty as soon as either end is unknown, since a route needs both.
  const headquarters = branchPoint && getHeadquartersPoint();
  if (!isDestroyed) {
    if (branch.relocation) return refuse('分舵正在迁移，请抵达新址后再拆除');
    if (!WorldTerritoryBuildingService.isPlayerTerritory(branch.cellId))
      return refuse('领地失守时不能拆除建筑');
    const lost = findLostMember(stationed);
    if (lost) return refuse(`${lost.name}的任务状态异常，暂时无法安全拆除分舵`);
    // Without a route, dismantling is refused only while there is somebody or something to bring
    // back; an empty branch can still go.
    if (!headquarters && stationed.length + tasks.length > 0) {
      return refuse('大地图位置尚未就绪，暂时无法安排成员返回总驻地');
    }
  }

  // A member with any other currentTask isn't a walker. He comes back with his commission in
  // tasks, or is on a trip that goes on.
  const walkers = stationed.filter(member => !member.currentTask || findRetreat(member));
  // Counted before the recalls below, which may change who is attached to a commission.
  const returningMemberCount = walkers.length + tasks.flatMap(listAttachedMembers).length;
  // A commission whose recall is refused counts as 0 months and doesn't stop the closing.
  const months = tasks.map(({ id }) => {
    const result = WorldRealtimeCombatService.recallTask(id, headquarters ?? NOWHERE);
    return result.ok ? result.value.returnMonths : 0;
  });
  for (const member of walkers) {
    months.push(walkToHeadquarters(member, branchId, branchPoint ?? NOWHERE, headquarters ?? NOWHERE));
  }
  WorldTerritoryBuildingService.setBranchStationedMembers(branchId, []);
  advanceDetachedCombatRetreats();
  const removal = isDestroyed
    ? WorldTerritoryBuildingService.destroyBranch(branchId)
    : WorldTerritoryBuildingService.dismantle(branchId);
  // The 0 is for a branch with nobody to send, where Math.max without any number would give
  // -Infinity.
  return removal.ok
    ? succeed({ returningMemberCount, longestReturnMonths: Math.max(0, ...months) })
    : removal;
}
