/*
 * Paints one frame of a sword and a saber that swing together, strike sparks and part again. The
 * frame number from the path indexes two tables that must stay the same length: the poses and the
 * strength of the hit. Trails lie behind the blades, sparks in front.
 */
import type { Draw } from '../families';
import { brush, oval, wash } from '../ink/brush';
import { at } from '../ink/emblems';
import { seeded } from '../ink/noise';
import type { Rgb } from '../ink/palette';
import { glow } from '../ink/texture';
import { weapons } from '../ink/weapons';

/** Angle of the blades from the upright and their distance from the middle, for each frame. */
const poses: [turn: number, apart: number][] = [
  [0.15, 32],
  [0.45, 22],
  [0.8, 6],
  [0.88, 0],
  [0.84, 2],
  [0.7, 8],
  [0.4, 20],
  [0.2, 29],
];

/** Two blades that clash between the combatants' portraits. */
export const draw: Draw = (ctx, { width, height, path }) => {
  const frame = Number(path.split('/').at(-1)) - 1;
  const [x, y] = [width / 2, height * 0.5];
  const [turn, apart] = poses[frame];
  // The strength peaks at index 3, where the blades are 0 apart. Frames with 0 stop before the
  // sparks.
  const hit = [0, 0, 0.35, 1, 0.75, 0.3, 0, 0][frame];
  if (frame > 5 || frame === 0)
    wash(ctx, oval(x, y + 74, 46, 15), {
      color: [170, 152, 124],
      alpha: frame === 7 ? 0.42 : 0.25,
      seed: frame,
    });
  if (frame === 1 || frame === 2) {
    for (const side of [-1, 1]) {
      const trail = [
        [side * 62, -84],
        [side * 34, -66],
        [side * 10, -40],
      ].map(([dx, dy]) => [x + dx, y + dy] as const);
      brush(ctx, trail, { width: 15, color: [255, 250, 230], alpha: 0.7, taper: [0.7, 0.1] });
    }
  }
  at(ctx, x - apart, y + 8, 138, weapons.sword, turn);
  at(ctx, x + apart, y + 8, 138, weapons.saber, -turn);
  if (!hit) return;
  const spark: Rgb = [255, 226, 140];
  glow(ctx, x, y - 14, 74 * hit, spark, 1);
  glow(ctx, x, y - 14, 34 * hit, [255, 255, 255], 1);
  const random = seeded('sparks');
  for (let i = 0; i < 15; i++) {
    const angle = random() * Math.PI * 2;
    // Each frame repeats the same random draws, so a spark keeps its direction and flies outwards.
    // Before the random factor, the distance is 12, 10, 40 and 54 for indexes 2 to 5.
    const from = (frame === 3 ? 10 : 26 + (frame - 3) * 14) * (0.6 + random() * 0.6);
    const to = from + 14 + random() * 24;
    const line = [
      [Math.cos(angle) * from, Math.sin(angle) * from],
      [Math.cos(angle) * to, Math.sin(angle) * to],
    ].map(([dx, dy]) => [x + dx, y - 14 + dy] as const);
    brush(ctx, line, { width: 5 * hit + 1, color: i % 2 ? spark : [255, 255, 244], taper: [0.1, 0.7] });
  }
};
