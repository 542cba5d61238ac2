import type { Draw } from '../families';
import { brush, oval, type Point, rows, wash } from '../ink/brush';
import { disc, shape } from '../ink/emblems';
import { hall } from '../ink/hall';
import { seeded } from '../ink/noise';
import { css, ink, lighter, type Rgb } from '../ink/palette';
import { glow, grain, part, tooth } from '../ink/texture';
import { mistBank, vista } from './vista';

/** Two rings of stone, 180 px left and right of the middle, on a snowy summit; quiet, as names lie over it. */
const arena: Draw = (ctx, { width, height }) => {
  const snow: Rgb = [238, 240, 238];
  vista(ctx, {
    sky: [206, 218, 228],
    air: snow,
    stone: {
      light: [226, 230, 230],
      middle: [158, 170, 182],
      dark: [80, 94, 116],
      head: [186, 202, 212],
      moss: [232, 238, 240],
      mossy: 0.8,
    },
    rocks: [0.06, 0.2, 0.34, 0.5, 0.64, 0.79, 0.94]
      .map(
        (x, i) => `${x * width},${10 + (i % 3) * 22},${56 + (i % 2) * 26},190,0.1,${0.62 + (i % 3) * 0.08}`,
      )
      .join(' '),
  });
  mistBank(ctx, width / 2, 130, width * 0.7, 56, snow, 1);
  const random = seeded('crowd');
  for (let row = 0; row < 4; row++) {
    for (let x = 10; x < width - 10; x += 7 + random() * 5) {
      const y = 128 + row * 9 + Math.abs(x - width / 2) * 0.03 + random() * 4;
      ctx.fillStyle = css(
        rows('96,100,108 138,120,108 112,126,128')[Math.floor(random() * 3)] as unknown as Rgb,
        0.55,
      );
      ctx.beginPath();
      ctx.ellipse(x, y, 2.6, 4.4, 0, 0, 7);
      ctx.fill();
    }
  }
  wash(
    ctx,
    [
      [0, 168],
      [width, 168],
      [width, height + 20],
      [0, height + 20],
    ],
    { color: [226, 226, 218], alpha: 0.9, spread: 0.06, seed: 'yard' },
  );
  for (const x of [width / 2 - 180, width / 2 + 180]) {
    part(
      ctx,
      c => {
        disc(c, [176, 178, 178], x, 232, 150, 56);
        disc(c, [206, 206, 200], x, 224, 150, 56);
        disc(c, [222, 221, 212], x, 224, 130, 48);
      },
      { depth: 6, rough: 0.03, outline: 1.4, outlineColor: [140, 140, 140] },
    );
  }
  grain(ctx, 0.4);
  tooth(ctx);
};

/** The gate of the risen sect on a beam of light. */
const risen: Draw = (ctx, { width }) => {
  const m = width / 2;
  const beam = ctx.createLinearGradient(0, 0, 0, width);
  beam.addColorStop(0, css([255, 226, 150], 0));
  beam.addColorStop(0.5, css([255, 236, 180], 0.75));
  beam.addColorStop(1, css([255, 244, 206], 0.1));
  ctx.fillStyle = beam;
  for (const half of [62, 42, 22]) ctx.fillRect(m - half, 0, half * 2, width);
  glow(ctx, m, 120, 116, [255, 226, 150], 0.8);
  hall(ctx, {
    x: m,
    y: 178,
    width: 124,
    height: 38,
    storeys: 2,
    terrace: 12,
    columns: 6,
    roof: [52, 100, 88],
    seed: 'risen',
  });
  part(
    ctx,
    c => {
      for (const [x, y, r] of rows('34,202,22 66,210,26 104,206,28 142,210,28 178,204,25 208,200,18'))
        disc(c, [246, 246, 238], x, y, r, r * 0.62);
    },
    { depth: 10, rough: 0.1, outline: 2, outlineColor: [150, 140, 120] },
  );
};

/** A stone gate; between its posts the light turns like water over a drain. */
const realmGate: Draw = (ctx, { width, height }) => {
  const m = width / 2;
  glow(ctx, m, 138, 128, [150, 190, 255], 0.85);
  const stone: Rgb = [150, 146, 156];
  const door = { x: m, y: 146, rx: 62, ry: 84 };
  for (const [scale, color] of [
    [1, [52, 66, 124]],
    [0.84, [84, 110, 190]],
    [0.6, [140, 176, 240]],
    [0.3, [236, 246, 255]],
  ] as [number, Rgb][])
    disc(ctx, color, door.x, door.y, door.rx * scale, door.ry * scale);
  for (let i = 0; i < 5; i++) {
    const spiral = Array.from({ length: 14 }, (_, n): Point => {
      const a = (i / 5) * Math.PI * 2 + n * 0.34;
      const reach = 1 - n / 15;
      return [door.x + Math.cos(a) * door.rx * reach, door.y + Math.sin(a) * door.ry * reach];
    });
    brush(ctx, spiral, {
      width: 9,
      color: i % 2 ? [214, 232, 255] : [186, 160, 240],
      alpha: 0.85,
      taper: [0.1, 0.7],
    });
  }
  part(
    ctx,
    c => {
      for (const side of [-1, 1]) {
        shape(
          c,
          stone,
          [
            [m + side * 62, 52],
            [m + side * 92, 48],
            [m + side * 98, 256],
            [m + side * 58, 256],
          ],
          true,
        );
        shape(
          c,
          lighter(stone, 0.15),
          [
            [m + side * 52, 246],
            [m + side * 106, 246],
            [m + side * 110, 268],
            [m + side * 48, 268],
          ],
          true,
        );
      }
      shape(
        c,
        lighter(stone, 0.1),
        [
          [m - 112, 34],
          [m, 22],
          [m + 112, 34],
          [m + 104, 62],
          [m - 104, 62],
        ],
        true,
      );
    },
    { depth: 9, rough: 0.5, scale: 16, outline: 3 },
  );
  for (const side of [-1, 1]) {
    for (let i = 0; i < 5; i++)
      brush(
        ctx,
        [
          [m + side * 72, 84 + i * 32],
          [m + side * 84, 92 + i * 32],
          [m + side * 72, 100 + i * 32],
        ],
        { width: 4, color: [170, 224, 255], taper: [0.1, 0.2] },
      );
  }
  wash(ctx, oval(m, height - 12, 100, 9), { color: ink, alpha: 0.3, seed: 'gate' });
};

export const places: Record<string, Draw> = {
  kunlun_arena_v1: arena,
  sect_upgrade_3: risen,
  secret_realm_gate_v2: realmGate,
};
