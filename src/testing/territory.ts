import type { Grade } from '../base/Grade';
import { ArrayPlateInstanceRepository } from '../catalogs/instances/ArrayPlateInstanceRepository';
import { InventoryRepository } from '../catalogs/items/InventoryRepository';
import { ARRAY_PLATE_CATALOG } from '../catalogs/recipes/ArrayPlateCatalog';
import type { FixedFormationType } from '../catalogs/recipes/FormationTypes';
import { GameTimeService } from '../core/time/GameTimeService';
import type { FixedFormationRecord } from '../expansion/formations/FixedFormationRecord';
import { WorldFixedFormationService } from '../expansion/formations/WorldFixedFormationService';
import type {
  BranchSectRecord,
  TerritoryBuildingRecord,
  TerritoryBuildingType,
} from '../expansion/territory/TerritoryBuildingRecord';
import {
  getTerritoryBuildingDefinition,
  SPIRIT_VEIN_MINE_DEFINITION,
} from '../expansion/territory/WorldTerritoryBuildingCatalog';
import { WorldTerritoryBuildingService as Buildings } from '../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { WORLD_FIXED_FORMATION_DEPLOY_TASK_PROTOTYPE } from '../tasks/catalog/SectTaskCatalog';
import { rosterIndexOf } from '../tasks/dispatch/team';
import type { ActiveTaskEntry } from '../tasks/TaskEntry';
import { NO_OWNER, PLAYER_OWNER, type WorldCell } from '../world/cells/WorldCell';
import { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { expelLocalController } from '../world/controllers/LocalControllers';
import { currentSave } from './saves';
import { unwrap } from './teams';

/** Makes the cell the sect's, in the land and in the save, and drives out whoever controlled it. */
export function holdCell(cell: WorldCell): WorldCell {
  const { world } = currentSave();
  const controller = world.localControllers[cell.id];
  if (controller) expelLocalController(controller, PLAYER_OWNER, 0);
  WorldMapCellData.shared!.setCellOwner(cell, PLAYER_OWNER);
  world.playerTerritoryCellIds = [...new Set([...world.playerTerritoryCellIds, cell.id])];
  return cell;
}

export function loseCell(cell: WorldCell): void {
  const { world } = currentSave();
  WorldMapCellData.shared!.setCellOwner(cell, NO_OWNER);
  world.playerTerritoryCellIds = world.playerTerritoryCellIds.filter(id => id !== cell.id);
}

export function isMineSite(cell: WorldCell): boolean {
  const cells = WorldMapCellData.shared!;
  const { requiredTerrain, minimumAura } = SPIRIT_VEIN_MINE_DEFINITION;
  return (
    cells.getTerrainCategory(cell) === requiredTerrain && cells.getResourcePreview(cell).aura >= minimumAura
  );
}

/** Takes the cell, provides the ores and starts the building. */
export function startBuilding(cell: WorldCell, type: TerritoryBuildingType): TerritoryBuildingRecord {
  for (const { itemId, quantity } of getTerritoryBuildingDefinition(type).costItems) {
    InventoryRepository.add(itemId, quantity);
  }
  const build = type === 'branch_sect' ? Buildings.buildBranchSect : Buildings.buildSpiritVeinMine;
  return unwrap(build(WorldMapCellData.shared!, holdCell(cell).id));
}

/** A finished branch with these members. Returns the save's own record, which a test may change. */
export function foundBranch(cell: WorldCell, members: readonly DiscipleRecord[] = []): BranchSectRecord {
  const { id } = startBuilding(cell, 'branch_sect');
  const branch = currentSave().world.territoryBuildings[id] as BranchSectRecord;
  branch.completesAtMonth = GameTimeService.totalMonths;
  Buildings.setBranchStationedMembers(id, members.map(rosterIndexOf));
  for (const member of members) if (!member.currentTask) member.location = branch.branchName;
  return branch;
}

/** Puts a plate into the warehouse. */
export function stockFixedPlate(type: FixedFormationType, grade: Grade = 'common') {
  const { productId } = ARRAY_PLATE_CATALOG.find(
    plate => plate.formationClass === 'fixed' && plate.formationType === type && plate.grade === grade,
  )!;
  return ArrayPlateInstanceRepository.create(productId)!;
}

/** As much of a commission that carries a new plate as `completeDeployment` reads. */
export function carryPlate(cellId: string, type: FixedFormationType, grade?: Grade): ActiveTaskEntry {
  const { instanceId, templateId } = stockFixedPlate(type, grade);
  const id = `deploy:${instanceId}`;
  ArrayPlateInstanceRepository.assign(instanceId, 'fixed_deploy', id);
  return {
    id,
    prototypeId: WORLD_FIXED_FORMATION_DEPLOY_TASK_PROTOTYPE.id,
    locationId: cellId,
    fixedFormationPlateInstanceId: instanceId,
    fixedFormationTemplateId: templateId,
  } as ActiveTaskEntry;
}

/** Lays a formation without a journey. Returns the save's own record, which a test may change. */
export function layFormation(cellId: string, type: FixedFormationType, grade?: Grade): FixedFormationRecord {
  const { id } = unwrap(WorldFixedFormationService.completeDeployment(carryPlate(cellId, type, grade)));
  return currentSave().world.fixedFormations[id];
}
