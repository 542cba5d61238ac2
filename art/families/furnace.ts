/*
 * Paints two kinds of furnace as solids, a three-legged pill furnace and a brick smelter, chosen
 * by the picture's path. `gradeLook` turns the same path into colours and a rank, and the rank
 * decides which ornaments each builder adds. `draw` works from back to front: a glow for looks
 * that have a light, then the solid, then for the smelter a flat fire with its own glow. Profiles
 * are lists of radius and height, from the bottom up.
 */
import type { Draw } from '../families';
import { type Point, pts } from '../ink/brush';
import { yinYang } from '../ink/emblems';
import { fire } from '../ink/fire';
import { type GradeLook, gradeLook } from '../ink/gradeLooks';
import { css, darker, goldLight, lighter, mix, type Rgb } from '../ink/palette';
import { glow, layer } from '../ink/texture';
import { masonry } from '../solid/hall';
import { stand } from '../solid/paintSolid';
import { printed, TIMBER } from '../solid/props';
import { upright } from '../solid/relics';
import type { Coat, Look, Solid, Vec } from '../solid/Solid';

/** A row of studs or gems around the furnace's belly. */
const studs = (
  solid: Solid,
  radius: number,
  z: number,
  count: number,
  size: number,
  look: Look | Coat,
): void => {
  for (let i = 0; i < count; i++) {
    // The half step leaves the front free between two studs. With 12 of them, the first sits at
    // -75 degrees and the last at -105, on either side of the front at -90.
    const a = ((i + 0.5) / count) * Math.PI * 2 - Math.PI / 2;
    solid.ball(Math.cos(a) * radius, Math.sin(a) * radius, z, size, look);
  }
};

/** The yin-yang symbol on a round plate that faces the viewer. */
const yinYangPlate = (solid: Solid, radius: number, light: Rgb, dark: Rgb): void => {
  // The symbol is painted flat at 160 pixels and then printed on the disc. The dark fill covers
  // the area around the symbol's radius of 70, so no part of the print is empty.
  const sign = layer(160, 160, ctx => {
    ctx.fillStyle = css(dark);
    ctx.fillRect(0, 0, 160, 160);
    ctx.translate(80, 80);
    yinYang(ctx, 70, light, dark);
  });
  const round = Array.from({ length: 32 }, (_, i): Point => {
    const a = (i / 32) * Math.PI * 2;
    return [Math.cos(a) * radius, Math.sin(a) * radius];
  });
  upright(solid, own => own.slab(round, -1, 1.2, goldLight, printed(sign)));
};

/** Chased bronze: higher grades get more bands, veins and scrolls. */
const chased = ({ metal, inlay, rank }: GradeLook): Coat => {
  const [deep, bright] = [darker(metal, 0.34), lighter(metal, 0.3)];
  return (u, v) => {
    // Two grooves at 0.3 and 0.8 bound the belly. Outside them the metal stays plain at each rank.
    if (Math.abs(v - 0.3) < 0.012 || Math.abs(v - 0.8) < 0.012) return deep;
    if (v < 0.3 || v > 0.8) return metal;
    // Stretches the belly to a range from 0 to 1, so v = 0.55 becomes t = 0.5, where rank 0 has
    // its single groove.
    const t = (v - 0.3) / 0.5;
    if (rank === 0) return Math.abs(t - 0.5) < 0.04 ? deep : metal;
    if (rank === 1) {
      // Red veins in the bronze.
      const vein = Math.abs(
        Math.sin(u * 34 + Math.sin(t * 6 + u * 20) * 1.6) + 0.5 * Math.sin(t * 9 + u * 50),
      );
      return vein < 0.13 ? inlay : metal;
    }
    // A fret pattern around the belly.
    const [x, y] = [(u * 18) % 1, t];
    // Two border lines and, 18 times around, a squared hook: from the line at 0.14 along x = 0.12,
    // across at 0.66, back along x = 0.66 and inwards at 0.36. Neighbouring strokes overlap so
    // that the corners close.
    const fret =
      Math.abs(y - 0.14) < 0.05 ||
      Math.abs(y - 0.86) < 0.05 ||
      (Math.abs(x - 0.12) < 0.06 && y > 0.14 && y < 0.7) ||
      (Math.abs(y - 0.66) < 0.06 && x > 0.12 && x < 0.72) ||
      (Math.abs(x - 0.66) < 0.06 && y > 0.34 && y < 0.7) ||
      (Math.abs(y - 0.36) < 0.06 && x > 0.36 && x < 0.7);
    return fret ? (rank > 3 ? mix(inlay, metal, 0.3) : rank === 2 ? inlay : bright) : metal;
  };
};

