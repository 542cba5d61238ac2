import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { getSectTaskPrototype } from '../../tasks/catalog/SectTaskCatalog';
import type { BoardTaskEntry } from '../../tasks/TaskEntry';
import { TaskRefreshService } from '../../tasks/TaskRefreshService';
import { CellNet } from '../../world/cells/CellNet';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { establishSeat } from '../../worldmap/services/PlayerSeat';
import { currentSave } from '../saves';

/**
 * Seats the sect and shows it the cells and forces within this many steps, which fills its first board. Exploring would
 * also have scouted the land one step beyond.
 */
export function revealLand(steps: number, scoutedSteps = 0): void {
  const cells = WorldMapCellData.shared!;
  const { tasks, world } = currentSave();
  const { lastRefreshYear } = tasks;
  // Founding the sect would fill the board from the land that a new sect sees by itself.
  tasks.lastRefreshYear = GameTimeService.getDate().year;
  const { cell: home } = establishSeat(cells)!;
  tasks.lastRefreshYear = lastRefreshYear;
  const reached = [...CellNet.of(cells.getCells()).walkFrom([home], undefined, steps + scoutedSteps)];
  const known = reached.flatMap(([cell, distance]) => (distance <= steps ? cell : []));
  const scouted = reached.flatMap(([cell, distance]) => (distance > steps ? cell : []));
  Object.assign(world, {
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
