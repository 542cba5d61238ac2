/*
 * Turns the world's cells and their terrain into tapering river strokes. The corners of the cell
 * polygons become a graph, and a flood from the shore gives each land corner it reaches one
 * downstream neighbour. The order of that flood drives the rest: walked backwards it sums rain
 * towards the sea, walked forwards it picks main sources and emits strokes. All steps change the
 * same `Corner` objects, so routes must be complete before water is summed, and water before
 * widths are read.
 */
import type { WorldCell } from '../../src/world/cells/WorldCell';
import type { TerrainCategory } from '../../src/world/terrain/TerrainCategory';
import { packStrokes, type Strokes } from './Strokes';

interface Corner {
  readonly x: number;
  readonly y: number;
  readonly cells: WorldCell[];
  readonly next: Set<Corner>;
  height: number;
  water: number;
  /**
   * Stays unset for shore corners, which is how the later steps recognise a river mouth.
   */
  downstream?: Corner;
}

/**
 * Water per cell; kinds not listed count as 0.8. A corner takes a third from each land cell around
 * it, so one amid three mountain cells gets 1.7.
 */
const RAIN: Readonly<Partial<Record<TerrainCategory, number>>> = {
  desert: 0.05,
  snowfield: 0.5,
  glacier: 1,
  mountain: 1.7,
  canyon: 1.3,
  wetland: 1.3,
};
const MIN_FLOW = 13;
const MAX_WIDTH = 17;

/** Builds the graph of cell corners. Rivers run along cell edges, so that none covers a cell's centre. */
function joinCorners(cells: readonly WorldCell[]): Corner[] {
  const corners = new Map<string, Corner>();
  const at = ([x, y]: readonly [number, number]) => {
    // Corners match by exact coordinates, so cells join only where their polygons hold identical
    // numbers.
    const key = `${x},${y}`;
    let corner = corners.get(key);
    if (!corner) {
      corner = { x, y, cells: [], next: new Set(), height: 0, water: 0 };
      corners.set(key, corner);
    }
    return corner;
  };
  for (const cell of cells) {
    const around = cell.polygon.map(at);
    around.forEach((corner, i) => {
      const next = around[(i + 1) % around.length]!;
      corner.cells.push(cell);
      corner.next.add(next);
      next.next.add(corner);
    });
  }
  return [...corners.values()];
}

/** Gives every land corner a route to the sea by priority flood: the lowest are reached first, and basins overflow. */
function routeToSea(corners: readonly Corner[]): Corner[] {
  const isShore = ({ cells }: Corner) => cells.some(({ isWater }) => isWater);
  const inland = corners.filter(({ cells }) => cells.some(({ isWater }) => !isWater));
  for (const corner of inland) {
    const land = corner.cells.filter(({ isWater }) => !isWater);
    // A little jitter keeps rivers on flat land from running straight.
    const grain = Math.abs(Math.sin(corner.x * 12.9898 + corner.y * 78.233) * 43758.5453) % 1;
    // `inland` ensures at least one land cell, so the divisor is not zero. The jitter depends on
    // position alone, which keeps rivers the same from run to run.
    corner.height = land.reduce((sum, cell) => sum + cell.height!, 0) / land.length + grain * 5;
  }
  const order: Corner[] = [];
  const open = inland.filter(isShore);
  const seen = new Set(open);
  // Must follow the loop above, which also gave shore corners an average height; the flood starts
  // level at every mouth.
  for (const corner of open) corner.height = 0;
  while (open.length) {
    let lowest = 0;
    for (let i = 1; i < open.length; i++) if (open[i]!.height < open[lowest]!.height) lowest = i;
    const corner = open[lowest]!;
    // Fills the gap with the last entry, which is enough because `open` is unsorted.
    open[lowest] = open[open.length - 1]!;
    open.pop();
    order.push(corner);
    for (const next of corner.next) {
      if (seen.has(next) || !next.cells.some(({ isWater }) => !isWater)) continue;
      // Marked when queued, so the first corner to find it stays its only downstream one.
      seen.add(next);
      next.downstream = corner;
      // A corner at 12 reached from one at 20 is lifted to 20.01, so the flood climbs out of
      // hollows.
      next.height = Math.max(next.height, corner.height + 0.01);
      open.push(next);
    }
  }
  return order;
}

