/*
 * Decides whether a mine or branch sect may be built, pays for it and creates its record, and
 * takes buildings down again. The refusal functions return a text for the player or null, and
 * `build` runs through them before it touches the inventory. Only then does it remove the
 * materials, take an id and add the record. `dismantle` follows the same pattern, with its checks
 * first and the refund and removal last, so a refused action changes nothing.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { formatNumber } from '../../base/formatNumber';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isFallen } from '../../members/membership';
import { normalizeSectLevel } from '../../sect/SectLevelConfig';
import { isGarrisonAt } from '../../tasks/kinds/garrisons';
import { type ActiveTaskEntry, isTaskRecalled } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { isOwnCell } from '../../world/cells/cellLookup';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getBranchName } from './branches';
import { isHeadquarters, isHeadquartersTarget } from './sites';
import {
  type BranchSectRecord,
  isBranch,
  type TerritoryBuildingRecord,
  type TerritoryBuildingType,
} from './TerritoryBuildingRecord';
import { TerritoryBuildingRepository as Buildings, copyBuilding } from './TerritoryBuildingRepository';
import {
  BRANCH_AUTONOMOUS_INTERVAL_MONTHS,
  getTerritoryBuildingDefinition,
  getTerritoryBuildingRefund,
  SPIRIT_VEIN_MINE_DEFINITION,
  type TerritoryBuildingCost,
} from './WorldTerritoryBuildingCatalog';

const BRANCHES_PER_SECT_LEVEL = 2;

const toAmount = ({ itemId, quantity }: TerritoryBuildingCost) => ({ id: itemId, count: quantity });

/**
 * A normalized sect level of 3 allows 6 branches. Without a save the level is undefined, and
 * `normalizeSectLevel` settles what counts.
 */
export function getBranchLimit(): number {
  return BRANCHES_PER_SECT_LEVEL * normalizeSectLevel(getCurrentSave()?.sect.level);
}

/**
 * The first refusal that applies is the one shown. The headquarters cell is closed to branches
 * only, so this check lets a mine stand there.
 */
function getSiteRefusal(cell: WorldCell, type: TerritoryBuildingType): string | null {
  const { id } = cell;
  if (!isOwnCell(cell)) return '只能在本宗领地建造';
  if (type === 'branch_sect' && isHeadquarters(id)) return '总驻地不能重复建造分舵';
  // This holds for a mine too: it would cancel the move, and half of the move's price would be lost.
  if (isHeadquartersTarget(id))
    return `此地已选为总驻地迁移目标，不能建造${getTerritoryBuildingDefinition(type).name}`;
  if (Buildings.lookup.byCell.has(id)) return '此地已有建筑，不能重复建造';
  return Buildings.isRelocationTarget(id) ? '此地已预留为分舵迁移目标，不能建造' : null;
}

/**
 * The limit itself may be reached: with a limit of 6, a sixth branch is allowed while 5 exist, and
 * a seventh is refused.
 */
function getBranchRefusal(): string | null {
  const limit = getBranchLimit();
  return Buildings.lookup.branches.length >= limit ? `当前宗门等级最多建立${limit}处分舵` : null;
}

/**
 * Terrain is tested before aura, so the aura text appears only for a cell with the right terrain.
 * An aura equal to the minimum is enough.
 */
function getMineRefusal(cells: WorldMapCellData, cell: WorldCell): string | null {
  const { requiredTerrain, minimumAura } = SPIRIT_VEIN_MINE_DEFINITION;
  if (cells.getTerrainCategory(cell) !== requiredTerrain) return '灵脉矿只能建在高山地势';
  const { aura } = cells.getResourcePreview(cell);
  return aura < minimumAura ? `此地灵气只有${aura}，建造灵脉矿至少需要${minimumAura}灵气` : null;
}

/**
 * Names just the first material that falls short, in the order of the definition. Holding exactly
 * the needed quantity is enough.
 */
function getCostRefusal(type: TerritoryBuildingType): string | null {
  for (const { itemId, name, quantity } of getTerritoryBuildingDefinition(type).costItems) {
    const held = InventoryRepository.getQuantity(itemId);
    if (held < quantity) return `${name}不足，需要${formatNumber(quantity)}，现有${formatNumber(held)}`;
  }
  return null;
}

