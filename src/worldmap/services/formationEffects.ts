import { compareIds } from '../../base/collation';
import { groupBy } from '../../base/groupBy';
import type { MapPoint } from '../../base/MapPoint';
import type { FixedFormationRecord } from '../../expansion/formations/FixedFormationRecord';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import { PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { getMinDistanceToCellEdges } from './markerPlacement';

/** Puts first the lowest slot of a force, or the formation that the player activated last. */
function compareProminence(a: FixedFormationRecord, b: FixedFormationRecord): number {
  const isOfOneForce = a.ownerForceId !== PLAYER_OWNER && a.ownerForceId === b.ownerForceId;
  return (
    (isOfOneForce ? a.slotIndex - b.slotIndex : 0) ||
    b.lastActivatedSequence - a.lastActivatedSequence ||
    b.deployedAtMonth - a.deployedAtMonth ||
    compareIds(b.id, a.id)
  );
}

/** Of the formations in force, the one that each cell shows. A concealing formation hides all of its cell. */
export function selectShownFormations(effective: readonly FixedFormationRecord[]): FixedFormationRecord[] {
  return [...groupBy(effective, ({ cellId }) => cellId)]
    .filter(([cellId]) => !WorldFixedFormationService.concealsOtherFormations(cellId))
    .map(([, formations]) => formations.toSorted(compareProminence)[0]);
}

function getAreaCentroid({ polygon }: WorldCell): MapPoint {
  let [doubleArea, x, y] = [0, 0, 0];
  polygon.forEach(([ax, ay], index) => {
    const [bx, by] = polygon[(index + 1) % polygon.length];
    const cross = ax * by - bx * ay;
    doubleArea += cross;
    x += (ax + bx) * cross;
    y += (ay + by) * cross;
  });
  return { x: x / (3 * doubleArea), y: y / (3 * doubleArea) };
}

/** The largest circle around the cell's centroid that stays inside the cell. Cells are convex, so there is one. */
export function getEffectCircle(cell: WorldCell): MapPoint & { diameter: number } {
  const center = getAreaCentroid(cell);
  return { ...center, diameter: 2 * getMinDistanceToCellEdges(center, cell) };
}
