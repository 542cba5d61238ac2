/*
 * Paints one frame of a cultivator's ordeal by lightning. Frames below 15 share `before`, where
 * the storm gathers and the bolts grow; from 15 on, `survived` or `failed` takes over and counts
 * its own steps from 0. Each scene paints from back to front: storm, shadow, figure and light
 * effects around it, all placed relative to the figure's chest. Random shapes are seeded by name,
 * and where the seed leaves out the frame, they keep their place from one frame to the next.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { tribulationShifts } from '../../src/ui/places/tribulationFrames';
import type { Draw } from '../families';
import { brush, type Point, rows } from '../ink/brush';
import { cloudSea } from '../ink/clouds';
import { createNoise, fbm, seeded, smooth } from '../ink/noise';
import { css, mix, type Rgb } from '../ink/palette';
import { eachPixel, glow, lightColumn } from '../ink/texture';
import { plume } from '../scenes/groundThings';
import { raiseFigure } from '../solid/figure';
import { stand } from '../solid/paintSolid';
import { type Solid, VERTEX_STRIDE, type Vec } from '../solid/Solid';

type Ctx = SKRSContext2D;
const white: Rgb = [255, 255, 255];
const lightning: Rgb = [196, 178, 255];

/** Bends a seated figure forward and a little to the side. The legs stay on the ground and the head bends most. */
const slump = ({ corners }: Solid, amount: number): void => {
  const hip = 12;
  // Changes the finished vertices in place, so the figure must be raised first. Each vertex takes
  // up VERTEX_STRIDE numbers, beginning with x, y and z.
  for (let k = 0; k < corners.length; k += VERTEX_STRIDE) {
    const [x, y, z] = corners.slice(k, k + 3);
    if (z <= hip) continue;
    // The bend grows with height, which curves the back instead of tipping it over stiffly. At
    // full amount the head turns 0.5 radians forward and 0.62 sideways, about 29 and 36 degrees.
    const bend = amount * smooth(hip - 6, 58, z);
    const [forward, sideways] = [0.5 * bend, 0.62 * bend];
    // Height above the hip after the forward turn. The sideways turn then works on this value, so
    // the two rotations must stay in this order. With a bend of 0 each vertex keeps its position.
    const height = (z - hip) * Math.cos(forward) + y * Math.sin(forward);
    corners[k] = x * Math.cos(sideways) + height * Math.sin(sideways);
    corners[k + 1] = y * Math.cos(forward) - (z - hip) * Math.sin(forward);
    corners[k + 2] = hip + height * Math.cos(sideways) - x * Math.sin(sideways);
  }
};

/** The cultivator, seated cross-legged with the chest at (x, y). `fall` runs from 0 (upright) to 1 (collapsed). */
const seatedFigure = (ctx: Ctx, x: number, y: number, robe: Rgb, fall = 0): void =>
  stand(ctx, { x, y: y + 66, size: 250, line: 1.5, shadow: 0 }, solid => {
    // The hands slide apart, forward and down with the fall: from 4 to 19 sideways and from height
    // 15 to 8.
    const hand = (side: number): Vec => [side * (4 + 15 * fall), -12 - 9 * fall, 15 - 7 * fall];
    raiseFigure(solid, { seated: true, robe, wind: 0.1, hands: [hand(-1), hand(1)] });
    slump(solid, fall);
  });

/** Storm clouds over the upper half; `strength` below 1 thins them out. */
const storm = (ctx: Ctx, width: number, strength: number, flash: number, frame: number): void => {
  if (strength <= 0) return;
  const high = 300;
  const noise = createNoise('storm');
  const lit = mix([132, 126, 158], lightning, flash * 0.7);
  const clouds = cloudSea(
    width + 40,
    [-70, high],
    150,
    { light: lit, shade: mix([44, 42, 66], lightning, flash * 0.16), line: [34, 30, 50] },
    'storm',
  );
  // The clouds drift a little from frame to frame.
  const drift = 20 + Math.round(14 * Math.sin(frame * 0.5));
  const image = eachPixel(width, high, (x, y, out) => {
    clouds(x + drift, y, out);
    const torn = 0.12 * fbm(noise, x / 70 + frame * 0.06, y / 50, 2);
    // Fades the lower edge, roughened by `torn`. A weaker storm also ends higher up: without
    // noise, the clouds vanish at 98 % of the height at full strength and at 81 % at half
    // strength.
    const low = smooth(0.98, 0.62, y / high + torn + 0.34 * (1 - strength));
    const side = smooth(0, 0.26, Math.min(x, width - x) / width + torn * 0.5);
    const top = smooth(0, 0.14, y / high + torn * 0.4);
    out[3] = 255 * strength * low * side * top;
  });
  ctx.drawImage(image, 0, 0);
};