export function getConstructionRefusal(
  cells: WorldMapCellData,
  cell: WorldCell,
  type: TerritoryBuildingType,
): string | null {
  // `??` stops at the first text, so the player hears about missing materials only once the site
  // itself is acceptable. The mine check alone needs the map data.
  return (
    getSiteRefusal(cell, type) ??
    (type === 'branch_sect' ? getBranchRefusal() : getMineRefusal(cells, cell)) ??
    getCostRefusal(type)
  );
}

/**
 * A new branch starts with all switches off and nobody stationed. Its first decision and
 * exploration are due one interval after completion, not after the start, so a branch completed in
 * month 12 has both planned for 12 plus the interval.
 */
function createBranch(building: TerritoryBuildingRecord, placeName: string): BranchSectRecord {
  const firstActionMonth = building.completesAtMonth + BRANCH_AUTONOMOUS_INTERVAL_MONTHS;
  return {
    ...building,
    branchName: getBranchName(placeName),
    branchAutonomyEnabled: false,
    branchDefenseEnabled: false,
    branchExplorationEnabled: false,
    branchConquestEnabled: false,
    stationedMemberRosterIndices: [],
    nextAutonomousDecisionAtMonth: firstActionMonth,
    // Present from the start, so that the fields keep their order in the save.
    activeAutonomousTaskId: undefined,
    relocation: undefined,
    nextAutonomousExplorationAtMonth: firstActionMonth,
  };
}

export function build(
  cells: WorldMapCellData,
  cellId: string,
  type: TerritoryBuildingType,
): ActionResult<TerritoryBuildingRecord> {
  const cell = cells.getCellById(cellId);
  if (!getCurrentSave() || !cell) return refuse('没有找到该领地');
  // The full check runs again here even if a screen has already asked for the reason, because the
  // removal of materials below relies on the quantities being held.
  const reason = getConstructionRefusal(cells, cell, type);
  if (reason) return refuse(reason);

  const { costItems, constructionMonths } = getTerritoryBuildingDefinition(type);
  InventoryRepository.removeMany(costItems.map(toAmount));
  // Read once, so that start and completion lie exactly the construction time apart.
  const now = GameTimeService.totalMonths;
  // The aura is stored with the building. The yield of a mine is later worked out from this value,
  // not from the cell.
  const common = {
    id: Buildings.takeNextId(),
    cellId,
    type,
    aura: cells.getResourcePreview(cell).aura,
    startedAtMonth: now,
    completesAtMonth: now + constructionMonths,
  };
  const building = type === 'branch_sect' ? createBranch(common, cells.getDisplayName(cell)) : common;
  Buildings.add(building);
  return succeed(copyBuilding(building));
}

/**
 * A branch counts as manned if a listed member is still present or if an active task belongs to
 * it. Both are needed, since a task can be tied to the branch by building id or by a garrison on
 * its cell without looking at the list.
 */
function isManned(branch: BranchSectRecord): boolean {
  // A garrison whose task is claimable no longer holds the branch, but a task that carries the
  // building id does in any status until it is recalled.
  const belongsToBranch = (task: ActiveTaskEntry) =>
    task.branchSectBuildingId === branch.id ||
    (isGarrisonAt(task, branch.cellId) && task.status !== 'claimable');
  // The list keeps the dead and the expelled until the end of the month.
  const isPresent = (rosterIndex: number) => {
    const member = DiscipleRepository.getByRosterIndex(rosterIndex);
    return member !== null && !isFallen(member);
  };
  return (
    branch.stationedMemberRosterIndices.some(isPresent) ||
    TaskRepository.getActiveRuntimeView().some(task => !isTaskRecalled(task) && belongsToBranch(task))
  );
}

/**
 * The relocation check comes before the ownership and member checks, so a moving branch gets that
 * reason first. The land must still be the sect's own, which means a building on lost ground
 * yields no refund here.
 */
export function dismantle(buildingId: string): ActionResult {
  const building = Buildings.lookup.byId.get(buildingId);
  if (!building) return refuse('据点建筑已经不存在');
  if (building.relocation) return refuse('分舵正在迁移，请待迁移结束后再拆除');
  if (!isOwnCell(building.cellId)) return refuse('领地失守时不能拆除建筑');
  if (isBranch(building) && isManned(building)) return refuse('必须先召回分舵驻守与在外行动成员');
  // The refund depends on the type alone, so an unfinished building returns as much as a completed
  // one.
  InventoryRepository.addMany(getTerritoryBuildingRefund(building.type).map(toAmount), false);
  Buildings.remove(buildingId);
  return succeed();
}
