/*
 * Paints the places where things are offered or set down: altars with a hovering seal, their
 * vacant counterparts and a washing pool. `altar` and `vacant` both return a painter that hands a
 * builder to `stand`, and `raiseAltar` serves both, so the stonework of a filled and an empty
 * altar comes from the same code. Builders nest `at` frames, which means offsets add up from the
 * ground. Flat painting done before `stand` ends up behind the solids, and painting done after it
 * ends up in front.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { type Point, pts, rows } from '../ink/brush';
import { at } from '../ink/emblems';
import { fire } from '../ink/fire';
import { cinnabar, css, darker, goldLight, lighter, mix, type Rgb } from '../ink/palette';
import { type Sign, talismanSigns } from '../ink/signs';
import { glow, layer, lightColumn, wornEdge } from '../ink/texture';
import { vista } from '../scenes/vista';
import { masonry } from '../solid/hall';
import { stand } from '../solid/paintSolid';
import { blade, drum, menhir, post, printed, STONE, TIMBER } from '../solid/props';
import { upright } from '../solid/relics';
import type { Coat, Solid, Vec } from '../solid/Solid';

interface Altar {
  /**
   * One colour drives the glow, the darkened seal ground, the light ring and the sign.
   */
  color: Rgb;
  sign: Sign;
  /** Adds objects that hover beside the seal. */
  beside?: (solid: Solid) => void;
  /**
   * Runs after the solids are painted, so it covers them. It receives the picture width and must
   * derive its positions from that.
   */
  over?: (ctx: SKRSContext2D, width: number) => void;
}

/**
 * The z offsets equal the drum heights: the first drum ends at 6, the second at 12, and the turned
 * body rises from there to 31.
 */
const raiseAltar = (solid: Solid): void => {
  drum(solid, 40, 6);
  solid.at({ z: 6 }, own => {
    drum(own, 29, 6);
    own.at({ z: 6 }, one => {
      one.turned(pts('17,0 14,2 12,5 12,13 15,16 19,17 19,19 0.1,19'), masonry(STONE, 10, 1), 40);
      // Gold marks repeat 16 times around the low part of the cap and fill 40% of each step: u
      // 0.01 gives 0.16 and is gold, u 0.04 gives 0.64 and is cinnabar.
      one.turned(
        pts('20,15.6 20.6,19.6 0.1,19.8'),
        (u, v) => (v < 0.3 && (u * 16) % 1 < 0.4 ? goldLight : cinnabar),
        40,
      );
    });
  });
};

/** A stone altar with its seal hovering over it. */
const altar =
  ({ color, sign, beside, over }: Altar): Draw =>
  (ctx, { width, height }) => {
    glow(ctx, width / 2, height * 0.42, width * 0.46, color, 0.5);
    stand(ctx, { x: width / 2, y: height * 0.82, size: width, shadow: 0.26, line: 1.5 }, solid => {
      raiseAltar(solid);
      // The seal face is painted flat first and then printed on a slab. The ring reaches 130.5
      // from the centre with its line width, so it fits the 300 square.
      const seal = layer(300, 300, c => {
        c.fillStyle = css(darker(color, 0.45));
        c.fillRect(0, 0, 300, 300);
        c.strokeStyle = css(lighter(color, 0.5));
        c.lineWidth = 5;
        c.beginPath();
        c.ellipse(150, 150, 128, 128, 0, 0, 7);
        c.stroke();
        at(c, 150, 150, 200, own => sign(own, lighter(color, 0.78)));
      });
      // 48 corners, 7.5 degrees apart, stand in for a circle.
      const round = (r: number) =>
        Array.from({ length: 48 }, (_, i): Point => {
          const a = (i / 48) * Math.PI * 2;
          return [Math.cos(a) * r, Math.sin(a) * r];
        });
      solid.at({ z: 52 }, own => {
        upright(own, one => {
          // The gold disc ends at depth 1.4, where the face disc begins. The radii 22 and 19 leave
          // a gold rim of 3.
          one.slab(round(22), -2, 1.4, goldLight, goldLight);
          one.slab(round(19), 1.4, 2, darker(color, 0.5), printed(seal));
        });
        // Gets the hovering frame, so its z counts from 52: the blades at -17 start 35 above the
        // ground.
        beside?.(own);
      });
    });
    over?.(ctx, width);
  };

/** A place that waits for something; the upper half stays free for the game's plus sign. */
const vacant =
  (raise: (solid: Solid) => void): Draw =>
  (ctx, { width, height }) =>
    stand(ctx, { x: width / 2, y: height * 0.78, size: width * 1.08, shadow: 0.26, line: 1.5 }, raise);

/** The socket of an array plate, between standing stones. */
const raisePlateSeat = (solid: Solid): void => {
  drum(solid, 40, 6);
  solid.at({ z: 6 }, own => {
    // Gold covers a band below v 0.14 and eight narrow marks around: u 0.005 gives 0.04 and is
    // gold, u 0.05 gives 0.4 and is not.
    const socket: Coat = (u, v) => (v < 0.14 || (u * 8) % 1 < 0.08 ? goldLight : [104, 98, 140]);
    drum(own, 24, 7, STONE, socket);
    // The four stones stand about 33 from the centre, between the socket's radius of 24 and the
    // base's 40.
    for (const [x, y, height] of rows('-33,-6,20 33,-6,20 -25,22,27 25,22,27'))
      own.at({ x, y }, one => menhir(one, height));
  });
};

