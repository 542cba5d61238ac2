import { getCellCenter } from '../../src/world/cells/cellGeometry';
import type { MapPosition, WorldCellEntry } from '../../src/world/cells/WorldCell';
import { clamp } from '../ink/noise';
import { STEP, type WorldFields } from './WorldFields';

/** In pixels of the map: between two points of a coast, and from them to the painted shore. */
const SPACING = 24;
const INSET = 8;
/** In each round a point goes a share of the way to the shore, and a share of the way to between its neighbours. */
const ROUNDS = 60;
const PULL = 0.6;
const LONGEST_PULL = 6;
const EVENNESS = 0.3;
/** So many points before and after tell where the sea is. */
const OUTLOOK = 3;
/** What stays at least of an edge that the painted sea shortens from one end, and from both. */
const LEAST_REST = 0.1;
const LEAST_HALF = 0.55;
/** So far out in the painted sea not even a corner between cells of land stays where it is. */
const DROWNED = 12;

type Cell = Pick<WorldCellEntry, 'index' | 'isWater' | 'polygon' | 'center'>;
type Shores = Pick<WorldFields, 'shore' | 'columns' | 'rows'>;

interface CoastPoint {
  x: number;
  y: number;
  /** Here an edge between two cells of land meets the shore. */
  readonly isFixed?: boolean;
}

/** An edge between land and water in the direction of the land's polygon; its end is the first point of the next one. */
interface Coast {
  readonly points: readonly CoastPoint[];
  readonly to: string;
  /** Where two cells of land meet at its beginning: the other end of the edge between them. */
  readonly inner: MapPosition | null;
}

const keyOf = ([x, y]: MapPosition) => `${x},${y}`;

/**
 * The polygons of all cells that touch a coast, by the numbers of the cells: bent to the painted shore where land meets
 * water, with all other edges in their places. Before each stands the place around which the cell can be filled.
 * Three cells meet at every corner, and no land lies at the rim of the world.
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

/** Pixels to the painted shore, above 0 on land. */
function measureShore({ shore, columns, rows }: Shores, x: number, y: number): number {
  const column = clamp(x / STEP, 0, columns - 1.001);
  const row = clamp(y / STEP, 0, rows - 1.001);
  const at = Math.floor(row) * columns + Math.floor(column);
  const across = (point: number) => shore[point]! + (shore[point + 1]! - shore[point]!) * (column % 1);
  return (across(at) + (across(at + columns) - across(at)) * (row % 1)) / 16;
}

/** By the corners where they begin. */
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
      const inner = isNeck ? before : drain(before, fields);
      const isBetweenLand = waters.length === 1;
      if (isBetweenLand && measureShore(fields, ...from) < INSET) {
        points[0] = shorten(inner, from, isNeck ? LEAST_HALF : LEAST_REST, fields);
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

/** Where an edge ends that would end in the painted sea. */
function shorten(from: MapPosition, to: MapPosition, least: number, fields: Shores): CoastPoint {
  for (let share = 1; ; share -= 0.02) {
    const x = from[0] + (to[0] - from[0]) * share;
    const y = from[1] + (to[1] - from[1]) * share;
    if (share <= least || measureShore(fields, x, y) >= INSET) return { x, y, isFixed: true };
  }
}

/** A corner that lies out in a painted bay goes to its shore. */
function drain([x, y]: MapPosition, fields: Shores): MapPosition {
  const shore = measureShore(fields, x, y);
  if (shore > -DROWNED) return [x, y];
  const slopeX = measureShore(fields, x + STEP, y) - measureShore(fields, x - STEP, y);
  const slopeY = measureShore(fields, x, y + STEP) - measureShore(fields, x, y - STEP);
  const way = (INSET - shore) / (Math.hypot(slopeX, slopeY) || 1);
  return [x + slopeX * way, y + slopeY * way];
}

/** All points of each coast that closes around some land or water. */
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
  // Measured once: a coast that followed its own bends could turn inside out.
  const seaward = line.map((_, i) => {
    const [before, after] = around(i, OUTLOOK);
    const length = Math.hypot(after.x - before.x, after.y - before.y) || 1;
    return { x: (after.y - before.y) / length, y: (before.x - after.x) / length };
  });
  for (let round = 0; round < ROUNDS; round++) {
    for (const [i, point] of line.entries()) {
      if (point.isFixed) continue;
      const [before, after] = around(i, 1);
      const way = PULL * (measureShore(fields, point.x, point.y) - INSET);
      const pull = clamp(way, -LONGEST_PULL, LONGEST_PULL);
      point.x += seaward[i]!.x * pull + EVENNESS * ((before.x + after.x) / 2 - point.x);
      point.y += seaward[i]!.y * pull + EVENNESS * ((before.y + after.y) / 2 - point.y);
    }
  }
}

/** Where the shore lies further out than a corner between two cells of land, the edge between them goes on to there. */
function bend({ polygon, isWater }: Cell, coasts: ReadonlyMap<string, Coast>, fields: Shores): MapPosition[] {
  const pointsOf = (coast: Coast) =>
    coast.points.map(({ x, y }): MapPosition => [Math.round(x), Math.round(y)]);
  return polygon.flatMap((corner, i) => {
    const coast = coasts.get(keyOf(corner));
    if (!coast) return [isWater ? corner : drain(corner, fields)];
    const [start, ...others] = pointsOf(coast);
    const next = keyOf(polygon[(i + 1) % polygon.length]!);
    if (isWater) {
      // It comes along the same coast from the other end.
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

/** The centre when the whole outline can be seen from there, else a place that sees more of it. */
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
