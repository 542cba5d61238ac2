import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { clamp, createNoise, fbm, type Noise, smooth } from './noise';
import { mix, paper, type Rgb } from './palette';

/** A country as a height for every point: x to the right, z away from us, all in pixels of the foreground. */
export interface Terrain {
  width: number;
  depth: number;
  /** Length of one cell of the grid. */
  cell: number;
  columns: number;
  heights: Float32Array;
}

export function shapeTerrain(
  width: number,
  depth: number,
  cell: number,
  height: (x: number, z: number) => number,
): Terrain {
  const columns = Math.ceil(width / cell) + 2;
  const rows = Math.ceil(depth / cell) + 2;
  const heights = new Float32Array(columns * rows);
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      heights[row * columns + column] = height(column * cell, row * cell);
    }
  }
  return { width, depth, cell, columns, heights };
}

export function heightAt({ cell, columns, heights }: Terrain, x: number, z: number): number {
  const cx = clamp(x / cell, 0, columns - 1.001);
  const cz = clamp(z / cell, 0, heights.length / columns - 1.001);
  const column = cx | 0;
  const row = cz | 0;
  const fx = cx - column;
  const fz = cz - row;
  const at = row * columns + column;
  const near = heights[at] + (heights[at + 1] - heights[at]) * fx;
  const far = heights[at + columns] + (heights[at + columns + 1] - heights[at + columns]) * fx;
  return near + (far - near) * fz;
}

/** How the land at distance z lies on the picture: its scale, and the line on which height 0 stands. */
export type View = (z: number) => { scale: number; ground: number };

/** From high above at a slant, without perspective: `rise` is how much a step away climbs the picture. */
export const slanted =
  (bottom: number, rise: number): View =>
  z => ({ scale: 1, ground: bottom - z * rise });

/** From a point `eye` above the ground, looking at the horizon. */
export const standing =
  (horizon: number, eye: number, focus: number): View =>
  z => ({ scale: focus / (z + focus), ground: horizon + (eye * focus) / (z + focus) });

export interface LandStyle {
  terrain: Terrain;
  view: View;
  seed: string;
  rock?: Rgb;
  green?: Rgb;
  ground?: Rgb;
  /** Share of the paper that lies over the land: by distance from 0 to 1 and height. */
  haze: (distance: number, height: number) => number;
  /** Places where the ground is trodden or paved: no rock, no trees. From 0 to 1. */
  bare?: (x: number, z: number) => number;
  bareColor?: Rgb;
  trees?: number;
}

/** Summits that nothing hides, nearest first: where a pine or a pavilion may stand, with the scale of things there. */
export function perches(
  terrain: Terrain,
  view: View,
  width: number,
): { x: number; y: number; scale: number }[] {
  const found: { x: number; y: number; scale: number }[] = [];
  const step = terrain.cell * 6;
  for (let z = step; z < terrain.depth; z += step) {
    const { scale, ground } = view(z);
    for (let px = 20; px < width - 20; px += 12) {
      const x = terrain.width / 2 + (px - width / 2) / scale;
      const here = heightAt(terrain, x, z);
      const y = ground - here * scale;
      const top = [-3, -2, -1, 1, 2, 3].every(
        n =>
          heightAt(terrain, x + n * step * 0.7, z) < here + 2 &&
          heightAt(terrain, x, z + n * step * 0.7) < here + 2,
      );
      if (!top || here < 40 || found.some(other => Math.hypot(other.x - px, other.y - y) < 46)) continue;
      let hidden = false;
      for (let near = 0; near < z - step && !hidden; near += step) {
        const front = view(near);
        hidden =
          front.ground -
            heightAt(terrain, terrain.width / 2 + (px - width / 2) / front.scale, near) * front.scale <
          y;
      }
      if (!hidden) found.push({ x: px, y, scale });
    }
  }
  return found;
}

/** Drawn this much larger and then reduced, as thin ink lines on steep rock would break into dots. */
const DETAIL = 1.6;

