import { mulberry32, scramble32 } from '../../base/random';
import { type Color, mixColors, type Point, packColor, type TriangleShape } from '../../engine';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { MapCamera } from '../camera/MapCamera';
import { type EdgeSegment, getMiddle, listCorners } from './cellEdges';

/** Water is bright where it touches land. */
const SHALLOWS: Color = 0x9fc0cc;
/** The weight of the adjoining cells' average in a corner's colour. */
const BLEND = 0.75;
/** How far a coast deviates from the cell edge, as a fraction of its length, and how often it is subdivided. */
const ROUGHNESS = 0.2;
const BREAKS = 3;

interface Meeting {
  /** The sums of red, green and blue over the cells of one kind, and their count. */
  readonly land: [number, number, number, number];
  readonly water: [number, number, number, number];
}

const keyOf = ([x, y]: readonly [number, number]) => `${x},${y}`;

/** Builds land and sea as one mesh with blended colours, and the coastlines between them. */
export class GroundShape {
  readonly coasts: EdgeSegment[] = [];
  private readonly positions: number[] = [];
  private readonly indices: number[] = [];
  private readonly packed: number[] = [];
  private readonly meetings = new Map<string, Meeting>();

  constructor(
    private readonly cells: WorldMapCellData,
    private readonly camera: MapCamera,
    private readonly colorOf: (cell: WorldCell) => Color,
  ) {
    for (const cell of cells.getCells()) this.noteCorners(cell);
    // Water is drawn first, so that it shows where a coast deviates inland.
    for (const cell of cells.getCells()) if (cell.isWater) this.addCell(cell);
    for (const cell of cells.getCells()) if (!cell.isWater) this.addShallows(cell);
    for (const cell of cells.getCells()) if (!cell.isWater) this.addCell(cell);
  }

  get shape(): TriangleShape {
    return { positions: new Float32Array(this.positions), indices: new Uint32Array(this.indices) };
  }

  get colors(): Uint32Array {
    return new Uint32Array(this.packed);
  }

  private noteCorners(cell: WorldCell): void {
    const color = this.colorOf(cell);
    for (const corner of listCorners(cell)) {
      const key = keyOf(corner);
      let meeting = this.meetings.get(key);
      if (!meeting) {
        meeting = { land: [0, 0, 0, 0], water: [0, 0, 0, 0] };
        this.meetings.set(key, meeting);
      }
      const sum = cell.isWater ? meeting.water : meeting.land;
      sum[0] += color >> 16;
      sum[1] += (color >> 8) & 255;
      sum[2] += color & 255;
      sum[3]++;
    }
  }

  private blendAt(corner: readonly [number, number], cell: WorldCell): Color {
    const { land, water } = this.meetings.get(keyOf(corner))!;
    if (cell.isWater && land[3] > 0) return SHALLOWS;
    const [red, green, blue, count] = cell.isWater ? water : land;
    const shared =
      (Math.round(red / count) << 16) | (Math.round(green / count) << 8) | Math.round(blue / count);
    return mixColors(this.colorOf(cell), shared, BLEND);
  }

  private vertex({ x, y }: Point, color: Color): number {
    this.positions.push(x, y);
    return this.packed.push(packColor(color)) - 1;
  }

  private addCell(cell: WorldCell): void {
    const corners = listCorners(cell);
    const [x, y] = getMiddle(cell);
    const middle = this.vertex(this.camera.mapPointToLocalPoint(x, y), this.colorOf(cell));
    const places = corners.map(([cornerX, cornerY]) => this.camera.mapPointToLocalPoint(cornerX, cornerY));
    const colors = corners.map(corner => this.blendAt(corner, cell));
    const coasts = cell.isWater ? null : this.findCoasts(cell);
    for (let i = 0; i < corners.length; i++) {
      const next = (i + 1) % corners.length;
      const isCoast = coasts?.has(`${keyOf(corners[i]!)} ${keyOf(corners[next]!)}`) === true;
      const line = isCoast ? breakLine(places[i]!, places[next]!, BREAKS) : [places[i]!, places[next]!];
      let before = this.vertex(line[0]!, colors[i]!);
      for (let k = 1; k < line.length; k++) {
        const after = this.vertex(line[k]!, mixColors(colors[i]!, colors[next]!, k / (line.length - 1)));
        this.indices.push(middle, before, after);
        before = after;
        if (isCoast) this.coasts.push([line[k - 1]!.x, line[k - 1]!.y, line[k]!.x, line[k]!.y]);
      }
    }
  }

  /** Finds the edges that a land cell shares with water, keyed by both corners in the cell's winding order. */
  private findCoasts(cell: WorldCell): ReadonlySet<string> {
    const edges = new Set<string>();
    for (const index of cell.neighbors) {
      const neighbor = this.cells.getCellByIndex(index);
      if (!neighbor?.isWater) continue;
      const corners = listCorners(neighbor);
      // The neighbouring cell has the same edge in the opposite direction.
      for (let i = 0; i < corners.length; i++) {
        edges.add(`${keyOf(corners[(i + 1) % corners.length]!)} ${keyOf(corners[i]!)}`);
      }
    }
    return edges;
  }

  private addShallows(cell: WorldCell): void {
    if (!cell.neighbors.some(index => this.cells.getCellByIndex(index)?.isWater)) return;
    const corners = listCorners(cell).map(([x, y]) =>
      this.vertex(this.camera.mapPointToLocalPoint(x, y), SHALLOWS),
    );
    for (let i = 2; i < corners.length; i++) this.indices.push(corners[0]!, corners[i - 1]!, corners[i]!);
  }
}

/** Subdivides a straight edge into a jagged one, deterministically. */
function breakLine(from: Point, to: Point, times: number): Point[] {
  if (times === 0) return [from, to];
  const seed = scramble32(Math.round(from.x * 7 + from.y * 31 + to.x * 131 + to.y * 977));
  const stray = (mulberry32(seed)() - 0.5) * 2 * ROUGHNESS;
  const middle = {
    x: (from.x + to.x) / 2 - (to.y - from.y) * stray,
    y: (from.y + to.y) / 2 + (to.x - from.x) * stray,
  };
  return [...breakLine(from, middle, times - 1), ...breakLine(middle, to, times - 1).slice(1)];
}
