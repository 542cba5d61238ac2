/*
 * Paints an auction hall as a lit stage model and exports it under the key `auction_floor`. The
 * `raise` functions add room, stage, guests and hangings to a `Solid` in model units, where x runs
 * across, y away from the viewer and z upward. `auctionFloor` renders them in two passes, lays
 * light and texture over the result in pixels, and finally clips it to a rounded, gilded frame.
 * Screen and couplets are flat drawings that `printed` turns into coats for the model.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { AUCTION_FLOOR } from '../../src/ui/places/auctionFloor';
import type { Draw } from '../families';
import { pts } from '../ink/brush';
import { curledClouds } from '../ink/curledClouds';
import { crane } from '../ink/growth';
import { cinnabar, css, darker, gold, goldLight, lacquer, lighter, mix, type Rgb } from '../ink/palette';
import { glow, grain, layer, tooth } from '../ink/texture';
import { write } from '../ink/words';
import { type FigureStyle, raiseFigure } from '../solid/figure';
import { stand } from '../solid/paintSolid';
import { cauldron, drum, lantern, post, printed, table } from '../solid/props';
import type { Solid } from '../solid/Solid';

const { width, height, lotY } = AUCTION_FLOOR;
/** The model's origin on the picture, at the foot of the pedestal. One unit is nine pixels. */
const CAMERA = { x: width / 2, y: 418, size: 900 };
const WALL_Y = 22;
const VERMILION: Rgb = [158, 58, 42];
const ROSEWOOD: Rgb = [96, 54, 40];
const LAMPLIGHT: Rgb = [255, 214, 140];
const ROBES: readonly Rgb[] = [
  [70, 104, 116],
  [190, 180, 160],
  [104, 78, 122],
  [74, 112, 86],
  [150, 104, 60],
  [58, 70, 104],
];

/** A gilded screen with cranes above clouds. */
function paintScreen(ctx: SKRSContext2D): void {
  // The drawing must fill the 520 by 280 layer made in `raiseRoom`. The clouds are mirrored about
  // x = 260: 30 pairs with 490 and 92 with 428, each with the opposite last sign.
  ctx.fillStyle = css([212, 176, 108]);
  ctx.fillRect(0, 0, 520, 280);
  curledClouds(ctx, '30,240,44,1 92,226,38,-1 150,256,40,1 370,256,40,-1 428,226,38,1 490,240,44,-1', {
    body: [240, 222, 178],
    shade: [196, 160, 104],
  });
  crane(ctx, 84, 110, 74, 0.1);
  crane(ctx, 436, 96, 74, -0.1, true);
  ctx.fillStyle = css(ROSEWOOD, 0.55);
  for (const x of [0, 130, 388, 517]) ctx.fillRect(x, 0, 3, 280);
}

function couplet(words: string) {
  return printed(
    layer(64, 250, ctx => {
      // Four characters stand at heights 40, 97, 154 and 211, which fills the 250 pixels. A longer
      // text would run off the end.
      ctx.fillStyle = css(lacquer);
      ctx.fillRect(0, 0, 64, 250);
      for (const [i, word] of [...words].entries())
        write(ctx, word, 32, 40 + i * 57, { size: 48, color: goldLight });
    }),
  );
}