/** Paints land in ink: contours where one ridge hides another, wrinkles on steep rock, dots of trees, haze. */
export function paintLand(ctx: SKRSContext2D, style: LandStyle): void {
  const { terrain, view, haze, bare, trees = 0.5 } = style;
  const { rock = [62, 56, 50], green = [84, 106, 88], ground = paper, bareColor = [222, 210, 184] } = style;
  const width = Math.ceil(ctx.canvas.width * DETAIL);
  const height = Math.ceil(ctx.canvas.height * DETAIL);
  const noise = createNoise(style.seed);
  const canvas = createCanvas(width, height);
  const own = canvas.getContext('2d');
  const image = own.createImageData(width, height);
  // Asked once: each look at this property goes through native code.
  const { data } = image;
  const middle = terrain.width / 2;
  const half = ctx.canvas.width / 2;
  for (let px = 0; px < width; px++) {
    let top = height;
    for (let z = 0; z < terrain.depth && top > 0; ) {
      const { scale, ground: line } = view(z);
      const x = middle + (px / DETAIL - half) / scale;
      const y = Math.floor((line - heightAt(terrain, x, z) * scale) * DETAIL);
      if (y < top) {
        const far = z / terrain.depth;
        const { shade, slope } = lightAt(terrain, x, z);
        const steep = smooth(0.5, 1.9, slope);
        const path = bare ? bare(x, z) : 0;
        // Where a ridge stands out against what lies behind it, bushes and pines thicken its line.
        const edge = crestAt(terrain, x, z) * (1 - path);
        const growth =
          1.5 + (trees ? 13 * smooth(-0.1, 0.5, fbm(noise, x / 26, z / 26, 3)) * (1 - steep * 0.6) : 0);
        const color = mix(mix(green, rock, steep), bareColor, path);
        for (let py = Math.max(0, y); py < top; py++) {
          const level = (line - py / DETAIL) / scale;
          const at = (py * width + px) * 4;
          const veil = clamp(haze(far, level));
          data[at + 3] = 255;
          if (veil > 0.99) {
            for (let k = 0; k < 3; k++) data[at + k] = ground[k];
            continue;
          }
          const tone = toneAt(noise, x, z, level, shade, steep, trees * (1 - path)) * (1 - path * 0.75);
          const crest = edge && edge * smooth(growth * scale + 1, 0, (py - y) / DETAIL);
          const dark = clamp(tone + crest * 0.75);
          const tint = 0.36 * (1 - steep) + 0.1 + path * 0.5;
          for (let k = 0; k < 3; k++) {
            const wet = ground[k] + (color[k] - ground[k]) * tint;
            const painted = wet + (color[k] * (path ? 0.85 : 0.62) - wet) * dark * 1.05;
            data[at + k] = painted + (ground[k] - painted) * veil;
          }
        }
        top = y;
      }
      z += terrain.cell * Math.max(0.4, 0.4 / scale);
    }
  }
  own.putImageData(image, 0, 0);
  ctx.imageSmoothingQuality = 'high';
  ctx.drawImage(canvas, 0, 0, ctx.canvas.width, ctx.canvas.height);
}

function lightAt(terrain: Terrain, x: number, z: number): { shade: number; slope: number } {
  const reach = terrain.cell * 1.5;
  const dx = (heightAt(terrain, x + reach, z) - heightAt(terrain, x - reach, z)) / (2 * reach);
  const dz = (heightAt(terrain, x, z + reach) - heightAt(terrain, x, z - reach)) / (2 * reach);
  const slope = Math.sqrt(dx * dx + dz * dz);
  // Light falls from the upper left: land that rises to the right turns towards it.
  return { shade: (0.8 * dx + 0.25 * dz) / Math.sqrt(1 + slope * slope), slope };
}

/** 1 where the land falls away behind this point, 0 on open slopes. */
function crestAt(terrain: Terrain, x: number, z: number): number {
  const reach = terrain.cell * 3;
  const here = heightAt(terrain, x, z);
  return smooth(0.25, 1.1, (here - heightAt(terrain, x, z + reach)) / reach);
}

function toneAt(
  noise: Noise,
  x: number,
  z: number,
  level: number,
  shade: number,
  steep: number,
  trees: number,
): number {
  const wrinkle = fbm(noise, x / 8 + fbm(noise, x / 70, level / 70, 2) * 1.6, level / 52 + z / 60, 3);
  const rockTone = 0.34 + smooth(0.02, 0.42, wrinkle) * 0.5;
  const dots =
    smooth(0.12, 0.4, noise(x / 5.5, z / 5.5 + level / 8)) *
    smooth(-0.3, 0.25, fbm(noise, x / 90, z / 90, 2));
  const soft = 0.08 + trees * dots * 0.75;
  const side = clamp(0.5 - shade * 0.85);
  return (soft + (rockTone - soft) * steep) * (0.35 + side * 1.15);
}
