/*
 * Paints each building as a small solid model. A `Raise` function adds shapes to a `Solid`;
 * `building` turns it into a `Draw` that places the canvas origin, lets `stand` render the model
 * and then runs an optional overlay; the exported table binds these painters to picture names. In
 * the models x runs across, y away from the viewer and z upward, and nested `at` calls move the
 * origin, so that parts are placed relative to what they stand on. Variation between repeated
 * parts comes from index arithmetic, which lays them out alike on every run.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { type Point, rows } from '../ink/brush';
import { type Air, crownTree } from '../ink/growth';
import { cinnabar, darker, goldLight, lighter, mix, paper, type Rgb, spirit } from '../ink/palette';
import { glow, layer, lightColumn } from '../ink/texture';
import { plume } from '../scenes/groundThings';
import { raiseGate } from '../solid/gate';
import { masonry, raiseHall, raiseTerrace } from '../solid/hall';
import { stand } from '../solid/paintSolid';
import {
  armsRack,
  BRONZE,
  blade,
  cauldron,
  drum,
  fence,
  herb,
  kiln,
  lantern,
  menhir,
  post,
  printed,
  STONE,
  spell,
  standard,
  TIMBER,
  table,
} from '../solid/props';
import { raiseRoof } from '../solid/roof';
import type { Coat, Solid, Vec } from '../solid/Solid';

type Ctx = SKRSContext2D;
type Raise = (solid: Solid) => void;

/** Halls face the stair that climbs through the middle of each peak. */
const TO_THE_RIGHT = 0.42;
const TO_THE_LEFT = -0.42;

/** Models a building in a 100-unit space centred on its court. `over` paints glow or smoke on top, in pixels. */
const building =
  (raise: Raise, turn = 0, over?: (ctx: Ctx) => void): Draw =>
  (ctx, { width, height }) => {
    ctx.save();
    // Puts the court's centre on the vertical midline, near the lower edge. In a 500 by 500
    // picture that is x = 250 and y = 460 - 26 = 434.
    ctx.translate(width / 2, height * 0.92 - width * 0.052);
    // A hundred units span 88% of the picture's width, so at 500 pixels one unit is 4.4 pixels.
    // The height doesn't affect the scale; a tall model needs a taller picture.
    stand(ctx, { x: 0, y: 0, size: width * 0.88, turn, line: 1.3 }, raise);
    // Runs after the model, so it covers it. The origin is still the court's centre, and negative
    // y is up. Overlay offsets are plain pixels: they don't grow with the picture or follow
    // `turn`.
    over?.(ctx);
    ctx.restore();
  };

const smoke = (ctx: Ctx, x: number, y: number, high: number, color: Rgb, alpha = 0.7) =>
  plume(x, y, high, color, alpha).paint(ctx);

const mainHall: Raise = solid => {
  // The terrace is five units high and the hall stands on it at z = 5, so the two numbers belong
  // together. The cauldrons below stay outside that raised frame, at ground level.
  raiseTerrace(solid, 80, 52, 5);
  solid.at({ z: 5 }, own =>
    raiseHall(own, {
      width: 56,
      depth: 28,
      height: 15,
      storeys: 2,
      columns: 8,
      terrace: 6,
      roof: [72, 94, 98],
    }),
  );
  for (const side of [-1, 1]) solid.at({ x: side * 15, y: -30 }, own => cauldron(own, 2.6));
};

const libraryTower: Raise = solid =>
  raiseHall(solid, {
    width: 45,
    depth: 36,
    height: 16,
    storeys: 3,
    columns: 5,
    terrace: 5,
    roof: [70, 94, 122],
    wood: [126, 74, 56],
  });

const pillHall: Raise = solid => {
  raiseHall(solid, {
    width: 56,
    depth: 30,
    height: 15,
    storeys: 2,
    columns: 6,
    terrace: 7,
    roof: [158, 92, 68],
    wood: [140, 52, 40],
  });
  for (const side of [-1, 1]) solid.at({ x: side * 24, y: -28 }, own => cauldron(own, 5, [186, 140, 74]));
};

