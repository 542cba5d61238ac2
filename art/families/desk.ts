import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, oval, pts, rows } from '../ink/brush';
import { at, disc, flame, shape, trigrams, yinYang } from '../ink/emblems';
import { type GradeLook, gradeLook } from '../ink/gradeLooks';
import { cinnabar, css, darker, goldLight, ink, lighter, mix, type Rgb } from '../ink/palette';
import { cloudCurl } from '../ink/plate';
import { type Sign, talismanSigns } from '../ink/signs';
import { glow, part } from '../ink/texture';

type Ctx = SKRSContext2D;
const body = { depth: 11, rough: 0.1, outline: 3, grain: 0.35 };

const graded =
  (paint: (ctx: Ctx, look: GradeLook) => void): Draw =>
  (ctx, { width, height, path }) => {
    const look = gradeLook(path);
    if (look.light) glow(ctx, width / 2, height * 0.55, width * 0.48, look.light, 0.3);
    at(ctx, width / 2, height * 0.92, width, c => paint(c, look));
  };

/** A round table with a turning disc; pins hold the lines of the array. */
const formationDesk = (ctx: Ctx, { metal, accent, inlay, light, rank }: GradeLook): void => {
  part(
    ctx,
    c => {
      shape(c, darker(metal, 0.25), pts('-16,0 -9,-12 -8,-30 8,-30 9,-12 16,0'));
      for (const side of [-1, 1])
        shape(
          c,
          darker(metal, 0.15),
          pts('26,-30 34,-28 31,-12 38,0 29,0 25,-12').map(([x, y]) => [x * side, y] as const),
        );
    },
    body,
  );
  part(
    ctx,
    c => {
      disc(c, darker(metal, 0.3), 0, -33, 46, 15);
      disc(c, metal, 0, -39, 46, 15);
      if (rank)
        for (const [x, y] of oval(0, -35, 45, 15, 24).slice(1, 12))
          disc(c, inlay, x, y + 1, rank > 2 ? 2.2 : 1.6);
    },
    body,
  );
  part(
    ctx,
    c => {
      disc(c, darker(accent, 0.35), 0, -42, 36, 11.5);
      c.save();
      c.translate(0, -42);
      c.scale(1, 0.32);
      at(c, 0, 0, 70, own => trigrams(own, lighter(rank > 2 ? inlay : goldLight, 0.3), darker(accent, 0.6)));
      c.restore();
    },
    { ...body, depth: 4, outline: 1.8 },
  );
  const pins = 3 + rank;
  const tips = oval(0, -43, 30, 9.4, pins, 0.5);
  const high = (i: number) => 15 + (i % 2) * 5 + rank;
  if (light) glow(ctx, 0, -52, 34, light, 0.7);
  for (let i = 0; i < pins; i++) {
    const [[ax, ay], [bx, by]] = [tips[i], tips[(i + 2) % pins]];
    brush(
      ctx,
      [
        [ax, ay - high(i)],
        [bx, by - high((i + 2) % pins)],
      ],
      { width: 1.2, color: light ?? cinnabar, alpha: 0.9, taper: [0, 0] },
    );
  }
  tips.forEach(([x, y], i) => {
    part(
      ctx,
      c => {
        c.fillStyle = css(lighter(metal, 0.3));
        c.fillRect(x - 0.9, y - high(i), 1.8, high(i));
        disc(c, rank > 1 ? inlay : cinnabar, x, y - high(i), 2.7);
      },
      { ...body, depth: 3, outline: 1.6 },
    );
  });
};

