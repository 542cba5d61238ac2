import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, type Point, pts } from '../ink/brush';
import { at, disc, flame, shape, yinYang } from '../ink/emblems';
import { type GradeLook, gradeLook } from '../ink/gradeLooks';
import { css, darker, goldLight, ink, lighter, type Rgb } from '../ink/palette';
import { cloudCurl } from '../ink/plate';
import { glow, part } from '../ink/texture';

type Ctx = SKRSContext2D;
const body = { depth: 16, rough: 0.08, outline: 3, grain: 0.35, strength: 0.95 };

/** Base line at y = 0 and 100 units for the width of the picture. */
const standing = (paint: (ctx: Ctx, look: GradeLook) => void): Draw => {
  return (ctx, { width, height, path }) => {
    const look = gradeLook(path);
    if (look.light) glow(ctx, width / 2, height * 0.55, width * 0.48, look.light, 0.3);
    at(ctx, width / 2, height * 0.92, width * 0.95, c => paint(c, look));
  };
};

/** Veins, gems and marks that a grade adds to a round belly. */
const adorn = (c: Ctx, { rank, inlay, accent, metal }: GradeLook, y: number, half: number): void => {
  c.fillStyle = css(darker(metal, 0.45));
  for (const band of [-13, 13]) c.fillRect(-half - 4, y + band, half * 2 + 8, 2);
  if (rank === 1 || rank === 5) {
    const veins: Point[][] = [pts('-26,-8 -16,2 -20,10'), pts('24,-9 16,0 21,9'), pts('-8,10 0,4 9,11')];
    for (const vein of veins)
      brush(
        c,
        vein.map(([vx, vy]) => [vx, vy + y] as const),
        { width: 3, color: inlay, taper: [0.1, 0.5] },
      );
  }
  if (rank === 2 || rank === 3) {
    for (const x of [-22, -11, 0, 11, 22]) {
      disc(c, darker(accent, 0.4), x, y, 4.2);
      disc(c, inlay, x, y, 2.9);
    }
  }
  if (rank > 3) {
    c.save();
    c.translate(0, y);
    yinYang(c, 9.5, lighter(metal, 0.6), rank === 4 ? inlay : accent);
    c.restore();
    for (const side of [-1, 1])
      cloudCurl(c, side * 22, y + 1, 8.5, rank === 4 ? darker(inlay, 0.1) : accent, 1.5, side);
  }
};

const pillFurnace = (ctx: Ctx, look: GradeLook): void => {
  const { metal, rank, accent, inlay } = look;
  part(
    ctx,
    c => {
      for (const side of [-1, 1])
        shape(
          c,
          darker(metal, 0.12),
          pts('24,-26 16,-20 19,-8 25,0 33,0 30,-12 33,-26').map(([x, y]) => [x * side, y] as const),
        );
      shape(c, darker(metal, 0.32), pts('-6,-20 6,-20 5,-1 -5,-1'));
    },
    body,
  );
  for (const side of [-1, 1]) {
    part(
      ctx,
      c => {
        c.strokeStyle = css(metal);
        c.lineWidth = 4.6;
        c.beginPath();
        c.ellipse(side * 38, -52, 6.5, 9, 0, 0, 7);
        c.stroke();
        if (rank > 2)
          brush(
            c,
            [
              [side * 38, -61],
              [side * 45, -68],
              [side * 40, -74],
            ],
            { width: 5, color: metal, taper: [0, 0.6] },
          );
      },
      body,
    );
  }
  part(
    ctx,
    c => {
      shape(c, metal, pts('-34,-54 0,-58 34,-54 39,-38 32,-22 14,-14 -14,-14 -32,-22 -39,-38'));
      c.globalCompositeOperation = 'source-atop';
      adorn(c, look, -36, 38);
    },
    body,
  );
  part(
    ctx,
    c => {
      shape(c, lighter(metal, 0.1), pts('-32,-56 -24,-67 -10,-73 10,-73 24,-67 32,-56 0,-53'));
      c.fillStyle = css(rank ? accent : darker(metal, 0.4));
      c.fillRect(-29, -60, 58, 2.6);
      // Vapour leaves through the openings of the lid.
      for (const x of [-13, 0, 13]) disc(c, rank > 1 ? inlay : ink, x, -65.5, 2.4, 3);
    },
    body,
  );
  part(
    ctx,
    c => {
      const knob: Rgb = rank > 2 ? goldLight : lighter(metal, 0.2);
      disc(c, knob, 0, -76, 5);
      if (rank > 1) disc(c, knob, 0, -83, 3.4);
      if (rank > 3) flame(c, 0, -84, 12, look.light, [255, 250, 220]);
    },
    { ...body, depth: 6 },
  );
};

const smelter = (ctx: Ctx, look: GradeLook): void => {
  const { metal, rank, accent } = look;
  part(
    ctx,
    c => {
      shape(c, [126, 82, 52], pts('-49,-4 -49,-26 -30,-32 -28,-2'), true);
      c.fillStyle = css(darker([126, 82, 52], 0.45));
      for (const x of [-45, -40, -35]) c.fillRect(x, -29, 1.8, 26);
      c.fillStyle = css([156, 112, 70]);
      c.fillRect(-50, -38, 3, 16);
    },
    body,
  );
  part(
    ctx,
    c => {
      shape(c, darker(metal, 0.2), pts('16,-62 34,-62 32,-84 18,-84'), true);
      c.fillStyle = css(accent);
      c.fillRect(15, -86, 20, 4);
    },
    body,
  );
  part(
    ctx,
    c => {
      shape(c, metal, pts('-32,0 -34,-34 -26,-56 -8,-68 18,-68 36,-56 44,-34 42,0'), true);
      c.globalCompositeOperation = 'source-atop';
      c.fillStyle = css(darker(metal, 0.45));
      c.fillRect(-40, -13, 90, 2);
      c.fillRect(-40, -52, 90, 2);
      if (rank) {
        c.fillStyle = css(look.inlay);
        for (let x = -28; x < 42; x += 9) disc(c, look.inlay, x, -57, rank > 2 ? 2.6 : 1.9);
      }
      if (rank > 3) {
        c.save();
        c.translate(5, -61);
        yinYang(c, 5.5, lighter(metal, 0.6), accent);
        c.restore();
      }
      if (rank === 1)
        for (const vein of [pts('-30,-20 -24,-34 -28,-46'), pts('40,-20 34,-32 38,-46')])
          brush(c, vein, { width: 3, color: look.inlay, taper: [0.1, 0.5] });
    },
    { ...body, rough: 0.2 },
  );
  part(
    ctx,
    c => {
      c.fillStyle = css([46, 24, 20]);
      c.beginPath();
      c.arc(5, -27, 19, Math.PI, 0);
      c.lineTo(24, -8);
      c.lineTo(-14, -8);
      c.fill();
    },
    { ...body, lit: false },
  );
  glow(ctx, 5, -22, 28, [255, 140, 50], 0.9);
  const hot = look.light && rank !== 4 ? look.light : ([255, 214, 110] as Rgb);
  for (const [x, size] of [
    [-4, 19],
    [14, 18],
    [5, 26],
  ])
    flame(ctx, x, -8, size, [236, 96, 36], hot);
  part(ctx, c => shape(c, darker(metal, 0.3), pts('-18,-9 28,-9 31,-4 -21,-4'), true), { ...body, depth: 4 });
};

export const draw: Draw = (ctx, picture) =>
  standing(picture.path.includes('/refining_furnace') ? smelter : pillFurnace)(ctx, picture);