const talismanPeakHall: Raise = solid => {
  raiseHall(solid, {
    width: 56,
    depth: 30,
    height: 16,
    storeys: 2,
    columns: 6,
    terrace: 7,
    roof: [88, 116, 92],
    wood: [132, 86, 56],
  });
  // Talismans hang from the eaves.
  for (let i = 0; i < 11; i++) {
    // Eleven strips start at x = -32, -25.6 and so on up to 32, each 2.9 units wide. The index
    // also shifts the phase of the curl, so that neighbouring strips don't hang alike.
    const x = -32 + i * 6.4;
    solid.sheet(
      (u, v): Vec => [x + u * 2.9, -22.4 - Math.sin(v * 3 + i) * 0.5, 21.5 - v * 7.4],
      2,
      6,
      spell(i),
    );
  }
};

const forgePeakHall: Raise = solid => {
  raiseHall(solid, {
    width: 56,
    depth: 30,
    height: 15,
    storeys: 2,
    columns: 6,
    terrace: 7,
    roof: [78, 76, 84],
    wood: [128, 88, 58],
    lit: true,
  });
  for (const side of [-1, 1]) {
    // A box is placed by its corner, so half the width is subtracted to centre the chimney on x =
    // 36 or -36. The cap below is 1.6 wider and starts 0.8 earlier, which gives an even overhang.
    solid.box(side * 36 - 3, 6, 0, 6, 6, 40, masonry([156, 128, 112], 3, 12));
    solid.box(side * 36 - 3.8, 5.2, 40, 7.6, 7.6, 2, [120, 104, 98]);
  }
};

const warPeakHall: Raise = solid => {
  raiseHall(solid, {
    width: 52,
    depth: 28,
    height: 15,
    storeys: 2,
    columns: 6,
    terrace: 7,
    roof: [98, 92, 86],
    wood: [110, 66, 50],
  });
  for (const side of [-1, 1]) {
    solid.at({ x: side * 26, y: -27 }, own => armsRack(own, 15));
    solid.at({ x: side * 12 - 3, y: -28 }, own => standard(own, 30, cinnabar, '武'));
  }
};

/** A ring of standing stones, whose near half covers what stands inside. */
const stoneRing = (solid: Solid, radius: number, height: number, count = 10): void => {
  for (let i = 0; i < count; i++) {
    // The half step leaves a gap in the middle of the front for the counts used here: with 12
    // stones the nearest stand at 255 and 285 degrees. The default of ten would put a stone at
    // exactly 270, in front of the building.
    const angle = ((i + 0.5) / count) * Math.PI * 2;
    solid.at({ x: Math.cos(angle) * radius, y: Math.sin(angle) * radius, turn: i }, own =>
      menhir(own, height * (1 + 0.12 * Math.sin(i * 5)), [152, 158, 168], [150, 226, 230]),
    );
  }
};

const arrayPeakHall: Raise = solid => {
  // Shrinks the hall to fit inside the stone ring: its 50 units of width become 43, well within
  // the ring's radius of 41 on either side.
  solid.at({ size: 0.86 }, own =>
    raiseHall(own, {
      width: 50,
      depth: 30,
      height: 15,
      storeys: 2,
      columns: 6,
      terrace: 6,
      roof: [104, 112, 146],
      wood: [112, 84, 118],
    }),
  );
  stoneRing(solid, 41, 13, 12);
};

const alchemyRoom: Raise = solid => {
  solid.at({ x: 4, y: 8 }, own =>
    raiseHall(own, {
      width: 46,
      depth: 28,
      height: 16,
      columns: 5,
      terrace: 4,
      roof: [152, 88, 66],
      wood: [140, 56, 42],
      pitch: 0.28,
    }),
  );
  // The chimney rises behind the front of the hall. Its cap starts one unit earlier on both axes
  // and is two units wider, so it overhangs evenly.
  solid.box(18, 14, 0, 7, 7, 46, masonry([172, 126, 102], 3, 14));
  solid.box(17, 13, 46, 9, 9, 2.4, [140, 112, 96]);
  solid.at({ x: -20, y: -26 }, own => cauldron(own, 8.4, [178, 136, 76]));
};

