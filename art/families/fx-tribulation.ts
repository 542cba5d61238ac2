import type { SKRSContext2D } from '@napi-rs/canvas';
import { tribulationShifts } from '../../src/ui/places/tribulationFrames';
import type { Draw } from '../families';
import { brush, oval, type Point, pts, wash } from '../ink/brush';
import { disc, shape } from '../ink/emblems';
import { clamp, createNoise, fbm, seeded, smooth } from '../ink/noise';
import { css, goldLight, ink, mix, type Rgb } from '../ink/palette';
import { eachPixel, glow, lightColumn, part } from '../ink/texture';

type Ctx = SKRSContext2D;
const white: Rgb = [255, 255, 255];
const lightning: Rgb = [196, 178, 255];

/** Who sits through it: legs crossed, sleeves in the lap. The middle of the breast is (x, y). */
const sitter = (ctx: Ctx, x: number, y: number, robe: Rgb, turn = 0): void => {
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate(turn);
  const look = { depth: 9, rough: 0.06, outline: 2.2, grain: 0.3 };
  part(ctx, c => shape(c, robe, pts('-62,62 -56,44 -30,36 30,36 56,44 62,62 30,70 -30,70')), look);
  part(
    ctx,
    c => {
      shape(c, robe, pts('-20,-26 0,-30 20,-26 34,2 40,36 16,48 -16,48 -40,36 -34,2'));
      brush(c, pts('-12,-27 0,-4 2,30'), { width: 5, color: [240, 232, 214], taper: [0, 0.1] });
      brush(c, pts('12,-27 -1,-4'), { width: 5, color: [240, 232, 214], taper: [0, 0.1] });
    },
    look,
  );
  part(
    ctx,
    c => {
      disc(c, ink, 0, -48, 17, 18);
      disc(c, ink, 0, -70, 7);
      shape(c, [236, 202, 168], pts('-12,-52 0,-56 12,-52 11,-38 0,-29 -11,-38'));
      for (const side of [-6, 6])
        brush(
          c,
          [
            [side - 3, -45],
            [side, -43.6],
            [side + 3, -45],
          ],
          { width: 1.6, taper: [0.2, 0.2] },
        );
      c.fillStyle = css(goldLight);
      c.fillRect(-8, -66, 16, 3);
    },
    { ...look, depth: 6 },
  );
  ctx.restore();
};

/** A roof of storm over the upper half; `open` lets it tear and thin out. */
const storm = (
  ctx: Ctx,
  width: number,
  height: number,
  strength: number,
  flash: number,
  seed: number,
): void => {
  if (strength <= 0) return;
  const noise = createNoise('storm');
  const step = 3;
  const clouds = eachPixel(Math.ceil(width / step), Math.ceil(height / step), (px, py, out) => {
    const [x, y] = [px * step, py * step];
    const roll = fbm(noise, x / 120 + seed * 0.12, y / 74 + fbm(noise, x / 90, y / 90, 2), 5);
    const edge = Math.min(x, width - x) / (width * 0.2);
    const body = smooth(0.5, 0.1, y / height + roll * 0.16) * smooth(0.1, 1.1, edge + roll * 0.9);
    const tone = clamp(0.5 + roll * 1.1);
    for (let k = 0; k < 3; k++)
      out[k] = mix(mix([44, 42, 66], [118, 112, 146], tone), lightning, flash * 0.5 * tone)[k];
    out[3] = 255 * clamp(body * strength * 1.1) * smooth(0, 0.1, y / height + roll * 0.05);
  });
  ctx.drawImage(clouds, 0, 0, width, height);
};

