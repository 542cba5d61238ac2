import { clamp } from '../core/rounding';
import { mulberry32 } from '../core/random';
import { type Color, type GameNode, mixColors, packColor, Triangles } from '../engine';
import { isPointInPolygon } from '../world/cellGeometry';
import type { WorldCell } from '../world/WorldCell';
import type { MapCamera } from './MapCamera';

/** Map pixels between two points at which the mist is worked out; between them it runs evenly. */
const SPACING = 64;
/** How far the rim of the mist strays from the edges of the cells. */
const STRAY = 46;
const BRIGHT: Color = 0xfbf7ec;
const SHADED: Color = 0xc9c0ab;
const SHADES = 32;
/** How much the wisps thin or thicken the mist. */
const WISP_SWING = 0.2;

/** Smooth chance: a table of random numbers, read between its entries, that repeats far outside of the map. */
function createNoise(seed: number, width: number, height: number): (x: number, y: number) => number {
  const size = 64;
  const random = mulberry32(seed);
  const table = Float32Array.from({ length: size * size }, random);
  const ease = (share: number) => share * share * (3 - 2 * share);
  return (x, y) => {
    const column = Math.floor(x / width);
    const row = Math.floor(y / height);
    const right = ease(x / width - column);
    const down = ease(y / height - row);
    const at = (i: number, j: number) => table[((row + j) & (size - 1)) * size + ((column + i) & (size - 1))]!;
    const top = at(0, 0) + (at(1, 0) - at(0, 0)) * right;
    const bottom = at(0, 1) + (at(1, 1) - at(0, 1)) * right;
    return top + (bottom - top) * down;
  };
}

/** Mist over the whole map, thicker over some cells than over others. It flows over their edges instead of ending there. */
export class MistSheet {
  private readonly drawing: Triangles;
  private readonly columns: number;
  private readonly rows: number;
  /** By point: the cell whose mist lies there, and how bright it is from 0 to `SHADES`. */
  private readonly cells: readonly (WorldCell | null)[];
  private readonly shades: Uint8Array;
  private readonly thickness: Float32Array;

  constructor(node: GameNode, camera: MapCamera, cells: readonly WorldCell[]) {
    this.drawing = node.addComponent(Triangles);
    this.columns = Math.ceil(camera.width / SPACING) + 1;
    this.rows = Math.ceil(camera.height / SPACING) + 1;
    const count = this.columns * this.rows;
    this.thickness = new Float32Array(count);
    this.shades = this.shade(count);
    this.cells = this.findCells(cells);
    this.drawing.shape = this.span(camera);
  }

  /** From 0, none, to 1, nothing can be seen through it. */
  paint(thicknessOf: (cell: WorldCell) => number): void {
    const { columns, rows, thickness, shades, drawing } = this;
    const inks = getInks();
    const known = new Map<WorldCell | null, number>([[null, 0]]);
    for (const [point, cell] of this.cells.entries()) {
      let value = known.get(cell);
      if (value === undefined) {
        value = thicknessOf(cell!);
        known.set(cell, value);
      }
      thickness[point] = value;
    }
    for (let row = 0, point = 0; row < rows; row++) {
      const up = row > 0 ? -columns : 0;
      const down = row < rows - 1 ? columns : 0;
      for (let column = 0; column < columns; column++, point++) {
        const left = column > 0 ? -1 : 0;
        const right = column < columns - 1 ? 1 : 0;
        const around =
          thickness[point + up]! + thickness[point + down]! + thickness[point + left]! + thickness[point + right]!;
        const mean = thickness[point]! / 2 + around / 8;
        const shade = shades[point]!;
        const wisp = 1 + WISP_SWING * (shade / SHADES - 0.5);
        drawing.colors[point] = inks[shade * 256 + Math.round(255 * clamp(mean * wisp, 0, 1))]!;
      }
    }
    drawing.recolor();
  }

  private span(camera: MapCamera) {
    const { columns, rows } = this;
    const positions = new Float32Array(columns * rows * 2);
    const indices = new Uint32Array((columns - 1) * (rows - 1) * 6);
    const sideways = createNoise(15, 300, 300);
    const upward = createNoise(16, 300, 300);
    for (let row = 0, point = 0, at = 0; row < rows; row++) {
      for (let column = 0; column < columns; column++, point++) {
        const isRim = column % (columns - 1) === 0 || row % (rows - 1) === 0;
        const x = Math.min(camera.width, column * SPACING);
        const y = Math.min(camera.height, row * SPACING);
        const stray = (noise: (x: number, y: number) => number) => (isRim ? 0 : STRAY * 2 * (noise(x, y) - 0.5));
        const local = camera.mapPointToLocalPoint(x + stray(sideways), y + stray(upward));
        positions.set([local.x, local.y], point * 2);
        if (column === columns - 1 || row === rows - 1) continue;
        const below = point + columns;
        indices.set([point, point + 1, below, point + 1, below + 1, below], at);
        at += 6;
      }
    }
    return { positions, indices };
  }

  /** Long banks of mist with smaller ones in them, wider than they are high. */
  private shade(count: number): Uint8Array {
    const layers = [
      { noise: createNoise(11, 2900, 1100), weight: 0.4 },
      { noise: createNoise(12, 1250, 460), weight: 0.3 },
      { noise: createNoise(13, 560, 230), weight: 0.2 },
      { noise: createNoise(14, 250, 140), weight: 0.1 },
    ];
    return Uint8Array.from({ length: count }, (_, point) => {
      const x = (point % this.columns) * SPACING;
      const y = Math.floor(point / this.columns) * SPACING;
      let sum = 0;
      for (const { noise, weight } of layers) sum += weight * noise(x, y);
      return Math.round(SHADES * clamp((sum - 0.25) * 2, 0, 1));
    });
  }

  private findCells(cells: readonly WorldCell[]): (WorldCell | null)[] {
    const { columns, rows } = this;
    const found: (WorldCell | null)[] = new Array(columns * rows).fill(null);
    for (const cell of cells) {
      const { minX, minY, maxX, maxY } = cell.bounds;
      const lastRow = Math.min(rows - 1, Math.floor(maxY / SPACING) + 1);
      const lastColumn = Math.min(columns - 1, Math.floor(maxX / SPACING) + 1);
      for (let row = Math.max(0, Math.floor(minY / SPACING)); row <= lastRow; row++) {
        for (let column = Math.max(0, Math.floor(minX / SPACING)); column <= lastColumn; column++) {
          const point = row * columns + column;
          if (found[point] || !isPointInPolygon(column * SPACING, row * SPACING, cell.polygon)) continue;
          found[point] = cell;
        }
      }
    }
    return found;
  }
}

let inks: Uint32Array | null = null;

/** All colours that the mist can have, ready for drawing: by shade, then by opacity. */
function getInks(): Uint32Array {
  inks ??= Uint32Array.from({ length: (SHADES + 1) * 256 }, (_, number) =>
    packColor(mixColors(SHADED, BRIGHT, Math.floor(number / 256) / SHADES), (number % 256) / 255),
  );
  return inks;
}