function raiseRoom(solid: Solid): void {
  // Divides the floor into 26 boards. The first 6% of each is a dark seam, and the rest cycles
  // through three shades: u = 0.2 gives 5.2, so board 5 is darkened by 5 % 3 * 0.06 = 0.12.
  const boards = (u: number): Rgb =>
    darker([128, 88, 60], (u * 26) % 1 < 0.06 ? 0.45 : (Math.floor(u * 26) % 3) * 0.06);
  solid.flat([-56, WALL_Y, 0], [56, WALL_Y, 0], [56, -42, 0], [-56, -42, 0], boards);
  // Adding 60 keeps the remainder positive, since x starts at -56. Without it, x = -10 would give
  // -0.4, which is below 0.5, and the left half of the wall would become solid wood.
  const lattice = (_u: number, _v: number, x: number, _y: number, z: number): Rgb =>
    z < 9 || (x + 60) % 2.4 < 0.5 || z % 2.4 < 0.5 ? ROSEWOOD : [226, 178, 112];
  solid.flat([-56, WALL_Y, 46], [56, WALL_Y, 46], [56, WALL_Y, 0], [-56, WALL_Y, 0], lattice);
  // The backing board's front is at y = 19. The painted face lies at 18.8, a little nearer to the
  // viewer, so that the two surfaces don't coincide.
  solid.box(-29.5, 19, 0, 59, 2, 35.5, ROSEWOOD);
  solid.flat(
    [-28, 18.8, 34],
    [28, 18.8, 34],
    [28, 18.8, 4],
    [-28, 18.8, 4],
    printed(layer(520, 280, paintScreen)),
  );
  for (const [x, words] of [
    [-35, '奇珍聚海'],
    [35, '一槌定音'],
  ] as const) {
    post(solid, x, 10, 50, 2.7, VERMILION);
    solid.at({ x, y: 10 }, own => drum(own, 3.8, 2.4));
    solid.flat([x - 2.5, 7, 31], [x + 2.5, 7, 31], [x + 2.5, 7, 11], [x - 2.5, 7, 11], couplet(words));
  }
}

function raiseStage(solid: Solid): void {
  const carpet = (_u: number, _v: number, x: number, y: number): Rgb => {
    // The gold rings are measured in model units from the origin, where the drum stands: one
    // covers radius 17 to 18, the other 10.75 to 11.25.
    const radius = Math.hypot(x, y);
    return Math.abs(radius - 17.5) < 0.5 || Math.abs(radius - 11) < 0.25 ? gold : darker(cinnabar, 0.12);
  };
  drum(solid, 21, 2.4, [176, 160, 134], carpet);
  solid.at({ z: 2.4 }, own => {
    const outline = pts('6.4,0 6.4,1 4.4,1.8 3.2,3.6 4,5.4 7,6.6 7.4,7.6');
    own.turned(outline, (_u, v) => (v < 0.12 || v > 0.86 ? gold : mix(lacquer, VERMILION, 0.35)));
    // Closes the open top of the pedestal with a disc. Its radius 7.4 and height 7.6 repeat the
    // last point of `outline` and must change with it.
    own.at({ z: 7.6 }, top => top.turned(pts('7.4,0 0.01,0'), lighter(gold, 0.35)));
  });
  // The auctioneer points at the lot from behind his desk.
  solid.at({ x: -24, y: 4, size: 0.25, turn: -0.3 }, own =>
    raiseFigure(own, {
      robe: [46, 84, 92],
      sash: gold,
      wind: 0,
      hands: [
        [-10, -14, 52],
        [34, -10, 80],
      ],
    }),
  );
  solid.at({ x: -26, y: -5 }, own => table(own, 11, 4.5, 8.5, ROSEWOOD));
  solid.at({ x: 23.5, y: 5, size: 0.23, turn: 0.4 }, own =>
    raiseFigure(own, {
      robe: [206, 150, 132],
      wind: 0,
      hands: [
        [-3, -12, 58],
        [3, -12, 58],
      ],
    }),
  );
  solid.at({ x: 44, y: 4 }, own => cauldron(own, 3.4));
  solid.at({ x: -44, y: 4 }, own => cauldron(own, 3.4));
}