const bolt = (ctx: Ctx, from: Point, to: Point, width: number, seed: string): void => {
  const random = seeded(seed);
  const line = Array.from({ length: 11 }, (_, i): Point => {
    const t = i / 10;
    const stray = i === 0 || i === 10 ? 0 : (random() - 0.5) * 52;
    return [from[0] + (to[0] - from[0]) * t + stray, from[1] + (to[1] - from[1]) * t + (random() - 0.5) * 12];
  });
  ctx.lineJoin = 'miter';
  for (const [thick, color, alpha] of [
    [width * 4, lightning, 0.3],
    [width * 1.8, lightning, 0.8],
    [width * 0.8, white, 1],
  ] as [number, Rgb, number][]) {
    ctx.strokeStyle = css(color, alpha);
    ctx.lineWidth = thick;
    ctx.beginPath();
    for (const [x, y] of line) ctx.lineTo(x, y);
    ctx.stroke();
  }
  if (width < 3) return;
  for (const i of [3, 6])
    bolt(
      ctx,
      line[i],
      [line[i][0] + (random() < 0.5 ? -1 : 1) * (50 + random() * 50), line[i][1] + 90],
      width * 0.4,
      `${seed}${i}`,
    );
};

const lightningRing = (ctx: Ctx, x: number, y: number, radius: number, seed: number): void => {
  const random = seeded(`ring ${seed}`);
  const ring = Array.from({ length: 31 }, (_, i): Point => {
    const a = (i / 30) * Math.PI * 2 + seed;
    const r = radius * (1 + (i % 30 ? (random() - 0.5) * 0.2 : 0));
    return [x + Math.cos(a) * r, y + Math.sin(a) * r * 0.92];
  });
  for (const [thick, color, alpha] of [
    [13, lightning, 0.35],
    [5, lightning, 0.9],
    [2, white, 1],
  ] as [number, Rgb, number][]) {
    ctx.strokeStyle = css(color, alpha);
    ctx.lineWidth = thick;
    ctx.beginPath();
    for (const [px, py] of ring) ctx.lineTo(px, py);
    ctx.closePath();
    ctx.stroke();
  }
};

const shell = (ctx: Ctx, x: number, y: number, radius: number, strength: number, cracks = 0): void => {
  glow(ctx, x, y, radius * 1.35, [255, 214, 110], 0.75 * strength);
  for (const [size, line] of [
    [1, 9],
    [1, 3],
    [0.93, 2],
  ]) {
    ctx.strokeStyle = css(line > 5 ? [255, 206, 100] : [255, 246, 206], strength * (line > 5 ? 0.45 : 0.95));
    ctx.lineWidth = line;
    ctx.beginPath();
    ctx.arc(x, y, radius * size, 0, 7);
    ctx.stroke();
  }
  const random = seeded('shell');
  for (let i = 0; i < cracks * 7; i++) {
    const a = random() * Math.PI * 2;
    const points = [1.06, 0.82, 0.66, 0.44].map(
      (r, n): Point => [
        x + Math.cos(a + n * 0.13) * radius * r,
        y + Math.sin(a + n * 0.1 * (i % 2 ? 1 : -1)) * radius * r,
      ],
    );
    brush(ctx, points, { width: 5, color: [86, 58, 70], taper: [0, 0.8] });
  }
};

const motes = (
  ctx: Ctx,
  x: number,
  y: number,
  frame: number,
  color: Rgb,
  count: number,
  spread: number,
): void => {
  const random = seeded('tribulation motes');
  for (let i = 0; i < count; i++) {
    const life = (random() + frame * 0.09) % 1;
    const mx = x + (random() - 0.5) * spread;
    const my = y + 120 - life * 400;
    glow(ctx, mx, my, 12, color, 0.8 * (1 - life));
    disc(ctx, mix(color, white, 0.6), mx, my, 2.6 * (1 - life * 0.5));
  }
};

const robe: Rgb = [92, 122, 142];

const before = (ctx: Ctx, width: number, height: number, x: number, y: number, frame: number): void => {
  const flash = frame > 11 ? 1 : frame > 3 ? 0.35 + 0.3 * (frame % 2) : 0;
  storm(ctx, width, height, smooth(-1, 3, frame), flash, frame);
  wash(ctx, oval(x, y + 74, 120, 17), { color: [70, 64, 84], alpha: 0.55, seed: 'seat' });
  if (frame > 3) glow(ctx, x, y, 150, lightning, 0.25 + flash * 0.3);
  if (frame > 3 && frame < 8) {
    for (let i = 0; i < frame - 2; i++)
      bolt(
        ctx,
        [90 + ((i * 137 + frame * 61) % 310), 170],
        [x + (i - 1.5) * 62, y + 50 - (i % 2) * 90],
        2,
        `thin ${frame} ${i}`,
      );
  }
  sitter(ctx, x, y, robe);
  if (frame > 7 && frame < 12) {
    for (const [radius, seed] of [
      [128, frame],
      [142, frame + 20],
    ])
      lightningRing(ctx, x, y, radius, seed);
  }
  if (frame < 12) return;
  bolt(ctx, [x - 30, 60], [x, y - 60], 10 + (frame - 12) * 5, `great ${frame}`);
  glow(ctx, x, y - 20, 190 + (frame - 12) * 70, white, 0.55 + (frame - 12) * 0.2);
};

