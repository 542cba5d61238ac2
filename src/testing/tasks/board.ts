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

/**
 * Seats the sect and shows it the cells and forces within this many steps, which fills its first board. Exploring would
 * also have scouted the land one step beyond.
 */
export function revealLand(steps: number, scoutedSteps = 0): void {
  const cells = WorldMapCellData.shared!;
  const seat = new PlayerStartCell(cells, DEFAULT_MAP_SETTINGS);
  seat.resolve();
  const reached = [...CellNet.of(cells.getCells()).walkFrom([seat.cell!], undefined, steps + scoutedSteps)];
  const known = reached.flatMap(([cell, distance]) => (distance <= steps ? cell : []));
  const scouted = reached.flatMap(([cell, distance]) => (distance > steps ? cell : []));
  Object.assign(currentSave().world, {
    revealedCellIds: known.map(({ id }) => id),
    scoutedCellIds: scouted.map(({ id }) => id),
  });
  for (const { owner } of known) ForceKnowledgeService.markForceKnown(owner);
  TaskRefreshService.notifyKnownSourcesChanged();
}

/** Puts one of the product that an order asks for into the warehouse. */
export function stockProduct({ prototypeId, requiredProductId }: BoardTaskEntry): void {
  const isWeapon = getSectTaskPrototype(prototypeId)?.itemRequirement?.kind === 'equipment';
  if (isWeapon) EquipmentInstanceRepository.create(requiredProductId!);
  else InventoryRepository.add(requiredProductId!, 1);
}