/** The guests, seen from behind. Some hold up their paddles. */
function raiseGuests(solid: Solid): void {
  for (const [i, x] of [-44, -32, -19, 19, 32, 44].entries()) {
    const isBidding = i === 1 || i === 3;
    // The row is curved: guests at x = 19 sit at y = -34.2, those at x = 44 at -29.2. The half
    // turn shows their backs, and the small term turns the two sides in opposite directions.
    solid.at({ x, y: -38 + Math.abs(x) * 0.2, size: 0.21, turn: Math.PI + x * 0.012 }, own => {
      const hands: FigureStyle['hands'] = [
        [-20, -8, 56],
        [4, -12, 15],
      ];
      raiseFigure(own, { robe: ROBES[i], seated: true, wind: 0, hands: isBidding ? hands : undefined });
      if (!isBidding) return;
      // The handle is centred on the raised hand at (-20, -8). It reaches up to z = 68 while the
      // paddle's face starts at 66, so no gap shows between them.
      own.box(-21, -9, 54, 2, 2, 14, ROSEWOOD);
      own.box(-26, -9, 66, 12, 2, 16, goldLight);
    });
  }
}

const LANTERNS = pts('-44,36 -26.5,40 26.5,40 44,36');

function raiseHangings(solid: Solid): void {
  for (const [x, z] of LANTERNS) {
    solid.rod(
      [
        [x, -2, z],
        [x, -2, 54],
      ],
      0.12,
      lacquer,
    );
    solid.at({ x, y: -2, z }, own => lantern(own, 2.9));
    solid.rod(
      [
        [x, -2, z - 3.4],
        [x, -2, z - 7],
      ],
      t => 0.2 + t * 0.35,
      cinnabar,
    );
  }
  // Five swags of 20 units cover x from -50 to 50. Each hangs 2.6 units deep at its ends and 6.6
  // in the middle, and the last tenth of the cloth is a gold hem.
  for (let left = -50; left < 50; left += 20) {
    solid.sheet(
      (u, v) => [left + u * 20, Math.sin(v * 14) * 0.5, 50 - v * (2.6 + Math.sin(u * Math.PI) * 4)],
      20,
      24,
      (_u, v) => (v > 0.9 ? gold : darker(cinnabar, 0.15)),
    );
  }
}

const auctionFloor: Draw = ctx => {
  const painting = layer(width, height, own => {
    own.fillStyle = css(lacquer);
    own.fillRect(0, 0, width, height);
    stand(own, CAMERA, solid => {
      for (const raise of [raiseRoom, raiseStage, raiseGuests]) raise(solid);
    });
    // Painted apart, so that they cast no shadow on the screen.
    stand(own, { ...CAMERA, shadow: 0 }, raiseHangings);
    // The light gathers on the pedestal.
    const shade = own.createRadialGradient(width / 2, 260, 170, width / 2, 260, 560);
    // Fully clear up to 170 pixels from the centre, darkest from 560 outward. It is painted before
    // the glows, so that it doesn't dim them.
    shade.addColorStop(0, css(lacquer, 0));
    shade.addColorStop(1, css(lacquer, 0.62));
    own.fillStyle = shade;
    own.fillRect(0, 0, width, height);
    // Repeats the camera's projection by hand, so it must follow any change to `CAMERA`. The
    // lantern at (-26.5, 40) gets its glow 238.5 pixels left of the middle, at height 424 - 338.4
    // = 85.6.
    for (const [x, z] of LANTERNS) glow(own, CAMERA.x + x * 9, CAMERA.y + 6 - z * 8.46, 76, LAMPLIGHT, 0.4);
    glow(own, width / 2, height / 2 - lotY, 190, [255, 244, 208], 0.85);
    grain(own, 0.3);
    tooth(own, 0.06);
  });
  // The path survives `restore`, so the same outline serves for the clip and the stroke. Stroking
  // after the clip is lifted keeps the full four pixels, which reach exactly to the picture's
  // edge.
  ctx.beginPath();
  ctx.roundRect(2, 2, width - 4, height - 4, 12);
  ctx.save();
  ctx.clip();
  ctx.drawImage(painting, 0, 0);
  ctx.restore();
  ctx.lineWidth = 4;
  ctx.strokeStyle = css(gold);
  ctx.stroke();
};

export const draw: Record<string, Draw> = { auction_floor: auctionFloor };
