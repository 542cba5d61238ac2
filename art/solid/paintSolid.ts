import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { clamp, createNoise, fbm, type Noise, smooth } from '../ink/noise';
import { ink, type Rgb } from '../ink/palette';
import { eachPixel } from '../ink/texture';
import { Solid, VERTEX_STRIDE } from './Solid';

/** Height on the picture per unit of depth. The view is from slightly above. */
export const TILT = 0.34;
const RISE = Math.sqrt(1 - TILT * TILT);
/** Supersampling keeps lines fine. It is reduced for objects that fill a whole painting. */
const SUPERSAMPLING = 2;
const MANY_PIXELS = 1.2e6;
/** Direction towards the light, which is at the upper left and slightly in front. */
const LIGHT = [-0.5, -0.4, 0.768] as const;
/** The shadow map's two axes, perpendicular to the light. */
const LEVEL = Math.hypot(LIGHT[0], LIGHT[1]);
const BESIDE_LIGHT = [LIGHT[1] / LEVEL, -LIGHT[0] / LEVEL, 0];
const ABOVE_LIGHT = [(-LIGHT[0] * LIGHT[2]) / LEVEL, (-LIGHT[1] * LIGHT[2]) / LEVEL, LEVEL];
const WARM: Rgb = [255, 247, 222];
const COOL: Rgb = [46, 50, 58];

export interface SolidStyle {
  x: number;
  y: number;
  /** Strength of the shadow cast on the ground. */
  shadow?: number;
  /** Width of the lines, in pixels of the picture. */
  line?: number;
  /** Amount of haze in front of the object. */
  veil?: number;
  air?: Rgb;
}

/** The rasteriser's buffers: for each pixel the visible triangle, its depth and its barycentric coordinates. */
interface View {
  width: number;
  height: number;
  near: Float32Array;
  triangle: Int32Array;
  first: Float32Array;
  second: Float32Array;
}

/** Projects a vertex to three numbers: right, down and nearness. */
type Project = (x: number, y: number, z: number, out: Float64Array) => void;

function look(solid: Solid, width: number, height: number, project: Project): View {
  const size = width * height;
  const view: View = {
    width,
    height,
    near: new Float32Array(size).fill(-1e9),
    triangle: new Int32Array(size).fill(-1),
    first: new Float32Array(size),
    second: new Float32Array(size),
  };
  const { near, triangle, first, second } = view;
  const { corners, parts } = solid;
  const [a, b, c] = [new Float64Array(3), new Float64Array(3), new Float64Array(3)];
  for (let t = 0, k = 0; t < parts.length; t++, k += VERTEX_STRIDE * 3) {
    project(corners[k], corners[k + 1], corners[k + 2], a);
    project(corners[k + VERTEX_STRIDE], corners[k + VERTEX_STRIDE + 1], corners[k + VERTEX_STRIDE + 2], b);
    project(
      corners[k + VERTEX_STRIDE * 2],
      corners[k + VERTEX_STRIDE * 2 + 1],
      corners[k + VERTEX_STRIDE * 2 + 2],
      c,
    );
    const area = (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]);
    if (Math.abs(area) < 1e-6) continue;
    const x0 = Math.max(0, Math.ceil(Math.min(a[0], b[0], c[0]) - 0.5));
    const x1 = Math.min(width - 1, Math.floor(Math.max(a[0], b[0], c[0]) - 0.5));
    const y0 = Math.max(0, Math.ceil(Math.min(a[1], b[1], c[1]) - 0.5));
    const y1 = Math.min(height - 1, Math.floor(Math.max(a[1], b[1], c[1]) - 0.5));
    const [ax, ay, depth] = [a[0], a[1], a[2]];
    // Barycentric weights of the second and third vertex, and their change per pixel.
    const [sx, sy] = [(c[1] - ay) / area, (ax - c[0]) / area];
    const [rx, ry] = [(ay - b[1]) / area, (b[0] - ax) / area];
    const [towardsB, towardsC] = [b[2] - depth, c[2] - depth];
    for (let y = y0; y <= y1; y++) {
      const py = y + 0.5 - ay;
      let s = (x0 + 0.5 - ax) * sx + py * sy;
      let r = (x0 + 0.5 - ax) * rx + py * ry;
      for (let i = y * width + x0, end = y * width + x1; i <= end; i++, s += sx, r += rx) {
        if (s < -1e-4 || r < -1e-4 || s + r > 1.0001) continue;
        const here = depth + towardsB * s + towardsC * r;
        if (here <= near[i]) continue;
        near[i] = here;
        triangle[i] = t;
        first[i] = s;
        second[i] = r;
      }
    }
  }
  return view;
}

