import { getCellCenter } from '../../src/world/cells/cellGeometry';
import type { MapPosition, WorldCellEntry } from '../../src/world/cells/WorldCell';
import { clamp } from '../ink/noise';
import { STEP, type WorldFields } from './WorldFields';

/** Spacing of the coast points, and their inset from the painted shore, in map pixels. */
const SPACING = 24;
const INSET = 8;
/** In each round a point moves partway towards the shore and partway towards the midpoint of its neighbours. */
const ROUNDS = 60;
const PULL = 0.6;
const MAX_PULL = 6;
const SMOOTHING = 0.3;
/** The seaward normal is computed from the points this many steps before and after. */
const NORMAL_SPAN = 3;
/** Minimum fraction of an edge that remains when the sea shortens it from one end, and from both ends. */
const MIN_SHARE_ONE_END = 0.1;
const MIN_SHARE_BOTH_ENDS = 0.55;
/** A corner between land cells is moved ashore if it lies this many pixels out in the painted sea. */
const MAX_OFFSHORE = 12;

type Cell = Pick<WorldCellEntry, 'index' | 'isWater' | 'polygon' | 'center'>;
type Shores = Pick<WorldFields, 'shore' | 'columns' | 'rows'>;

interface CoastPoint {
  x: number;
  y: number;
  /** Set where an edge between two land cells meets the shore. */
  readonly isFixed?: boolean;
}

/**
 * An edge between land and water, in the winding order of the land polygon. It ends at the first point of the next one.
 */
interface Coast {
  readonly points: readonly CoastPoint[];
  readonly to: string;
  /** If two land cells meet at its start, the other end of the edge between them. */
  readonly inner: MapPosition | null;
}

const keyOf = ([x, y]: MapPosition) => `${x},${y}`;

/**
 * Returns the polygons of all coastal cells by cell index. Edges between land and water are fitted to the painted
 * shore; the others stay in place. Each list starts with the centre of a triangle fan that fills the cell. Assumes that
 * three cells meet at every corner and that no land touches the world's edge.
 */
export function traceCoasts(cells: readonly Cell[], fields: Shores): Record<number, MapPosition[]> {
  const coasts = findCoasts(cells, fields);
  for (const line of joinCoasts(coasts)) pullToShore(line, fields);
  return Object.fromEntries(
    cells.flatMap(cell => {
      const outline = bend(cell, coasts, fields);
      const isBent = String(outline) !== String(cell.polygon);
      return isBent ? [[cell.index, [findMiddle(cell, outline), ...outline]]] : [];
    }),
  );
}

/** Signed distance to the painted shore in pixels; positive on land. */
function measureShore({ shore, columns, rows }: Shores, x: number, y: number): number {
  const column = clamp(x / STEP, 0, columns - 1.001);
  const row = clamp(y / STEP, 0, rows - 1.001);
  const at = Math.floor(row) * columns + Math.floor(column);
  const across = (point: number) => shore[point]! + (shore[point + 1]! - shore[point]!) * (column % 1);
  return (across(at) + (across(at + columns) - across(at)) * (row % 1)) / 16;
}

/** The result is keyed by each coast's starting corner. */
function findCoasts(cells: readonly Cell[], fields: Shores): Map<string, Coast> {
  const meetings = new Map<string, Set<Cell>>();
  for (const cell of cells) {
    for (const corner of cell.polygon) {
      const key = keyOf(corner);
      meetings.set(key, (meetings.get(key) ?? new Set()).add(cell));
    }
  }
  const watersAt = (corner: MapPosition) => [...meetings.get(keyOf(corner))!].filter(cell => cell.isWater);
  const coasts = new Map<string, Coast>();
  for (const { polygon, isWater } of cells) {
    if (isWater) continue;
    for (const [i, from] of polygon.entries()) {
      const to = polygon[(i + 1) % polygon.length]!;
      const waters = watersAt(from);
      if (!watersAt(to).some(water => waters.includes(water))) continue;
      const points = divide(from, to);
      const before = polygon.at(i - 1)!;
      const isNeck = watersAt(before).length > 0;
      const inner = isNeck ? before : moveAshore(before, fields);
      const isBetweenLand = waters.length === 1;
      if (isBetweenLand && measureShore(fields, ...from) < INSET) {
        points[0] = shorten(inner, from, isNeck ? MIN_SHARE_BOTH_ENDS : MIN_SHARE_ONE_END, fields);
      }
      coasts.set(keyOf(from), { points, to: keyOf(to), inner: isBetweenLand ? inner : null });
    }
  }
  return coasts;
}

function divide([x, y]: MapPosition, to: MapPosition): CoastPoint[] {
  const count = Math.max(1, Math.round(Math.hypot(to[0] - x, to[1] - y) / SPACING));
  return Array.from({ length: count }, (_, i) => ({
    x: x + ((to[0] - x) * i) / count,
    y: y + ((to[1] - y) * i) / count,
  }));
}

