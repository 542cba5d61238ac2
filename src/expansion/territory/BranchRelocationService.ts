/*
 * Moves a branch from one cell of the sect to another over a number of game months. Starting a
 * move checks the branch and then the target, and records the destination and the dates on the
 * branch, which keeps its old cell meanwhile. At every passing month, and whenever ensureStarted
 * is called, each open move is tested again: it is aborted if the land or the peace is lost, or
 * carried out once it is due. Both outcomes clear the record, update the stationed members'
 * location and tell the player.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { once } from '../../base/once';
import { ToastCenter } from '../../core/log/ToastCenter';
import { getCurrentSave } from '../../core/save/currentSave';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { notifyMembers, rosterIndexOf } from '../../members/whereabouts';
import { listStationedMembers } from '../../tasks/dispatch/branches/branchRecall';
import { hasDeparted } from '../../tasks/dispatch/team';
import { isGarrisonAt } from '../../tasks/kinds/garrisons';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { isOwnCell } from '../../world/cells/cellLookup';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { describeBranchLocation, getBranchName } from './branches';
import { isHeadquarters, isHeadquartersTarget } from './sites';
import type { BranchRelocation, BranchSectRecord, TerritoryBuildingRecord } from './TerritoryBuildingRecord';
import {
  TerritoryBuildingRepository as Buildings,
  copyBuilding,
  isComplete,
} from './TerritoryBuildingRepository';

const MAP_PIXELS_PER_MONTH = 100;
const PLACE_PREFIX_LENGTH = 2;

const isAtWar = (cellId: string) => WorldNpcWarfareService.hasActiveWarAtCell(cellId);

/**
 * Returns why the branch isn't complete at home, or null. Active tasks are looked at first, then
 * detached retreats, and last any task still set on a member, so the broader messages come before
 * the one that names a person.
 */
function getAbsenceRefusal(branch: BranchSectRecord): string | null {
  const members = listStationedMembers(branch);
  // A task holds the branch back if it was sent from there, if it is a garrison for the branch's
  // cell, or if it lists a stationed member for whom hasDeparted is false.
  const isAwaited = (task: ActiveTaskEntry) =>
    task.branchSectBuildingId === branch.id ||
    isGarrisonAt(task, branch.cellId) ||
    members.some(
      member => task.discipleRosterIndices?.includes(rosterIndexOf(member)) && !hasDeparted(task, member),
    );
  if (TaskRepository.getActiveRuntimeView().some(isAwaited)) {
    return '请先等待分舵出征、返程和增援队伍全部到齐，再迁移';
  }
  // A detached retreat lists no branch here; it is matched through the members whose current task
  // carries its id.
  const isRetreating = TaskRepository.listDetachedRetreats().some(({ id }) =>
    members.some(({ currentTask }) => currentTask === id),
  );
  if (isRetreating) return '分舵还有成员在返程途中，请待返程结束后迁移';
  const absent = members.find(({ currentTask }) => currentTask);
  return absent ? `${absent.name}仍在执行任务，请待成员到齐后迁移` : null;
}

/**
 * Call this after the branch has been changed, because the members' new location is described from
 * the branch as it stands. Members on a task keep their location, and those already in the right
 * place are left out of the notice.
 */
function publishMove(branch: BranchSectRecord): void {
  const location = describeBranchLocation(branch);
  const members = listStationedMembers(branch).filter(
    member => !member.currentTask && member.location !== location,
  );
  for (const member of members) member.location = location;
  Buildings.commit({ kind: 'visual', buildingId: branch.id });
  notifyMembers(members);
}

/**
 * The conditions checked at the start can change on the way, so they are tested again here. The
 * first that applies is the one the player reads, loss of land before war and war before an
 * occupied target.
 */
function getAbortReason(fromId: string, toId: string): string | null {
  if (!isOwnCell(fromId)) return '原址已失守';
  if (!isOwnCell(toId)) return '目标领地已失守';
  if (isAtWar(fromId) || isAtWar(toId)) return '迁移涉及的领地出现战事';
  if (Buildings.lookup.byCell.has(toId) || isHeadquarters(toId) || isHeadquartersTarget(toId)) {
    return '目标地已被占用';
  }
  // Without map data the water test is skipped and the move goes on.
  return WorldMapCellData.shared?.getCellById(toId)?.isWater ? '目标地不能建造分舵' : null;
}

