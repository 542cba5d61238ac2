import type { SKRSContext2D } from '@napi-rs/canvas';
import { clamp, createNoise, fbm, seeded, smooth } from './noise';
import { ink, type Rgb } from './palette';
import { eachPixel } from './texture';

/** A rock's palette, with one colour for each side of the stone. */
export interface Stone {
  light: Rgb;
  middle: Rgb;
  dark: Rgb;
  /** Mineral colour washed over the upper part of every rock. */
  head: Rgb;
  /** Colour of the moss on upward-facing surfaces. */
  moss: Rgb;
  /** Amount of moss, from 0 to 1. */
  mossy: number;
  /** Strength of horizontal strata, from 0 to 1. */
  banded?: number;
}

/** Writes to `out` the gradient of a faceted surface that has small facets on top of large ones. */
type Planes = (x: number, y: number, out: Float64Array) => void;

function createPlanes(seed: string | number, octaves = 3): Planes {
  const random = seeded(`planes ${seed}`);
  const values = Float32Array.from({ length: 4096 }, () => random() * 2 - 1);
  const at = (i: number, j: number, octave: number) =>
    values[(i * 73 + j * 179 + octave * 1013 + ((i * j) & 31) * 57) & 4095];
  return (x, y, out) => {
    out[0] = out[1] = 0;
    let scale = 1;
    for (let octave = 0; octave < octaves; octave++) {
      const lean = octave ? (octave % 2 ? -0.3 : 0.3) : 0;
      const u = (x + y * lean) * scale + octave * 7.31;
      const v = y * scale + octave * 3.77;
      const i = Math.floor(u);
      const j = Math.floor(v);
      const a = at(i, j, octave);
      const b = at(i + 1, j, octave);
      const c = at(i, j + 1, octave);
      const d = at(i + 1, j + 1, octave);
      // Neighbouring squares are split along opposite diagonals, so that no direction dominates.
      const falls = (i + j) & 1;
      const first = falls ? u - i > v - j : u - i + v - j < 1;
      const du = first ? b - a : d - c;
      const dv = falls ? (first ? d - b : c - a) : first ? c - a : d - b;
      const weight = 0.5 ** octave;
      out[0] += du * weight;
      out[1] += (dv + du * lean) * weight;
      scale *= 2.13;
    }
  };
}

/** Piecewise linear noise in [-1, 1], for broken edges. */
function brokenLine(seed: string | number): (x: number) => number {
  const random = seeded(`line ${seed}`);
  const values = Float32Array.from({ length: 256 }, () => random() * 2 - 1);
  return x => {
    let sum = 0;
    let weight = 0.6;
    for (let octave = 0; octave < 3; octave++) {
      const i = Math.floor(x);
      const a = values[(i + octave * 71) & 255];
      const b = values[(i + 1 + octave * 71) & 255];
      sum += (a + (b - a) * (x - i)) * weight;
      x = x * 2.3 + 9.7;
      weight *= 0.5;
    }
    return sum;
  };
}

export interface CragStyle {
  /** Position of the summit, half-width below the shoulders, and height down to where the rock fades out. */
  x: number;
  top: number;
  half: number;
  height: number;
  stone: Stone;
  /** Amount of haze in front of the rock; `air` is its colour. */
  veil: number | ((y: number) => number);
  air: Rgb;
  /** 0 is a pointed peak, 1 a flat-topped pillar. */
  flat?: number;
  /** Fraction of the height at which the base starts to fade into mist; at 1 it doesn't fade. */
  foot?: number;
  /** Size of the facets in pixels. */
  grain?: number;
  seed: string | number;
}

interface Contour {
  w: number;
  h: number;
  /** Left and right edge of the rock in each pixel row. */
  lefts: Float32Array;
  rights: Float32Array;
}

function contour({ half, height, flat = 0.5, seed }: CragStyle, grain: number): Contour {
  const leftLine = brokenLine(`${seed} left`);
  const rightLine = brokenLine(`${seed} right`);
  const w = Math.ceil(half * 2.7);
  const h = Math.ceil(height);
  const lefts = new Float32Array(h + 1);
  const rights = new Float32Array(h + 1);
  for (let y = 0; y <= h; y++) {
    const t = y / h;
    const pointed = 0.04 + 0.96 * t ** 0.78;
    const head = Math.min(1, y / (half * 0.34)) ** 0.5;
    const open = half * (pointed * (1 - flat) + head * (0.82 + 0.18 * t) * flat);
    const shelf = (line: (x: number) => number) =>
      open * (1 + 0.34 * line(y / (grain * 1.9))) +
      Math.min(open, grain) * 0.13 * line(y / (grain * 0.4) + 40);
    lefts[y] = w / 2 - shelf(leftLine);
    rights[y] = w / 2 + shelf(rightLine);
  }
  return { w, h, lefts, rights };
}

