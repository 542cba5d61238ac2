/*
 * Calls teams and single members back from the field. An order first passes its checks and finds
 * where the team stands on the map; after that come the changes: a running battle is broken off,
 * the cost of the way home is worked out, and the commission or the member is set on the return
 * leg. A journey of 0 months ends at once instead. The bulk recall of garrisons sends each one
 * through the same path as a single order and adds up the outcomes.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { compareIds } from '../../base/collation';
import type { MapPoint } from '../../base/MapPoint';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { setDiscipleCurrentHp } from '../../members/DiscipleTypes';
import { bringHome, HOME_LOCATION, rosterIndexOf } from '../../members/whereabouts';
import { carriesGift, carriesOffer } from '../kinds/envoyCargo';
import { isStandingGarrison } from '../kinds/garrisons';
import { getTaskKind } from '../kinds/getTaskKind';
import { type ActiveTaskEntry, isTaskRecalled } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import { detachFromBranch } from './branches/branchTeams';
import { updateTeamLocation } from './locations';
import { resolveTaskHeadquartersCenter, resolveTaskMapPosition } from './mapPosition';
import { applyCombatConsequences, toStoredResult } from './results/consequences';
import { endDesertedTask, finishRecalledTask } from './results/endings';
import { publishFallenNotice } from './results/reports';
import { getLoneArrivalLocation, startRetreat } from './retreats';
import { isAttached, listAttachedMembers, markDeparted } from './team';
import { getLoneTravelMonths, getTravelMonths } from './travel';

export const TASK_GONE = '该任务已结束或状态已变化';

const NO_POSITION = '大地图位置尚未就绪，暂时无法召回';

/** Breaks off a running battle and gives its result. It is called only once the order can no longer be refused. */
export type BattleInterruption = () => TaskCombatResult;

/**
 * The time is 0 exactly when the return is immediate. The two cargo flags are filled in for a
 * whole team; a member sent home alone leaves them out.
 */
export interface RecallOutcome {
  readonly returnMonths: number;
  readonly returnedImmediately: boolean;
  readonly diplomacyGiftWillReturn?: boolean;
  readonly localNegotiationOfferWillReturn?: boolean;
}

export interface RecallOptions {
  readonly interruptBattle?: BattleInterruption;
  /** Sends the team to this point instead of its branch sect, even when it is already on its way back. */
  readonly headquarters?: MapPoint;
}

export interface MemberRecallOptions extends Pick<RecallOptions, 'headquarters'> {
  readonly currentHp?: number;
}

export interface GarrisonRecallSummary {
  readonly recalledTeamCount: number;
  readonly recalledMemberCount: number;
  readonly failedTeamCount: number;
  readonly longestReturnMonths: number;
  /** The reason of the first garrison that could not be recalled. */
  readonly reason?: string;
}

/**
 * Gives null when the order can go ahead. The recall is tested before the status because turnBack
 * also sets 'returning', and such a team would otherwise be told that it is on an ordinary way
 * home.
 */
export function getRecallUnavailableReason(task: ActiveTaskEntry): string | null {
  if (isTaskRecalled(task)) return '队伍已经响应召回，正在返回宗门';
  if (task.status === 'returning') return '任务已经结束，队伍正在正常返程';
  return task.status === 'claimable' ? '队伍已经返宗，任务正在结算' : null;
}

/** The wounds, deaths and used supplies of a battle that is broken off all stand. */
export function applyInterruptedBattle(
  task: ActiveTaskEntry,
  interruptBattle: BattleInterruption | undefined,
): void {
  if (!interruptBattle) return;
  // Kept on the task because settleCompletedTask reads this result ahead of that of a routine
  // encounter.
  task.combatResult = toStoredResult(interruptBattle());
  applyCombatConsequences(task, task.combatResult);
  publishFallenNotice(task, task.combatResult);
}

/**
 * Starts the return leg from the given point. The recall month and the progress within it are
 * stored separately, and getTaskMapProgress adds them up: month 14 and progress 0.5 make 14.5.
 */
function turnBack(task: ActiveTaskEntry, from: MapPoint, home: MapPoint, returnMonths: number): void {
  const { status } = task;
  // An order with a headquarters point can reach a team that is already on its way. A status noted
  // by an earlier recall is then kept, and 'working' stands in if there is none.
  task.recalledFromStatus =
    status === 'returning' || status === 'claimable' ? (task.recalledFromStatus ?? 'working') : status;
  task.recalledAtMonth = GameTimeService.totalMonths;
  task.recallStartedAtMonthProgress = GameTimeService.getMonthProgress();
  task.recallOriginMapX = from.x;
  task.recallOriginMapY = from.y;
  task.headquartersOriginMapX = home.x;
  task.headquartersOriginMapY = home.y;
  task.recallReturnMonths = returnMonths;
  task.status = 'returning';
  delete task.individualCombatRuntime;
}