/**
 * Prefers the name and aura the map gives now, and falls back on those noted at departure when the
 * map or the cell can't be found.
 */
function arrive(branch: BranchSectRecord, move: BranchRelocation): void {
  const cells = WorldMapCellData.shared;
  const target = cells?.getCellById(move.targetCellId);
  branch.cellId = move.targetCellId;
  branch.branchName = getBranchName(cells && target ? cells.getDisplayName(target) : move.targetName);
  branch.aura = cells && target ? cells.getResourcePreview(target).aura : move.targetAura;
  const monthsOnTheRoad = move.completesAtMonth - move.startedAtMonth;
  // Pushes the branch's own plans back by the length of the journey, so they don't all fall due on
  // arrival: after a 3-month move, a decision set for month 20 comes in month 23.
  branch.nextAutonomousDecisionAtMonth += monthsOnTheRoad;
  branch.nextAutonomousExplorationAtMonth += monthsOnTheRoad;
}

/** Returns whether the branch's move has ended. */
function resolveRelocation(branch: BranchSectRecord): boolean {
  const move = branch.relocation;
  if (!move) return false;
  const abortReason = getAbortReason(branch.cellId, move.targetCellId);
  // A reason to abort wins over completion, so a move that falls due just as its target is lost
  // still fails.
  if (!abortReason && !isComplete(move)) return false;
  // Kept before arrive replaces the name, so that the toast speaks of the branch by the name the
  // player knows.
  const oldName = branch.branchName;
  if (!abortReason) arrive(branch, move);
  // Has to be cleared before publishMove, which describes the branch by its present state.
  branch.relocation = undefined;
  publishMove(branch);
  const news = abortReason ? `迁移中止：${abortReason}` : `已迁至${move.targetName}，驻守成员同步迁入`;
  ToastCenter.show(oldName + news);
  return true;
}

/** Ends the moves that are due or can no longer succeed. */
function resolveRelocations(): void {
  // The filter does the work as it goes: it tries every branch and keeps those whose move ended.
  // However many that are, one save follows, and none when nothing ended.
  const resolved = Buildings.lookup.branches.filter(resolveRelocation);
  if (resolved.length === 0) return;
  RuntimeSaveSync.flushToDiskAfterFrameImmediately().catch(error => {
    console.error('[WorldTerritoryBuildingService] 分舵迁移保存失败:', error);
    ToastCenter.show('分舵迁移状态保存失败，请手动保存后再退出游戏', true);
  });
}

/**
 * In older games, branches kept their names when they moved. Only the ending of a place's name changes, as its
 * population grows.
 */
function renameMovedBranches(): void {
  const cells = WorldMapCellData.shared;
  for (const branch of Buildings.lookup.branches) {
    const cell = cells?.getCellById(branch.cellId);
    // A branch on the move is left alone, since arrive will name it.
    if (!cells || !cell || branch.relocation) continue;
    const place = cells.getDisplayName(cell);
    // Compares just the first two characters: if 青石镇 has grown into 青石城, both begin with 青石 and
    // the branch keeps its name.
    if (branch.branchName.startsWith(place.slice(0, PLACE_PREFIX_LENGTH))) continue;
    branch.branchName = getBranchName(place);
    publishMove(branch);
  }
}

/** Branch sects that move to another cell of the sect's land. Their members travel with them. */
export class BranchRelocationService {
  /**
   * Wrapped in once because both ensureStarted and startBranchRelocation call it, and a second
   * listener would go through the moves twice a month.
   */
  private static readonly subscribe = once(() =>
    GameTimeService.onMonthPassed(resolveRelocations, 'BranchRelocationService'),
  );

  /** Every call lets a loaded game catch up. */
  static ensureStarted(): void {
    // Overdue moves end first, so that the renaming, which skips branches with an open move, finds
    // them settled.
    resolveRelocations();
    renameMovedBranches();
    BranchRelocationService.subscribe();
  }