const shining = (coat: Rgb) => ({ coat, shines: true });

const pillFurnace = (solid: Solid, look: GradeLook): void => {
  const { metal, inlay, rank, light } = look;
  const trim = rank > 2 ? mix(goldLight, [196, 148, 70], 0.45) : lighter(metal, 0.16);
  // Three legs, 120 degrees apart, with the first pointing to the front. Each starts at radius 18
  // inside the belly, which hides the joint, and thins from 6.4 to 3.8 at the foot.
  for (let i = 0; i < 3; i++) {
    const a = (i / 3) * Math.PI * 2 - Math.PI / 2;
    const [c, s] = [Math.cos(a), Math.sin(a)];
    const at = (r: number, z: number): Vec => [c * r, s * r, z];
    solid.rod(
      [at(18, 22), at(24, 15), at(22.5, 7), at(25, 2), at(27, 0)],
      t => 6.4 - t * 2.6,
      rank > 1 ? trim : metal,
      12,
    );
    if (rank > 1)
      solid.at({ x: c * 27, y: s * 27, z: 14 }, own =>
        own.ball(0, 0, 0, 2.2, light ? shining(inlay) : inlay),
      );
  }
  solid.turned(pts('6,15 20,17 29,24 33,33 33.4,40 31,47 27,52 26,54'), chased(look), 60);
  solid.turned(pts('26,53 31,53.4 31,56.4 27.4,57'), trim, 48);
  for (const side of [-1, 1]) {
    solid.rod(
      Array.from({ length: 11 }, (_, i): Vec => {
        // Half an ellipse: the handle leaves at height 41, is widest at 39.6 from the axis at
        // height 50, and returns at 59.
        const a = (i / 10) * Math.PI;
        return [side * (29.6 + Math.sin(a) * 10), 0, 47 - Math.cos(a) * 9 + 3];
      }),
      2.4,
      trim,
      10,
    );
    // At the higher grades the handles end in horns.
    if (rank > 2)
      solid.rod(
        [
          [side * 38, 0, 56],
          [side * 43, 0, 63],
          [side * 41, 0, 71],
          [side * 36, 0, 73],
        ] as Vec[],
        t => 2.4 * (1 - t * 0.8),
        trim,
        10,
      );
  }
  // Fourteen windows around the lid, each taking up 40 % of its share. They glow in the inlay
  // colour if the look has a light and are dark holes otherwise.
  const openings: Coat = (u, v) =>
    v > 0.25 && v < 0.7 && Math.abs(((u * 14) % 1) - 0.5) < 0.2
      ? light
        ? lighter(inlay, 0.3)
        : darker(metal, 0.72)
      : lighter(metal, 0.08);
  solid.turned(pts('27.4,57 25,61 20,66 13,70 8,71.6'), openings, 56);
  // Both tops start at or just below the end of the lid at 71.6, so no gap shows. The knob ends at
  // 80.4, the second lid with its ball at 88.4.
  if (rank < 2) {
    solid.turned(pts('8,71.6 3,72.4 2.4,74'), trim, 24);
    solid.ball(0, 0, 76.6, 3.8, trim);
  } else {
    // A second lid, like the roof of a pagoda.
    solid.turned(pts('7,71 6.4,76 13,75.4 13,77 7,81 3,83.4'), trim, 32);
    solid.ball(0, 0, 85.4, 3, rank > 3 ? shining(mix(inlay, [255, 246, 214], 0.5)) : trim);
  }
  if (rank > 1) studs(solid, 29.2, 49, 12, 1.6, light ? shining(lighter(inlay, 0.2)) : inlay);
  // The belly's radius is about 33.2 at this height, so a distance of 34 puts the plate just in
  // front of it.
  if (rank > 3)
    solid.at({ y: -34, z: 36 }, own => yinYangPlate(own, 8.4, lighter(metal, 0.7), darker(inlay, 0.2)));
};