/** Turns a whole team back where it stands. */
export function recall(taskId: string, options: RecallOptions = {}): ActionResult<RecallOutcome> {
  const { headquarters } = options;
  const task = TaskRepository.getActiveById(taskId);
  if (!task) return refuse(TASK_GONE);
  const reason = headquarters ? null : getRecallUnavailableReason(task);
  if (reason) return refuse(reason);
  // A closing branch can't wait for the map, so its teams are then home at once.
  const position = resolveTaskMapPosition(task) ?? headquarters;
  const home = headquarters ?? resolveTaskHeadquartersCenter(task);
  if (!position || !home) return refuse(NO_POSITION);

  // Read before the battle and the endings touch the commission, so the outcome tells what the
  // team carried when the order was given.
  const cargo = {
    diplomacyGiftWillReturn: carriesGift(task),
    localNegotiationOfferWillReturn: carriesOffer(task),
  };
  // Nothing below refuses the order, which is what BattleInterruption relies on: a battle must not
  // be broken off for a recall that then fails.
  applyInterruptedBattle(task, options.interruptBattle);
  if (headquarters) detachFromBranch(task);
  const members = listAttachedMembers(task);
  // The list is taken after the battle, whose deaths may have left nobody to walk home. The recall
  // still succeeds, but unless the team is a garrison or was recalled before, the commission ends
  // as a lost one.
  if (members.length === 0) {
    endDesertedTask(task);
    return succeed({ returnMonths: 0, returnedImmediately: true, ...cargo });
  }
  const returnMonths = getTravelMonths(position, home, members);
  const returnedImmediately = returnMonths === 0;
  turnBack(task, position, home, returnMonths);
  TaskRepository.notifyChanged();
  // turnBack has run even for 0 months, so the commission carries its recall month when it is
  // finished. Otherwise the location is updated after the change of status, since its default text
  // depends on that.
  if (returnedImmediately) finishRecalledTask(task);
  else updateTeamLocation(task, headquarters && '返回总驻地');
  getTaskKind(task).callOff?.(task, returnedImmediately);
  return succeed({ returnMonths, returnedImmediately, ...cargo });
}

/**
 * Sends one member home alone. `currentHp` is the member's health in a running battle, and `headquarters` works as for
 * the whole team.
 */
export function recallMember(
  taskId: string,
  memberId: string,
  { currentHp, headquarters }: MemberRecallOptions = {},
): ActionResult<RecallOutcome> {
  const task = TaskRepository.getActiveById(taskId);
  if (!task) return refuse(TASK_GONE);
  const reason = headquarters ? null : getRecallUnavailableReason(task);
  if (reason) return refuse(reason);
  const member = DiscipleRepository.getById(memberId);
  if (!member || !isAttached(task, member)) return refuse('该成员已经离开队伍或无法召回');
  // Of two members one may leave, but the last can't, so this path never empties a team.
  if (listAttachedMembers(task).length < 2) return refuse('队伍仅剩一人，请撤离整支队伍');
  const [from, to] = [resolveTaskMapPosition(task), headquarters ?? resolveTaskHeadquartersCenter(task)];
  if (!from || !to) return refuse(NO_POSITION);

  const returnMonths = getLoneTravelMonths(from, to, member);
  if (currentHp !== undefined) setDiscipleCurrentHp(member, currentHp, Number.POSITIVE_INFINITY);
  // The checks are over, so the member can be taken off the team. The commission itself goes on
  // with its status unchanged, which is why that status can still tell below whether the member
  // left a fight.
  markDeparted(task, member);
  if (returnMonths === 0) {
    bringHome([member], { location: headquarters ? HOME_LOCATION : getLoneArrivalLocation(member) });
  } else {
    startRetreat(member, {
      id: `task_recall:${taskId}:${rosterIndexOf(member)}`,
      sourceTaskId: taskId,
      from,
      to,
      returnMonths,
      fromCombat: task.status === 'fighting',
    });
  }
  TaskRepository.notifyChanged();
  return succeed({ returnMonths, returnedImmediately: returnMonths === 0 });
}

/** The garrisons that stand in the field for the headquarters, by cell. */
export function listRecallableHeadquartersGarrisons(): ActiveTaskEntry[] {
  // Filtering builds a new array, so neither the sort nor the recalls made while looping over it
  // disturb the repository's own list.
  return TaskRepository.getActiveRuntimeView()
    .filter(task => isStandingGarrison(task) && !task.branchSectBuildingId)
    .filter(task => !WorldTerritoryBuildingService.getBranchByCell(task.locationId))
    .sort((a, b) => compareIds(a.locationId, b.locationId) || compareIds(a.id, b.id));
}

export function recallAllHeadquartersGarrisons(): ActionResult<GarrisonRecallSummary> {
  const summary = {
    recalledTeamCount: 0,
    recalledMemberCount: 0,
    failedTeamCount: 0,
    longestReturnMonths: 0,
  };
  let reason: string | undefined;
  for (const task of listRecallableHeadquartersGarrisons()) {
    // Counted before the order, because a recall that ends at once releases the members.
    const memberCount = listAttachedMembers(task).length;
    const result = recall(task.id);
    if (result.ok) {
      summary.recalledTeamCount++;
      summary.recalledMemberCount += memberCount;
      summary.longestReturnMonths = Math.max(summary.longestReturnMonths, result.value.returnMonths);
    } else {
      summary.failedTeamCount++;
      reason ??= result.reason;
    }
  }
  // One recalled team is enough for success. If teams of 3 and 2 members need 2 and 5 months and a
  // third is refused, the summary says 2 teams, 5 members, 1 failure and 5 months, with the third
  // team's reason.
  return summary.recalledTeamCount > 0
    ? succeed({ ...summary, reason })
    : refuse(reason ?? '当前没有可召回的主驻地驻外队伍');
}
