import { InventoryRepository } from '../catalogs/items/InventoryRepository';
import { GameTimeService } from '../core/time/GameTimeService';
import { PlayerBranchSectService } from '../expansion/autonomy/PlayerBranchSectService';
import { listIds } from '../expansion/autonomy/strength';
import type { BranchSectRecord, BranchSwitch } from '../expansion/territory/TerritoryBuildingRecord';
import { getTerritoryBuildingDefinition } from '../expansion/territory/WorldTerritoryBuildingCatalog';
import { WorldTerritoryBuildingService as Buildings } from '../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { rosterIndexOf } from '../tasks/dispatch/team';
import { type DeploymentAutonomySettings, readAutonomy } from '../training/deployment/DeploymentPreset';
import { DianjiangPlatformRepository as Platform } from '../training/deployment/DianjiangPlatformRepository';
import type { WorldCell } from '../world/cells/WorldCell';
import { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { currentSave } from './saves';
import { unwrap } from './teams';

/** Runs an evaluation pass to its end, without a frame. */
export function runAutonomy(): void {
  PlayerBranchSectService.requestImmediateEvaluation();
  GameTimeService.finishMonthSettlementImmediately();
}

/** Saves a preset that acts on its own and is due at once. Returns its id. */
export function addAutonomousPreset(
  members: readonly DiscipleRecord[],
  duties: Partial<DeploymentAutonomySettings>,
): string {
  const { presetId } = unwrap(Platform.savePreset(null, '', listIds(members), null));
  Platform.setAutonomy(presetId, readAutonomy({ enabled: true, ...duties }));
  Platform.updateAutonomousState(presetId, null, GameTimeService.totalMonths, '');
  Platform.updateExplorationSchedule(presetId, GameTimeService.totalMonths);
  return presetId;
}

/** Puts a finished branch sect on a cell of the sect. It acts on its own and is due at once. Returns its id. */
export function addAutonomousBranch(
  cell: WorldCell,
  members: readonly DiscipleRecord[],
  duties: readonly BranchSwitch[],
): string {
  for (const { itemId, quantity } of getTerritoryBuildingDefinition('branch_sect').costItems) {
    InventoryRepository.add(itemId, quantity);
  }
  const { id } = unwrap(Buildings.buildBranchSect(WorldMapCellData.shared!, cell.id));
  const now = GameTimeService.totalMonths;
  getStoredBranch(id).completesAtMonth = now;
  Buildings.setBranchStationedMembers(id, members.map(rosterIndexOf));
  for (const key of ['branchAutonomyEnabled', ...duties] as const)
    Buildings.setBranchPreference(id, key, true);
  Buildings.updateBranchAutonomousState(id, { nextDecisionAtMonth: now, nextExplorationAtMonth: now });
  return id;
}

/** The record in the save, not a copy. */
export function getStoredBranch(branchId: string): BranchSectRecord {
  const buildings = Object.values(currentSave().world.territoryBuildings);
  return buildings.find(({ id }) => id === branchId) as BranchSectRecord;
}