/** A jagged line by midpoint displacement. */
const jaggedLine = (from: Point, to: Point, random: () => number): Point[] => {
  let line: Point[] = [from, to];
  let stray = Math.hypot(to[0] - from[0], to[1] - from[1]) * 0.2;
  // Each round puts a displaced point into the middle of each section, so 2 points become 3, 5, 9,
  // 17 and finally 33. The displacement shrinks along with the sections, and both end points stay
  // exactly where they were.
  for (let round = 0; round < 5; round++, stray *= 0.52) {
    line = line.flatMap((point, i): Point[] => {
      const next = line[i + 1];
      if (!next) return [point];
      return [
        point,
        [
          (point[0] + next[0]) / 2 + (random() - 0.5) * stray,
          (point[1] + next[1]) / 2 + (random() - 0.5) * stray * 0.6,
        ],
      ];
    });
  }
  return line;
};

/** Lightning along a path: a wide violet glow, and a white core that tapers towards the end. */
const flashAlong = (ctx: Ctx, line: readonly Point[], width: number): void => {
  ctx.save();
  ctx.lineJoin = ctx.lineCap = 'round';
  ctx.shadowColor = css(lightning);
  ctx.shadowBlur = width * 5;
  for (const [share, color, alpha] of [
    [2.4, lightning, 0.34],
    [1, white, 1],
  ] as const) {
    ctx.strokeStyle = css(color, alpha);
    // The sections are stroked one by one because a single stroke can have just one width. Over 33
    // points, the width falls to about 44 % at the end.
    line.slice(1).forEach((point, i) => {
      ctx.lineWidth = width * share * (1 - (0.6 * i) / line.length);
      ctx.beginPath();
      ctx.moveTo(...(line[i] as [number, number]));
      ctx.lineTo(...(point as [number, number]));
      ctx.stroke();
    });
  }
  ctx.restore();
};

const bolt = (ctx: Ctx, from: Point, to: Point, width: number, seed: string): void => {
  const random = seeded(seed);
  const line = jaggedLine(from, to, random);
  flashAlong(ctx, line, width);
  if (width < 2) return;
  // These indexes rely on the 33 points from `jaggedLine`. The forks go straight to `flashAlong`,
  // so they don't fork again.
  for (const at of [7, 13, 19]) {
    const [x, y] = line[at];
    const end: Point = [x + (random() < 0.5 ? -1 : 1) * (40 + random() * 60), y + 60 + random() * 50];
    flashAlong(ctx, jaggedLine([x, y], end, random), width * 0.36);
  }
};

const lightningRing = (ctx: Ctx, x: number, y: number, radius: number, seed: number): void => {
  const random = seeded(`ring ${seed}`);
  const ring = Array.from({ length: 31 }, (_, i): Point => {
    const a = (i / 30) * Math.PI * 2 + seed;
    // The first and the last point lie at the same angle and get no random offset, so the ring
    // closes without a jump.
    const r = radius * (1 + (i % 30 ? (random() - 0.5) * 0.2 : 0));
    return [x + Math.cos(a) * r, y + Math.sin(a) * r * 0.92];
  });
  flashAlong(ctx, [...ring, ring[0]], 2.4);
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
  // The seed is the same in each frame and each crack uses the same number of draws. With a higher
  // `cracks`, the earlier cracks therefore stay at their angles and five more join them per unit.
  const random = seeded('shell');
  for (let i = 0; i < cracks * 5; i++) {
    const a = random() * Math.PI * 2;
    const at = (r: number, turn: number): Point => [
      x + Math.cos(a + turn) * radius * r,
      y + Math.sin(a + turn) * radius * r,
    ];
    const line = jaggedLine(at(1.02, 0), at(0.5 + random() * 0.2, (random() - 0.5) * 0.5), random);
    brush(ctx, line, { width: 3, color: [120, 78, 40], taper: [0, 0.8] });
  }
};

/** A soft shadow under a seated or hovering figure. */
const shadeUnder = (ctx: Ctx, x: number, y: number, half: number, color: Rgb, alpha: number): void => {
  ctx.save();
  ctx.translate(x, y);
  ctx.scale(1, 0.2);
  glow(ctx, 0, 0, half, color, alpha);
  ctx.restore();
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
    // Each mote keeps its column and rises by 9 % of its path per frame, starting again at the
    // bottom after it has faded out.
    const life = (random() + frame * 0.09) % 1;
    const mx = x + (random() - 0.5) * spread;
    const my = y + 120 - life * 400;
    glow(ctx, mx, my, 12, color, 0.8 * (1 - life));
    glow(ctx, mx, my, 4 * (1 - life * 0.5), mix(color, white, 0.6), 1);
  }
};

const robe: Rgb = [92, 122, 142];