const smelter = (solid: Solid, look: GradeLook): void => {
  const { metal, inlay, rank, accent, light } = look;
  const brick = masonry(rank ? metal : [168, 140, 112], 22, 9);
  const iron = rank > 2 ? mix(goldLight, [190, 142, 70], 0.5) : darker(metal, 0.42);
  solid.turned(pts('31,0 32,4 31,5'), iron, 48);
  solid.turned(pts('30,4 31,20 28,34 21,46 14,54 11.6,60'), brick, 56);
  // These pairs are height first and radius second, unlike the profiles. The hoops have to be
  // slightly wider than the bricks, which measure about 30.8 and 21 there.
  for (const [z, r] of pts('21,31.4 46,21.8'))
    solid.turned(
      [
        [r, z - 1.2],
        [r + 1, z],
        [r, z + 1.2],
      ],
      iron,
      48,
    );
  solid.turned(pts('11.4,60 11,76 13,76 13,79 8.6,79'), rank ? darker(metal, 0.12) : [140, 112, 92], 32);
  // Rank 4 keeps the warm fire colours even if its look has a light; the mouth below and the fire
  // in `draw` make the same exception.
  const heart: Rgb = light && rank !== 4 ? lighter(light, 0.4) : [255, 238, 170];
  const arch = (grow: number, y: number, coat: Coat, shines: boolean) =>
    solid.sheet(
      (u, v): Vec => {
        // u sweeps the half ellipse from left to right and v goes from the middle of its base to
        // the edge. With no growth, u = 0.5 and v = 1 give the top at x = 0, z = 22.
        const a = Math.PI * u;
        const [x, z] = [-Math.cos(a) * (11 + grow) * v, 5 + Math.sin(a) * (17 + grow) * v];
        return [x, y - (1 - v) * 0.2, z];
      },
      22,
      5,
      { coat, shines },
    );
  // The iron arch is 2.6 larger and stands 1 behind the glowing mouth, so its edge remains visible
  // as a frame.
  arch(2.6, -31.6, iron, false);
  arch(
    0,
    -32.6,
    (_u, v) => mix(heart, light && rank !== 4 ? light : [236, 104, 40], Math.min(1, v * 1.1)),
    true,
  );
  // Bellows at the side.
  solid.at({ x: -38, y: -8 }, own => {
    const leather: Coat = (u, v) => ((u * 5) % 1 < 0.3 || v < 0.1 ? darker(TIMBER, 0.5) : TIMBER);
    own.box(-9, -6, 0, 16, 12, 15, leather, lighter(TIMBER, 0.2));
    own.rod(
      [
        [-9, 0, 11],
        [-15, 0, 11],
        [-15, 0, 17],
      ] as Vec[],
      1,
      darker(TIMBER, 0.3),
      8,
    );
  });
  if (rank) studs(solid, 29, 28, 12, rank > 1 ? 1.9 : 1.4, light ? shining(lighter(inlay, 0.2)) : inlay);
  if (rank > 3)
    solid.at({ y: -27, z: 38 }, own => yinYangPlate(own, 6.6, lighter(metal, 0.7), darker(accent, 0.2)));
};

export const draw: Draw = (ctx, { width, height, path }) => {
  const look = gradeLook(path);
  const isSmelter = path.includes('/refining_furnace');
  if (look.light) glow(ctx, width / 2, height * 0.56, width * 0.48, look.light, 0.32);
  // The smelter stands right of the middle because its bellows reach 53 to the left, while its
  // base extends 32.
  const style = {
    x: width * (isSmelter ? 0.54 : 0.5),
    y: height * 0.85,
    size: width,
    shadow: 0.26,
    line: 1.5,
  };
  stand(ctx, style, solid => (isSmelter ? smelter : pillFurnace)(solid, look));
  if (isSmelter) {
    const heat =
      look.light && look.rank !== 4
        ? ([[255, 252, 236], lighter(look.light, 0.3), look.light] as const)
        : undefined;
    // Painted after the solid, so the flames lie in front of the furnace.
    fire(ctx, { x: style.x, y: height * 0.925, width: 52, height: 46, heat, seed: 'smelter' });
    glow(ctx, style.x, height * 0.87, 60, look.light ?? [255, 150, 60], 0.4);
  }
};
