/*
 * Paints a square garden plot seen corner-on, bare or with herbs growing. The last part of the
 * picture's path picks a look and a state; `field` then has `stand` render what `raiseField`
 * builds, while `ploughed` colours the soil point by point. A look can add a marking on the soil,
 * lamps and a flat effect painted last. Random details start from fixed seeds, so the two states
 * of a look agree.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { rows, trace } from '../ink/brush';
import { createNoise, fbm, seeded } from '../ink/noise';
import { css, darker, goldLight, jadeLight, lighter, mix, type Rgb } from '../ink/palette';
import { glow, layer } from '../ink/texture';
import { masonry } from '../solid/hall';
import { stand } from '../solid/paintSolid';
import { herb, TIMBER } from '../solid/props';
import type { Coat, Solid } from '../solid/Solid';

type Ctx = SKRSContext2D;

/** Half-widths of the plot and of its soil, and the height of the bank behind it. */
const [SIDE, SOIL, BANK] = [33, 29, 13];

interface FieldLook {
  soil: Rgb;
  rim: Coat;
  edge: Rgb;
  leaf: Rgb;
  flower?: Rgb;
  /** The level's marking on the soil, with x and y in [-1, 1]. Undefined keeps the soil colour. */
  mark?: (x: number, y: number) => Rgb | undefined;
  /** Colour of the corner lamps. */
  lamps?: Rgb;
  /** Paints an effect over the plot, in pixels from its centre. */
  over?: (ctx: Ctx) => void;
}

/** Ploughed earth: ridges that catch the light, furrows between them. */
const ploughed = ({ soil, mark }: FieldLook): Coat => {
  const noise = createNoise('furrows');
  const [deep, bright] = [darker(soil, 0.62), lighter(soil, 0.16)];
  return (u, v) => {
    // A marking found for this point replaces the furrows altogether; undefined lets them show.
    // Note that y runs against v, from 1 down to -1.
    const [x, y] = [u * 2 - 1, 1 - v * 2];
    const marked = mark?.(x, y);
    if (marked) return marked;
    // Gives 1 in a furrow and 0 on a crest, with 3.5 periods per unit of x. Adding 10 keeps the
    // left side of % positive, because % keeps the sign. Without noise, x = 0 gives 0 after the
    // remainder and so 1, a furrow; x = 1/7 gives 0.5 and so 0, a crest.
    const ridge = Math.abs((((x + 0.02 * noise(y * 7, x * 3)) * 3.5 + 10) % 1) - 0.5) * 2;
    const clods = fbm(noise, x * 22, y * 22, 2);
    const height = 1 - ridge + clods * 0.55;
    return height < 0.42 ? mix(deep, soil, height * 1.5) : height > 0.78 ? mix(soil, bright, 0.8) : soil;
  };
};

const raiseField = (solid: Solid, look: FieldLook, isGrowing: boolean): void => {
  const { rim, edge, leaf, flower, lamps } = look;
  solid.box(-SIDE, -SIDE, 0, SIDE * 2, SIDE * 2, 5, rim, edge);
  solid.flat([-SOIL, SOIL, 5.2], [SOIL, SOIL, 5.2], [SOIL, -SOIL, 5.2], [-SOIL, -SOIL, 5.2], ploughed(look));
  // A retaining bank behind the plot. All plants stay below its top.
  solid.box(-SIDE, SOIL, 5, SIDE * 2, SIDE - SOIL, BANK - 5, rim, edge);
  solid.box(SOIL, -SIDE, 5, SIDE - SOIL, SIDE * 2, BANK - 5, rim, edge);
  // The lamps stand midway between SOIL and SIDE. The first corner has no bank, so its lamp starts
  // at height 5 and the other three on top of the bank.
  if (lamps)
    for (const [x, y, z] of rows(`-31,-31,5 31,-31,${BANK} -31,31,${BANK} 31,31,${BANK}`))
      solid.at({ x, y, z }, own => {
        own.box(-1.8, -1.8, 0, 3.6, 3.6, 7, edge, lighter(edge, 0.2));
        own.ball(0, 0, 9, 2.5, { coat: lamps, shines: true });
      });
  if (!isGrowing) return;
  const random = seeded('herbs');
  for (let i = 0; i < 7; i++)
    for (let k = 0; k < 7; k++) {
      // No draw depends on the look, so all looks share one planting pattern. The largest
      // coordinate is below 26.2, inside the soil's 29.
      const [x, y] = [-25 + i * 8.2 + random() * 2, -25 + k * 8.2 + random() * 2];
      const high = 8.4 + random() * 3;
      solid.at({ x, y, z: 5 }, own =>
        herb(
          own,
          high,
          random() < 0.5 ? leaf : lighter(leaf, 0.14),
          random() < 0.5 ? flower : undefined,
          i * 9 + k,
        ),
      );
    }
};

const field =
  (look: FieldLook, isGrowing: boolean): Draw =>
  (ctx, { width, height }) => {
    const paint = (own: Ctx, growing: boolean) =>
      stand(
        own,
        { x: width / 2, y: height * 0.6, size: width, turn: Math.PI / 4, shadow: 0, line: 1.4 },
        solid => raiseField(solid, look, growing),
      );
    paint(ctx, false);
    // The game swaps the bare and the growing picture, so both must have exactly the same outline.
    if (isGrowing) {
      // This mode keeps the alpha of the bare picture, so leaves that reach past its outline are
      // cut off. The growing plot is finished on its own layer first, and the mode is reset before
      // the effect, which may spread beyond the plot.
      ctx.globalCompositeOperation = 'source-atop';
      ctx.drawImage(
        layer(width, height, own => paint(own, true)),
        0,
        0,
      );
      ctx.globalCompositeOperation = 'source-over';
    }
    ctx.translate(width / 2, height * 0.54);
    look.over?.(ctx);
  };

