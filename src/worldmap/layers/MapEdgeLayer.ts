import { clamp } from '../../base/rounding';
import { GameNode, type Point, packColor, rgb, Triangles } from '../../engine';
import { MapLayer } from '../MapLayer';
import { createMistShade, getMistInk, getMistOpacity, MIST_BEYOND } from '../shapes/MistSheet';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/** Matches the painted sea at the edges of the world. */
const SEA = rgb(98, 137, 148);
/** The width of the band, in map pixels, in which the map's edge fades into the surrounding sea. */
const FADE = 420;
/** How far beyond the edge a window can see when fully zoomed out. */
const REACH_X = 14_000;
const REACH_Y = 36_000;
/** The distance between mist samples. Beyond the edge, each step is longer than the one before. */
const SPACING = 128;
const LONGER_STEP = 1.08;
/** Clouds far from the map are this many times larger, since small ones would look like a repeating pattern. */
const GROWTH = 4;
const GROWN_AT = 7000;
/** Beyond clear sea, the mist reaches full thickness at this distance. */
const FULL_THICKNESS_DISTANCE = 5000;

interface MistPoint {
  readonly x: number;
  readonly y: number;
  /** The distance from the edge of the world. */
  readonly distance: number;
  readonly shade: number;
}

/** The sea and the clouds around the world. */
export class MapEdgeLayer extends MapLayer {
  private readonly mist = this.node.addChild(new GameNode('Mist')).addComponent(Triangles);
  private readonly points: MistPoint[] = [];

  constructor(map: WorldMapTilePreview) {
    super(map, 'MapEdgeLayer');
  }

  override create(): void {
    this.drawSea();
    this.spanMist();
  }

  override follow(): void {
    this.mist.node.opacity = getMistOpacity(this.map.camera);
  }

  /** Draws three nested rectangles: transparent, sea, and distant sea. */
  private drawSea(): void {
    const { width, height } = this.map.camera;
    const frames = [
      cornersAround(width / 2 - FADE, height / 2 - FADE),
      cornersAround(width / 2, height / 2),
      cornersAround(width / 2 + REACH_X, height / 2 + REACH_Y),
    ];
    const indices: number[] = [];
    for (let ring = 0; ring < frames.length - 1; ring++) {
      for (let side = 0; side < 4; side++) {
        const a = ring * 4 + side;
        const b = ring * 4 + ((side + 1) % 4);
        indices.push(a, b, b + 4, a, b + 4, a + 4);
      }
    }
    const drawing = this.node.addComponent(Triangles);
    const positions = frames.flat().flatMap(({ x, y }) => [x, y]);
    drawing.shape = { positions: new Float32Array(positions), indices: new Uint32Array(indices) };
    drawing.colors.fill(packColor(SEA), 4);
    drawing.recolor();
  }

  /** Continues the mist's thickness from inside the edge, so that no seam shows and clear sea extends outward. */
  paintMist(thicknessAt: (mapX: number, mapY: number) => number): void {
    for (const [i, { x, y, distance, shade }] of this.points.entries()) {
      const farness = clamp(distance / FULL_THICKNESS_DISTANCE, 0, 1);
      let thickness = MIST_BEYOND;
      if (farness < 1) {
        const reach = distance / 2;
        const within =
          (thicknessAt(x, y) + thicknessAt(x - reach, y - reach) + thicknessAt(x + reach, y + reach)) / 3;
        thickness = within + (MIST_BEYOND - within) * farness * farness * (3 - 2 * farness);
      }
      this.mist.colors[i] = getMistInk(shade, thickness);
    }
    this.mist.recolor();
  }

  private spanMist(): void {
    const { camera } = this.map;
    const { width, height } = camera;
    const columns = layLines(width, REACH_X);
    const rows = layLines(height, REACH_Y);
    const shadeAt = createMistShade();
    const positions: number[] = [];
    /** Vertex indices by row and column. Null for points inside the world. */
    const numbers: (number | null)[] = [];
    for (const y of rows) {
      for (const x of columns) {
        const isWithin = x > 0 && x < width && y > 0 && y < height;
        numbers.push(isWithin ? null : this.points.length);
        if (isWithin) continue;
        const local = camera.mapPointToLocalPoint(x, y);
        positions.push(local.x, local.y);
        const distance = Math.hypot(Math.max(0, -x, x - width), Math.max(0, -y, y - height));
        const grown = clamp(distance / GROWN_AT, 0, 1);
        const shade = shadeAt(x, y) * (1 - grown) + shadeAt(x / GROWTH, y / GROWTH) * grown;
        this.points.push({ x, y, distance, shade: Math.round(shade) });
      }
    }
    const indices: number[] = [];
    for (let at = 0; at < numbers.length - columns.length; at++) {
      if ((at + 1) % columns.length === 0) continue;
      const below = at + columns.length;
      const corners = [at, at + 1, below, at + 1, below + 1, below].map(corner => numbers[corner] ?? null);
      if (corners.every(corner => corner !== null)) indices.push(...corners);
    }
    this.mist.shape = { positions: new Float32Array(positions), indices: new Uint32Array(indices) };
  }
}

function cornersAround(x: number, y: number): Point[] {
  return [
    { x: -x, y: -y },
    { x, y: -y },
    { x, y },
    { x: -x, y },
  ];
}

/** Places grid lines densely over the map, with one on each edge, and increasingly far apart beyond it. */
function layLines(size: number, reach: number): number[] {
  const inside = Math.ceil(size / SPACING);
  const lines = Array.from({ length: inside + 1 }, (_, i) => (i * size) / inside);
  for (let step = SPACING, out = step; out < reach + step; step *= LONGER_STEP, out += step) {
    lines.unshift(-out);
    lines.push(size + out);
  }
  return lines;
}
