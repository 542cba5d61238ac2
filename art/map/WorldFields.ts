import type { WorldCell, WorldCellsDocument } from '../../src/world/cells/WorldCell';
import type { TerrainCategory } from '../../src/world/terrain/TerrainCategory';
import { deriveTerrain } from '../../src/world/terrain/WorldTerrainRules';
import { clamp, createNoise, fbm } from '../ink/noise';
import { digRivers } from './digRivers';
import { raiseRanges } from './raiseRanges';
import type { Strokes } from './Strokes';

/** Map pixels between two samples of the fields. */
export const STEP = 8;

/** The fields store a terrain as its index in this list. */
export const KINDS: readonly TerrainCategory[] = [
  'plain',
  'hill',
  'mountain',
  'forest',
  'wetland',
  'desert',
  'snowfield',
  'glacier',
  'volcano',
  'canyon',
  'coast',
];

/** The input for painting any part of the map, computed once for the whole world. */
export interface WorldFields {
  readonly width: number;
  readonly height: number;
  readonly columns: number;
  readonly rows: number;
  /** Signed distance to the painted shore in 1/16 pixel; positive on land. */
  readonly shore: Int16Array;
  /** Terrain kind of each sample; at sea, that of the nearest coast. */
  readonly kinds: Uint8Array;
  readonly ridges: Strokes;
  readonly rivers: Strokes;
}

/** How far shores deviate from the cell edges, as a fraction of the blurred land-water transition. */
const SHORE_SWAY = 1.15;
/** Within this radius of a cell's centre the noise fades out, so that land stays land and water stays water. */
const CELL_CORE_RADIUS = 46;
const SHORE_REACH = 2040;
/** Minimum areas of an islet and a pond, in field samples. */
const MIN_ISLET_AREA = 22;
const MIN_POND_AREA = 110;

function traceCells(cells: readonly WorldCell[], columns: number, rows: number): Uint16Array {
  const grid = new Uint16Array(columns * rows);
  cells.forEach(({ polygon, bounds }, number) => {
    const last = Math.min(rows - 1, Math.floor(bounds.maxY / STEP));
    for (let row = Math.ceil(bounds.minY / STEP); row <= last; row++) {
      const y = row * STEP + 0.01;
      const crossings: number[] = [];
      polygon.forEach(([x1, y1], i) => {
        const [x2, y2] = polygon[(i + 1) % polygon.length]!;
        if (y1 > y !== y2 > y) crossings.push(x1 + ((y - y1) * (x2 - x1)) / (y2 - y1));
      });
      const [from, to] = crossings.sort((a, b) => a - b);
      if (to === undefined) continue;
      const end = Math.min(columns - 1, Math.floor(to / STEP));
      for (let column = Math.ceil(from! / STEP); column <= end; column++)
        grid[row * columns + column] = number;
    }
  });
  return grid;
}

/** Repeated box blur, which approximates a Gaussian. */
export function soften(
  field: Float32Array,
  columns: number,
  rows: number,
  radius: number,
  rounds = 3,
): Float32Array {
  let from = field;
  const blur = (count: number, length: number, stride: number, step: number) => {
    const to = new Float32Array(from.length);
    for (let line = 0; line < count; line++) {
      const start = line * stride;
      const at = (i: number) => from[start + clamp(i, 0, length - 1) * step]!;
      let sum = 0;
      for (let i = -radius; i <= radius; i++) sum += at(i);
      for (let i = 0; i < length; i++) {
        to[start + i * step] = sum / (2 * radius + 1);
        sum += at(i + radius + 1) - at(i - radius);
      }
    }
    from = to;
  };
  for (let round = 0; round < rounds; round++) {
    blur(rows, columns, columns, 1);
    blur(columns, rows, 1, columns);
  }
  return from;
}

/**
 * Positive on land, negative in water. The cell edges are blurred and displaced by noise, but never as far as a cell's
 * centre.
 */
function shapeShores(
  cells: readonly WorldCell[],
  grid: Uint16Array,
  columns: number,
  rows: number,
): Float32Array {
  const isLand = Float32Array.from(grid, number => (cells[number]!.isWater ? 0 : 1));
  const land = soften(isLand, columns, rows, 5);
  const capes = createNoise('capes');
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const at = row * columns + column;
      const value = land[at]!;
      if (value < 0.004 || value > 0.996) {
        land[at] = value - 0.5;
        continue;
      }
      const x = column * STEP;
      const y = row * STEP;
      const { center, isWater } = cells[grid[at]!]!;
      const heart = Math.max(0, 1 - Math.hypot(x - center![0], y - center![1]) / CELL_CORE_RADIUS);
      const sway =
        (fbm(capes, x / 330, y / 330, 3) + 0.55 * fbm(capes, x / 105 + 9, y / 105, 4)) * SHORE_SWAY;
      land[at] = value - 0.5 + sway * (1 - heart) + (isWater ? -0.5 : 0.5) * heart;
    }
  }
  clearSpecks(land, columns, rows);
  return land;
}

/** Removes islets and ponds that are too small to paint. */
function clearSpecks(land: Float32Array, columns: number, rows: number): void {
  const seen = new Uint8Array(land.length);
  const steps = [-columns, columns, -1, 1];
  for (let at = columns; at < columns * (rows - 1); at++) {
    const isLand = land[at]! > 0;
    if (seen[at] || land[at - 1]! > 0 === isLand) continue;
    const least = isLand ? MIN_ISLET_AREA : MIN_POND_AREA;
    const patch = [at];
    const members = new Set(patch);
    for (const point of patch) {
      if (patch.length > least) break;
      for (const step of steps) {
        const next = point + step;
        if (members.has(next) || next < 0 || next >= land.length || land[next]! > 0 !== isLand) continue;
        members.add(next);
        patch.push(next);
      }
    }
    for (const point of patch) seen[point] = 1;
    if (patch.length <= least) for (const point of patch) land[point] = isLand ? -0.06 : 0.06;
  }
}