const musterPlatform: Raise = solid => {
  raiseTerrace(solid, 66, 56, 6);
  solid.at({ z: 6 }, own => {
    // This block is four units high, and the drums and table are placed at z = 4 on top of it.
    // With the platform below, they stand ten units above the ground.
    own.box(-24, -16, 0, 48, 38, 4, masonry(STONE, 10, 2), lighter(STONE, 0.2));
    own.at({ z: 4, y: 4 }, inner => {
      for (const x of [-13, 13])
        inner.at({ x, y: 6 }, one => {
          // A drum on its side, in a frame.
          for (const dx of [-6, 5]) one.box(dx, -1, 0, 1, 2, 14, TIMBER);
          // The quarter turn lays the drum's axis level. Its coat has studded bands where v is
          // below 0.08 or above 0.92, with 30 gold studs around each.
          one.at({ z: 9, y: 4, tilt: Math.PI / 2 }, drumBody => {
            drumBody.turned(
              [
                [5.6, -8],
                [6.6, -4],
                [5.6, 0],
              ],
              (u, v) =>
                Math.abs(v - 0.5) > 0.42
                  ? (u * 30) % 1 < 0.4
                    ? goldLight
                    : darker(cinnabar, 0.2)
                  : [170, 56, 42],
              32,
            );
            // The turned body is open at both ends. These discs close it as the drum skins, so
            // their radius 5.6 and heights -8 and 0 must match the ends of the profile above.
            for (const z of [-8, 0])
              drumBody.turned(
                [
                  [5.6, z],
                  [0.01, z],
                ],
                [240, 226, 192],
                32,
              );
          });
        });
      inner.at({ y: -6 }, one => table(one, 13, 5, 6, [150, 66, 46]));
    });
    for (const [x, y] of rows('-30,-24 27,-24 -30,22 27,22'))
      own.at({ x, y }, one => standard(one, 34, y < 0 ? cinnabar : [74, 96, 132], '令'));
  });
};

const arrayHall: Raise = solid => {
  drum(solid, 42, 4, STONE, (u, v) => {
    // A glowing grid in the floor.
    const ring = v * 6;
    // Draws six rings and eight spokes. The term v * 1.5 bends the spokes into a swirl, and they
    // stop at v = 0.8, where each has drifted by 1.2 spoke spacings.
    const isLine = ring % 1 < 0.1 || ((u * 8 + v * 1.5) % 1 < 0.05 && v < 0.8);
    return isLine ? [150, 132, 204] : lighter(STONE, 0.16);
  });
  solid.at({ z: 4, y: 3 }, own => {
    raiseHall(own, {
      width: 30,
      depth: 30,
      height: 16,
      columns: 4,
      terrace: 3,
      roof: [114, 108, 152],
      wood: [108, 82, 122],
      pitch: 0.34,
    });
  });
  for (const side of [-1, 1]) {
    solid.at({ x: side * 27, y: -22, z: 4 }, own => {
      // The pedestal is five units high. The rings have radius 7 around z = 13, so they stay at
      // least one unit clear of it. Each ring takes 25 points for 24 steps, so that the last point
      // meets the first and the loop closes.
      drum(own, 5, 5);
      // An armillary sphere of bronze rings.
      for (const tilt of [0, 1.1, 2.1])
        own.at({ z: 13, tilt, turn: tilt }, ring =>
          ring.rod(
            Array.from(
              { length: 25 },
              (_, i): Vec => [Math.cos((i / 24) * Math.PI * 2) * 7, Math.sin((i / 24) * Math.PI * 2) * 7, 0],
            ),
            0.5,
            BRONZE,
            6,
          ),
        );
      own.ball(0, 0, 13, 2, { coat: [176, 158, 232], shines: true });
    });
  }
};

/**
 * Leaf and blossom colours are paired by position: `herbBed` picks both with `kind % 4`, so the
 * two lists need four entries each.
 */
const leaves = rows<[number, number, number]>('104,152,88 132,168,92 92,146,108 146,160,84');
const blossoms = rows<[number, number, number]>('216,98,80 240,206,112 196,150,212 246,240,226');
const earth: Rgb = [136, 100, 72];

const herbBed = (solid: Solid, x: number, y: number, width: number, depth: number, kind: number): void => {
  // The soil's surface is at 2.2, while the herbs below start at z = 2, so their stems are rooted
  // in it and don't hover.
  solid.box(x, y, 0, width, depth, 2.2, TIMBER, darker(earth, 0.1));
  // Plants stand four units apart and stop short of the far edge: a bed 32 wide gets eight
  // columns, from 2.4 to 30.4. Beds deeper than seven units get two rows, others one in the
  // middle. Every second column blooms, and the last argument, i + kind * 9, stays distinct
  // between beds as long as they have no more than nine columns.
  for (let i = 0; i * 4 < width - 3; i++)
    for (const dy of depth > 7 ? [0.3, 0.72] : [0.5])
      solid.at({ x: x + 2.4 + i * 4, y: y + depth * dy, z: 2 }, own =>
        herb(
          own,
          5.4 + ((i * 7 + kind) % 3),
          leaves[kind % 4],
          (i + kind) % 2 ? blossoms[kind % 4] : undefined,
          i + kind * 9,
        ),
      );
};

