import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getSectTaskPrototype } from '../../tasks/catalog/SectTaskCatalog';
import type { BoardTaskEntry } from '../../tasks/TaskEntry';
import { TaskRefreshService } from '../../tasks/TaskRefreshService';
import { CellNet } from '../../world/cells/CellNet';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { DEFAULT_MAP_SETTINGS } from '../../worldmap/services/MapSettings';
import { PlayerStartCell } from '../../worldmap/services/PlayerStartCell';
import { currentSave } from '../saves';

/** Seats the sect and shows it the cells and forces within this many steps, which fills its first board. */
export function revealLand(steps: number): void {
  const cells = WorldMapCellData.shared!;
  const seat = new PlayerStartCell(cells, DEFAULT_MAP_SETTINGS);
  seat.resolve();
  const known = [...CellNet.of(cells.getCells()).walkFrom([seat.cell!], undefined, steps).keys()];
  Object.assign(currentSave().world, { revealedCellIds: known.map(({ id }) => id), scoutedCellIds: [] });
  for (const { owner } of known) ForceKnowledgeService.markForceKnown(owner);
  TaskRefreshService.notifyKnownSourcesChanged();
}

/** Puts one of the product that an order asks for into the warehouse. */
export function stockProduct({ prototypeId, requiredProductId }: BoardTaskEntry): void {
  const isWeapon = getSectTaskPrototype(prototypeId)?.itemRequirement?.kind === 'equipment';
  if (isWeapon) EquipmentInstanceRepository.create(requiredProductId!);
  else InventoryRepository.add(requiredProductId!, 1);
}
