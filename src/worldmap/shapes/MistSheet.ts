import { mulberry32 } from '../../base/random';
import { clamp } from '../../base/rounding';
import { type Color, type GameNode, mixColors, packColor, Triangles } from '../../engine';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { MapCamera } from '../camera/MapCamera';

/** Map pixels between mist samples. The mist is interpolated between them. */
const SPACING = 64;
/** How far the mist's boundary deviates from the cell edges. */
const STRAY = 46;
const BRIGHT: Color = 0xb9c4c2;
const SHADED: Color = 0x3d4c57;
const SHADES = 32;
/** How much the wisps thin or thicken the mist. */
const WISP_SWING = 0.24;

/** The mist around the world is as thick as over unexplored sea. */
export const MIST_BEYOND = 176 / 255;
/** The mist is thinner when fully zoomed out, so that the shape of the continents shows. */
const THINNEST = 0.62;
/** The zoom factor, relative to the overview, at which the mist reaches full thickness. */
const FULL_THICKNESS_ZOOM = 5;

export function getMistOpacity({ scale, overviewScale }: MapCamera): number {
  const nearness = clamp(Math.log(scale / overviewScale) / Math.log(FULL_THICKNESS_ZOOM), 0, 1);
  return 255 * (THINNEST + (1 - THINNEST) * nearness);
}

/** A power of two, so that the noise table wraps with a bit mask. */
const TABLE_SIZE = 64;

/** Value noise in [0, 1]; `width` and `height` are the wavelengths in map pixels. */
function createValueNoise(seed: number, width: number, height: number): (x: number, y: number) => number {
  const random = mulberry32(seed);
  const table = Float32Array.from({ length: TABLE_SIZE * TABLE_SIZE }, random);
  return (x, y) => {
    const column = Math.floor(x / width);
    const row = Math.floor(y / height);
    const right = x / width - column;
    const down = y / height - row;
    const left = column & (TABLE_SIZE - 1);
    const next = (column + 1) & (TABLE_SIZE - 1);
    const top = (row & (TABLE_SIZE - 1)) * TABLE_SIZE;
    const bottom = ((row + 1) & (TABLE_SIZE - 1)) * TABLE_SIZE;
    const across = right * right * (3 - 2 * right);
    const above = table[top + left]! + (table[top + next]! - table[top + left]!) * across;
    const below = table[bottom + left]! + (table[bottom + next]! - table[bottom + left]!) * across;
    return above + (below - above) * down * down * (3 - 2 * down);
  };
}

/** Returns the mist's brightness at any point, from 0 to `SHADES`: layered noise, stretched horizontally. */
export function createMistShade(): (x: number, y: number) => number {
  const [huge, large, small, least] = [
    createValueNoise(11, 2900, 1100),
    createValueNoise(12, 1250, 460),
    createValueNoise(13, 560, 230),
    createValueNoise(14, 250, 140),
  ];
  return (x, y) => {
    const height = 0.4 * huge(x, y) + 0.3 * large(x, y) + 0.2 * small(x, y) + 0.1 * least(x, y);
    return Math.round(SHADES * clamp(2 * height - 0.5, 0, 1));
  };
}

let inks: Uint32Array | null = null;

/** A lookup table of packed mist colours, by shade and then by opacity. */
function getInks(): Uint32Array {
  inks ??= Uint32Array.from({ length: (SHADES + 1) * 256 }, (_, number) =>
    packColor(mixColors(SHADED, BRIGHT, Math.floor(number / 256) / SHADES), (number % 256) / 255),
  );
  return inks;
}

/** Returns the packed colour for a shade. Bright wisps are more opaque than the gaps between them. */
export function getMistInk(shade: number, thickness: number): number {
  const wisp = 1 + WISP_SWING * (shade / SHADES - 0.5);
  return getInks()[shade * 256 + Math.round(255 * Math.min(1, thickness * wisp))]!;
}

/** Mist over the whole map, with a thickness per cell that blends across cell edges. */
export class MistSheet {
  private readonly drawing: Triangles;
  private readonly columns: number;
  private readonly rows: number;
  /** The cell that determines the thickness at each sample point. */
  private readonly cells: readonly (WorldCell | null)[];
  /** The shade at each sample point, from 0 to `SHADES`. */
  private readonly shades: Uint8Array;
  private readonly thickness: Float32Array;

  constructor(node: GameNode, camera: MapCamera, cells: readonly WorldCell[]) {
    this.drawing = node.addComponent(Triangles);
    this.columns = Math.ceil(camera.width / SPACING) + 1;
    this.rows = Math.ceil(camera.height / SPACING) + 1;
    this.thickness = new Float32Array(this.columns * this.rows);
    const shadeAt = createMistShade();
    this.shades = Uint8Array.from(this.thickness, (_, point) =>
      shadeAt((point % this.columns) * SPACING, Math.floor(point / this.columns) * SPACING),
    );
    this.cells = this.findCells(cells, camera);
    this.drawing.shape = this.span(camera);
  }

