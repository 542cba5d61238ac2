import { type Canvas, createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { clamp, createNoise, fbm, seeded, smooth } from './noise';
import { css, type Rgb } from './palette';

/** Paints on a separate canvas, so that later effects (grain, light, outline) apply only to this part. */
export function layer(width: number, height: number, paint: (ctx: SKRSContext2D) => void): Canvas {
  const canvas = createCanvas(width, height);
  paint(canvas.getContext('2d'));
  return canvas;
}

/** Creates a canvas pixel by pixel: `at` fills `out` with r, g, b, a (0 to 255). */
export function eachPixel(
  width: number,
  height: number,
  at: (x: number, y: number, out: Float64Array) => void,
): Canvas {
  const canvas = createCanvas(width, height);
  const ctx = canvas.getContext('2d');
  const image = ctx.createImageData(width, height);
  // Read once, because every access to this property calls native code.
  const { data } = image;
  const out = new Float64Array(4);
  for (let y = 0, i = 0; y < height; y++) {
    for (let x = 0; x < width; x++, i += 4) {
      out[3] = 255;
      at(x, y, out);
      for (let k = 0; k < 4; k++) data[i + k] = out[k];
    }
  }
  ctx.putImageData(image, 0, 0);
  return canvas;
}

const TILE = 512;
let grainTile: Canvas | undefined;

/** A paper texture around mid-grey: soft blotches, fine grain and a few fibres. */
function paperGrain(): Canvas {
  if (grainTile) return grainTile;
  const noise = createNoise('paper');
  const random = seeded('tooth');
  // Blends with the noise one tile away, so that the pattern tiles seamlessly.
  const wrapped = (x: number, y: number, scale: number, octaves: number) => {
    const u = x / TILE;
    const v = y / TILE;
    const at = (dx: number, dy: number) => fbm(noise, (x + dx) * scale, (y + dy) * scale, octaves);
    return (
      (at(0, 0) * (1 - u) + at(-TILE, 0) * u) * (1 - v) + (at(0, -TILE) * (1 - u) + at(-TILE, -TILE) * u) * v
    );
  };
  grainTile = eachPixel(TILE, TILE, (x, y, out) => {
    const value = 128 + wrapped(x, y, 0.012, 3) * 70 + wrapped(x, y, 0.35, 1) * 20 + (random() - 0.5) * 26;
    out[0] = out[1] = out[2] = value;
  });
  const ctx = grainTile.getContext('2d');
  ctx.lineWidth = 0.8;
  for (let i = 0; i < 170; i++) {
    const x = random() * TILE;
    const y = random() * TILE;
    const turn = random() * Math.PI;
    const length = 6 + random() * 20;
    ctx.strokeStyle = random() < 0.5 ? 'rgba(90,90,90,0.28)' : 'rgba(180,180,180,0.35)';
    ctx.beginPath();
    ctx.moveTo(x, y);
    ctx.quadraticCurveTo(
      x + Math.cos(turn) * length * 0.5 + random() * 5,
      y + Math.sin(turn) * length * 0.5,
      x + Math.cos(turn) * length,
      y + Math.sin(turn) * length,
    );
    ctx.stroke();
  }
  return grainTile;
}

/** Adds paper grain to what has been painted; transparent pixels stay transparent. */
export function grain(ctx: SKRSContext2D, strength = 0.35): void {
  ctx.save();
  ctx.setTransform(1, 0, 0, 1, 0, 0);
  ctx.globalCompositeOperation = 'source-atop';
  const { width, height } = ctx.canvas;
  const under = layer(width, height, copy => copy.drawImage(ctx.canvas, 0, 0));
  ctx.globalAlpha = strength;
  ctx.globalCompositeOperation = 'soft-light';
  ctx.fillStyle = ctx.createPattern(paperGrain(), 'repeat')!;
  ctx.fillRect(0, 0, width, height);
  ctx.globalAlpha = 1;
  // Blend modes also colour transparent pixels, so the original alpha is restored.
  ctx.globalCompositeOperation = 'destination-in';
  ctx.drawImage(under, 0, 0);
  ctx.restore();
}

/** Adds paper grain to a whole painting. In pale skies it also prevents visible compression blocks. */
export function tooth(ctx: SKRSContext2D, strength = 0.1): void {
  const { width, height } = ctx.canvas;
  ctx.save();
  ctx.globalAlpha = strength;
  ctx.globalCompositeOperation = 'hard-light';
  ctx.fillStyle = ctx.createPattern(paperGrain(), 'repeat')!;
  ctx.fillRect(0, 0, width, height);
  ctx.restore();
}

/** Chips the edges of everything painted, like old paper or lacquer. */
export function wornEdge(ctx: SKRSContext2D, depth = 3, seed: string | number = 'worn'): void {
  const { width, height } = ctx.canvas;
  const noise = createNoise(seed);
  const image = ctx.getImageData(0, 0, width, height);
  const { data } = image;
  const inner = softAlpha(data, width, height, depth);
  for (let y = 0, i = 0; y < height; y++) {
    for (let x = 0; x < width; x++, i++) {
      if (inner[i] > 0.98 || !data[i * 4 + 3]) continue;
      const bite = 0.5 + fbm(noise, x * 0.09, y * 0.09, 3) * 0.42;
      data[i * 4 + 3] *= clamp((inner[i] - bite) * 5 + 0.5);
    }
  }
  ctx.putImageData(image, 0, 0);
}

/** The picture's alpha, blurred three times, as a rounded height map of its shapes. */
function softAlpha(data: Uint8ClampedArray, width: number, height: number, radius: number): Float32Array {
  let from = new Float32Array(width * height);
  let to = new Float32Array(width * height);
  for (let i = 0; i < from.length; i++) from[i] = data[i * 4 + 3] / 255;
  const r = Math.max(1, Math.round(radius));
  const blurLines = (count: number, length: number, next: number, line: number) => {
    for (let n = 0; n < count; n++) {
      const start = n * line;
      let sum = 0;
      for (let k = -r; k <= r; k++) sum += k >= 0 && k < length ? from[start + k * next] : 0;
      for (let k = 0; k < length; k++) {
        to[start + k * next] = sum / (2 * r + 1);
        const enter = k + r + 1;
        const leave = k - r;
        if (enter < length) sum += from[start + enter * next];
        if (leave >= 0) sum -= from[start + leave * next];
      }
    }
    [from, to] = [to, from];
  };
  for (let round = 0; round < 3; round++) {
    blurLines(height, width, 1, width);
    blurLines(width, height, width, 1);
  }
  return from;
}

/** A soft radial glow or shadow. */
export function glow(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  radius: number,
  color: Rgb,
  alpha = 0.6,
): void {
  const light = ctx.createRadialGradient(x, y, 0, x, y, radius);
  for (let i = 0; i <= 6; i++) light.addColorStop(i / 6, css(color, alpha * (1 - i / 6) ** 2.2));
  ctx.fillStyle = light;
  ctx.fillRect(x - radius, y - radius, radius * 2, radius * 2);
}

/** Old rice paper, with warm blotches and slightly darker edges. */
export function agedPaper(
  ctx: SKRSContext2D,
  { x, y, width, height }: { x: number; y: number; width: number; height: number },
  color: Rgb = [247, 241, 223],
): void {
  const noise = createNoise(`paper ${width}`);
  const step = 3;
  const aged: Rgb = [color[0] - 24, color[1] - 34, color[2] - 54];
  const clouds = eachPixel(Math.ceil(width / step), Math.ceil(height / step), (px, py, out) => {
    const edge = Math.min(px, py, width / step - px, height / step - py) * step;
    const age = clamp(0.14 + fbm(noise, px / 60, py / 60, 5) * 0.26 + 0.4 * Math.exp(-edge / 26));
    for (let k = 0; k < 3; k++) out[k] = color[k] + (aged[k] - color[k]) * age;
  });
  ctx.drawImage(clouds, x, y, width, height);
  ctx.save();
  ctx.fillStyle = ctx.createPattern(paperGrain(), 'repeat')!;
  for (const [mode, strength] of [
    ['soft-light', 0.3],
    ['hard-light', 0.08],
  ] as const) {
    ctx.globalAlpha = strength;
    ctx.globalCompositeOperation = mode;
    ctx.fillRect(x, y, width, height);
  }
  ctx.restore();
}

/** A column of light based at (x, ground): brightest in the middle, fading to the sides and the top. */
export function lightColumn(
  ctx: SKRSContext2D,
  x: number,
  ground: number,
  half: number,
  color: Rgb,
  alpha: number,
): void {
  const depth = half * 0.3;
  const column = eachPixel(Math.ceil(half * 2), Math.ceil(ground + depth), (px, py, out) => {
    const side = Math.abs((px + 0.5) / half - 1);
    // The base is rounded where the light meets the ground.
    const foot = ground + depth * Math.sqrt(Math.max(0, 1 - side * side));
    for (let k = 0; k < 3; k++) out[k] = color[k];
    out[3] = 255 * alpha * smooth(1, 0.15, side) * smooth(0, ground * 0.8, py) * smooth(foot, foot - 6, py);
  });
  ctx.drawImage(column, x - half, 0);
}