const survived = (ctx: Ctx, width: number, height: number, x: number, y: number, frame: number): void => {
  const step = frame - 15;
  storm(ctx, width, height, 1 - smooth(0, 4.4, step), 0.4, frame);
  const rise = smooth(3, 8, step) * 34;
  const shine = smooth(2, 5, step) * (1 - 0.5 * smooth(7, 9, step));
  if (shine > 0) lightColumn(ctx, x, y + 74, 104, [255, 230, 150], 0.75 * shine);
  wash(ctx, oval(x, y + 78, 112 - rise, 15), { color: [110, 96, 80], alpha: 0.4, seed: 'seat' });
  if (step >= 7) {
    for (const [radius, line] of [
      [116, 8],
      [116, 2.6],
      [98, 2],
    ]) {
      ctx.strokeStyle = css(line > 5 ? [255, 214, 116] : [255, 248, 214], line > 5 ? 0.5 : 0.95);
      ctx.lineWidth = line;
      ctx.beginPath();
      ctx.arc(x, y - 14 - rise, radius, 0, 7);
      ctx.stroke();
    }
  }
  glow(ctx, x, y - rise, 170, [255, 226, 140], 0.7);
  sitter(ctx, x, y - rise, mix(robe, [240, 226, 190], smooth(0, 6, step) * 0.6));
  if (step < 5) shell(ctx, x, y, 124, 1 - step * 0.14);
  if (step === 0) glow(ctx, x, y, 300, white, 0.75);
  if (step > 2) motes(ctx, x, y, step, [255, 220, 130], 34, 300);
};

const failed = (ctx: Ctx, width: number, height: number, x: number, y: number, frame: number): void => {
  const step = frame - 15;
  storm(ctx, width, height, 0.95, step < 3 ? 0.5 : 0, frame);
  const fall = smooth(2, 7, step);
  wash(ctx, oval(x, y + 76, 132, 19), { color: [44, 38, 46], alpha: 0.7, seed: 'ash' });
  sitter(ctx, x + fall * 26, y + fall * 34, mix(robe, [62, 56, 62], 0.35 + fall * 0.5), fall * 1.25);
  if (step < 3) {
    shell(ctx, x, y, 124 + step * 16, 0.9 - step * 0.28, 1 + step);
    bolt(ctx, [x + 40, 70], [x - 10, y - 80], 7 - step * 2, `broken ${frame}`);
  }
  const noise = createNoise('smoke');
  for (let i = 0; i < 7; i++) {
    const life = ((i / 7 + step * 0.11) % 1) * smooth(1, 4, step);
    if (life)
      wash(
        ctx,
        oval(x + noise(i * 3, step * 0.3) * 90, y + 40 - life * 210, 22 + life * 40, 16 + life * 26),
        { color: [74, 68, 78], alpha: 0.55 * (1 - life), layers: 5, seed: i },
      );
  }
  if (step > 4) motes(ctx, x, y + 40, step, [240, 100, 40], 22, 240);
};

export const draw: Draw = (ctx, { width, height, path }) => {
  const [, outcome, number] = path.match(/tribulation_(success|failure)_(\d+)$/)!;
  const frame = Number(number);
  const [right, up] = tribulationShifts[outcome as 'success' | 'failure'][frame];
  const paint = frame < 15 ? before : outcome === 'success' ? survived : failed;
  paint(ctx, width, height, width / 2 - right, height * 0.64 + up, frame);
};
