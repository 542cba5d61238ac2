/*
 * Draws the world map's markers: towns, estates, mountain seats, a mine, a cave, a hidden realm
 * and the route arrow. Each painter works in fixed coordinates on an enlarged canvas, which place
 * creates and then shrinks into the picture. A painter goes from back to front, starting in the
 * land markers with the faded ground, so the order of its calls decides what covers what. Towns
 * share the setup in settled, while rocky places are put together from peak.
 */
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { oval, type Point, rows, spline, trace } from '../ink/brush';
import { crag, type Stone } from '../ink/crag';
import { curledClouds } from '../ink/curledClouds';
import { at } from '../ink/emblems';
import { line, tones } from '../ink/gongbi';
import { cragPine, crownTree } from '../ink/growth';
import { clamp, createNoise, fbm, smooth } from '../ink/noise';
import { cinnabar, css, darker, mix, type Rgb } from '../ink/palette';
import { ruled } from '../ink/ruled';
import { crystal } from '../ink/stones';
import { eachPixel, glow } from '../ink/texture';
import { mineral, vista } from '../scenes/vista';
import { type HallStyle, raiseHall } from '../solid/hall';
import { stand } from '../solid/paintSolid';
import { fence, standard, TIMBER } from '../solid/props';
import type { Solid } from '../solid/Solid';
import { raiseCart, raiseStall, raiseTower, raiseTree, raiseWall } from '../solid/town';

// World map markers in the style of old painted maps. Most are shown only 60 to 130 pixels wide, so each has a distinct
// colour and outline. Their ground fades into the map.

type Ctx = SKRSContext2D;

/** Supersampling keeps lines fine. All sizes below are those of the enlarged drawing. */
const SUPERSAMPLING = 2;

/**
 * The painters ignore the picture's size, so it must suit their coordinates. A ground that spans x
 * 0 to 768, for example, fills a picture 384 wide.
 */
const place =
  (paint: (ctx: Ctx) => void): Draw =>
  (ctx, { width, height }) => {
    const pen = createCanvas(width * SUPERSAMPLING, height * SUPERSAMPLING).getContext('2d');
    pen.lineCap = pen.lineJoin = 'round';
    paint(pen);
    ctx.imageSmoothingQuality = 'high';
    ctx.drawImage(pen.canvas, 0, 0, width, height);
  };

/**
 * Centre and radii of an ellipse, in pixels of the enlarged drawing.
 */
interface GroundStyle {
  x: number;
  y: number;
  rx: number;
  ry: number;
  color: Rgb;
}

/** Trodden earth that fades into the map. */
function ground(ctx: Ctx, { x, y, rx, ry, color }: GroundStyle): void {
  const noise = createNoise('ground');
  const shade = darker(color, 0.45);
  // One computed pixel covers two by two of the enlarged drawing. That is a quarter of the work,
  // and the final shrinking by two would lose the finer detail anyway.
  const step = 2;
  const image = eachPixel(Math.ceil((rx * 2) / step), Math.ceil((ry * 2) / step), (px, py, out) => {
    const [u, v] = [(px * step) / rx - 1, (py * step) / ry - 1];
    // Distance from the centre, 1 on the ellipse, with noise added for a ragged edge. The noise
    // changes faster downwards than across, which draws the patches out sideways.
    const away = Math.hypot(u, v) + 0.26 * fbm(noise, px / 26, py / 11, 3);
    const tone = clamp(0.22 + 0.8 * fbm(noise, px / 18 + 9, py / 6, 3) + 0.2 * smooth(0.6, 0.9, away));
    for (let k = 0; k < 3; k++) out[k] = color[k] + (shade[k] - color[k]) * tone;
    // The limits are given in falling order: the earth has its full opacity of 0.9 up to a
    // distance of 0.66 and is gone at 0.97.
    out[3] = 255 * 0.9 * smooth(0.97, 0.66, away);
  });
  ctx.drawImage(image, x - rx, y - ry, rx * 2, ry * 2);
}

const earth: Rgb = [206, 192, 146];
const meadow: Rgb = [150, 168, 122];

