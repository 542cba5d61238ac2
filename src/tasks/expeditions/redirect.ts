/*
 * Sends a team that is already in the field on to another cell without bringing it home first.
 * `checkOrder` judges the order for both the query and the real redirection. The redirection then
 * measures the new trip from where the team stands, builds an offer, breaks off the old battle and
 * lets the old kind of task clean up, and finally puts a new task in place of the old one.
 * Refusals up to the finished offer leave the old task as it was, so the order of these steps
 * matters.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { findTeamPlate } from '../../catalogs/recipes/ArrayPlateCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { CONQUEST_REFUSALS, type ConquestTexts, checkConquest } from '../../expansion/conquest/checkConquest';
import { findSite, type Site } from '../../expansion/territory/sites';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { calculateTeamFormationPower } from '../../members/stats/TeamFormationService';
import { notifyMembers, sendOut } from '../../members/whereabouts';
import { getCellPoint } from '../../world/cells/cellLookup';
import { cleanupUnreferencedTaskCombatGroups } from '../board/cleanup';
import { getSectTaskPrototype } from '../catalog/SectTaskCatalog';
import { NO_MEMBER_LIMIT } from '../catalog/SectTaskPrototype';
import {
  type BranchDispatchOptions,
  createActiveTask,
  type DispatchResult,
  isBranchMovingAt,
} from '../dispatch/departure';
import { describeTeamLocation } from '../dispatch/locations';
import { resolveTaskHeadquartersCenter, resolveTaskMapPosition } from '../dispatch/mapPosition';
import { applyInterruptedBattle, type BattleInterruption } from '../dispatch/recall';
import { listAttachedMembers } from '../dispatch/team';
import { getTravelMonths } from '../dispatch/travel';
import { isActiveGarrison, isStandingGarrison } from '../kinds/garrisons';
import { getTaskKind } from '../kinds/getTaskKind';
import { isKind } from '../kinds/isKind';
import type { ActiveTaskEntry, BoardTaskEntry } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import { type Attack, dismissDefenders, raiseDefenders } from './defenders';
import {
  createConquestOffer,
  createExpeditionId,
  createExplorationOffer,
  createGarrisonOffer,
  listTasksAt,
} from './offers';
import { ALREADY_EXPLORED, NOT_OWNED } from './territory';

export type RetaskMode = 'explore' | 'garrison' | 'conquer';

/**
 * These texts fit a team in the field as they are. The others are worded anew below, because here
 * another team has to be told apart from the one under orders.
 */
const { owned, unexplored, outOfReach, defeated, negotiating } = CONQUEST_REFUSALS;

/** For a team that is already in the field. */
const CONQUEST_TEXTS: ConquestTexts = {
  owned,
  contested: '该地块正在发生势力战争，请等待战局结束后再征服',
  alreadyThere: '这支队伍已经在该地块交战',
  unexplored,
  outOfReach,
  vassal: '{}已是本宗附庸',
  pendingSettlement: '{}正在等待征服结算',
  defeated,
  notAtWar: '尚未向{}宣战',
  uncontrolled: '当地掌控者已经不存在',
  underway: '已有其他队伍正在征服该地块',
  negotiating,
};

export interface RedirectOptions {
  /**
   * Handed on to `applyInterruptedBattle` when the team leaves its old task.
   */
  readonly interruptBattle?: BattleInterruption;
  /** Defaults to the branch sect that the team already belongs to. */
  readonly branch?: BranchDispatchOptions;
}

/**
 * Null means that the team may move. Envoys and negotiators are bound to a meeting whose terms
 * were fixed at departure, so they can be recalled but not sent elsewhere.
 */
export function getWorldTeamMoveUnavailableReason(task: ActiveTaskEntry): string | null {
  if (task.status === 'claimable') return '队伍已经返抵宗门';
  if (isKind(task, 'negotiation')) return '交涉使者必须按原定行程完成接洽，若需改变安排请直接召回';
  return isKind(task, 'envoy') ? '外交使者必须按原定行程完成拜访，若需改变安排请直接召回' : null;
}

