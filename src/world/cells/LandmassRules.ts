import type { ForceLandmass } from '../forces/ForceCatalog';
import type { CellNet } from './CellNet';
import { getCellCenter, getSquaredDistance } from './cellGeometry';
import type { MapPosition, WorldCell } from './WorldCell';

/** A continent or island; all its cells share one record. */
export interface LandmassInfo {
  readonly featureId: number;
  readonly name: string;
  readonly type: 'continent' | 'island';
  /** The number of land cells, excluding islets that share its name. */
  readonly cellCount: number;
}

/** The cell feature id of each landmass that forces live on. */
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
  net: CellNet,
  islet: readonly WorldCell[],
  landmasses: ReadonlyMap<number, LandmassInfo>,
): LandmassInfo | undefined {
  let nearest: LandmassInfo | undefined;
  let nearestDistance = Number.POSITIVE_INFINITY;
  for (const cell of islet) {
    const center = getCellCenter(cell);
    for (const [feature, landmass] of landmasses) {
      for (const shore of net.landByFeature.get(feature)!) {
        const distance = getSquaredDistance(center, getCellCenter(shore));
        if (distance < nearestDistance) [nearest, nearestDistance] = [landmass, distance];
      }
    }
  }
  return nearest;
}

/** Keyed by feature id. Islets are too small to be included. */
export function deriveLandmasses(net: CellNet): Map<number, LandmassInfo> {
  const landmasses = new Map<number, LandmassInfo>();
  for (const [feature, group] of net.landByFeature) {
    if (group.length >= MINIMUM_LANDMASS_CELLS)
      landmasses.set(feature, createLandmass(feature, group.length));
  }
  return landmasses;
}

/** An islet takes the name of the landmass it touches, or else of the nearest one. */
export function findLandmass(
  net: CellNet,
  landmasses: ReadonlyMap<number, LandmassInfo>,
  { feature = -1 }: WorldCell,
): LandmassInfo | undefined {
  const islet = net.landByFeature.get(feature) ?? [];
  return (
    landmasses.get(feature) ??
    findAdjacentLandmass(net, islet, landmasses) ??
    findNearestLandmass(net, islet, landmasses)
  );
}

/** Half the map's size, or the centre of its cells if the size is unknown. */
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

/** Where the four seas meet. */
export function findMapMiddle(cells: readonly WorldCell[], mapWidth: number, mapHeight: number): MapPosition {
  return [
    findMiddle(
      mapWidth,
      cells,
      ({ bounds }) => bounds.minX,
      ({ bounds }) => bounds.maxX,
    ),
    findMiddle(
      mapHeight,
      cells,
      ({ bounds }) => bounds.minY,
      ({ bounds }) => bounds.maxY,
    ),
  ];
}

/** Each quarter of the map has its sea. */
export function getSeaName(cell: WorldCell, middle: MapPosition): string {
  const center = getCellCenter(cell);
  if (!center) return '外海';
  const isEast = center[0] >= middle[0];
  const isSouth = center[1] >= middle[1];
  return isEast ? (isSouth ? '南海' : '东海') : isSouth ? '西海' : '北海';
}