/** One rock or mountain: lit and shaded facets, moss on the ledges, and mist at the base. */
export function crag(ctx: SKRSContext2D, style: CragStyle): void {
  const { x, top, half, stone, veil, air, foot = 0.55, seed } = style;
  const grain = style.grain ?? clamp(half * 0.5, 12, 60);
  const { banded = 0 } = stone;
  const { w, h, lefts, rights } = contour(style, grain);
  // Computes only the visible part, and only at the displayed resolution.
  const { a: scale, e, f } = ctx.getTransform();
  const { width, height } = ctx.canvas;
  const step = Math.max(1, 1 / scale);
  const fromX = Math.max(0, Math.floor(-e / scale - (x - w / 2)));
  const fromY = Math.max(0, Math.floor(-f / scale - top));
  const toX = Math.min(w, Math.ceil((width - e) / scale - (x - w / 2)));
  const toY = Math.min(h, Math.ceil((height - f) / scale - top));
  if (toX <= fromX || toY <= fromY) return;
  const noise = createNoise(`crag ${seed}`);
  const planes = createPlanes(seed);
  const slope = new Float64Array(2);
  const other = new Float64Array(2);
  const columns = Math.ceil((toX - fromX) / step);
  const lines = Math.ceil((toY - fromY) / step);
  const image = eachPixel(columns, lines, (column, line, out) => {
    const px = fromX + column * step;
    const py = Math.min(h, Math.floor(fromY + line * step));
    // The distance is measured perpendicular to the contour, which is nearly horizontal at the top.
    const next = py < h ? py + 1 : py;
    const fromLeft = (px - lefts[py]) / Math.hypot(1, lefts[next] - lefts[py]);
    const fromRight = (rights[py] - px) / Math.hypot(1, rights[next] - rights[py]);
    const inside = Math.min(fromLeft, fromRight);
    if (inside < -0.5) {
      out[3] = 0;
      return;
    }
    const t = py / h;
    const wide = rights[py] - lefts[py];
    const s = ((px - lefts[py]) / wide) * 2 - 1;
    const bend = noise(px / 37, py / 53);
    const bentX = px + bend * 9;
    const bentY = py + bend * 14;
    planes((bentX - 0.3) / grain, (bentY - 0.35) / (grain * 2.1), slope);
    planes((bentX + 0.35) / grain, (bentY + 0.3) / (grain * 2.1), other);
    slope[0] = (slope[0] + other[0]) / 2;
    slope[1] = (slope[1] + other[1]) / 2;
    // Shaded as a round body lit from the upper left, then perturbed by the facets.
    let light = 0.6 - s * 0.46 - t * 0.08 + slope[0] * 0.27 + slope[1] * 0.1;
    light += fbm(noise, px / 3.2, py / 17, 2) * 0.14 + fbm(noise, px / 70, py / 90, 2) * 0.3;
    if (banded)
      light += banded * 0.3 * smooth(-0.1, 0.12, noise(4, (top + py + bend * 16) / 15)) - banded * 0.16;
    light = clamp(light);
    const lit = smooth(0.6, 0.72, light);
    const shade = smooth(0.46, 0.3, light) * 0.62 + smooth(0.26, 0.14, light) * 0.38;
    const washed = smooth(0.62, 0.04, t + 0.2 * fbm(noise, px / 50, py / 40, 2)) * 0.72;
    const under = smooth(-0.1, 0.9, slope[1]);
    // Moss covers the top of the rock and the ledges below.
    const below = py - 0.12 * Math.abs(px - w / 2) - grain * (0.55 + 0.9 * fbm(noise, px / 13, 5, 3));
    const patch = smooth(0.02, 0.3, fbm(noise, px / 26, py / 15, 3) + stone.mossy * 0.34 - 0.3);
    const growth = stone.mossy * clamp(smooth(4, -9, below) + smooth(-0.25, -0.8, slope[1]) * patch * 0.9);
    // Vertical dry-brush strokes for cracks.
    const split = Math.abs(noise(px / (grain * 0.62) + bend * 0.5, py / (grain * 4.4) + 31));
    const crack = smooth(0.05, 0.012, split) * smooth(-0.2, 0.35, noise(px / 40, py / 34 + 9)) * (1 - growth);
    const edge = smooth(2.6, 0.2, inside + noise(px / 9, py / 9) * 0.9) * (0.45 + 0.4 * (s > 0 ? 1 : 0.4));
    const gone = foot < 1 ? smooth(foot, 1, t + 0.16 * fbm(noise, px / 70, py / 28, 3)) : 0;
    const before = typeof veil === 'number' ? veil : veil(top + py);
    const haze = clamp(before + gone * 0.75 * (1 - before));
    const speck = noise(px / 2.6, py / 2.2);
    for (let k = 0; k < 3; k++) {
      let tone = stone.middle[k] + (stone.light[k] - stone.middle[k]) * lit;
      tone += (stone.dark[k] - tone) * shade * (0.75 + 0.25 * under);
      const wash = stone.head[k] * (0.5 + 0.44 * lit + 0.3 * (1 - shade));
      tone += (wash - tone) * washed;
      const green = stone.moss[k] * (0.55 + 0.62 * light + 0.16 * speck);
      tone += (green - tone) * growth;
      tone += (ink[k] - tone) * crack * 0.55;
      tone += (ink[k] - tone) * edge;
      out[k] = tone + (air[k] - tone) * haze;
    }
    out[3] = 255 * clamp(inside + 0.5) * (1 - smooth(0.55, 1, gone)) * (foot < 1 ? 1 : smooth(1, 0.86, t));
  });
  ctx.drawImage(image, x - w / 2 + fromX, top + fromY, columns * step, lines * step);
}