  /** Thickness runs from 0 (clear) to 1 (opaque). With `only`, repaints just the area around those cells. */
  paint(thicknessOf: (cell: WorldCell) => number, only?: readonly WorldCell[]): void {
    const { columns, rows, thickness, cells } = this;
    const { left, right, top, bottom } = this.findArea(only);
    const known = new Map<WorldCell | null, number>([[null, MIST_BEYOND]]);
    for (let row = top; row <= bottom; row++) {
      for (let point = row * columns + left; point <= row * columns + right; point++) {
        const cell = cells[point]!;
        let value = known.get(cell);
        if (value === undefined) {
          value = thicknessOf(cell);
          known.set(cell, value);
        }
        thickness[point] = value;
      }
    }
    const lastRow = Math.min(rows - 1, bottom + 1);
    const lastColumn = Math.min(columns - 1, right + 1);
    for (let row = Math.max(0, top - 1); row <= lastRow; row++) {
      for (let column = Math.max(0, left - 1); column <= lastColumn; column++) this.colorPoint(column, row);
    }
    this.drawing.recolor();
  }

  /** Points outside the map are clamped to its edge. */
  thicknessAt(x: number, y: number): number {
    const column = clamp(Math.round(x / SPACING), 0, this.columns - 1);
    const row = clamp(Math.round(y / SPACING), 0, this.rows - 1);
    return this.thickness[row * this.columns + column]!;
  }

  private colorPoint(column: number, row: number): void {
    const { columns, rows, thickness } = this;
    const point = row * columns + column;
    const around =
      thickness[row > 0 ? point - columns : point]! +
      thickness[row < rows - 1 ? point + columns : point]! +
      thickness[column > 0 ? point - 1 : point]! +
      thickness[column < columns - 1 ? point + 1 : point]!;
    this.drawing.colors[point] = getMistInk(this.shades[point]!, thickness[point]! / 2 + around / 8);
  }

  private findArea(cells?: readonly WorldCell[]) {
    const { columns, rows } = this;
    if (!cells) return { left: 0, right: columns - 1, top: 0, bottom: rows - 1 };
    const least = (read: (cell: WorldCell) => number) =>
      Math.max(0, Math.floor(Math.min(...cells.map(read)) / SPACING));
    const most = (read: (cell: WorldCell) => number, last: number) =>
      Math.min(last, Math.ceil(Math.max(...cells.map(read)) / SPACING));
    return {
      left: least(({ bounds }) => bounds.minX),
      right: most(({ bounds }) => bounds.maxX, columns - 1),
      top: least(({ bounds }) => bounds.minY),
      bottom: most(({ bounds }) => bounds.maxY, rows - 1),
    };
  }

  private span(camera: MapCamera) {
    const { columns, rows } = this;
    const positions = new Float32Array(columns * rows * 2);
    const indices = new Uint32Array((columns - 1) * (rows - 1) * 6);
    const sideways = createValueNoise(15, 300, 300);
    const upward = createValueNoise(16, 300, 300);
    for (let row = 0, point = 0, at = 0; row < rows; row++) {
      for (let column = 0; column < columns; column++, point++) {
        const x = Math.min(camera.width, column * SPACING);
        const y = Math.min(camera.height, row * SPACING);
        // Stay inside the edge of the world, where the outer mist begins.
        const reach = Math.min(2 * STRAY, x, camera.width - x, y, camera.height - y);
        const strayX = reach * (sideways(x, y) - 0.5);
        const strayY = reach * (upward(x, y) - 0.5);
        const local = camera.mapPointToLocalPoint(x + strayX, y + strayY);
        positions[point * 2] = local.x;
        positions[point * 2 + 1] = local.y;
        if (column === columns - 1 || row === rows - 1) continue;
        const below = point + columns;
        for (const corner of [point, point + 1, below, point + 1, below + 1, below]) indices[at++] = corner;
      }
    }
    return { positions, indices };
  }

  private findCells(cells: readonly WorldCell[], { width, height }: MapCamera): (WorldCell | null)[] {
    const found: (WorldCell | null)[] = new Array(this.columns * this.rows).fill(null);
    for (const cell of cells) {
      const { minY, maxY } = cell.bounds;
      const lastRow = Math.min(this.rows - 1, Math.ceil(maxY / SPACING));
      for (let row = Math.floor(minY / SPACING); row <= lastRow; row++) {
        // A row exactly on the world's edge would intersect no cell.
        const [from, to] = cutCell(cell, clamp(row * SPACING, 1, height - 1));
        const last = to < width ? Math.floor(to / SPACING) : this.columns - 1;
        for (let column = Math.ceil(from / SPACING); column <= last; column++) {
          found[row * this.columns + column] = cell;
        }
      }
    }
    return found;
  }
}

/** The x range in which a horizontal line crosses a convex cell. */
function cutCell({ polygon }: WorldCell, y: number): [from: number, to: number] {
  let from = Number.POSITIVE_INFINITY;
  let to = Number.NEGATIVE_INFINITY;
  let before = polygon.at(-1)!;
  for (const corner of polygon) {
    if (before[1] > y !== corner[1] > y) {
      const x = before[0] + ((y - before[1]) / (corner[1] - before[1])) * (corner[0] - before[0]);
      from = Math.min(from, x);
      to = Math.max(to, x);
    }
    before = corner;
  }
  return [from, to];
}