/** Houses on trodden earth, in a 100-unit space centred on the ground. */
const settled =
  (raise: (solid: Solid) => void, turn = 0.3, y = 372): ((ctx: Ctx) => void) =>
  ctx => {
    // The ground goes first and its centre lies 14 pixels below that of the houses, so more of it
    // shows in front of them.
    ground(ctx, { x: 384, y: y + 14, rx: 384, ry: 118, color: earth });
    stand(ctx, { x: 384, y, size: 700, turn, line: 2.4 }, raise);
  };

/** Houses given by x, y and width. */
const houses = (solid: Solid, list: string, style: Partial<HallStyle>) => {
  // Later keys win: a style may replace the columns, terrace and depth, but the width comes from
  // the list. Without a depth in the style, a house 12 wide is 6.72 deep.
  for (const [x, y, width] of rows(list))
    solid.at({ x, y }, own =>
      raiseHall(own, { columns: 4, terrace: 0, depth: width * 0.56, ...style, width }),
    );
};

/** Trees given by x, y and height. */
const trees = (solid: Solid, list: string) =>
  rows(list).forEach(([x, y, height], i) => {
    // The position in the list picks the colour, with the second, fifth and so on yellower, and is
    // also passed to raiseTree. A tree inserted early therefore changes those after it.
    solid.at({ x, y }, own => raiseTree(own, height, i % 3 === 1 ? [142, 158, 106] : [98, 138, 102], i));
  });

const city = settled(solid => {
  const stone: Rgb = [186, 168, 138];
  const roof: Rgb = [82, 96, 104];
  raiseWall(solid, { wide: 44, deep: 38, height: 6, round: 0.45, stone, floor: earth });
  houses(
    solid,
    '-29,22,12 -10,25,13 31,18,12 -33,6,12 -15,9,13 6,10,13 24,4,13 -28,-9,12 -11,-8,12 9,-7,12 29,-11,13 -22,-23,12 23,-25,12',
    { height: 4.6, roof, pitch: 0.32 },
  );
  // A pagoda: square in plan, with five storeys to stand out above the low houses.
  houses(solid, '13,28,9', { depth: 9, height: 7, storeys: 5, columns: 3, terrace: 2, roof: [120, 92, 70] });
  trees(solid, '-21,15,9 34,-1,9 -37,-3,8 16,-17,9 -3,17,8 0,-18,8 -33,14,8');
  // The gate tower's y equals the wall's deep value, 38, so it stands in the front wall. Change
  // both together.
  solid.at({ y: -38 }, own =>
    raiseTower(own, {
      width: 21,
      depth: 12,
      height: 7,
      storeys: 2,
      columns: 5,
      base: 10,
      stone,
      roof: [66, 84, 92],
    }),
  );
});

const palace = settled(solid => {
  const stone: Rgb = [184, 82, 62];
  const style = { roof: [216, 162, 58] as Rgb, wood: [166, 46, 36] as Rgb };
  raiseWall(solid, { wide: 39, deep: 34, height: 7, stone, tiles: style.roof, floor: [222, 212, 188] });
  houses(solid, '0,7,36', { ...style, depth: 20, height: 10, storeys: 2, columns: 8, terrace: 6 });
  // The side halls get opposite quarter turns, so they face each other across the court.
  for (const x of [-27, 27])
    solid.at({ x, y: -9, turn: x < 0 ? Math.PI / 2 : -Math.PI / 2 }, own =>
      raiseHall(own, { ...style, width: 18, depth: 9, height: 6, columns: 5, terrace: 2 }),
    );
  const tower = {
    ...style,
    width: 8,
    depth: 8,
    height: 4.6,
    storeys: 2,
    columns: 3,
    base: 8,
    stone,
    closed: true,
  };
  // The corner towers repeat the wall's 39 and 34, and the gate below repeats the 34. A wall of
  // another size needs all of them moved.
  for (const [x, y] of rows('-39,34 39,34 -39,-34 39,-34')) solid.at({ x, y }, own => raiseTower(own, tower));
  solid.at({ y: -34 }, own =>
    raiseTower(own, { ...style, width: 21, depth: 10, height: 6, columns: 6, base: 10, stone }),
  );
});

const white: Rgb = [238, 232, 214];
/**
 * Shared by the manor and the cottage, so the two family markers look related.
 */
const slate = { roof: [74, 94, 124] as Rgb, wood: [132, 66, 50] as Rgb };