const before = (ctx: Ctx, width: number, x: number, y: number, frame: number): void => {
  // No flash up to frame 3, then a flicker between 0.35 on even frames and 0.65 on odd ones, and
  // full light from frame 12.
  const flash = frame > 11 ? 1 : frame > 3 ? 0.35 + 0.3 * (frame % 2) : 0;
  storm(ctx, width, smooth(-1, 3, frame), flash, frame);
  shadeUnder(ctx, x, y + 70, 128, [56, 50, 72], 0.85);
  if (frame > 3) glow(ctx, x, y, 150, lightning, 0.25 + flash * 0.3);
  if (frame > 3 && frame < 8) {
    // Two bolts in frame 4, up to five in frame 7. They come before the figure and so pass behind
    // it, unlike the rings and the great bolt.
    for (let i = 0; i < frame - 2; i++)
      bolt(
        ctx,
        [90 + ((i * 137 + frame * 61) % 310), 170],
        [x + (i - 1.5) * 62, y + 50 - (i % 2) * 90],
        2,
        `thin ${frame} ${i}`,
      );
  }
  seatedFigure(ctx, x, y, robe);
  if (frame > 7 && frame < 12) {
    for (const [radius, seed] of [
      [128, frame],
      [142, frame + 20],
    ])
      lightningRing(ctx, x, y, radius, seed);
  }
  if (frame < 12) return;
  // The bolt widens from 10 to 20 over frames 12 to 14 while the white glow rises from 0.55 to
  // 0.95, nearly covering the figure just before the outcomes part.
  bolt(ctx, [x - 30, 60], [x, y - 60], 10 + (frame - 12) * 5, `great ${frame}`);
  glow(ctx, x, y - 20, 190 + (frame - 12) * 70, white, 0.55 + (frame - 12) * 0.2);
};

const survived = (ctx: Ctx, width: number, x: number, y: number, frame: number): void => {
  const step = frame - 15;
  storm(ctx, width, 1 - smooth(0, 4.4, step), 0.4, frame);
  // The figure floats up by 34 pixels between steps 3 and 8. Its shadow stays on the ground and
  // shrinks by the same amount.
  const rise = smooth(3, 8, step) * 34;
  const shine = smooth(2, 5, step) * (1 - 0.5 * smooth(7, 9, step));
  if (shine > 0) lightColumn(ctx, x, y + 74, 104, [255, 230, 150], 0.75 * shine);
  shadeUnder(ctx, x, y + 74, 122 - rise, [110, 92, 70], 0.7);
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
  seatedFigure(ctx, x, y - rise, mix(robe, [240, 226, 190], smooth(0, 6, step) * 0.6));
  // The shell stays at the seat and fades from 1 to 0.44 in steps 0 to 4, so it is nearly done
  // when the rise begins.
  if (step < 5) shell(ctx, x, y, 124, 1 - step * 0.14);
  if (step === 0) glow(ctx, x, y, 300, white, 0.75);
  if (step > 2) motes(ctx, x, y, step, [255, 220, 130], 34, 300);
};

const failed = (ctx: Ctx, width: number, x: number, y: number, frame: number): void => {
  const step = frame - 15;
  storm(ctx, width, 0.95, step < 3 ? 0.5 : 0, frame);
  const fall = smooth(2, 7, step);
  shadeUnder(ctx, x, y + 72, 160, [36, 30, 36], 1);
  seatedFigure(ctx, x, y, mix(robe, [62, 56, 62], 0.35 + fall * 0.4), fall);
  if (step < 3) {
    // In three steps the shell swells from 124 to 156, fades from 0.9 to 0.34 and goes from 5
    // cracks to 15, while the bolt thins from 7 to 3.
    shell(ctx, x, y, 124 + step * 16, 0.9 - step * 0.28, 1 + step);
    bolt(ctx, [x + 40, 70], [x - 10, y - 80], 7 - step * 2, `jaggedLine ${frame}`);
  }
  // Two plumes that start 30 high, grow to 280 and 220 by step 5, and move 20 to the right as the
  // figure collapses.
  for (const [side, high] of rows('-16,250 14,190'))
    plume(x + side + fall * 20, y + 50, high * smooth(0, 5, step) + 30, [86, 78, 90], 0.75).paint(ctx);
  if (step > 4) motes(ctx, x, y + 40, step, [240, 100, 40], 22, 240);
};

export const draw: Draw = (ctx, { width, height, path }) => {
  // The assertion means that a path without an outcome and a number at its end throws here.
  const [, outcome, number] = path.match(/tribulation_(success|failure)_(\d+)$/)!;
  const frame = Number(number);
  // The frame number is used as the index without subtracting 1. The scene moves left by the first
  // value and down by the second, and since the table belongs to the interface code, a change
  // there moves these pictures too.
  const [right, up] = tribulationShifts[outcome as 'success' | 'failure'][frame];
  const paint = frame < 15 ? before : outcome === 'success' ? survived : failed;
  paint(ctx, width, width / 2 - right, height * 0.64 + up, frame);
};