/** A sword stand without its sword. */
const raiseSwordStand = (solid: Solid): void => {
  drum(solid, 40, 6);
  solid.at({ z: 6, turn: 0.25 }, own => {
    own.box(-28, -9, 0, 56, 18, 4, darker(TIMBER, 0.15));
    own.box(-18, -1.2, 14, 36, 2.4, 8, cinnabar);
    // The gold fork dips to height 36, exactly the top of its post; change both together or the
    // fork floats or sinks.
    for (const x of [-18, 18]) {
      post(own, x, 0, 36, 2.2, TIMBER);
      own.rod(
        [
          [x - 6, 0, 44],
          [x - 4, 0, 38],
          [x, 0, 36],
          [x + 4, 0, 38],
          [x + 6, 0, 44],
        ],
        1.6,
        goldLight,
        8,
      );
    }
  });
};

/** The washing pool among cliffs. The game lays a card over each side and the weapon over the water. */
const washingPool: Draw = (ctx, { width, height }) => {
  const middle = width / 2;
  vista(ctx, {
    sky: [150, 190, 196],
    air: [226, 232, 218],
    low: [206, 220, 208],
    rocks:
      '470,110,56,300,0.5,0.78 760,80,62,330,0.5,0.76 330,50,70,380,0.55,0.6 900,70,72,360,0.55,0.6 70,60,110,440,0.6,0.25 1150,50,110,450,0.6,0.25',
    mists: '610,330,560,70,0.8,2 610,420,620,60,0.7,6',
  });
  // Drawn before the basin, so the light rises from behind it.
  lightColumn(ctx, middle, height * 0.72, 110, [240, 255, 252], 0.8);
  // The size is a fixed 400, so the basin does not grow with the picture, although its position
  // follows width and height.
  stand(ctx, { x: middle, y: height * 0.82, size: 400, shadow: 0.2, line: 1.5 }, solid => {
    drum(solid, 42, 4);
    // Ignoring u keeps the ripples unbroken around the basin. The sine exceeds 0.8 in six narrow
    // bands between v 0 and 1, the first near 0.05 and the next near 0.23.
    const water: Coat = (_u, v) =>
      Math.sin(v * 34) > 0.8 ? [220, 240, 238] : mix([84, 152, 170], [150, 204, 208], v);
    solid.at({ z: 4 }, own => drum(own, 33, 6, STONE, water));
  });
  wornEdge(ctx, 5, 'washing pool');
};

export const draw: Record<string, Draw> = {
  talisman_sacrifice_empty: vacant(raiseAltar),
  array_seat_empty: vacant(raisePlateSeat),
  sword_stand_empty: vacant(raiseSwordStand),
  washing_pool: washingPool,
  talisman_sacrifice_attack: altar({
    color: [226, 82, 50],
    sign: talismanSigns.attack,
    beside: solid => {
      for (const side of [-1, 1]) solid.at({ x: side * 31, z: -17 }, own => blade(own, 36));
    },
    // The fires stand at 19% and 81% of the width. The side is part of the seed, so the two have
    // different seeds.
    over: (ctx, width) => {
      for (const side of [-1, 1])
        fire(ctx, {
          x: width * (0.5 + side * 0.31),
          y: width * 0.79,
          width: 34,
          height: 42,
          seed: `altar ${side}`,
        });
    },
  }),
  talisman_sacrifice_defense: altar({
    color: [86, 140, 206],
    sign: talismanSigns.guard,
    beside: solid => {
      // Four small shields surround the seal.
      for (const [x, z] of rows('-30,7 30,7 -27,-16 27,-16'))
        solid.at({ x, z }, own =>
          upright(own, one =>
            one.slab(pts('-5,5 0,7 5,5 5,-2 0,-8 -5,-2'), -0.8, 0.8, goldLight, [126, 172, 220]),
          ),
        );
    },
  }),
  talisman_sacrifice_explore: altar({
    color: [214, 168, 78],
    sign: talismanSigns.explore,
    beside: solid => {
      // Eight points lean 45 degrees apart. Their frames start 24 from the centre, just outside
      // the disc's radius of 22, and long points alternate with short ones.
      for (let i = 0; i < 8; i++)
        solid.at({ lean: (i / 8) * Math.PI * 2 }, own =>
          own.at({ z: 24 }, one =>
            upright(one, tip =>
              tip.slab(
                i % 2 ? pts('-1.8,-2 1.8,-2 0,4') : pts('-3.4,-2 3.4,-2 0,8'),
                -0.7,
                0.7,
                goldLight,
                goldLight,
              ),
            ),
          ),
        );
    },
  }),
  talisman_sacrifice_movement: altar({
    color: [98, 178, 132],
    sign: talismanSigns.speed,
    // The rod swells from 0.1 at both ends to 1.6 halfway, like a brush stroke.
    beside: solid => {
      // Wind swirls around the seal.
      for (const [turn, size] of rows('0.2,30 2.3,33 4.4,31'))
        solid.rod(
          Array.from({ length: 20 }, (_, i): Vec => {
            // Dividing by 19, not 20, lets the last point reach the full 1.7 radians: turn 0.2
            // ends at 1.9.
            const a = turn + (i / 19) * 1.7;
            // The y term changes sign along the way, so a gust can pass from one side of the
            // seal's plane to the other.
            return [Math.cos(a) * size, -Math.sin(a * 2) * 6, Math.sin(a) * (size - 5)];
          }),
          t => 1.5 * Math.sin(Math.PI * t) + 0.1,
          [176, 224, 196],
          8,
        );
    },
  }),
};