/** Returns river segments from the highlands to the sea, each as x, y, x, y, width, width. */
export function digRivers(
  cells: readonly WorldCell[],
  terrain: ReadonlyMap<number, TerrainCategory>,
): Strokes {
  const order = routeToSea(joinCorners(cells));
  // In reverse, a corner comes after all that drain into it, so its total is final before it is
  // passed on.
  for (const corner of order.toReversed()) {
    for (const { index, isWater } of corner.cells) {
      if (!isWater) corner.water += (RAIN[terrain.get(index)!] ?? 0.8) / 3;
    }
    if (corner.downstream) corner.downstream.water += corner.water;
  }
  const isRiver = (corner: Corner) => corner.water >= MIN_FLOW;
  // At the minimum flow of 13 this gives about 2.6; the cap is reached at a flow of about 356.
  const width = ({ water }: Corner) => Math.min(MAX_WIDTH, 1.2 + 0.85 * Math.sqrt(water - MIN_FLOW * 0.8));
  const mainSource = new Map<Corner, Corner>();
  for (const corner of order) {
    const { downstream } = corner;
    if (!downstream || !isRiver(corner)) continue;
    const known = mainSource.get(downstream);
    if (!known || known.water < corner.water) mainSource.set(downstream, corner);
  }
  // Smooths each corner towards its neighbours on the river.
  const place = (corner: Corner): [number, number] => {
    const { downstream } = corner;
    const source = mainSource.get(corner);
    if (!downstream) {
      const sea = corner.cells.find(({ isWater }) => isWater)!.center!;
      return [corner.x + (sea[0] - corner.x) * 0.1, corner.y + (sea[1] - corner.y) * 0.1];
    }
    if (!source) return [corner.x, corner.y];
    // With x at 100, 120 downstream and 88 at the source, the result is 50 + 52 = 102.
    return [
      corner.x * 0.5 + (downstream.x + source.x) * 0.25,
      corner.y * 0.5 + (downstream.y + source.y) * 0.25,
    ];
  };
  const strokes: number[][] = [];
  for (const corner of order) {
    if (!isRiver(corner)) continue;
    const [x, y] = place(corner);
    if (!corner.downstream) {
      // The painted shore may lie farther out than the cells.
      const sea = corner.cells.find(({ isWater }) => isWater)!.center!;
      const far = Math.hypot(sea[0] - x, sea[1] - y);
      const out = [x + ((sea[0] - x) * 60) / far, y + ((sea[1] - y) * 60) / far];
      strokes.push([x, y, out[0]!, out[1]!, width(corner), width(corner) * 1.5]);
      continue;
    }
    const [nextX, nextY] = place(corner.downstream);
    const isSpring = !mainSource.has(corner);
    const next = corner.downstream;
    // A quadratic curve at the corner, split into short strokes.
    const after = next.downstream ? place(next.downstream) : [nextX, nextY];
    const source = mainSource.get(corner);
    const before = source ? place(source) : [x, y];
    let [fromX, fromY] = [x, y];
    const steps = 5;
    for (let i = 1; i <= steps; i++) {
      const t = i / steps;
      // Passes through `b` at t = 0 and `c` at t = 1, while `a` and `d` only shape the bend, so
      // successive corners join without a gap.
      const curve = (a: number, b: number, c: number, d: number) =>
        0.5 *
        (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t + (3 * b - a - 3 * c + d) * t * t * t);
      const toX = curve(before[0]!, x, nextX, after[0]!);
      const toY = curve(before[1]!, y, nextY, after[1]!);
      // A spring grows from nothing to its own width; other corners blend into the next. With
      // widths 4 and 6, a share of 0.4 gives 1.6 at a spring and 4.8 elsewhere.
      const w = (share: number) =>
        (isSpring ? share : 1) * width(corner) + (width(next) - width(corner)) * (isSpring ? 0 : share);
      strokes.push([fromX, fromY, toX, toY, w((i - 1) / steps), w(t)]);
      [fromX, fromY] = [toX, toY];
    }
  }
  return packStrokes(strokes);
}
