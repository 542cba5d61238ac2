/*
 * Builds one of two desks as a solid model and paints it standing on the ground. The picture's
 * path decides both the desk and its grade look, whose colours, rank and optional light then steer
 * the details. Higher ranks add pins, studs, inlay or floating paper, and a light puts a glow
 * behind the desk. In the models z points up from the floor, and parts are placed by fixed heights
 * that have to agree with each other.
 */
import type { Draw } from '../families';
import { type Point, pts, rows } from '../ink/brush';
import { at, trigrams } from '../ink/emblems';
import { type GradeLook, gradeLook } from '../ink/gradeLooks';
import { cinnabar, css, darker, goldLight, ink, lighter, mix, type Rgb } from '../ink/palette';
import { glow, layer } from '../ink/texture';
import { stand } from '../solid/paintSolid';
import { printed, spell, TIMBER } from '../solid/props';
import type { Coat, Look, Solid, Vec } from '../solid/Solid';

/** The desk top is mostly timber at the lower grades, since bare metal wouldn't look like a writing surface. */
const boardOf = ({ metal, rank }: GradeLook): Rgb => mix(metal, TIMBER, rank < 2 ? 0.55 : 0.1);
/**
 * Above rank 2 the fittings take a fixed gold, whatever the grade's metal.
 */
const fittingOf = ({ metal, rank }: GradeLook): Rgb => (rank > 2 ? [222, 184, 110] : lighter(metal, 0.24));

/** A curved leg that ends in a paw. */
const leg = (solid: Solid, x: number, y: number, height: number, look: Coat): void => {
  // The signs make a leg bend away from the desk's centre, less in depth than sideways. A leg at
  // (25, 20) ends at about (28.2, 22.2). Its radius narrows from 2.9 to 1.8 a little past the
  // middle, then swells to 2.4 at the foot.
  const [dx, dy] = [Math.sign(x), Math.sign(y) * 0.7];
  solid.rod(
    [
      [x, y, height],
      [x + dx * 2.6, y + dy * 2.6, height * 0.72],
      [x + dx * 0.6, y + dy * 0.6, height * 0.3],
      [x + dx * 3.2, y + dy * 3.2, 1.4],
    ],
    t => 2.9 - 1.1 * Math.sin(t * Math.PI * 0.85),
    look,
    12,
  );
  solid.ball(x + dx * 3.6, y + dy * 3.6, 1.7, 2.4, look, 1.7);
};

/** A round table with a turning disc; pins hold the lines of the array. */
const formationDesk = (solid: Solid, look: GradeLook): void => {
  const { accent, inlay, light, rank } = look;
  const [board, fitting] = [boardOf(look), fittingOf(look)];
  for (const [x, y] of rows('-25,-20 25,-20 -25,20 25,20')) leg(solid, x, y, 23, darker(board, 0.1));
  solid.turned(pts('35,22 39,23 39,28 41,28.4 41,31 35,31'), (_u, v) => (v > 0.55 ? fitting : board), 64);
  const dial = layer(420, 420, ctx => {
    ctx.fillStyle = css(darker(accent, 0.5));
    ctx.fillRect(0, 0, 420, 420);
    const line = lighter(rank > 2 ? inlay : goldLight, 0.2);
    ctx.strokeStyle = css(line);
    ctx.lineWidth = 5;
    // An end angle of 7 exceeds a full turn, so the rings close.
    for (const r of [196, 182]) {
      ctx.beginPath();
      ctx.ellipse(210, 210, r, r, 0, 0, 7);
      ctx.stroke();
    }
    at(ctx, 210, 210, 330, own => trigrams(own, line, darker(accent, 0.6)));
  });
  // The radius of 35 matches the inner edge of the table's rim, and the disc starts at that rim's
  // height of 31. Change them together, or a gap or overlap appears.
  const round = Array.from({ length: 60 }, (_, i): Point => {
    const a = (i / 60) * Math.PI * 2;
    return [Math.cos(a) * 35, Math.sin(a) * 35];
  });
  solid.slab(round, 31, 32.4, fitting, printed(dial));
  const pins = 3 + rank;
  // Pins stand in a circle of radius 27, alternately 46 and 52 high plus the rank. The index must
  // already be wrapped, because the height depends on whether it is odd: with five pins, index 5
  // has the angle of pin 0 but would be 6 too high.
  const tip = (i: number): Vec => {
    const a = (i / pins) * Math.PI * 2 - 1.3;
    return [Math.cos(a) * 27, Math.sin(a) * 27, 46 + (i % 2) * 6 + rank];
  };
  const thread: Look = { coat: light ?? cinnabar, shines: true };
  for (let i = 0; i < pins; i++) {
    const [x, y, z] = tip(i);
    solid.rod(
      [
        [x, y, 32],
        [x, y, z],
      ],
      0.8,
      fitting,
      8,
    );
    solid.ball(x, y, z, 2.1, light ? { coat: lighter(inlay, 0.2), shines: true } : rank ? inlay : cinnabar);
    // Joining a pin to the next but one makes a triangle from three pins, a five-pointed star from
    // five and two triangles from six.
    solid.rod([[x, y, z], tip((i + 2) % pins)], 0.36, thread, 5);
  }
  if (rank > 1)
    for (let i = 0; i < 16; i++) {
      // The studs are centred 0.4 outside the table's wall of radius 39, so they sit partly sunk
      // in it.
      const a = (i / 16) * Math.PI * 2;
      solid.ball(
        Math.cos(a) * 39.4,
        Math.sin(a) * 39.4,
        25.4,
        1.3,
        light ? { coat: inlay, shines: true } : inlay,
      );
    }
};