const herbGarden: Raise = solid => {
  solid.box(-40, -29, 0, 80, 58, 1, TIMBER, [190, 176, 134]);
  solid.at({ z: 1 }, own => {
    own.at({ x: 20, y: 17 }, one =>
      raiseHall(one, {
        width: 20,
        depth: 13,
        height: 10,
        columns: 4,
        terrace: 1,
        roof: [176, 148, 98],
        wood: TIMBER,
        pitch: 0.3,
      }),
    );
    // The bed's index serves as its kind, so the fifth and sixth beds repeat the colours of the
    // first two. The right side has only two beds, which leaves the far corner to the hut.
    for (const [i, [x, y, w]] of rows('-36,-25,32 4,-25,32 -36,-12,32 4,-12,32 -36,1,32 -36,14,32').entries())
      herbBed(own, x, y, w, 8, i);
    fence(own, [-39, 28], [39, 28], 6);
    fence(own, [-39, -28], [-39, 28], 6);
    fence(own, [39, -28], [39, 28], 6);
    // The front fence comes in two pieces, which leave an entrance 12 units wide between x = -6
    // and 6.
    fence(own, [-39, -28], [-6, -28], 6);
    fence(own, [6, -28], [39, -28], 6);
  });
};

const dwellings: Raise = solid => {
  solid.box(-40, -28, 0, 80, 56, 1.4, masonry([196, 180, 150], 20, 1), [214, 202, 172]);
  // All four houses share this shape and stand on the paving, whose thickness of 1.4 is their z.
  // The side houses get opposite quarter turns, so that they mirror each other across the court.
  const home = (x: number, y: number, turn: number, lit = false) =>
    solid.at({ x, y, z: 1.4, turn }, own =>
      raiseHall(own, {
        width: 24,
        depth: 13,
        height: 10.5,
        columns: 4,
        terrace: 1.6,
        roof: [112, 118, 116],
        wood: [146, 98, 66],
        lit,
        pitch: 0.26,
      }),
    );
  home(-19, 17, 0, true);
  home(19, 17, 0);
  home(-27, -9, Math.PI / 2, true);
  home(27, -9, -Math.PI / 2);
  solid.at({ y: -4, z: 1.4 }, own => drum(own, 4.4, 3.4, STONE, [104, 150, 160]));
  solid.at({ z: 1.4 }, own => {
    fence(own, [-39, -27], [-8, -27], 5);
    fence(own, [8, -27], [39, -27], 5);
  });
};

const storehouse: Raise = solid => {
  raiseHall(solid, {
    width: 56,
    depth: 32,
    height: 19,
    columns: 5,
    terrace: 5,
    roof: [96, 102, 108],
    wall: [204, 194, 170],
    wood: [112, 92, 76],
    blind: true,
  });
  solid.at({ z: 5 }, own => {
    // The door has a grid of eight by six studs and a dark seam in the middle. Studs are tested
    // first, so they win where both apply: at u = 0.5, u * 8 is 4 with remainder 0, which counts
    // as a stud.
    const iron: Coat = (u, v) =>
      (u * 8) % 1 < 0.3 && (v * 6) % 1 < 0.3
        ? [212, 180, 112]
        : Math.abs(u - 0.5) < 0.015
          ? [30, 30, 32]
          : [82, 92, 98];
    // The stone frame's front is at y = -16.9 and the door lies at -17.2, just before it, so that
    // the door isn't hidden in the frame.
    own.box(-8.6, -16.9, 0, 17.2, 1, 15.6, darker(STONE, 0.2));
    own.flat([-7.2, -17.2, 14.4], [7.2, -17.2, 14.4], [7.2, -17.2, 0], [-7.2, -17.2, 0], iron);
    for (const [x, size] of rows('-22,5 -15,4.4 17,5 23,4.2'))
      own.box(x, -22, 0, size, size, size, TIMBER, lighter(TIMBER, 0.25));
  });
};