interface Bounds {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

function boundsOf({ corners }: Solid, project: Project): Bounds {
  const out = new Float64Array(3);
  const bounds = { left: 1e9, top: 1e9, right: -1e9, bottom: -1e9 };
  for (let k = 0; k < corners.length; k += VERTEX_STRIDE) {
    project(corners[k], corners[k + 1], corners[k + 2], out);
    bounds.left = Math.min(bounds.left, out[0]);
    bounds.right = Math.max(bounds.right, out[0]);
    bounds.top = Math.min(bounds.top, out[1]);
    bounds.bottom = Math.max(bounds.bottom, out[1]);
  }
  return bounds;
}

/** The fraction of the light that reaches a point, from 0 to 1. */
type Reach = (x: number, y: number, z: number, blur: number) => number;

function castShadows(solid: Solid): Reach {
  const SIZE = 640;
  const along = (d: readonly number[], x: number, y: number, z: number) => d[0] * x + d[1] * y + d[2] * z;
  const flat: Project = (x, y, z, out) => {
    out[0] = along(BESIDE_LIGHT, x, y, z);
    out[1] = -along(ABOVE_LIGHT, x, y, z);
    out[2] = along(LIGHT, x, y, z);
  };
  const { left, top, right, bottom } = boundsOf(solid, flat);
  const scale = (SIZE - 8) / Math.max(right - left, bottom - top, 1e-6);
  const project: Project = (x, y, z, out) => {
    flat(x, y, z, out);
    out[0] = (out[0] - left) * scale + 4;
    out[1] = (out[1] - top) * scale + 4;
  };
  const { near } = look(solid, SIZE, SIZE, project);
  const out = new Float64Array(3);
  const slack = 2.4 / scale;
  return (x, y, z, blur) => {
    project(x, y, z, out);
    const reach = blur * scale;
    let lit = 0;
    for (let k = 0; k < 8; k++) {
      // Samples along a spiral soften the shadow's edge.
      const away = reach * Math.sqrt((k + 0.5) / 8);
      const sx = Math.round(out[0] + Math.cos(k * 2.4) * away);
      const sy = Math.round(out[1] + Math.sin(k * 2.4) * away);
      if (
        sx < 0 ||
        sy < 0 ||
        sx >= SIZE ||
        sy >= SIZE ||
        near[sy * SIZE + sx] < out[2] + slack + reach / scale
      )
        lit++;
    }
    return lit / 8;
  };
}

/** Ambient occlusion: darkens corners and joints, where neighbouring pixels are nearer. */
function ambientOcclusion(
  { near, width, height }: View,
  x: number,
  y: number,
  reach: number,
  unit: number,
): number {
  const here = near[y * width + x];
  let hidden = 0;
  for (let k = 0; k < 8; k++) {
    const away = reach * (k % 2 ? 1 : 0.45);
    const sx = Math.round(x + Math.cos(k * 0.785) * away);
    const sy = Math.round(y + Math.sin(k * 0.785) * away);
    if (sx < 0 || sy < 0 || sx >= width || sy >= height) continue;
    const before = (near[sy * width + sx] - here) / unit;
    if (before > 0.12 * away && before < reach * 3) hidden++;
  }
  return hidden / 8;
}

/** Outline strength at a pixel. Lines go around each part and along depth discontinuities. */
function lineAt(
  { near, triangle, width, height }: View,
  parts: readonly number[],
  i: number,
  unit: number,
  half: number,
) {
  const [x, y] = [i % width, (i / width) | 0];
  const own = parts[triangle[i]];
  const here = near[i];
  let line = 0;
  for (let reach = 1; reach <= Math.ceil(half * 2); reach++) {
    const weight = clamp(half * 2 - reach + 1);
    for (let k = 0; k < 4; k++) {
      const sx = x + (k === 0 ? reach : k === 1 ? -reach : 0);
      const sy = y + (k === 2 ? reach : k === 3 ? -reach : 0);
      const at = sx < 0 || sy < 0 || sx >= width || sy >= height ? -1 : sy * width + sx;
      const there = at < 0 ? -1 : triangle[at];
      if (there < 0) line = Math.max(line, weight);
      else if (reach <= half + 0.5) {
        const step = (here - near[at]) / unit;
        // The line is drawn only on the nearer side of an edge.
        if (step > 7) line = Math.max(line, weight * 0.95);
        else if (parts[there] !== own && step > -0.5) line = Math.max(line, weight * 0.62);
      }
    }
  }
  return line;
}

/** Shades in three bands, like dried washes, instead of a smooth gradient. */
function tint(color: Rgb, light: number, out: Float64Array): void {
  const lit = smooth(0.6, 0.74, light) * 0.24 + smooth(0.78, 1, light) * 0.16;
  const shade = smooth(0.5, 0.36, light) * 0.3 + smooth(0.3, 0.12, light) * 0.3;
  for (let k = 0; k < 3; k++) {
    let tone = color[k] + (WARM[k] - color[k]) * lit;
    // Shadows keep the colour but make it cooler.
    tone += (color[k] * 0.28 + COOL[k] * 0.5 - tone) * shade;
    out[k] = tone;
  }
}

let silk: Noise | undefined;

/** Paints a solid with its own origin at (x, y): light from the upper left, a fine line, colour in washes. */
export function paintSolid(ctx: SKRSContext2D, solid: Solid, style: SolidStyle): void {
  const { x: originX, y: originY, shadow = 0.34, line = 1.1, veil = 0, air = WARM } = style;
  if (!solid.parts.length) return;
  const place = ctx.getTransform();
  const size = Math.hypot(place.a, place.b);
  let scale = size * SUPERSAMPLING;
  const flat: Project = (x, y, z, out) => {
    out[0] = x * scale;
    out[1] = -(y * TILT + z * RISE) * scale;
    out[2] = z * TILT - y * RISE;
  };
  const whole = boundsOf(solid, flat);
  const pixels = (whole.right - whole.left) * (whole.bottom - whole.top);
  const fine = SUPERSAMPLING * clamp(Math.sqrt(MANY_PIXELS / pixels), 0.6, 1);
  scale = size * fine;
  const reach = castShadows(solid);
  const bounds = boundsOf(solid, flat);
  const high = (bounds.bottom - bounds.top) * (shadow ? 0.12 : 0);
  const left = Math.floor(bounds.left) - 6;
  const top = Math.floor(bounds.top) - 6;
  const width = Math.ceil(bounds.right + high - left) + 6;
  const height = Math.ceil(bounds.bottom - top) + 6 + (shadow ? 8 * fine : 0);
  const view = look(solid, width, height, (x, y, z, out) => {
    flat(x, y, z, out);
    out[0] -= left;
    out[1] -= top;
  });
  silk ??= createNoise('silk');
  const canvas = createCanvas(width, height);
  const own = canvas.getContext('2d');
  const image = own.createImageData(width, height);
  const { data } = image;
  const { corners, parts, looks } = solid;
  const { triangle, first, second } = view;
  const pixel = 1 / scale;
  const out = new Float64Array(3);
  const here = new Float64Array(VERTEX_STRIDE);
  for (let i = 0; i < triangle.length; i++) {
    const t = triangle[i];
    const [px, py] = [i % width, (i / width) | 0];
    if (t < 0) continue;
    const k = t * VERTEX_STRIDE * 3;
    const [s, r] = [first[i], second[i]];
    for (let n = 0; n < VERTEX_STRIDE; n++) {
      const a = corners[k + n];
      here[n] = a + (corners[k + VERTEX_STRIDE + n] - a) * s + (corners[k + VERTEX_STRIDE * 2 + n] - a) * r;
    }
    const [x, y, z] = here;
    const { coat, shines } = looks[parts[t]];
    const color = typeof coat === 'function' ? coat(here[6], here[7], x, y, z) : coat;
    let [, , , nx, ny, nz] = here;
    const length = Math.sqrt(nx * nx + ny * ny + nz * nz) || 1;
    // Flips the normal to face the viewer.
    const turn = (nz * TILT - ny * RISE < 0 ? -1 : 1) / length;
    [nx, ny, nz] = [nx * turn, ny * turn, nz * turn];
    if (shines) for (let n = 0; n < 3; n++) out[n] = color[n];
    else {
      const facing = nx * LIGHT[0] + ny * LIGHT[1] + nz * LIGHT[2];
      const open =
        facing > 0 ? reach(x + nx * pixel * 3, y + ny * pixel * 3, z + nz * pixel * 3, pixel * 4) : 0;
      const settled = fbm(silk, px / 46, py / 46, 2) * 0.06 + silk(px / 5, py / 5) * 0.035;
      const corner = ambientOcclusion(view, px, py, 9 * fine, pixel);
      const light = 0.34 + 0.12 * nz + 0.62 * Math.max(0, facing) * open - 0.26 * corner + settled;
      tint(color, clamp(light), out);
    }
    const drawn = lineAt(view, parts, i, pixel, line * fine * 0.5);
    if (drawn > 0) {
      const strength = drawn * (0.82 + 0.3 * silk(px / 23 + 9, py / 23));
      for (let n = 0; n < 3; n++) out[n] += (ink[n] * 0.9 + color[n] * 0.1 - out[n]) * clamp(strength);
    }
    for (let n = 0; n < 3; n++) data[i * 4 + n] = out[n] + (air[n] - out[n]) * veil;
    data[i * 4 + 3] = 255;
  }
  own.putImageData(image, 0, 0);
  ctx.save();
  ctx.imageSmoothingEnabled = true;
  ctx.imageSmoothingQuality = 'high';
  ctx.translate(originX, originY);
  ctx.scale(pixel, pixel);
  if (shadow) {
    // The shadow on the ground under the object. It is soft, so a coarse grid is enough.
    const step = 4;
    const ground = eachPixel(Math.ceil(width / step), Math.ceil(height / step), (px, py, shade) => {
      const [gx, gy] = [(px + 0.5) * step + left, (py + 0.5) * step + top];
      for (let k = 0; k < 3; k++) shade[k] = COOL[k];
      const dark = 1 - reach(gx * pixel, (-gy * pixel) / TILT, 0, 12 * pixel * fine);
      // The shadow fades with distance from the object.
      shade[3] = 255 * shadow * dark * smooth(bounds.right + high * 0.7, bounds.right - high * 1.5, gx);
    });
    ctx.drawImage(ground, left, top, ground.width * step, ground.height * step);
  }
  ctx.drawImage(canvas, left, top);
  ctx.restore();
}

/** Builds a solid in a 100-unit space, `size` pixels wide, and paints it centred on (x, y). */
export function stand(
  ctx: SKRSContext2D,
  { x, y, size, turn = 0, ...style }: SolidStyle & { size: number; turn?: number },
  raise: (solid: Solid) => void,
): void {
  ctx.save();
  ctx.translate(x, y);
  ctx.scale(size / 100, size / 100);
  paintSolid(ctx, new Solid().at({ turn }, raise), { ...style, x: 0, y: 0 });
  ctx.restore();
}
