import { Input, type Point, Triangles } from '../../engine';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import { getSquaredDistance } from '../../world/cells/cellGeometry';
import { isOwnCell } from '../../world/cells/cellLookup';
import { NO_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { findCellInView, getMiddle, getOutline } from '../../worldmap/shapes/cellEdges';
import type { WorldMapTilePreview } from '../../worldmap/WorldMapTilePreview';
import { visitMap } from './visitTeam';

const CELL_KINDS: Readonly<Record<string, (cell: WorldCell, map: WorldMapTilePreview) => boolean>> = {
  seat: (cell, { seat }) => cell === seat?.cell,
  own: (cell, { seat }) => isOwnCell(cell) && cell !== seat?.cell,
  branch: ({ id }) => WorldTerritoryBuildingService.getBranchByCell(id) !== null,
  mine: ({ id }) => WorldTerritoryBuildingService.getByCell(id)?.type === 'spirit_vein_mine',
  border: (cell, { cells, fog }) =>
    cell.owner === NO_OWNER &&
    !cell.isWater &&
    fog.isCellRevealed(cell) &&
    WorldConquestCenter.isAdjacentToPlayerTerritory(cells, cell),
  force: (cell, { fog }) => fog.isCellRevealed(cell) && getForceDefinition(cell.owner) !== null,
  water: (cell, { fog }) => cell.isWater && fog.isCellRevealed(cell),
  scouted: (cell, { fog }) => !cell.isWater && fog.isCellScouted(cell),
  fog: (cell, { fog }) => !fog.isCellRevealed(cell) && !fog.isCellScouted(cell),
};

export const CELL_KIND_NAMES = Object.keys(CELL_KINDS);

/** The cells of one kind, or the one with this id, nearest to the headquarters first. */
export function listCells(map: WorldMapTilePreview, kindOrId: string): WorldCell[] {
  const matches = CELL_KINDS[kindOrId] ?? (({ id }) => id === kindOrId);
  const getDistance = (cell: WorldCell) => getSquaredDistance(getMiddle(cell), [map.home.x, map.home.y]);
  const found = map.cells.getCells().filter(cell => matches(cell, map));
  return found.sort((a, b) => getDistance(a) - getDistance(b));
}

/** Centres the camera on a cell and does what a tap on it does. */
export function showCell(map: WorldMapTilePreview, cell: WorldCell): void {
  map.camera.lookAt(...getMiddle(cell));
  map.rest();
  map.panels.showCellInfoPanel(cell);
}

/** Loads the world map and opens the popup of the nearest cell of a kind. */
export async function visitCell(kindOrId: string): Promise<void> {
  const map = await visitMap();
  const [cell] = listCells(map, kindOrId);
  if (!cell)
    throw new Error(`there is no ${kindOrId} cell; try ${CELL_KIND_NAMES.join(', ')} or a cell's id`);
  showCell(map, cell);
}

/** How far from a cell's middle towards its corners a tap may land. */
const CORNER_SHARE = 0.7;

/** A point on the screen at which a tap reaches the cell and none of the markers on it; the middle if possible. */
export function findFreePoint(map: WorldMapTilePreview, cell: WorldCell): Point | undefined {
  const [middleX, middleY] = getMiddle(cell);
  return [[middleX, middleY], ...getOutline(cell)]
    .map(([x, y]) => [middleX + (x - middleX) * CORNER_SHARE, middleY + (y - middleY) * CORNER_SHARE])
    .filter(([x, y]) => !map.pick(x, y) && findCellInView(map.cells, x, y) === cell)
    .map(([x, y]) => map.camera.mapPointToScreenPoint(x, y))
    .find(({ x, y }) => Input.nodeAt(x, y) === map.node);
}

/** Whether the sect's border, as it is drawn, encloses the cell. Counts the strokes that a ray from its middle crosses. */
export function isInsideDrawnBorder({ layers, camera }: WorldMapTilePreview, cell: WorldCell): boolean {
  const { x, y } = camera.mapPointToLocalPoint(...getMiddle(cell));
  const { positions, indices } = layers.playerBorder.node.getComponentsInChildren(Triangles).at(-1)!.shape!;
  let isInside = false;
  // A stroke is two triangles; its first and last index are its ends.
  for (let i = 0; i < indices.length; i += 6) {
    const [fromX, fromY] = positions.subarray(2 * indices[i]);
    const [toX, toY] = positions.subarray(2 * indices[i + 5]);
    if (fromY > y !== toY > y && x < fromX + ((y - fromY) / (toY - fromY)) * (toX - fromX))
      isInside = !isInside;
  }
  return isInside;
}