const talismanDesk = (ctx: Ctx, look: GradeLook): void => {
  const { metal, accent, inlay, rank, light } = look;
  const timber = mix(metal, [120, 72, 44], rank < 2 ? 0.55 : 0.15);
  part(
    ctx,
    c => {
      for (const side of [-1, 1])
        shape(
          c,
          darker(timber, 0.15),
          pts('30,-36 40,-36 38,-16 43,0 34,0 31,-14').map(([x, y]) => [x * side, y] as const),
        );
      shape(c, darker(timber, 0.35), pts('-32,-34 32,-34 30,-24 12,-21 0,-24 -12,-21 -30,-24'));
    },
    body,
  );
  part(
    ctx,
    c => {
      shape(c, timber, pts('-44,-52 44,-52 49,-38 -49,-38'), true);
      shape(c, darker(timber, 0.2), pts('-49,-38 49,-38 48,-33 -48,-33'), true);
      c.globalCompositeOperation = 'source-atop';
      if (rank) for (let x = -44; x <= 44; x += 8) disc(c, inlay, x, -35.5, rank > 2 ? 1.7 : 1.2);
    },
    body,
  );
  if (rank > 2)
    for (const side of [-1, 1]) cloudCurl(ctx, side * 36, -29, 7, rank === 5 ? accent : goldLight, 1.4, side);
  if (light) glow(ctx, -4, -54, 30, light, 0.75);
  part(
    ctx,
    c => {
      shape(c, [244, 212, 122], pts('-16,-50 8,-50 9,-40 -17,-40'), true);
      brush(c, pts('-11,-47 -3,-46 -10,-43 3,-43'), { width: 1.5, color: cinnabar });
    },
    { ...body, lit: false, outline: 1.6 },
  );
  part(
    ctx,
    c => {
      disc(c, darker(accent, 0.25), 26, -46, 8.4, 4);
      disc(c, ink, 26, -46.8, 6, 2.5);
    },
    { ...body, depth: 3, outline: 1.8 },
  );
  // Brushes hang from a small stand at the left.
  part(
    ctx,
    c => {
      c.fillStyle = css(darker(timber, 0.1));
      c.fillRect(-39, -76, 2, 28);
      c.fillRect(-21, -76, 2, 28);
      shape(c, darker(timber, 0.1), pts('-43,-78 -38,-75 -20,-75 -15,-78 -17,-73 -41,-73'));
    },
    { ...body, depth: 3, outline: 1.8 },
  );
  for (const [i, x] of [-34, -29, -24].entries()) {
    brush(
      ctx,
      [
        [x, -73],
        [x, -62],
      ],
      { width: 1.8, color: [[196, 150, 90], cinnabar, accent][i] as Rgb, taper: [0, 0] },
    );
    brush(
      ctx,
      [
        [x, -62],
        [x, -55],
      ],
      { width: 3, color: ink, taper: [0, 0.8] },
    );
  }
  part(
    ctx,
    c => {
      brush(c, pts('34,-46 30,-62 33,-82'), {
        width: 2.6,
        color: rank > 3 ? goldLight : [180, 128, 74],
        taper: [0, 0],
      });
      brush(c, pts('34,-46 35,-41'), { width: 3.4, color: ink, taper: [0, 0.6] });
    },
    { ...body, depth: 2, outline: 1.5 },
  );
  if (rank > 3) {
    ctx.save();
    ctx.translate(0, -64);
    yinYang(ctx, 6.5, lighter(metal, 0.7), darker(accent, 0.3));
    ctx.restore();
  }
};

/** A stone altar with its seal hovering over it. */
const altar =
  (color: Rgb, sign: Sign, more?: (ctx: Ctx) => void): Draw =>
  (ctx, { width, height }) =>
    at(ctx, width / 2, height * 0.92, width, c => {
      const stone: Rgb = [158, 152, 142];
      for (const [y, half, high] of rows('0,42,9 -9,34,9 -18,25,15')) {
        part(
          c,
          o => {
            shape(
              o,
              stone,
              [
                [-half, y],
                [-half * 0.94, y - high],
                [half * 0.94, y - high],
                [half, y],
              ],
              true,
            );
            o.fillStyle = css(lighter(stone, 0.45));
            o.fillRect(-half * 0.94, y - high, half * 1.88, 2.4);
          },
          { ...body, rough: 0.4, scale: 14 },
        );
      }
      part(c, o => shape(o, cinnabar, pts('-22,-33 22,-33 20,-25 8,-23 0,-26 -8,-23 -20,-25')), {
        ...body,
        depth: 4,
      });
      glow(c, 0, -60, 36, color, 0.85);
      part(
        c,
        o => {
          disc(o, goldLight, 0, -61, 24);
          disc(o, darker(color, 0.5), 0, -61, 21.4);
        },
        { ...body, depth: 5 },
      );
      at(c, 0, -61, 32, o => sign(o, lighter(color, 0.75)));
      more?.(c);
    });

const compass = (ctx: Ctx): void => {
  for (let i = 0; i < 4; i++)
    at(ctx, 0, -61, 100, c => shape(c, goldLight, pts('0,-29 3,-23 -3,-23'), true), (i / 4) * Math.PI * 2);
};

const altars: Record<string, Draw> = {
  attack: altar([226, 82, 50], talismanSigns.attack, c => {
    flame(c, -27, -46, 15);
    flame(c, 27, -46, 15);
  }),
  defense: altar([86, 140, 206], talismanSigns.guard),
  explore: altar([214, 168, 78], talismanSigns.explore, compass),
  movement: altar([98, 178, 132], talismanSigns.speed),
};

export const draw: Draw = (ctx, picture) => {
  const name = picture.path.split('_').at(-1)!;
  const painter =
    altars[name] ?? graded(picture.path.includes('/formation_desk') ? formationDesk : talismanDesk);
  return painter(ctx, picture);
};
