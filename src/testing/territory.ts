/*
 * Gives the sect land, buildings and formations without the play that normally leads to them.
 * Taking a cell is the base step: a building first claims its cell and receives its materials, and
 * a branch is then finished and staffed on top of that. Formations follow a separate path, in
 * which a new plate is assigned to a made-up commission that is completed at once. The functions
 * work on the current save and the shared world map, so both must be loaded.
 */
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
import { transferCells } from '../expansion/territory/transferCells';
import {
  getTerritoryBuildingDefinition,
  SPIRIT_VEIN_MINE_DEFINITION,
} from '../expansion/territory/WorldTerritoryBuildingCatalog';
import { WorldTerritoryBuildingService as Buildings } from '../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { rosterIndexOf } from '../members/whereabouts';
import { WORLD_FIXED_FORMATION_DEPLOY_TASK_PROTOTYPE } from '../tasks/catalog/SectTaskCatalog';
import type { ActiveTaskEntry } from '../tasks/TaskEntry';
import { NO_OWNER, PLAYER_OWNER, type WorldCell } from '../world/cells/WorldCell';
import { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { WorldNpcGenerator } from '../world/groups/WorldNpcGenerator';
import { currentSave } from './saves';
import { unwrap } from './teams';

/** Makes the cell the sect's and drives out whoever controlled it. */
export function holdCell(cell: WorldCell): WorldCell {
  // A local controller is recorded apart from the cell's owner, so changing the owner alone is not
  // relied on to remove it.
  const controller = currentSave().world.localControllers[cell.id];
  if (controller) WorldNpcGenerator.expelLocalController(controller, PLAYER_OWNER, 0);
  transferCells([cell], PLAYER_OWNER);
  return cell;
}

export function loseCell(cell: WorldCell): void {
  transferCells([cell], NO_OWNER);
}

/**
 * Terrain and aura must both fit, and an aura equal to the minimum is enough. Ownership is not
 * considered.
 */
export function isMineSite(cell: WorldCell): boolean {
  const cells = WorldMapCellData.shared!;
  const { requiredTerrain, minimumAura } = SPIRIT_VEIN_MINE_DEFINITION;
  return (
    cells.getTerrainCategory(cell) === requiredTerrain && cells.getResourcePreview(cell).aura >= minimumAura
  );
}

/** Takes the cell, provides the ores and starts the building. */
export function startBuilding(cell: WorldCell, type: TerritoryBuildingType): TerritoryBuildingRecord {
  // Adds the full cost on top of whatever the warehouse already holds.
  for (const { itemId, quantity } of getTerritoryBuildingDefinition(type).costItems) {
    InventoryRepository.add(itemId, quantity);
  }
  // The chosen method is called detached from its class, so it must not depend on `this`. Every
  // type other than `branch_sect` starts a mine.
  const build = type === 'branch_sect' ? Buildings.buildBranchSect : Buildings.buildSpiritVeinMine;
  // `holdCell` runs while the arguments are evaluated, so the cell belongs to the sect before the
  // building starts.
  return unwrap(build(WorldMapCellData.shared!, holdCell(cell).id));
}

/** A finished branch with these members. Returns the save's own record, which a test may change. */
export function foundBranch(cell: WorldCell, members: readonly DiscipleRecord[] = []): BranchSectRecord {
  const { id } = startBuilding(cell, 'branch_sect');
  // Looked up in the save by id, so that the changes below reach the stored record.
  const branch = currentSave().world.territoryBuildings[id] as BranchSectRecord;
  branch.completesAtMonth = GameTimeService.totalMonths;
  // Members are stationed by roster index, not by disciple id.
  Buildings.setBranchStationedMembers(id, members.map(rosterIndexOf));
  // A member's location is the branch's name. Members with a current task keep their location,
  // since they are away on it.
  for (const member of members) if (!member.currentTask) member.location = branch.branchName;
  return branch;
}

/** Puts a plate into the warehouse. */
export function stockFixedPlate(type: FixedFormationType, grade: Grade = 'common') {
  // The type and grade must exist among the fixed plates; without a match this line throws.
  const { productId } = ARRAY_PLATE_CATALOG.find(
    plate => plate.formationClass === 'fixed' && plate.formationType === type && plate.grade === grade,
  )!;
  return ArrayPlateInstanceRepository.create(productId)!;
}

/** As much of a commission that carries a new plate as `completeDeployment` reads. */
export function carryPlate(cellId: string, type: FixedFormationType, grade?: Grade): ActiveTaskEntry {
  const { instanceId, templateId } = stockFixedPlate(type, grade);
  // Derived from the plate, so each plate gets its own commission id: plate `p1` gives
  // `deploy:p1`. The plate is assigned to the same id, which ties the two together.
  const id = `deploy:${instanceId}`;
  ArrayPlateInstanceRepository.assign(instanceId, 'fixed_deploy', id);
  // The cast hides that the other fields are absent. The entry is not added to the task repository
  // here, so code that looks it up by id won't find it through this call.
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
  // A refused deployment throws here. Otherwise only the id is used, to fetch the stored record.
  const { id } = unwrap(WorldFixedFormationService.completeDeployment(carryPlate(cellId, type, grade)));
  return currentSave().world.fixedFormations[id];
}
