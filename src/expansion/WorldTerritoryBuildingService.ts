// Not built yet: building, relocating and dismantling in the territory; until then only the lookups of branch sects.
import { type ActionResult, refuse } from '../base/ActionResult';
import { getCurrentSave } from '../core/save/currentSave';
import { GameTimeService } from '../core/time/GameTimeService';
import type { TerritoryBuildingRecord } from './TerritoryBuildingRecord';

export const BRANCH_AUTONOMOUS_INTERVAL_MONTHS = 6;

/** A field that is left out stays as it is; a null task id clears it. */
export interface BranchAutonomousUpdate {
  activeTaskId?: string | null;
  nextDecisionAtMonth?: number;
  nextExplorationAtMonth?: number;
}

function findBranch(matches: (branch: TerritoryBuildingRecord) => unknown): TerritoryBuildingRecord | null {
  const buildings = Object.values(getCurrentSave()?.world.territoryBuildings ?? {});
  return buildings.find(building => building.type === 'branch_sect' && matches(building)) ?? null;
}

export class WorldTerritoryBuildingService {
  static ensureStarted(): void {}

  static getBranchById(id: string | undefined): TerritoryBuildingRecord | null {
    return findBranch(branch => branch.id === id);
  }

  static getBranchByCell(cellId: string): TerritoryBuildingRecord | null {
    return findBranch(branch => branch.cellId === cellId);
  }

  /** The branch sect at which the member is stationed. */
  static getBranchForMemberRosterIndex(rosterIndex: number | null): TerritoryBuildingRecord | null {
    return findBranch(branch => branch.stationedMemberRosterIndices?.some(index => index === rosterIndex));
  }

  static isBranchRelocationTarget(cellId: string): boolean {
    return findBranch(branch => branch.relocation?.targetCellId === cellId) !== null;
  }

  static isComplete(building: TerritoryBuildingRecord): boolean {
    return GameTimeService.totalMonths >= building.completesAtMonth;
  }

  /** Null when the branch is missing. */
  static setBranchStationedMembers(_id: string, _rosterIndices: number[]): TerritoryBuildingRecord | null {
    return null;
  }

  /** Null when the branch is missing or relocating. */
  static addBranchStationedMembers(_id: string, _rosterIndices: number[]): TerritoryBuildingRecord | null {
    return null;
  }

  static updateBranchAutonomousState(_id: string, _update: BranchAutonomousUpdate): void {}

  /** Deletes a building and refunds half of its materials. */
  static dismantle(_id: string): ActionResult {
    return refuse('据点建筑已经不存在');
  }

  /** Deletes a branch sect without a refund. */
  static destroyBranch(_id: string): ActionResult {
    return refuse('分舵已经不存在');
  }

  /** The income of the completed mines in the territory. */
  static getTotalMonthlyLingShiIncome(): number {
    return 0;
  }

  /** What the mines have earned in the last `months` months, each since its completion. */
  static getLingShiIncomeForElapsedMonths(_months: number): number {
    return 0;
  }
}