function getExploreRefusal(task: ActiveTaskEntry, site: Site): string | null {
  if (site.isRevealed) return ALREADY_EXPLORED;
  if (!site.world.scoutedCellIds.includes(site.cell.id)) return '只能探索已经侦明的地块';
  // The team itself is left out, so its own exploration of this cell doesn't stand in its way.
  return listTasksAt(site, 'exploration').some(other => other !== task) ? '已有其他队伍正在探索该地块' : null;
}

function getGarrisonRefusal(task: ActiveTaskEntry, site: Site): string | null {
  if (isBranchMovingAt(site.cell.id)) return '分舵正在迁移，暂时不能向原址或预留新址派遣驻守队伍';
  if (!site.isOwn) return NOT_OWNED;
  const garrisons = listTasksAt(site, 'garrison').filter(isActiveGarrison);
  const war = WorldNpcWarfareService.getWarById(task.branchDefenseWarId ?? '');
  // A team assigned to a war that is marching on this very cell may join a garrison that is
  // already there. In other cases a cell takes one garrison.
  const isReinforcement = war?.status === 'marching' && war.targetCellId === site.cell.id;
  if (!isReinforcement && garrisons.some(other => other !== task)) return '已有其他队伍正在驻守或前往该地块';
  // The team's own garrison is a reason to refuse once it stands there.
  return garrisons.includes(task) && isStandingGarrison(task) ? '这支队伍已经驻守在该地块' : null;
}

function getConquerRefusal(task: ActiveTaskEntry, site: Site): string | null {
  return checkConquest(site, CONQUEST_TEXTS, task)?.reason ?? null;
}

/**
 * The tests run from the team to the place, and the rules for the mode come last because they need
 * both. On success the task and the site are handed back, so the caller needn't look them up
 * again.
 */
function checkOrder(taskId: string, mode: RetaskMode, cellId: string): ActionResult<[ActiveTaskEntry, Site]> {
  const task = TaskRepository.getActiveById(taskId);
  if (!task) return refuse('队伍已经结束当前行动');
  const moveReason = getWorldTeamMoveUnavailableReason(task);
  if (moveReason) return refuse(moveReason);
  if (listAttachedMembers(task).length === 0) return refuse('队伍已经没有可继续行动的成员');
  const site = findSite(cellId);
  if (!site) return refuse('地图位置尚未就绪');
  // The three checks have the same parameters, so the mode simply picks one.
  const getRefusal = { explore: getExploreRefusal, garrison: getGarrisonRefusal, conquer: getConquerRefusal }[
    mode
  ];
  const reason = getRefusal(task, site);
  return reason ? refuse(reason) : succeed([task, site]);
}

/** Why a team can't be sent on to a cell, or null. */
export function validateWorldTeamRetask(taskId: string, mode: RetaskMode, cellId: string): string | null {
  const order = checkOrder(taskId, mode, cellId);
  return order.ok ? null : order.reason;
}

/**
 * The leader matters for exploration alone. A conquest is the one mode that changes something
 * here: it raises defenders, so a caller that gives up afterwards has to dismiss them.
 */
function createOrder(
  mode: RetaskMode,
  site: Site,
  leader: DiscipleRecord,
  attack: Attack,
): ActionResult<BoardTaskEntry> {
  // The new task and the attack share this id.
  const id = attack.taskId;
  if (mode === 'explore') return succeed(createExplorationOffer(id, site, leader));
  if (mode === 'garrison') return succeed(createGarrisonOffer(id, site));
  const defenders = raiseDefenders(site, attack);
  return defenders.ok ? succeed(createConquestOffer(id, site, defenders.value)) : defenders;
}

/**
 * Gives undefined unless the id, the cell and the name are all present, as a way back needs the
 * three together.
 */