  /** 0 when there is no route. */
  static getBranchRelocationMonths(
    cells: WorldMapCellData,
    branch: TerritoryBuildingRecord,
    target: WorldCell,
  ): number {
    const origin = cells.getCellById(branch.cellId);
    const from = origin && cells.getCellCenter(origin);
    const to = cells.getCellCenter(target);
    if (!from || !to) return 0;
    // Straight-line distance, rounded up to at least one month: an offset of 300 by 50 pixels is
    // about 304, or 3.04 months, and so takes 4.
    return Math.max(1, Math.ceil(Math.hypot(to[0] - from[0], to[1] - from[1]) / MAP_PIXELS_PER_MONTH));
  }

  /**
   * Null means that the branch may leave. Several obstacles can apply at once, and the first in
   * this order is returned.
   */
  static getBranchRelocationUnavailableReason(id: string): string | null {
    const branch = Buildings.findBranch(id);
    if (!branch || !isComplete(branch)) return '分舵尚未建成或已经不存在';
    if (branch.relocation) return '分舵正在迁移中';
    if (!isOwnCell(branch.cellId)) return '分舵所在地已经失守';
    if (isAtWar(branch.cellId)) return '分舵所在地正有战事，暂时不能迁移';
    return getAbsenceRefusal(branch);
  }

  static getBranchRelocationTargetUnavailableReason(
    cells: WorldMapCellData,
    branch: TerritoryBuildingRecord,
    target: WorldCell,
  ): string | null {
    const { id } = target;
    if (!getCurrentSave()) return '当前没有可用存档';
    if (id === branch.cellId) return '这里已经是当前分舵所在地';
    if (target.isWater) return '分舵不能迁入水域';
    if (!isOwnCell(target)) return '只能迁往本宗实际控制的领地';
    if (isHeadquarters(id)) return '总驻地不能迁入分舵';
    if (isHeadquartersTarget(id)) return '此地已预留为总驻地迁移目标';
    if (Buildings.lookup.byCell.has(id)) return '目标领地已有建筑';
    // A target reserved by another branch is refused, while a reservation by this same branch
    // doesn't stand in its way.
    if (Buildings.isRelocationTarget(id) && branch.relocation?.targetCellId !== id) {
      return '另一处分舵已预留此地作为迁移目标';
    }
    if (TaskRepository.getActiveRuntimeView().some(task => isGarrisonAt(task, id))) {
      return '目标地已有驻守或在途队伍，请先处理该队伍';
    }
    if (isAtWar(id)) return '目标领地正有战事，暂时不能迁入';
    return cells.getCellCenter(target) ? null : '无法确定目标坐标';
  }

  static startBranchRelocation(
    cells: WorldMapCellData,
    id: string,
    targetCellId: string,
  ): ActionResult<BranchSectRecord> {
    // Subscribes before anything is recorded, so a move started here also gets its monthly check
    // if ensureStarted hasn't run.
    BranchRelocationService.subscribe();
    const departureRefusal = BranchRelocationService.getBranchRelocationUnavailableReason(id);
    if (departureRefusal) return refuse(departureRefusal);
    const branch = Buildings.findBranch(id);
    const target = cells.getCellById(targetCellId);
    if (!branch || !target) return refuse('分舵或目标领地已经不存在');
    const targetRefusal = BranchRelocationService.getBranchRelocationTargetUnavailableReason(
      cells,
      branch,
      target,
    );
    if (targetRefusal) return refuse(targetRefusal);
    const months = BranchRelocationService.getBranchRelocationMonths(cells, branch, target);
    if (months === 0) return refuse('无法确定分舵迁移路线');

    const now = GameTimeService.totalMonths;
    // The name and aura are noted for arrive to fall back on. Nothing is written to disk here;
    // saving is up to the caller.
    branch.relocation = {
      targetCellId,
      targetName: cells.getDisplayName(target),
      targetAura: cells.getResourcePreview(target).aura,
      startedAtMonth: now,
      completesAtMonth: now + months,
    };
    publishMove(branch);
    return succeed(copyBuilding(branch));
  }
}