const manor = settled(solid => {
  raiseWall(solid, { wide: 41, deep: 31, height: 6, stone: white, tiles: slate.roof, floor: earth });
  trees(solid, '-33,22,19 -22,25,22 22,25,21 33,21,18 -35,8,15');
  houses(solid, '0,9,34', { ...slate, depth: 19, height: 10, storeys: 2, columns: 6, terrace: 3 });
  for (const x of [-27, 27])
    solid.at({ x, y: -8, turn: x < 0 ? Math.PI / 2 : -Math.PI / 2 }, own =>
      raiseHall(own, { ...slate, width: 22, depth: 12, height: 7, columns: 5, terrace: 1.4 }),
    );
  // The small gate hall sits in the front wall at 31. Its redder wood replaces the slate style's,
  // because it is spread in later.
  houses(solid, '0,-31,16', { ...slate, depth: 9, height: 8, columns: 4, terrace: 1, wood: [172, 54, 42] });
}, -0.3);

/**
 * Not built with settled, because the blossoming tree has to come between the ground and the
 * house.
 */
const cottage = (ctx: Ctx) => {
  ground(ctx, { x: 384, y: 396, rx: 384, ry: 110, color: earth });
  // The constant near is declared further down. That works because this body runs when the marker
  // is drawn, after the module has loaded.
  crownTree(ctx, 566, 356, 300, [222, 154, 146], near, 'cottage');
  stand(ctx, { x: 384, y: 384, size: 700, turn: -0.3, line: 2.4 }, solid => {
    raiseWall(solid, { wide: 37, deep: 22, height: 6, stone: white, tiles: slate.roof, floor: earth });
    houses(solid, '-4,4,42', { ...slate, depth: 21, height: 11, columns: 6, terrace: 3, pitch: 0.28 });
    trees(solid, '-31,12,18 -31,-6,12');
    houses(solid, '6,-22,11', { ...slate, depth: 6, height: 7, columns: 3, wood: [172, 54, 42] });
  });
};

const escort = settled(
  solid => {
    trees(solid, '-34,18,20 33,18,22 42,10,17');
    houses(solid, '0,8,46', {
      depth: 24,
      height: 12,
      columns: 7,
      terrace: 3,
      roof: [106, 92, 82],
      wood: [142, 76, 48],
    });
    solid.at({ x: -34, y: -14 }, own => standard(own, 54, cinnabar, '镖'));
    solid.at({ x: 27, y: -18 }, own => standard(own, 46, [198, 144, 56], '威'));
    solid.at({ x: -14, y: -22, turn: 0.2 }, own => raiseCart(own, 12));
    solid.at({ x: 12, y: -27, turn: -0.1 }, own => raiseCart(own, 13));
    // Crates: the third number is the edge of a cube.
    for (const [x, y, size] of rows('-27,-14,4.4 -23,-13,3.6 -26,-18,3.4'))
      solid.box(x, y, 0, size, size, size, TIMBER, [196, 154, 108]);
    fence(solid, [-42, -10], [-42, 20], 5);
  },
  0.3,
  380,
);

const market = settled(
  solid => {
    const style = { roof: [160, 100, 60] as Rgb, wood: [160, 82, 48] as Rgb, lit: true };
    trees(solid, '-44,14,19 43,18,17 17,26,20');
    // The main hall reaches from x -17 to 15 and the side houses begin at -21 and 20, so a narrow
    // gap stays open on both sides.
    houses(solid, '-1,8,32', { ...style, depth: 20, height: 10, storeys: 3, columns: 5, terrace: 2 });
    houses(solid, '-31,7,20 30,7,20', { ...style, depth: 13, height: 7.4, terrace: 1 });
    solid.at({ x: -15, y: -13 }, own => standard(own, 38, cinnabar, '商'));
    const stalls: [x: number, y: number, cloth: Rgb][] = [
      [-27, -20, [70, 122, 130]],
      [-2, -25, [212, 158, 68]],
      [22, -20, [188, 62, 46]],
    ];
    for (const [x, y, cloth] of stalls) solid.at({ x, y }, own => raiseStall(own, 16, cloth));
    solid.at({ x: 38, y: -14, turn: -0.5 }, own => raiseCart(own, 10));
  },
  0.3,
  386,
);

/** Map markers get almost no haze. */
const near = { air: [226, 226, 200] as Rgb, veil: 0.06 };
const rock: Stone = { ...mineral, light: [226, 208, 170], head: [98, 162, 142], moss: [72, 132, 92] };