function getOwnBranch(task: ActiveTaskEntry): BranchDispatchOptions | undefined {
  const { branchSectBuildingId, branchReturnCellId: returnCellId, branchReturnName: returnName } = task;
  return branchSectBuildingId && returnCellId && returnName
    ? { branchSectBuildingId, returnCellId, returnName }
    : undefined;
}

/** Sends a team on from where it stands. Its old commission ends without a settlement. */
export function redirectWorldTeam(
  taskId: string,
  mode: RetaskMode,
  cellId: string,
  { interruptBattle, branch }: RedirectOptions = {},
): DispatchResult {
  const order = checkOrder(taskId, mode, cellId);
  if (!order.ok) return order;
  const [old, site] = order.value;
  // The new trip starts at the team's present position on the map, not at its home.
  const [from, target] = [resolveTaskMapPosition(old), getCellPoint(cellId)];
  // A branch given with the order moves the team's home there. Otherwise the old task's home
  // remains.
  const home = branch ? getCellPoint(branch.returnCellId) : resolveTaskHeadquartersCenter(old);
  if (!from || !target || !home) return refuse('地图坐标尚未就绪，暂时无法改派');
  const { teamFormationTemplateId, headquartersPresetId: presetId } = old;
  const formation = findTeamPlate(teamFormationTemplateId);
  const team = listAttachedMembers(old);
  // The way back is measured from the new target. A team 2 months from the target, which lies 5
  // months from home, gets 2 months out and 5 back, however long it has been travelling.
  const trip = {
    outboundMonths: getTravelMonths(from, target, team, formation),
    returnMonths: getTravelMonths(target, home, team, formation),
  };
  // The defenders are raised against the strength of the team and the month of its arrival: at
  // month 40.5 with 2 months to go, that is 42.5. `team[0]` exists because `checkOrder` refuses a
  // team without members.
  const offer = createOrder(mode, site, team[0], {
    taskId: createExpeditionId(`world-retask:${mode}:${cellId}`),
    power: calculateTeamFormationPower(team, formation),
    arrivalMonth: GameTimeService.getExactMonth() + trip.outboundMonths,
  });
  if (!offer.ok) return offer;

  // Waits until the offer is certain, because from here on the old task is changed.
  applyInterruptedBattle(old, interruptBattle);
  // Breaking off the battle can cost members, so the team is read again and the earlier list isn't
  // used for the new task.
  const members = listAttachedMembers(old);
  if (members.length === 0) {
    // The defenders were raised for an attack that won't take place now.
    dismissDefenders(offer.value);
    return refuse('队伍已无可继续行动的成员');
  }
  // The old kind closes its business while the old task still exists. Unloading as a recall is
  // what returns a fixed formation plate to the sect when its bearer gets a new order.
  const oldKind = getTaskKind(old);
  oldKind.callOff?.(old, false);
  oldKind.unload?.(old, 'recalled');
  // The new task lifts the limit on members, since the offer for an exploration allows 1 and a
  // whole team may be redirected. The origin is set to the present position, so the journey is
  // drawn from there. `publisherSourceId` is left out of the task.
  const { publisherSourceId, ...task } = {
    ...createActiveTask(offer.value, getSectTaskPrototype(offer.value.prototypeId)!, members, trip, home, {
      teamFormationTemplateId,
      branch: branch ?? getOwnBranch(old),
      preset: presetId ? { presetId } : undefined,
    }),
    memberCountMaxOverride: NO_MEMBER_LIMIT,
    travelOriginMapX: from.x,
    travelOriginMapY: from.y,
  };
  // The members are pointed at the new task, so that none of them stays tied to the id of the old
  // one.
  for (const member of members) sendOut(member, task, describeTeamLocation(task));
  TaskRepository.replaceActiveTask(taskId, task);
  // Comes after the replacement, because the old task's combat groups count as referenced for as
  // long as that task is in the repository.
  cleanupUnreferencedTaskCombatGroups();
  notifyMembers(members);
  return succeed(task);
}