const paddies: Raise = solid => {
  // Terraced fields, each one step above the last.
  for (let step = 3; step >= 0; step--) {
    // Each terrace starts at the height where the one below ends: the steps cover 0 to 3, 3 to 8,
    // 8 to 13 and 13 to 18. The lowest is cut off at the ground.
    const [low, high] = [Math.max(0, step * 5 - 2), step * 5 + 3];
    // Despite its name, a larger `grow` gives a smaller outline. The plan is used at 0 for the
    // bank, at 2.2 for the water and at 5 for the plants, so each lies inside the one before.
    const plan = (grow: number): Point[] =>
      Array.from({ length: 48 }, (_, i) => {
        const a = (i / 48) * Math.PI * 2;
        // Whole multiples of the angle make the wobble end where it began, so the outline closes
        // without a notch. It changes the radius by at most 8%.
        const wave = 1 + 0.05 * Math.sin(a * 3 + step * 2) + 0.03 * Math.sin(a * 5 + step);
        const [rx, ry] = [(42 - step * 5.4) * wave - grow, (30 - step * 6) * wave - grow];
        // Higher terraces are smaller but also moved back. Apart from the wobble, the front edges
        // lie at y = -30, -17, -4 and 9, while the back edges stay between 30 and 33, so the
        // fields climb toward the rear.
        return [Math.cos(a) * rx + step * 1.5, Math.sin(a) * ry + step * 7];
      });
    solid.slab(plan(0), low, high, masonry([190, 164, 120], 26, 1), [160, 150, 92]);
    solid.slab(plan(2.2), high, high + 0.4, [134, 152, 96], {
      coat: (_u, _v, x, y) =>
        Math.sin(y * 2.6 + Math.sin(x * 0.3)) > 0.8 ? [212, 232, 226] : [142, 186, 184],
    });
    const edge = plan(5);
    // Plants every second of the 48 points. On the lower terraces only the front part is planted,
    // since the next terrace covers the back; the top one is planted all round.
    for (const [i, [x, y]] of edge.entries())
      if (i % 2 && (step === 3 || y < step * 7 + 3))
        solid.at({ x, y, z: high }, own =>
          herb(own, 5, (i + step) % 5 ? [128, 172, 84] : [222, 194, 96], undefined, i),
        );
  }
  // The hut stands on the top terrace, whose surface is at 3 * 5 + 3 = 18, close to that terrace's
  // centre at (4.5, 21).
  solid.at({ x: 4, y: 22, z: 18 }, own =>
    raiseHall(own, {
      width: 12,
      depth: 8,
      height: 7,
      columns: 3,
      terrace: 0,
      roof: [186, 154, 98],
      wood: TIMBER,
      pitch: 0.36,
    }),
  );
};

const arrayNexus: Raise = solid => {
  drum(solid, 43, 5, STONE);
  solid.at({ z: 5 }, own => {
    drum(own, 31, 3, [146, 140, 168], (u, v) => {
      // Four rings with six spokes between them. Beyond v = 0.5 the spokes shift by half a
      // spacing, so they are staggered like bricks: the line at u = 1/12 continues at u = 0 and
      // 1/6. They end at v = 0.75.
      const ring = v * 4;
      const isLine =
        ring % 1 < 0.12 || (Math.abs(((u * 6 + (v > 0.5 ? 0.5 : 0)) % 1) - 0.5) < 0.035 && v < 0.75);
      return isLine ? [190, 236, 236] : [104, 96, 142];
    });
  });
  // The stones stand on the lower drum, in the strip between the inner drum's radius of 31 and the
  // edge at 43.
  solid.at({ z: 5 }, own => stoneRing(own, 36.5, 17, 8));
};

const forge: Raise = solid => {
  solid.at({ x: 6, y: 6 }, own =>
    raiseHall(own, {
      width: 54,
      depth: 28,
      height: 17,
      columns: 4,
      terrace: 4,
      roof: [92, 88, 94],
      wood: [120, 84, 60],
      open: true,
    }),
  );
  solid.at({ x: -29, y: -13 }, own => kiln(own));
  solid.at({ x: 12, y: -22, z: 0 }, own => {
    // The anvil is built upward: a block six units high, then an iron plate up to z = 7.6. The
    // horn starts at x = 5, inside the plate's end at 5.4, and tapers from 1.5 to about 0.23.
    own.box(-3.4, -3, 0, 6.8, 6, 6, TIMBER);
    own.box(-5.4, -2, 6, 10.8, 4, 1.6, [112, 118, 126], [150, 156, 162]);
    own.rod(
      [
        [5, 0, 7],
        [9.4, 0, 7.2],
      ] as Vec[],
      t => 1.5 * (1 - t * 0.85),
      [112, 118, 126],
    );
    own.rod(
      [
        [-4, -1, 8.6],
        [5, -2, 9],
      ] as Vec[],
      0.5,
      TIMBER,
    );
    // The hammer's head rests on the plate at z = 7.6. It spans x from -6.6 to -3.6, so the
    // handle, which starts at -4, is stuck into it.
    own.box(-6.6, -2.6, 7.6, 3, 3, 2.4, [96, 102, 112]);
  });
};