/** An upright writing brush, tip down. */
const writingBrush = (solid: Solid, [x, y, z]: Vec, long: number, handle: Rgb, lean = 0): void => {
  // The origin is the brush's tip, and the sizes follow its length. The handle starts at 0.24 of
  // the length, slightly below the top of the hair at 0.26, so no gap shows. The hair tapers to
  // nothing at the tip.
  solid.at({ x, y, z, lean }, own => {
    own.rod(
      [
        [0, 0, long * 0.24],
        [0, 0, long],
      ],
      long * 0.026,
      handle,
      8,
    );
    own.rod(
      [
        [0, 0, long * 0.26],
        [0, 0, long * 0.13],
        [0, 0, 0],
      ],
      t => long * 0.05 * (1 - t ** 2),
      ink,
      10,
    );
  });
};

/**
 * A long desk with paper, an ink dish and a brush stand. Its legs end at 27, inside the apron that
 * spans 24 to 29, and the top rests on that apron.
 */
const talismanDesk = (solid: Solid, look: GradeLook): void => {
  const { accent, inlay, rank, light } = look;
  const [board, fitting] = [boardOf(look), fittingOf(look)];
  for (const [x, y] of rows('-36,-13 36,-13 -36,13 36,13')) leg(solid, x, y, 27, darker(board, 0.1));
  solid.box(-38, -15, 24, 76, 30, 5, (u, v) =>
    rank > 1 && Math.abs(v - 0.5) < 0.2 && (u * 12) % 1 < 0.5 ? inlay : darker(board, 0.2),
  );
  // The border takes the fitting colour and the inside is split into five planks. The remainder
  // gives them factors of 0, 0.6, 0.2, 0.8 and 0.4, so neighbouring planks differ in shade.
  solid.box(-44, -19, 29, 88, 38, 3, fitting, (u, v) =>
    u < 0.02 || u > 0.98 || v < 0.04 || v > 0.96
      ? fitting
      : darker(board, 0.08 * ((Math.floor(v * 5) * 0.6) % 1)),
  );
  // This is the upper face of the top, 29 plus its thickness of 3, and it has to follow any change
  // there.
  const top = 32;
  // Blank sheets, and one with writing.
  solid.at({ x: -4, y: -4, z: top }, own => {
    for (const [i, turn] of [0.12, -0.07].entries())
      own.at({ turn, z: 0.3 + i * 0.5 }, one =>
        one.flat([-8, 12, 0], [8, 12, 0], [8, -12, 0], [-8, -12, 0], i ? spell(7) : [242, 226, 178]),
      );
    if (rank > 1)
      // At the higher grades the paper floats.
      for (const [i, x] of [-11, 0, 11].entries())
        own.at({ x, y: 10, z: 21 + (i % 2) * 4, lean: x * 0.012 }, one =>
          one.sheet(
            (u, v): Vec => [(u - 0.5) * 7.4, Math.sin(v * 4 + i) * 0.8, (0.5 - v) * 15],
            3,
            8,
            spell(i + 11),
          ),
        );
  });
  solid.at({ x: 24, y: -5, z: top }, own => {
    own.turned(
      pts('8,0 8.4,2.6 6.6,2.6 6,1.4 0.1,1.3'),
      (_u, v) => (v > 0.5 ? [38, 34, 34] : darker(accent, 0.2)),
      30,
    );
    writingBrush(own, [1, 0, 1.4], 25, rank > 3 ? goldLight : [190, 140, 84], 0.32);
  });
  solid.at({ x: -31, y: 3, z: top }, own => {
    for (const x of [-7, 7])
      own.rod(
        [
          [x, 0, 0],
          [x, 0, 21],
        ],
        0.9,
        board,
        8,
      );
    own.rod(
      [
        [-10, 0, 22.6],
        [-7, 0, 21],
        [7, 0, 21],
        [10, 0, 22.6],
      ],
      1.1,
      fitting,
      8,
    );
    // Brushes 14 long with tips at 6.4 end at 20.4, which meets the underside of the bar at 21.
    for (const [i, x] of [-4, 0, 4].entries())
      writingBrush(own, [x, -0.6, 6.4], 14, ([[206, 160, 98], cinnabar, accent] as Rgb[])[i]);
  });
  // The position repeats the brush stand's offset, so move both together. The ball's lowest point,
  // 54.4, just clears the bar.
  if (light) solid.ball(-31, 3, 57, 2.6, { coat: lighter(inlay, 0.4), shines: true });
};

const graded =
  (raise: (solid: Solid, look: GradeLook) => void): Draw =>
  (ctx, { width, height, path }) => {
    const look = gradeLook(path);
    // The glow has to be painted before the desk to lie behind it.
    if (look.light) glow(ctx, width / 2, height * 0.5, width * 0.48, look.light, 0.36);
    const turn = 0.2;
    stand(ctx, { x: width / 2, y: height * 0.84, size: width, turn, shadow: 0.26, line: 1.5 }, solid =>
      raise(solid, look),
    );
  };

/**
 * A path without the formation desk's name gets the talisman desk, with no error for an unknown
 * one.
 */
export const draw: Draw = (ctx, picture) =>
  graded(picture.path.includes('/formation_desk') ? formationDesk : talismanDesk)(ctx, picture);