/**
 * Top and foot are both heights in the drawing: a top of 10 with the usual foot of 490 gives a
 * rock 480 high. The foot of 0.72 passed to crag is a separate setting. The seed contains x, so
 * moving a peak sideways also changes its shape.
 */
const peak = (ctx: Ctx, x: number, top: number, half: number, flat: number, foot = 490, stone = rock) =>
  crag(ctx, { x, top, half, height: foot - top, flat, stone, ...near, foot: 0.72, seed: `peak ${x}` });

const jadeRoof = { roof: [56, 116, 106] as Rgb, wood: [158, 58, 44] as Rgb };

const sect = (ctx: Ctx) => {
  ground(ctx, { x: 384, y: 420, rx: 384, ry: 92, color: meadow });
  peak(ctx, 206, 10, 104, 0.5);
  peak(ctx, 600, 92, 104, 0.45);
  peak(ctx, 104, 236, 88, 0.5);
  peak(ctx, 688, 270, 72, 0.5);
  // The broad flat rock carries the hall, whose base lies 12 pixels below the rock's top, at 296
  // against 284.
  peak(ctx, 404, 284, 216, 1);
  stand(ctx, { x: 404, y: 296, size: 620, turn: 0.3, line: 2.4, shadow: 0.2 }, solid =>
    raiseHall(solid, { ...jadeRoof, width: 44, depth: 25, height: 12, storeys: 2, columns: 6, terrace: 5 }),
  );
  // These low crags come after the hall, so they overlap the sides of the broad rock and give
  // depth.
  peak(ctx, 216, 352, 70, 0.8);
  peak(ctx, 606, 356, 62, 0.8);
  cragPine(ctx, 196, 372, 150, near, 'sect pine', 1);
};

const branch = (ctx: Ctx) => {
  ground(ctx, { x: 384, y: 424, rx: 384, ry: 88, color: meadow });
  peak(ctx, 606, 176, 92, 0.55);
  peak(ctx, 152, 274, 92, 0.7);
  // Arranged as in the main sect, again with 12 pixels between the rock's top at 306 and the
  // hall's base at 318, but with a smaller hall.
  peak(ctx, 370, 306, 230, 1);
  stand(ctx, { x: 356, y: 318, size: 640, turn: 0.3, line: 2.4, shadow: 0.2 }, solid =>
    raiseHall(solid, { ...jadeRoof, width: 42, depth: 24, height: 13, columns: 5, terrace: 4, pitch: 0.3 }),
  );
  peak(ctx, 196, 372, 62, 0.8);
  peak(ctx, 560, 368, 70, 0.8);
  cragPine(ctx, 548, 384, 240, near, 'branch pine', 1);
};

const ochre: Stone = {
  light: [224, 202, 170],
  middle: [164, 140, 118],
  dark: [68, 62, 64],
  head: [166, 142, 124],
  moss: [112, 132, 92],
  mossy: 0.45,
  banded: 0.25,
};

const mine = (ctx: Ctx) => {
  ground(ctx, { x: 384, y: 424, rx: 384, ry: 88, color: [176, 158, 130] });
  peak(ctx, 566, 120, 170, 0.16, 490, ochre);
  peak(ctx, 180, 168, 160, 0.16, 490, ochre);
  peak(ctx, 372, 10, 230, 0.16, 500, ochre);
  // This wide glow lights the rock round the entrance. The dark opening then covers its middle,
  // and a smaller glow shines inside.
  glow(ctx, 384, 400, 210, [130, 226, 232], 0.8);
  trace(ctx, rows<Point>('300,470 306,340 330,322 438,322 464,340 470,470'));
  ctx.fillStyle = css([34, 36, 44]);
  ctx.fill();
  glow(ctx, 384, 440, 90, [120, 226, 236], 0.9);
  stand(ctx, { x: 384, y: 470, size: 700, line: 2.4, shadow: 0 }, solid => {
    // A box is placed by its corner, not its middle. The right post starts at 10.4 so that, at 2.6
    // wide, it ends at 13 and mirrors the left one. The lintel rests on both at 20.
    for (const x of [-13, 10.4]) solid.box(x, -2, 0, 2.6, 2.6, 20, TIMBER);
    solid.box(-15, -2.6, 20, 30, 3.2, 3, TIMBER);
    solid.box(-12, -1, 17, 24, 1.6, 1.4, darker(TIMBER, 0.2));
  });
  const colour = tones([84, 172, 184], 0.8, 0.5);
  // Columns are x, y, length, width and turn. The x is also the seed, so a crystal that is moved
  // sideways may change its look.
  for (const [x, y, length, width, turn] of rows(
    '222,474,56,18,-0.32 256,480,38,14,0.16 184,478,32,12,-0.6 550,476,60,20,0.3 512,482,36,14,-0.14 592,480,34,13,0.62 384,474,42,15,0.08 354,478,26,11,-0.3 414,478,24,11,0.36',
  ))
    at(ctx, x, y, 200, own =>
      crystal(own, 0, 0, { length, width, turn, colour, line: 0.8, seed: x, clear: 0.5 }),
    );
};

