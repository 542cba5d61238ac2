import { clamp } from '../../core/rounding';
import { GameNode, type Point, packColor, rgb, Triangles } from '../../engine';
import { MapLayer } from '../MapLayer';
import { createMistShade, getMistInk, getMistOpacity, MIST_BEYOND } from '../MistSheet';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/** As the painted sea is at the edges of the world. */
const SEA = rgb(98, 137, 148);
/** In pixels of the map: the world begins to run into the sea around it so far within its edge. */
const FADE = 420;
/** How far beyond the edge a window can see while the whole map is small in it. */
const REACH_X = 14_000;
const REACH_Y = 36_000;
/** Between two points at which the mist is worked out; beyond the edge each step is longer than the one before. */
const SPACING = 128;
const LONGER_STEP = 1.08;
/** Far out the clouds are so many times larger: seen from there, small ones would look like a weave. */
const GROWTH = 4;
const GROWN_AT = 7000;

/** The sea and the clouds around the world. */
export class MapEdgeLayer extends MapLayer {
  private readonly mist = this.node.addChild(new GameNode('Mist'));

  constructor(map: WorldMapTilePreview) {
    super(map, 'MapEdgeLayer');
  }

  override create(): void {
    this.drawSea();
    this.drawMist();
  }

  override follow(): void {
    this.mist.opacity = getMistOpacity(this.map.camera);
  }

  /** Three frames, one in the other: clear, sea, and sea far out. */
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

  private drawMist(): void {
    const { camera } = this.map;
    const { width, height } = camera;
    const columns = layLines(width, REACH_X);
    const rows = layLines(height, REACH_Y);
    const shadeAt = createMistShade();
    const positions: number[] = [];
    const colors: number[] = [];
    const indices: number[] = [];
    for (const [row, y] of rows.entries()) {
      for (const [column, x] of columns.entries()) {
        const local = camera.mapPointToLocalPoint(x, y);
        const point = positions.push(local.x, local.y) / 2 - 1;
        const distance = Math.hypot(Math.max(0, -x, x - width), Math.max(0, -y, y - height));
        const grown = clamp(distance / GROWN_AT, 0, 1);
        const shade = shadeAt(x, y) * (1 - grown) + shadeAt(x / GROWTH, y / GROWTH) * grown;
        colors.push(getMistInk(Math.round(shade), MIST_BEYOND));
        const isInside = x >= 0 && x < width && y >= 0 && y < height;
        if (isInside || row === rows.length - 1 || column === columns.length - 1) continue;
        const below = point + columns.length;
        indices.push(point, point + 1, below, point + 1, below + 1, below);
      }
    }
    const drawing = this.mist.addComponent(Triangles);
    drawing.shape = { positions: new Float32Array(positions), indices: new Uint32Array(indices) };
    drawing.colors.set(colors);
    drawing.recolor();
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

/** Close together over the map, with one on each edge, and wider and wider apart beyond. */
function layLines(size: number, reach: number): number[] {
  const inside = Math.ceil(size / SPACING);
  const lines = Array.from({ length: inside + 1 }, (_, i) => (i * size) / inside);
  for (let step = SPACING, out = step; out < reach + step; step *= LONGER_STEP, out += step) {
    lines.unshift(-out);
    lines.push(size + out);
  }
  return lines;
}