const noticeHall: Raise = solid => {
  solid.at({ y: 8 }, own =>
    raiseHall(own, {
      width: 54,
      depth: 26,
      height: 17,
      columns: 6,
      terrace: 5,
      roof: [84, 108, 104],
      wood: [158, 66, 48],
    }),
  );
  // Roofed notice boards covered with task slips.
  for (const side of [-1, 1])
    solid.at({ x: side * 23, y: -22, turn: side * -0.12 }, own => {
      const board = layer(180, 110, ctx => {
        ctx.fillStyle = 'rgb(140,98,64)';
        ctx.fillRect(0, 0, 180, 110);
        for (let i = 0; i < 10; i++) {
          // Two rows of five slips, each moved down by 0 to 3 pixels so that they look pinned by
          // hand. Slip 7 lands at x = 78 and y = 8 + 51 + 3 = 62; with its height of 42 it ends at
          // 104, still on the board.
          const [x, y] = [10 + (i % 5) * 34, 8 + Math.floor(i / 5) * 51 + ((i * 5) % 4)];
          ctx.fillStyle = i % 3 === 1 ? 'rgb(240,206,130)' : `rgb(${paper})`;
          ctx.fillRect(x, y, 26, 42);
          ctx.fillStyle = 'rgb(76,62,50)';
          // The three columns of writing are 22 to 30 pixels long, depending on slip and column,
          // and end within the slip's 42 pixels.
          for (const dx of [5, 11, 17]) ctx.fillRect(x + dx, y + 6, 2.4, 22 + ((i * 3 + dx) % 9));
          ctx.fillStyle = `rgb(${cinnabar})`;
          ctx.fillRect(x + 15, y + 32, 7, 7);
        }
      });
      for (const x of [-11, 11]) post(own, x, 0, 16, 0.9, [128, 62, 46]);
      own.flat([-10.6, -0.4, 15], [10.6, -0.4, 15], [10.6, -0.4, 4], [-10.6, -0.4, 4], printed(board));
      raiseRoof(own, {
        wide: 13.4,
        deep: 3,
        eave: 15.4,
        rise: 3,
        ridge: 11.4,
        gable: 1,
        tiles: [84, 108, 104],
        swing: 0.03,
      });
    });
};

const mountainGate: Raise = solid => {
  // A stair leads up to the gate.
  const steps = 12;
  for (let i = 0; i < steps; i++) {
    // The boxes are nested, and all of them end at y = -4, where the platform begins. The first is
    // 11 high and 2.5 deep, level with the platform; the last is 30 deep but only 0.92 high. Each
    // step therefore shows just its front 2.5 units, with no gap beneath.
    const z = (11 * (steps - i)) / steps;
    solid.box(
      -17,
      -34 + (steps - i - 1) * 2.5,
      0,
      34,
      2.5 * (i + 1),
      z,
      darker(STONE, 0.1),
      lighter(STONE, 0.3),
    );
  }
  solid.box(-36, -4, 0, 72, 20, 11, masonry(STONE, 14, 4), lighter(STONE, 0.2));
  for (const side of [-1, 1])
    solid.box(side * 19.5 - 2, -34, 0, 4, 30, 4, masonry(STONE, 8, 1), lighter(STONE, 0.3));
  solid.at({ y: 4, z: 11 }, own => raiseGate(own));
};

