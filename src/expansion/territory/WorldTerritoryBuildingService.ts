import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { once } from '../../base/once';
import { clamp, toWholeNumber } from '../../base/rounding';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { isOwnCell } from '../../world/cells/cellLookup';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import {
  type BranchAutonomousUpdate,
  NO_SUCH_BRANCH,
  setSwitch,
  stationMembers,
  updateAutonomy,
} from './branches';
import { build, dismantle, getBranchLimit, getConstructionRefusal } from './construction';
import {
  type BranchSectRecord,
  type BranchSwitch,
  isBranch,
  type TerritoryBuildingRecord,
  type TerritoryBuildingType,
} from './TerritoryBuildingRecord';
import {
  TerritoryBuildingRepository as Buildings,
  copyBuilding,
  isComplete,
  type TerritoryBuildingChange,
} from './TerritoryBuildingRepository';
import { getSpiritVeinMineMonthlyLingShi } from './WorldTerritoryBuildingCatalog';

const subscribe = once(() => GameTimeService.onMonthPassed(settleMonths, 'WorldTerritoryBuildingService'));

function settleMonths(monthsPassed: number): void {
  const firstMonth = GameTimeService.totalMonths - monthsPassed;
  if (Buildings.lookup.all.some(({ completesAtMonth }) => completesAtMonth > firstMonth)) {
    Buildings.commit({ kind: 'visual' });
  }
}

function copyOrNull<Building extends TerritoryBuildingRecord>(building?: Building | null): Building | null {
  return building ? copyBuilding(building) : null;
}

/** Adds up the yields of the mines on the sect's land, each for its own number of months. */
function sumMineYields(countMonths: (mine: TerritoryBuildingRecord) => number): number {
  return Buildings.lookup.all
    .filter(({ type, cellId }) => type === 'spirit_vein_mine' && isOwnCell(cellId))
    .reduce(
      (sum, mine) => sum + WorldTerritoryBuildingService.getMonthlyLingShi(mine) * countMonths(mine),
      0,
    );
}

/** The spirit vein mines and branch sects in the territory, at most one on a cell. Records are handed out as copies. */
export class WorldTerritoryBuildingService {
  static ensureStarted(): void {
    subscribe();
  }

  static onChanged(listener: (change: TerritoryBuildingChange) => void): () => void {
    return Buildings.onChanged(listener);
  }

  // Lookups

  /** Ordered by cell id. */
  static listAll(): TerritoryBuildingRecord[] {
    return Buildings.lookup.all.map(copyBuilding);
  }

  static listBranches(): BranchSectRecord[] {
    return Buildings.lookup.branches.map(copyBuilding);
  }

  static getById(id: string | undefined): TerritoryBuildingRecord | null {
    return copyOrNull(Buildings.lookup.byId.get(id));
  }

  static getByCell(cellId: string): TerritoryBuildingRecord | null {
    return copyOrNull(Buildings.lookup.byCell.get(cellId));
  }

  static getBranchById(id: string | undefined): BranchSectRecord | null {
    const building = WorldTerritoryBuildingService.getById(id);
    return isBranch(building) ? building : null;
  }

  static getBranchByCell(cellId: string): BranchSectRecord | null {
    const building = Buildings.lookup.byCell.get(cellId);
    return isBranch(building) ? copyBuilding(building) : null;
  }

  /** The branch sect at which the member is stationed. */
  static getBranchForMemberRosterIndex(rosterIndex: number | null): BranchSectRecord | null {
    return rosterIndex === null ? null : copyOrNull(Buildings.lookup.byMember.get(rosterIndex));
  }

  static isPlayerTerritory(cellId: string): boolean {
    return isOwnCell(cellId);
  }

  // Construction

  static getBranchLimit(): number {
    return getBranchLimit();
  }

  static getConstructionUnavailableReason(
    cells: WorldMapCellData,
    cell: WorldCell,
    type: TerritoryBuildingType = 'spirit_vein_mine',
  ): string | null {
    return getConstructionRefusal(cells, cell, type);
  }

  static buildSpiritVeinMine(cells: WorldMapCellData, cellId: string): ActionResult<TerritoryBuildingRecord> {
    subscribe();
    return build(cells, cellId, 'spirit_vein_mine');
  }

  static buildBranchSect(cells: WorldMapCellData, cellId: string): ActionResult<TerritoryBuildingRecord> {
    subscribe();
    return build(cells, cellId, 'branch_sect');
  }

  static isComplete(building: TerritoryBuildingRecord): boolean {
    return isComplete(building);
  }

  static getRemainingConstructionMonths(building: TerritoryBuildingRecord): number {
    return Math.max(0, building.completesAtMonth - GameTimeService.totalMonths);
  }

  /** Refunds half of the materials. For a branch, screens call `TaskDispatchService.dismantleBranch`, which empties it. */
  static dismantle(id: string): ActionResult {
    return dismantle(id);
  }

  /** Deletes a branch sect without a refund. `TaskDispatchService.destroyBranch` sends its members home first. */
  static destroyBranch(id: string): ActionResult {
    if (!Buildings.findBranch(id)) return refuse(NO_SUCH_BRANCH);
    Buildings.remove(id);
    return succeed();
  }

  // Mines

  static getMonthlyLingShi(
    { aura }: Pick<TerritoryBuildingRecord, 'aura'>,
    sectLevel = getCurrentSave()?.sect.level,
  ): number {
    return getSpiritVeinMineMonthlyLingShi(aura, sectLevel);
  }

  /** The income of the completed mines in the territory. */
  static getTotalMonthlyLingShiIncome(): number {
    return sumMineYields(mine => Number(isComplete(mine)));
  }

  /** What the mines have earned in the last `months` months, each since its completion. */
  static getLingShiIncomeForElapsedMonths(months: number): number {
    const now = GameTimeService.totalMonths;
    return sumMineYields(mine => clamp(now - mine.completesAtMonth, 0, toWholeNumber(months)));
  }

  // The members and orders of a branch

  /** The members leave the lists of other branches. Null when the branch is missing. */
  static setBranchStationedMembers(id: string, rosterIndices: readonly number[]): BranchSectRecord | null {
    const branch = Buildings.findBranch(id);
    return branch && stationMembers(branch, rosterIndices);
  }

  /** Null when the branch is missing or relocating. */
  static addBranchStationedMembers(id: string, rosterIndices: readonly number[]): BranchSectRecord | null {
    const branch = Buildings.findBranch(id);
    if (!branch || branch.relocation) return null;
    return stationMembers(branch, [...branch.stationedMemberRosterIndices, ...rosterIndices]);
  }

  static setBranchPreference(id: string, key: BranchSwitch, isOn: boolean): ActionResult<BranchSectRecord> {
    return setSwitch(id, key, isOn);
  }

  static updateBranchAutonomousState(id: string, update: BranchAutonomousUpdate): BranchSectRecord | null {
    const branch = Buildings.findBranch(id);
    return branch && updateAutonomy(branch, update);
  }

  // Moving a branch

  static isBranchRelocationTarget(cellId: string): boolean {
    return Buildings.isRelocationTarget(cellId);
  }
}