/**
 * Outline of the doorway, widened by grow. With 16 the left foot moves from 146 to 130 and the
 * crown rises from 232 to 211.2, while the feet stay at 420, so both arches stand on one line.
 */
const arch = (grow: number): Point[] =>
  spline(
    [
      [146 - grow, 420],
      [150 - grow, 330],
      [170 - grow, 262 - grow],
      [224, 232 - grow * 1.3],
      [278 + grow, 262 - grow],
      [298 + grow, 330],
      [302 + grow, 420],
    ],
    4,
  );

const creeper = (ctx: Ctx, x: number, y: number, long: number) => {
  line(
    ctx,
    [
      [x, y - 12],
      [x + 4, y + long * 0.4],
      [x - 3, y + long],
    ],
    3,
    { color: [62, 84, 56] },
  );
  // Seven leaves on alternating sides, spaced by a seventh of the length. On a creeper 70 long
  // they sit at 0, 10 and so on to 60, which leaves the tip bare.
  for (let i = 0; i < 7; i++) {
    const side = i % 2 ? 1 : -1;
    trace(ctx, oval(x + side * 5.5, y + (long * i) / 7, 7, 4, 10, side * 0.6));
    ctx.fillStyle = css(i % 3 ? [84, 122, 78] : [132, 160, 100]);
    ctx.fill();
  }
};

/** An abandoned cave dwelling: a glowing stone door in an overgrown rock. */
export const paintCaveDwelling = (ctx: Ctx) => {
  // Callers must supply the enlarged coordinates: the ground runs from x 2 to 446.
  ground(ctx, { x: 224, y: 384, rx: 222, ry: 60, color: meadow });
  const stone = { ...rock, mossy: 0.95 };
  peak(ctx, 90, 160, 84, 0.5, 432, stone);
  peak(ctx, 352, 120, 92, 0.5, 432, stone);
  peak(ctx, 218, 42, 168, 0.62, 436, stone);
  glow(ctx, 224, 330, 170, [255, 232, 170], 0.55);
  const [outer, inner] = [arch(16), arch(0)];
  trace(ctx, outer);
  ctx.fillStyle = css([196, 186, 160]);
  ctx.fill();
  ruled(ctx, outer, 3);
  trace(ctx, inner);
  ctx.fillStyle = css([30, 34, 44]);
  ctx.fill();
  // The clip uses the path of the inner arch, which the fill leaves in place. Tracing anything in
  // between would clip to the wrong shape, and without the clip the glows would spill over the
  // frame.
  ctx.save();
  ctx.clip();
  glow(ctx, 224, 380, 150, [110, 214, 214], 0.95);
  glow(ctx, 224, 392, 70, [250, 255, 240], 1);
  ctx.restore();
  // Drawn after the restore, because the clip would cut off the outer half of the line.
  ruled(ctx, inner, 3);
  // Both arches come from the same number of points, so an equal share along each gives the two
  // ends of one joint. Shares run from 0 to 1.
  const jointAt = (way: Point[], share: number) => way[Math.round(share * (way.length - 1))];
  for (let i = 1; i < 8; i++) ruled(ctx, [jointAt(inner, i / 8), jointAt(outer, i / 8)], 2, 0.6);
  [78, 92, 106].forEach((half, i) => {
    // Each step is 10 high, from y - 6 to y + 4, and so ends where the next begins: the first at
    // 420, the second from 420. Each is also wider than the one above by 14 on both sides.
    const y = 416 + i * 10;
    const step = rows<Point>(
      `${224 - half},${y - 6} ${224 + half},${y - 6} ${228 + half},${y + 4} ${220 - half},${y + 4}`,
    );
    trace(ctx, step);
    ctx.fillStyle = css(i ? [206, 196, 170] : [226, 222, 200]);
    ctx.fill();
    ruled(ctx, [...step, step[0]], 2);
  });
  cragPine(ctx, 286, 112, 96, near, 'cave pine', 1);
  for (const [x, y, long] of rows('168,262,70 190,246,46 262,248,58 284,270,84 146,290,50'))
    creeper(ctx, x, y, long);
};