const writingHall: Raise = solid => {
  solid.at({ y: 9 }, own =>
    raiseHall(own, {
      width: 56,
      depth: 24,
      height: 17,
      columns: 6,
      terrace: 4,
      roof: [104, 128, 98],
      wood: [150, 98, 62],
      lit: true,
    }),
  );
  // The middle desk stands four units nearer to the viewer than the outer two, because only x = 0
  // makes the condition false.
  for (const x of [-22, 0, 22])
    solid.at({ x, y: -20 - (x ? 0 : 4) }, own => {
      table(own, 15, 7, 6);
      // The sheet lies 0.3 above the table top at z = 6, so that the two surfaces don't coincide.
      // Adding 30 gives `spell` the positive values 8, 30 and 52, one for each desk.
      own.flat([-4, 1.6, 6.3], [1, 1.6, 6.3], [1, -2.4, 6.3], [-4, -2.4, 6.3], spell(x + 30));
      own.at({ x: 4, z: 6 }, one => {
        one.turned(
          [
            [0.9, 0],
            [1.2, 2.4],
          ],
          [96, 132, 128],
          14,
        );
        // Three brushes lean out of the pot at different angles. Each handle is 0.2 thick; past
        // 60% of the length the tip swells to about 0.31 and then narrows to 0.13.
        for (const lean of [-0.25, 0.05, 0.3])
          one.at({ lean }, brush =>
            brush.rod(
              [
                [0, 0, 1],
                [0, 0, 5.4],
                [0, 0, 6.8],
              ] as Vec[],
              t => (t > 0.6 ? 0.44 * (1.3 - t) : 0.2),
              TIMBER,
              6,
            ),
          );
      });
    });
  for (const x of [-33, 33])
    solid.at({ x, y: -8 }, own => {
      post(own, 0, 0, 15, 0.6, TIMBER);
      own.at({ z: 13 }, one => lantern(one, 2.6));
    });
};

const spellAltar: Raise = solid => {
  drum(solid, 42, 4.4);
  solid.at({ z: 4.4 }, own => {
    drum(own, 28, 4.4);
    own.at({ z: 4.4 }, top => {
      table(top, 22, 9, 9, [164, 62, 46]);
      top.at({ z: 9 }, one => cauldron(one, 2.7, [196, 152, 82]));
      for (const side of [-1, 1])
        top.at({ x: side * 8, z: 9 }, one => post(one, 0, 0, 3.4, 0.7, [226, 96, 74]));
      // Talismans float in a half circle behind the fire.
      for (let i = 0; i < 7; i++) {
        // Spreads seven talismans over slightly less than a half turn, from 0.06 to 0.94 of pi.
        // The middle one, i = 3, hangs highest at x = 0, y = 14 and z = 28. The outer ones sink to
        // about z = 14 and lean in opposite directions.
        const angle = Math.PI * (0.06 + (0.88 * i) / 6);
        top.at(
          {
            x: Math.cos(angle) * 25,
            y: 6 + Math.sin(angle) * 8,
            z: 11 + Math.sin(angle) * 17,
            lean: -Math.cos(angle) * 0.3,
          },
          one =>
            one.sheet(
              (u, v): Vec => [(u - 0.5) * 6, Math.sin(v * 4 + i) * 0.7, (0.5 - v) * 13],
              2,
              6,
              spell(i + 3),
            ),
        );
      }
    });
  });
};

const dummy = (solid: Solid): void => {
  post(solid, 0, 0, 17, 1.7, TIMBER);
  for (const [z, turn] of rows('13,0.4 10.4,-0.5 6.6,0.1'))
    solid.at({ z, turn }, own =>
      own.rod(
        [
          [-5, -1, 0],
          [5, -1, 0],
        ] as Vec[],
        0.7,
        lighter(TIMBER, 0.16),
      ),
    );
};

const trainingGround: Raise = solid => {
  // The border is tested first, then the ring. Scaling u by 84 and v by 62 roughly restores the
  // slab's 80 by 60 units; without that, the circle of radius 15 would be stretched into an oval.
  solid.box(-40, -28, 0, 80, 60, 2.4, masonry(STONE, 18, 1), (u, v) =>
    u < 0.04 || u > 0.96 || v < 0.05 || v > 0.95
      ? lighter(STONE, 0.2)
      : Math.abs(Math.hypot((u - 0.5) * 84, (v - 0.66) * 62) - 15) < 0.6
        ? [186, 92, 68]
        : [224, 206, 166],
  );
  solid.at({ z: 2.4 }, own => {
    own.at({ y: 21 }, one =>
      raiseHall(one, {
        width: 52,
        depth: 14,
        height: 14,
        columns: 6,
        terrace: 2.4,
        roof: [112, 104, 96],
        wood: [122, 76, 56],
        open: true,
        pitch: 0.2,
      }),
    );
    for (const [x, y] of rows('-6,-8 7,-6 -1,-17')) own.at({ x, y }, dummy);
    for (const side of [-1, 1]) {
      own.at({ x: side * 29, y: -4, turn: side * -0.3 }, one => armsRack(one, 17));
      own.at({ x: side * 37, y: -25 }, one => standard(one, 25, side < 0 ? cinnabar : [78, 98, 130], '武'));
    }
  });
};

