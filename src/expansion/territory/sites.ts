import { getCurrentSave } from '../../core/save/currentSave';
import { isOwnCell } from '../../world/cells/cellLookup';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getPlayerHeadquartersCellId, type WorldState } from '../../world/WorldState';

/** A cell that the sect sends somebody to, with what it knows of the place. */
export interface Site {
  readonly world: WorldState;
  readonly cells: WorldMapCellData;
  readonly cell: WorldCell;
  readonly name: string;
  readonly isRevealed: boolean;
  readonly isOwn: boolean;
}

/** Null without a game, while the land isn't loaded, and for an unknown cell. */
export function findSite(cellId: string | undefined): Site | null {
  const world = getCurrentSave()?.world;
  const cells = WorldMapCellData.shared;
  const cell = cells?.getCellById(cellId);
  if (!world || !cells || !cell) return null;
  const isRevealed = world.revealedCellIds.includes(cell.id);
  return { world, cells, cell, name: cells.getDisplayName(cell), isRevealed, isOwn: isOwnCell(cell) };
}

export function isHeadquarters(cellId: string): boolean {
  return cellId === getPlayerHeadquartersCellId(getCurrentSave()?.world);
}

/** Whether the headquarters is on its way to the cell. */
export function isHeadquartersTarget(cellId: string): boolean {
  return cellId === getCurrentSave()?.world.headquartersRelocation?.targetCellId;
}