/** Returns the point where an edge that runs into the painted sea is cut off. */
function shorten(from: MapPosition, to: MapPosition, least: number, fields: Shores): CoastPoint {
  for (let share = 1; ; share -= 0.02) {
    const x = from[0] + (to[0] - from[0]) * share;
    const y = from[1] + (to[1] - from[1]) * share;
    if (share <= least || measureShore(fields, x, y) >= INSET) return { x, y, isFixed: true };
  }
}

/** Moves a corner that lies in a painted bay to the shore. */
function moveAshore([x, y]: MapPosition, fields: Shores): MapPosition {
  const shore = measureShore(fields, x, y);
  if (shore > -MAX_OFFSHORE) return [x, y];
  const slopeX = measureShore(fields, x + STEP, y) - measureShore(fields, x - STEP, y);
  const slopeY = measureShore(fields, x, y + STEP) - measureShore(fields, x, y - STEP);
  const way = (INSET - shore) / (Math.hypot(slopeX, slopeY) || 1);
  return [x + slopeX * way, y + slopeY * way];
}

/** Chains the coast edges into closed loops of points. */
function joinCoasts(coasts: ReadonlyMap<string, Coast>): CoastPoint[][] {
  const left = new Map(coasts);
  return [...coasts.keys()].flatMap(start => {
    const line: CoastPoint[] = [];
    for (let key = start, coast = left.get(key); coast; key = coast.to, coast = left.get(key)) {
      left.delete(key);
      line.push(...coast.points);
    }
    return line.length > 0 ? [line] : [];
  });
}

function pullToShore(line: CoastPoint[], fields: Shores): void {
  const count = line.length;
  const around = (i: number, reach: number) =>
    [line[(i + count - (reach % count)) % count]!, line[(i + reach) % count]!] as const;
  // Computed once, because normals that followed the moving points could turn the coast inside out.
  const seaward = line.map((_, i) => {
    const [before, after] = around(i, NORMAL_SPAN);
    const length = Math.hypot(after.x - before.x, after.y - before.y) || 1;
    return { x: (after.y - before.y) / length, y: (before.x - after.x) / length };
  });
  for (let round = 0; round < ROUNDS; round++) {
    for (const [i, point] of line.entries()) {
      if (point.isFixed) continue;
      const [before, after] = around(i, 1);
      const way = PULL * (measureShore(fields, point.x, point.y) - INSET);
      const pull = clamp(way, -MAX_PULL, MAX_PULL);
      point.x += seaward[i]!.x * pull + SMOOTHING * ((before.x + after.x) / 2 - point.x);
      point.y += seaward[i]!.y * pull + SMOOTHING * ((before.y + after.y) / 2 - point.y);
    }
  }
}

/** Where the shore lies beyond a corner between two land cells, their shared edge is extended to it. */
function bend({ polygon, isWater }: Cell, coasts: ReadonlyMap<string, Coast>, fields: Shores): MapPosition[] {
  const pointsOf = (coast: Coast) =>
    coast.points.map(({ x, y }): MapPosition => [Math.round(x), Math.round(y)]);
  return polygon.flatMap((corner, i) => {
    const coast = coasts.get(keyOf(corner));
    if (!coast) return [isWater ? corner : moveAshore(corner, fields)];
    const [start, ...others] = pointsOf(coast);
    const next = keyOf(polygon[(i + 1) % polygon.length]!);
    if (isWater) {
      // A water cell follows the same coast in reverse.
      const ahead = coasts.get(next);
      return ahead?.to === keyOf(corner) ? [start!, ...pointsOf(ahead).slice(1).reverse()] : [start!];
    }
    const passed = coast.inner && isBeyond(start!, coast.inner, corner) ? [corner] : [];
    return coast.to === next ? [...passed, start!, ...others] : [start!, ...passed];
  });
}

/** Whether a point lies further out than the end of an edge. */
function isBeyond([x, y]: MapPosition, from: MapPosition, to: MapPosition): boolean {
  return (x - to[0]) * (to[0] - from[0]) + (y - to[1]) * (to[1] - from[1]) > 0;
}

/** The cell's centre if the whole outline is visible from it, otherwise a point from which more of it is visible. */
function findMiddle(cell: Cell, outline: readonly MapPosition[]): MapPosition {
  const measureHidden = ([x, y]: MapPosition) =>
    outline.reduce((area, [x1, y1], i) => {
      const [x2, y2] = outline[(i + 1) % outline.length]!;
      return area + Math.max(0, (x2 - x) * (y1 - y) - (x1 - x) * (y2 - y));
    }, 0);
  let middle = getCellCenter(cell)!;
  let least = measureHidden(middle);
  if (least === 0) return middle;
  const places = outline.flatMap(([x1, y1]) =>
    outline.map(([x2, y2]): MapPosition => [Math.round((x1 + x2) / 2), Math.round((y1 + y2) / 2)]),
  );
  for (const place of places) {
    const hidden = measureHidden(place);
    if (hidden >= least) continue;
    middle = place;
    least = hidden;
  }
  return middle;
}