const basin: Raise = solid => {
  drum(solid, 42, 4.4);
  solid.at({ z: 4.4 }, own => {
    drum(own, 29, 6, [176, 182, 180], (u, v) => {
      if (v < 0.12) return [196, 200, 194];
      // Makes about six ripples between rim and centre, slightly wavy around the basin. The factor
      // 25 is close to eight times pi, so the wave nearly meets itself where u wraps from 1 to 0.
      const ring = Math.sin(v * 40 + Math.sin(u * 25) * 0.4);
      return ring > 0.8 ? [220, 240, 238] : mix([96, 158, 172], [150, 200, 204], v);
    });
    own.at({ z: 7 }, one => blade(one, 34, [236, 176, 120]));
    for (const side of [-1, 1])
      own.at({ x: side * 35, y: -8 }, one => {
        drum(one, 2.6, 3);
        one.at({ z: 6 }, light => lantern(light, 2.6));
      });
  });
};

const quiet: Air = { air: [240, 238, 226], veil: 0 };

/**
 * Nearly symmetrical models such as the gate, the altar and the basin face the viewer and take no
 * turn. Overlays are tuned by eye to one turn and size, so check them whenever either changes.
 */
export const draw: Record<string, Draw> = {
  alchemyRoom: building(alchemyRoom, TO_THE_LEFT, ctx => smoke(ctx, 74, -196, 110, [222, 212, 196])),
  cangjingge: building(libraryTower, TO_THE_RIGHT),
  danPeakHall: building(pillHall, TO_THE_RIGHT),
  dianjiangPlatform: building(musterPlatform, TO_THE_RIGHT),
  formationHall: building(arrayHall, TO_THE_LEFT),
  fuPeakHall: building(talismanPeakHall, TO_THE_LEFT),
  herbGarden: building(herbGarden, TO_THE_RIGHT),
  jusuo: building(dwellings, TO_THE_LEFT, ctx => crownTree(ctx, 16, -14, 62, [228, 158, 150], quiet, 'yard')),
  kufang: building(storehouse, TO_THE_LEFT),
  lingtian: building(paddies, TO_THE_RIGHT),
  mainHall: building(mainHall, -0.26),
  mountainGuardArrayNexus: building(arrayNexus, 0, ctx => {
    // After this shift, y = 364 lies 36 pixels above the court's centre. The shift isn't undone
    // here; `building` restores the canvas after the overlay.
    ctx.translate(0, -400);
    lightColumn(ctx, 0, 364, 46, [190, 238, 238], 0.75);
    lightColumn(ctx, 0, 362, 22, [246, 255, 252], 0.9);
    glow(ctx, 0, 362, 100, spirit, 0.7);
  }),
  qiPeakHall: building(forgePeakHall, TO_THE_RIGHT),
  refiningRoom: building(forge, TO_THE_LEFT, ctx => {
    // The fire's glow and the smoke belong to the kiln that `forge` places at (-29, -13). They are
    // set in pixels, so moving the kiln means moving them too.
    glow(ctx, -100, -18, 60, [255, 150, 60], 0.5);
    smoke(ctx, -102, -192, 120, [150, 136, 130]);
  }),
  renwutang: building(noticeHall, TO_THE_RIGHT),
  shanmen: building(mountainGate),
  talismanHall: building(writingHall, TO_THE_RIGHT),
  talismanSacrificePlatform: building(spellAltar, 0, ctx => glow(ctx, 0, -94, 64, [255, 200, 110], 0.6)),
  trainingGround: building(trainingGround, TO_THE_LEFT),
  wuPeakHall: building(warPeakHall, TO_THE_LEFT),
  xilianPlatform: building(basin, 0, ctx => {
    for (const [x, high] of rows('-52,120 30,140')) smoke(ctx, x, -46, high, [248, 250, 246], 0.6);
  }),
  zhenPeakHall: building(arrayPeakHall, TO_THE_RIGHT),
};