/** A hole in the clouds with another landscape behind it. */
const realm = (ctx: Ctx) => {
  const [x, y, reach] = [240, 220, 190];
  glow(ctx, x, y, 238, [255, 240, 196], 0.95);
  // These clouds lie behind the opening; the second group, painted last, covers its lower rim.
  curledClouds(
    ctx,
    '66,196,30,1 84,142,44,1 134,84,52,1 200,50,34,1 376,104,34,-1 420,152,46,-1 436,214,34,-1',
  );
  // The other landscape needs its own canvas, as vista paints a whole scene. Its middle, 190,190,
  // later lands on the opening's centre.
  const world = createCanvas(reach * 2, reach * 2);
  const pen = world.getContext('2d');
  vista(pen, {
    sky: [48, 104, 122],
    air: [222, 214, 178],
    low: [240, 224, 188],
    sun: [250, 104, 84, [255, 244, 206]],
    rocks:
      '84,84,50,250,0.6,0.5 312,110,50,250,0.6,0.42 180,130,60,250,0.55,0.2 280,214,80,200,0.9,0.04 84,226,66,190,0.5,0.03,96',
    mists: '190,280,200,46,0.7,3',
  });
  stand(pen, { x: 280, y: 226, size: 230, turn: 0.3, line: 2.2 }, solid =>
    raiseHall(solid, { ...jadeRoof, width: 40, depth: 24, height: 12, storeys: 2, terrace: 4 }),
  );
  // The opening's radius is 168, which keeps the canvas edges 22 pixels outside the clip.
  const rim = oval(x, y, reach - 22, reach - 22, 90);
  ctx.save();
  trace(ctx, rim);
  ctx.clip();
  ctx.drawImage(world, x - reach, y - reach);
  ctx.restore();
  // A wide pale line first, then a thin one on top. Repeating the first point closes the circle.
  ruled(ctx, [...rim, rim[0]], 9, 1, [252, 238, 196]);
  ruled(ctx, [...rim, rim[0]], 2.6, 0.9);
  curledClouds(
    ctx,
    '52,330,34,1 424,336,38,-1 96,366,58,1 388,378,56,-1 164,402,46,1 318,404,52,-1 236,402,58,1',
  );
};

/** Points right. It is white, because the game tints it for each side. */
const routeArrow = (ctx: Ctx) => {
  // The shaft runs to x 136 and the head starts back at 120, which forms the barb.
  const upper = [
    ...spline(rows<Point>('10,59 68,49 136,46'), 3),
    ...spline(rows<Point>('120,12 168,34 222,60'), 3),
  ];
  // The lower half mirrors the upper at y 60, so 46 becomes 74. It is reversed so that the outline
  // runs on from the tip back to the tail.
  const lower = upper.map(([x, y]): Point => [x, 120 - y]).reverse();
  trace(ctx, [...upper, ...lower]);
  // The outline goes first; the fill then hides its inner half and leaves 4 of the 8 pixels as a
  // grey edge.
  ctx.strokeStyle = css(mix([0, 0, 0], [255, 255, 255], 0.3), 0.8);
  ctx.lineWidth = 8;
  ctx.stroke();
  ctx.fillStyle = css([255, 255, 255]);
  ctx.fill();
};

export const draw: Record<string, Draw> = {
  world_cave_marker_v1: place(paintCaveDwelling),
  world_secret_realm_marker_v1: place(realm),
  city_marker: place(city),
  dynasty_marker: place(palace),
  escort_marker: place(escort),
  family_branch_marker: place(cottage),
  family_marker: place(manor),
  merchant_marker: place(market),
  sect_branch_marker: place(branch),
  sect_marker: place(sect),
  spirit_vein_mine_marker: place(mine),
  task_route_arrow: place(routeArrow),
};