/**
 * Eleven boards, each starting with a dark gap of 7 %. The factor 0.43 gives neighbours different
 * shades: boards 0, 1, 2 and 3 are darkened by 0, 0.086, 0.172 and 0.058.
 */
const planks: Coat = (u, v) =>
  (u * 11) % 1 < 0.07
    ? darker(TIMBER, 0.5)
    : darker(TIMBER, ((Math.floor(u * 11) * 0.43) % 1) * 0.2 + (v > 0.9 ? 0.2 : 0));
const wall = (stone: Rgb): Coat => masonry(stone, 12, 2);

/** Channels of water or light between the rows of herbs. */
const channels =
  (color: Rgb, half: number) =>
  (x: number, y: number): Rgb | undefined => {
    // Distance in y from the middle of the nearest channel; dividing by 1.5 undoes the scaling, so
    // `half` is in the same units as y. At x = 0 the middles lie at y = -1, -1/3, 1/3 and 1. There
    // y = 0.4 gives 0.067, still inside a half-width of 0.075.
    const from = Math.abs((((y + 0.1 * Math.sin(x * 4)) * 1.5 + 3) % 1) - 0.5) / 1.5;
    return from < half ? (from < half * 0.45 ? lighter(color, 0.5) : color) : undefined;
  };

const vein = createNoise('veins of the earth');

const looks: Record<string, FieldLook> = {
  qingmu: { soil: [146, 108, 76], rim: planks, edge: lighter(TIMBER, 0.24), leaf: [98, 150, 84] },
  yunlu: {
    soil: [134, 112, 88],
    rim: wall([186, 184, 170]),
    edge: [214, 210, 194],
    leaf: [104, 160, 122],
    flower: [226, 240, 248],
    mark: channels([126, 184, 204], 0.075),
    over: ctx => {
      for (const [x, y, r] of rows('-96,-4,46 84,14,50 10,44,44 20,-34,40'))
        glow(ctx, x, y, r, [248, 252, 252], 0.7);
    },
  },
  juling: {
    soil: [116, 104, 100],
    rim: wall([166, 168, 174]),
    edge: [196, 198, 202],
    leaf: [84, 152, 132],
    flower: [164, 238, 242],
    mark: channels([96, 206, 218], 0.035),
    lamps: [184, 246, 248],
    over: ctx => {
      for (const [x, y] of rows('-140,-52 0,20 140,-52 0,-100')) glow(ctx, x, y, 32, [150, 236, 242], 0.7);
    },
  },
  dimai: {
    soil: [112, 82, 64],
    rim: wall([178, 140, 96]),
    edge: [204, 168, 118],
    leaf: [132, 156, 76],
    flower: [252, 204, 104],
    mark: (x, y) => {
      // The veins follow the lines where the noise crosses zero: a pale core within 0.02, an
      // orange border up to 0.05.
      const near = Math.abs(fbm(vein, x * 1.5 + 3, y * 1.5, 2));
      return near < 0.02 ? [255, 236, 170] : near < 0.05 ? [236, 156, 60] : undefined;
    },
    over: ctx => glow(ctx, 0, -4, 120, [246, 186, 92], 0.26),
  },
  sishi: {
    soil: [140, 108, 80],
    rim: wall([206, 180, 128]),
    edge: [226, 204, 156],
    leaf: [104, 154, 88],
    flower: [244, 176, 184],
    mark: (x, y) => {
      if (Math.abs(x) < 0.05 || Math.abs(y) < 0.05) return goldLight;
      // Spring, summer, autumn and winter lie side by side.
      const season: Rgb =
        x < 0 ? (y > 0 ? [206, 150, 156] : [214, 222, 226]) : y > 0 ? [126, 160, 104] : [210, 150, 84];
      // This marking has a colour for each point, so the ploughed furrows never show here and it
      // draws its own at the same spacing.
      return (x * 3.5 + 10) % 1 < 0.26 ? darker(season, 0.24) : season;
    },
  },
  wanchun: {
    soil: [132, 108, 82],
    rim: wall(jadeLight),
    edge: lighter(jadeLight, 0.34),
    leaf: [86, 160, 106],
    flower: [250, 162, 184],
    lamps: [252, 222, 230],
    over: ctx => {
      // Seeded anew on each call, so the petals lie in the same places in the bare and the growing
      // picture.
      const random = seeded('petals');
      for (let i = 0; i < 26; i++) {
        const [x, y, turn] = [(random() - 0.5) * 250, -50 + random() * 80, random() * 3];
        const petal = rows('-5,0 0,-2.6 5,0.4 0,2.6').map(
          ([px, py]) =>
            [
              x + px * Math.cos(turn) - py * Math.sin(turn),
              y + px * Math.sin(turn) + py * Math.cos(turn),
            ] as const,
        );
        trace(ctx, petal);
        ctx.fillStyle = css(random() < 0.5 ? [250, 178, 196] : [255, 230, 236]);
        ctx.fill();
      }
    },
  },
};

const ricePlot = field(
  { soil: [136, 128, 84], rim: wall([186, 168, 118]), edge: [206, 190, 140], leaf: [134, 176, 84] },
  true,
);

/**
 * The first part of the file name selects the look and the third must be `growing` to plant it;
 * the second is ignored. A name without a look gets the rice plot, which is planted whatever the
 * state.
 */
export const draw: Draw = (ctx, picture) => {
  const [name, , state] = picture.path.split('/').at(-1)!.split('_');
  return (looks[name] ? field(looks[name], state === 'growing') : ricePlot)(ctx, picture);
};