/** For every sample, finds the nearest sign change (the shore) and the index of the land cell there. */
function measureShores(
  land: Float32Array,
  columns: number,
  rows: number,
): { shore: Int16Array; nearest: Int32Array } {
  const far = 1e6;
  const dx = new Float32Array(land.length).fill(far);
  const dy = new Float32Array(land.length).fill(far);
  const nearest = new Int32Array(land.length).fill(-1);
  for (let row = 1; row < rows - 1; row++) {
    for (let column = 1; column < columns - 1; column++) {
      const at = row * columns + column;
      const value = land[at]!;
      const around = [at - 1, at + 1, at - columns, at + columns];
      if (value > 0) nearest[at] = at;
      if (around.every(next => land[next]! > 0 === value > 0)) continue;
      const gx = (land[at + 1]! - land[at - 1]!) / 2;
      const gy = (land[at + columns]! - land[at - columns]!) / 2;
      const steep = Math.max(1e-4, gx * gx + gy * gy);
      dx[at] = clamp((-value * gx) / steep, -1, 1);
      dy[at] = clamp((-value * gy) / steep, -1, 1);
    }
  }
  const length = (at: number) => dx[at]! * dx[at]! + dy[at]! * dy[at]!;
  const learn = (at: number, from: number, stepX: number, stepY: number) => {
    const x = dx[from]! + stepX;
    const y = dy[from]! + stepY;
    if (x * x + y * y >= length(at)) return;
    dx[at] = x;
    dy[at] = y;
    if (land[at]! <= 0 && nearest[from]! >= 0) nearest[at] = nearest[from]!;
  };
  // A two-pass distance transform propagates the offset to the nearest shore.
  for (let row = 1; row < rows; row++) {
    const start = row * columns;
    for (let i = start; i < start + columns; i++) {
      learn(i, i - columns, 0, -1);
      if (i > start) learn(i, i - columns - 1, -1, -1);
      if (i < start + columns - 1) learn(i, i - columns + 1, 1, -1);
      if (i > start) learn(i, i - 1, -1, 0);
    }
    for (let i = start + columns - 2; i >= start; i--) learn(i, i + 1, 1, 0);
  }
  for (let row = rows - 2; row >= 0; row--) {
    const start = row * columns;
    for (let i = start + columns - 1; i >= start; i--) {
      learn(i, i + columns, 0, 1);
      if (i < start + columns - 1) learn(i, i + columns + 1, 1, 1);
      if (i > start) learn(i, i + columns - 1, -1, 1);
      if (i < start + columns - 1) learn(i, i + 1, 1, 0);
    }
    for (let i = start + 1; i < start + columns; i++) learn(i, i - 1, -1, 0);
  }
  const shore = Int16Array.from(land, (value, at) => {
    const distance = Math.min(SHORE_REACH, Math.sqrt(length(at)) * STEP);
    return Math.round(16 * (value > 0 ? distance : -distance));
  });
  return { shore, nearest };
}

/** Land takes the terrain of its cell. Samples in water cells take that of the nearest coast. */
function assignTerrain(
  cells: readonly WorldCell[],
  terrain: ReadonlyMap<number, TerrainCategory>,
  grid: Uint16Array,
  nearest: Int32Array,
): Uint8Array {
  const kindOf = cells.map(({ index }) => KINDS.indexOf(terrain.get(index)!));
  const nearestLand = [...kindOf];
  const byIndex = new Map(cells.map((cell, number) => [cell.index, number]));
  cells.forEach((cell, number) => {
    if (!cell.isWater) return;
    const shore = cell.neighbors.map(index => byIndex.get(index)!).find(next => !cells[next]!.isWater);
    if (shore !== undefined) nearestLand[number] = kindOf[shore]!;
  });
  return Uint8Array.from(grid, (number, at) => {
    const own = nearestLand[number]!;
    if (own >= 0) return own;
    const land = nearest[at]!;
    return land < 0 ? 0 : Math.max(0, nearestLand[grid[land]!]!);
  });
}

export function createWorldFields(document: WorldCellsDocument): WorldFields {
  const { width = 0, height = 0 } = document;
  const cells = document.cells.map(cell => {
    const xs = cell.polygon.map(([x]) => x);
    const ys = cell.polygon.map(([, y]) => y);
    const bounds = {
      minX: Math.min(...xs),
      minY: Math.min(...ys),
      maxX: Math.max(...xs),
      maxY: Math.max(...ys),
    };
    return { ...cell, owner: 'none', neighbors: cell.neighbors ?? [], bounds } satisfies WorldCell;
  });
  const terrain = deriveTerrain(cells, width, height);
  const columns = Math.floor(width / STEP) + 1;
  const rows = Math.floor(height / STEP) + 2;
  const grid = traceCells(cells, columns, rows);
  const { shore, nearest } = measureShores(shapeShores(cells, grid, columns, rows), columns, rows);
  return {
    width,
    height,
    columns,
    rows,
    shore,
    kinds: assignTerrain(cells, terrain, grid, nearest),
    ridges: raiseRanges(cells, terrain),
    rivers: digRivers(cells, terrain),
  };
}
