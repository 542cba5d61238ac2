import { CellNet, groupLandByFeature } from './CellNet';
import { getCellCenter, getSquaredDistance } from './cellGeometry';
import type { ForceLandmass } from './ForceCatalog';
import type { WorldCell } from './WorldCell';

/** A continent or island; all its cells share one record. */
export interface LandmassInfo {
  readonly featureId: number;
  readonly name: string;
  readonly type: 'continent' | 'island';
  /** Cells of land, without the islets that go by its name. */
  readonly cellCount: number;
}

/** The landmasses that forces live on, by the feature of their cells. */
export const LANDMASS_FEATURES: Readonly<Record<ForceLandmass, number>> = Object.freeze({
  昆仑洲: 4,
  苍梧洲: 27,
  沧海洲: 3,
  天南洲: 30,
  金鳌岛: 26,
  雪魄岛: 17,
  瀛洲岛: 24,
  罗浮岛: 28,
  东溟岛: 6,
});

const MINIMUM_LANDMASS_CELLS = 30;
const MAXIMUM_ISLAND_CELLS = 80;

function createLandmass(featureId: number, cellCount: number): LandmassInfo {
  const type = cellCount > MAXIMUM_ISLAND_CELLS ? 'continent' : 'island';
  const known = Object.entries(LANDMASS_FEATURES).find(([, feature]) => feature === featureId);
  const name = known?.[0] ?? `未名${type === 'continent' ? '洲' : '岛'}${featureId}`;
  return Object.freeze({ featureId, name, type, cellCount });
}

function findAdjacentLandmass(
  net: CellNet,
  islet: readonly WorldCell[],
  landmasses: ReadonlyMap<number, LandmassInfo>,
): LandmassInfo | undefined {
  for (const cell of islet) {
    for (const { isWater, feature = -1 } of net.neighborsOf(cell)) {
      if (!isWater && feature >= 0 && feature !== cell.feature && landmasses.has(feature)) {
        return landmasses.get(feature);
      }
    }
  }
  return undefined;
}

function findNearestLandmass(
  islet: readonly WorldCell[],
  features: ReadonlyMap<number, readonly WorldCell[]>,
  landmasses: ReadonlyMap<number, LandmassInfo>,
): LandmassInfo | undefined {
  let nearest: LandmassInfo | undefined;
  let nearestDistance = Number.POSITIVE_INFINITY;
  for (const cell of islet) {
    const center = getCellCenter(cell);
    for (const [feature, landmass] of landmasses) {
      for (const shore of features.get(feature)!) {
        const distance = getSquaredDistance(center, getCellCenter(shore));
        if (distance < nearestDistance) [nearest, nearestDistance] = [landmass, distance];
      }
    }
  }
  return nearest;
}

/** The landmass of every cell of land. An islet goes by the name of the landmass it touches, or else lies nearest to. */
export function deriveLandmasses(cells: readonly WorldCell[]): Map<number, LandmassInfo> {
  const features = groupLandByFeature(cells);
  const landmasses = new Map<number, LandmassInfo>();
  for (const [feature, group] of features) {
    if (group.length >= MINIMUM_LANDMASS_CELLS)
      landmasses.set(feature, createLandmass(feature, group.length));
  }
  const landmassByCell = new Map<number, LandmassInfo>();
  for (const [feature, group] of features) {
    const landmass =
      landmasses.get(feature) ??
      findAdjacentLandmass(CellNet.of(cells), group, landmasses) ??
      findNearestLandmass(group, features, landmasses);
    if (landmass) for (const { index } of group) landmassByCell.set(index, landmass);
  }
  return landmassByCell;
}

/** Half of the map's size, or the middle of what lies on it when the size isn't known. */
function findMiddle(
  size: number,
  cells: readonly WorldCell[],
  low: (cell: WorldCell) => number,
  high: (cell: WorldCell) => number,
): number {
  if (size > 0) return size / 2;
  let least = Number.POSITIVE_INFINITY;
  let most = Number.NEGATIVE_INFINITY;
  for (const cell of cells) {
    least = Math.min(least, low(cell));
    most = Math.max(most, high(cell));
  }
  return (least + most) / 2;
}

/** Each quarter of the map has its sea. */
export function deriveSeaNames(
  cells: readonly WorldCell[],
  mapWidth: number,
  mapHeight: number,
): Map<number, string> {
  const middleX = findMiddle(
    mapWidth,
    cells,
    ({ bounds }) => bounds.minX,
    ({ bounds }) => bounds.maxX,
  );
  const middleY = findMiddle(
    mapHeight,
    cells,
    ({ bounds }) => bounds.minY,
    ({ bounds }) => bounds.maxY,
  );
  const names = new Map<number, string>();
  for (const cell of cells) {
    const center = cell.isWater ? getCellCenter(cell) : null;
    if (!center) continue;
    const isEast = center[0] >= middleX;
    const isSouth = center[1] >= middleY;
    names.set(cell.index, isEast ? (isSouth ? '南海' : '东海') : isSouth ? '西海' : '北海');
  }
  return names;
}
