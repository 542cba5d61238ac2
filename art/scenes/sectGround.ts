/*
 * Paints two pictures for each peak: the main ground with its buildings, and a wide version that
 * continues the landscape to both sides. A `PeakLook` holds colours and coordinates in
 * main-picture units, and `kitOf` turns it into the shared haze, stone and paving. Both painters
 * lay down the air first, then gather everything else as Things in one list, which `paintThings`
 * sorts by depth and paints. The order of gathering therefore matters only between equal depths.
 * Both start from the same `mountains`, so the wide picture repeats the rocks of the main one.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { SECT_GROUND_SIZE, type SectGround, sectGrounds } from '../../src/ui/places/sectGrounds';
import type { Draw } from '../families';
import { type Point, pts, rows, spline } from '../ink/brush';
import { crag, type Stone } from '../ink/crag';
import { crane } from '../ink/growth';
import { smooth } from '../ink/noise';
import { css, type Rgb } from '../ink/palette';
import { stairway } from '../ink/stairway';
import { glow, grain, tooth } from '../ink/texture';
import { hall } from '../solid/hall';
import {
  bank,
  bridge,
  type FallStyle,
  fall,
  type Kit,
  landing,
  lanterns,
  pine,
  plateau,
  ridge,
  type Thing,
  terrace,
  wayside,
  wayWidth,
} from './groundThings';
import {
  bamboo,
  banner,
  furnaceTower,
  greatSword,
  herbBeds,
  kiln,
  skyWheel,
  slipLine,
  stoneRing,
  trainingPosts,
  tree,
} from './peakThings';
import { mineral } from './vista';

/**
 * Everything that makes one peak differ from another. The strings hold groups separated by spaces,
 * with numbers separated by commas in the order each field states. They are parsed anew when a
 * picture is painted.
 */
interface PeakLook {
  stone: Stone;
  /** Colours of the haze, the sky above it and the valley below. */
  air: Rgb;
  sky: Rgb;
  valley: Rgb;
  /**
   * Spread straight into the arguments of `glow`, so the order of the four values must stay as it
   * is.
   */
  sun: readonly [x: number, y: number, radius: number, color: Rgb];
  paving: Rgb;
  /** Background mountains: x, top, half-width, height, flatness and haze. */
  far: string;
  /** Rocks between the buildings: x, top, half-width, height and flatness. */
  crags: string;
  /** The paths, each from bottom to top, and their landings. */
  ways: readonly string[];
  landings: string;
  /** Bridges from a path to a terrace: x and y of both ends. */
  bridges: string;
  /** x, y and height. */
  pines?: string;
  /** x, y, size and turn. */
  cranes?: string;
  /** Set when the falls are not water. */
  stream?: FallStyle;
  /**
   * A function rather than a list, because the objects need the kit for their haze and colours,
   * and that exists only once painting starts.
   */
  things: (kit: Kit) => Thing[];
}

const HEIGHT = SECT_GROUND_SIZE[1];

const kitOf = ({ air, stone, paving }: PeakLook): Kit => ({
  stone,
  air,
  paving,
  // Haze grows with distance, and higher in the picture means farther away: none from y 1700
  // downwards, 0.56 from 480 upwards, and 0.28 halfway at 1090.
  veil: y => 0.56 * smooth(1700, 480, y),
});

/** Paints the sky, the light and the valley below. */
const paintAir = (ctx: SKRSContext2D, look: PeakLook, left: number, right: number): void => {
  // The gradient begins at 150, and a canvas gradient keeps its first colour before its start, so
  // the top 150 pixels are plain sky. Equal stops at 0.36 and 0.6 hold a level band of haze
  // between them.
  const depth = ctx.createLinearGradient(0, 150, 0, HEIGHT);
  for (const [at, color] of [
    [0, look.sky],
    [0.36, look.air],
    [0.6, look.air],
    [0.9, look.valley],
  ] as const)
    depth.addColorStop(at, css(color));
  ctx.fillStyle = depth;
  // The caller gives the horizontal range because the wide picture starts left of zero.
  ctx.fillRect(left, 0, right - left, HEIGHT);
  glow(ctx, ...look.sun, 0.95);
};

const mountains = (look: PeakLook, kit: Kit): Thing[] => {
  const { air, stone } = look;
  // Background mountains get depths from -100 upwards in the order listed, so they come before the
  // nearer rocks and a later entry covers an earlier one. Each has one fixed haze value from its
  // row.
  const far = rows(look.far).map(([x, top, half, high, flat, veil], i): Thing => {
    const rock = { x, top, half, height: high, flat, veil, foot: 0.35, grain: half * 0.6 };
    return { y: i - 100, paint: ctx => crag(ctx, { ...rock, air, stone, seed: `far ${x}` }) };
  });
  const near = rows(look.crags).map(([x, top, half, high, flat]): Thing => {
    // Nearer rocks take the haze as a function of y instead of one number. Their depth lies half a
    // half-width below the top: the rock `206,1036,116,200,1` sorts at 1094, so objects standing
    // lower than that are painted over it.
    const rock = { x, top, half, height: high, flat, veil: kit.veil };
    return {
      y: top + half * 0.5,
      paint: ctx => crag(ctx, { ...rock, air, stone, seed: `crag ${x} ${top}` }),
    };
  });
  // A look may have no pines; the check keeps `undefined` away from `rows`.
  const trees = (look.pines ? rows(look.pines) : []).map(([x, y, high]) => pine(kit, x, y, high));
  return [...far, ...near, ...trees];
};

const paintThings = (ctx: SKRSContext2D, things: Thing[]): void => {
  // Sorts the caller's array in place, which is fine for a list built for one painting. The sort
  // is stable, so Things of equal depth keep the order in which they were gathered.
  things.sort((a, b) => a.y - b.y);
  for (const thing of things) thing.paint(ctx);
  // The paper texture has to come last, since it should lie over the whole landscape and not only
  // over the sky.
  grain(ctx, 0.3);
  tooth(ctx, 0.07);
};

const paintGround =
  (ground: SectGround, look: PeakLook): Draw =>
  (ctx, { width, height }) => {
    const { air, paving } = look;
    const kit = kitOf(look);
    paintAir(ctx, look, 0, width);
    const ways = look.ways.map(pts);
    const bridges = rows(look.bridges);
    // Points along the paths, and the second end of each bridge, which is the one at the terrace.
    // Every terrace receives the full set, not just the points near it.
    const gaps: Point[] = [
      ...ways.flatMap(way => spline(way, 8)),
      ...bridges.map(([, , x, y]): Point => [x, y]),
    ];
    // A depth equal to the picture's height puts the cranes in front of the landscape, wherever in
    // the sky they fly.
    const cranes = (look.cranes ? rows(look.cranes) : []).map(
      ([x, y, size, turn]): Thing => ({ y: height, paint: c => crane(c, x, y, size, turn) }),
    );
    paintThings(ctx, [
      ...mountains(look, kit),
      ...Object.values(ground.buildings).flatMap(place => terrace(kit, place, gaps)),
      ...ways.flatMap(way => [
        ...ridge(kit, way),
        ...stairway({
          way,
          width: wayWidth,
          stone: paving,
          air,
          // The stairs take only 0.7 of the haze at their height, so the paths stay clearer than
          // the rocks around them.
          veil: y => kit.veil(y) * 0.7,
          seed: `${way[0]}`,
        }),
        ...lanterns(kit, way),
        ...wayside(kit, way),
      ]),
      ...pts(look.landings).map(([x, y]) => landing(kit, x, y)),
      ...bridges.map(([ax, ay, bx, by]) => bridge(kit, [ax, ay], [bx, by])),
      ...look.things(kit),
      ...cranes,
    ]);
  };

/**
 * Mountains on both sides of the main painting: x, top, half-width, height, flatness and minimum haze. They form groups
 * separated by mist.
 */
const WINGS = rows(
  '-150,430,150,600,0.15,0.85 -330,300,200,700,0.12,0.86 -560,470,190,560,0.25,0.84 -900,240,300,800,0.1,0.84 -1120,380,170,700,0.2,0.78 -1380,300,180,760,0.15,0.8 ' +
    '1050,380,140,600,0.15,0.85 1240,500,200,520,0.25,0.87 1560,270,280,760,0.1,0.85 1780,420,160,680,0.2,0.79 2120,330,260,760,0.15,0.84 2290,460,150,640,0.3,0.76 ' +
    '-560,800,104,700,0.5,0.6 -676,940,96,560,0.6,0.55 -470,1010,70,480,0.6,0.58 -1290,900,150,640,0.4,0.6 ' +
    '1190,900,84,600,0.6,0.6 1880,760,120,740,0.45,0.6 2010,920,104,600,0.6,0.55 1770,1010,74,480,0.6,0.58 ' +
    '-118,1600,104,440,0.7,0.34 -250,1690,70,340,0.7,0.3 -900,1400,130,640,0.6,0.36 -1060,1530,150,500,0.7,0.3 -770,1620,90,420,0.7,0.3 ' +
    '1070,1520,96,500,0.7,0.34 1190,1650,84,380,0.7,0.3 1600,1560,130,460,0.7,0.34 2110,1390,150,640,0.6,0.36 2270,1560,130,480,0.7,0.28',
);
/** Hermitages on the summits of the wings: x, y and width. */
const HERMITAGES = rows('-900,1416,84 1880,774,70 -560,812,58 1600,1574,80');

/** Extends the landscape to both sides for wide windows, subdued so that the sect stands out. */
const paintWings =
  (look: PeakLook): Draw =>
  (ctx, { width, height }) => {
    // The kit is the same as in the main picture, so haze and stone match where the two show the
    // same rocks.
    const kit = kitOf(look);
    const { air, stone } = look;
    const scale = height / HEIGHT;
    // Half the surplus width, in main-picture units. A picture three times as wide as the main one
    // at equal scale gets a margin of one main width on each side.
    const margin = (width / scale - SECT_GROUND_SIZE[0]) / 2;
    // Scaling comes before the shift because the margin is already in main-picture units.
    // Afterwards x 0 is the left edge of the main picture, and the wings to its left have negative
    // x.
    ctx.scale(scale, scale);
    ctx.translate(margin, 0);
    paintAir(ctx, look, -margin, SECT_GROUND_SIZE[0] + margin);
    const things = mountains(look, kit);
    for (const [x, top, half, high, flat, least] of WINGS) {
      // The minimum haze also sorts the wings into two kinds: rows with 0.76 and more are
      // background mountains, those with 0.6 and less are nearer rocks.
      const isFar = least > 0.7;
      // Haze never falls below the row's minimum. The kit's own haze ends at 0.56, so a minimum of
      // 0.6 gives an even veil, while one of 0.3 lets the upper part of a rock fade more than its
      // foot.
      const veil = (y: number) => Math.max(least, kit.veil(y));
      const rock = { x, top, half, height: high, flat, veil, foot: isFar ? 0.35 : 0.5 };
      const grain = isFar ? half * 0.6 : undefined;
      things.push({
        y: isFar ? -50 : top + half * 0.5,
        // The depth of -50 places the background wings after the main picture's far mountains and
        // before its nearer rocks.
        paint: c => crag(c, { ...rock, grain, air, stone, seed: `wing ${x}` }),
      });
      // Pines grow only on nearer rocks with a half-width of at least 80, and only if the look
      // itself has pines, so `fu` gets none.
      if (isFar || !look.pines || half < 80) continue;
      // The pine gets the haze of its rock; with the plain kit it would stand out too sharply from
      // a faded summit.
      const hazed = { ...kit, veil };
      // A hermitage is matched to its rock by exactly equal x. Moving a rock in `WINGS` without
      // its hermitage would bring the pine back to the spot left of the middle.
      const isTaken = HERMITAGES.some(([hx]) => hx === x);
      // Squaring x gives a height between 60 and 109 that stays the same at each painting, also
      // for negative x: -676 leaves a remainder of 26 and a pine of 86.
      things.push(pine(hazed, x + half * (isTaken ? 0.62 : -0.25), top + half * 0.3, 60 + ((x * x) % 50)));
    }
    for (const [x, y, size] of HERMITAGES) {
      // The added 60 brings each hermitage just after its own rock: the one at x 1600 sorts at
      // 1634 and its rock at 1625. Lowering a rock or widening it by much would hide the building.
      things.push({
        y: y + 60,
        paint: c =>
          hall(c, {
            x,
            y: y - 6,
            width: size * 0.9,
            columns: 4,
            terrace: 7,
            roof: [88, 108, 106],
            turn: x < 400 ? 0.35 : -0.35,
            veil: 0.36,
            air,
            line: 1,
            shadow: 0.2,
          }),
      });
    }
    for (const [x, y] of pts(
      '-1000,860 -300,930 -620,1330 -1200,1360 -420,1780 -1000,1800 1300,880 2000,940 1240,1340 1900,1320 1440,1790 2080,1800',
    ))
      things.push(bank(kit, x, y, 620, 110, 0.75));
    // Without a `stream` the argument is `undefined`, which stands for water.
    things.push(fall(kit, -634, 1000, 1330, 24, look.stream));
    for (const [x, y, size] of rows('1420,560,50 1500,600,38 1340,630,34'))
      things.push({ y: HEIGHT, paint: c => crane(c, x, y, size, -0.1, true) });
    paintThings(ctx, things);
  };

const blossom: Rgb = [224, 152, 150];
/**
 * Colours and course of the falls on `qi`. The `stream` field reaches only the fall in the wings,
 * so the falls listed in `things` pass this style themselves.
 */
const molten = {
  deep: [198, 66, 30],
  bright: [255, 214, 120],
  spray: [255, 150, 70],
  winding: 0.55,
} satisfies FallStyle;
const maple: Rgb = [200, 92, 58];

/**
 * The key type demands a look for each entry of `sectGrounds`. Within a look the coordinates
 * depend on each other: a landing lies at a bend of a path, and a bridge starts 26 to 30 pixels
 * beside that landing. For `dan`, the path passes 540,1580, the landing is there too, and the
 * bridge starts at 510,1580. Move all three together.
 */
const looks: Record<keyof typeof sectGrounds, PeakLook> = {
  main: {
    stone: mineral,
    air: [233, 234, 224],
    sky: [206, 220, 220],
    valley: [184, 202, 194],
    sun: [520, 400, 420, [255, 240, 204]],
    paving: [204, 192, 162],
    far: '210,330,250,520,0.12,0.87 650,300,270,520,0.1,0.88 362,392,62,440,0.8,0.8 112,268,104,640,0.1,0.77 322,300,74,560,0.15,0.8 398,372,66,480,0.35,0.74 786,250,124,640,0.16,0.78 910,350,90,620,0.25,0.68 14,410,92,620,0.3,0.62',
    crags:
      '206,1036,116,200,1 56,720,74,420,0.8 350,740,46,300,0.5 300,960,70,330,0.3 600,880,60,300,0.4 30,1040,84,420,0.7 895,900,74,460,0.8 880,1240,84,420,0.7 40,1370,80,380,0.8 560,1230,44,280,0.6 880,1580,96,420,0.7 640,1600,74,330,0.5 720,1650,50,260,0.6 300,1660,50,300,0.7 210,1700,60,260,0.5 50,1690,110,380,0.8',
    ways: [
      '461,1690 474,1610 494,1530 440,1425 436,1330 492,1225 480,1140 432,1070 444,970 492,880 500,810 540,724',
      '461,2040 466,1940 461,1822',
    ],
    landings: '494,1530 440,1424 492,1222 432,1066 492,876',
    bridges: '464,1530,376,1510 470,1424,548,1404 464,1222,368,1186 460,1066,552,1052 466,874,358,826',
    pines: '70,1706,130 860,1600,140 50,1056,100 885,920,100 560,1250,70 660,1620,90 300,980,60',
    cranes: '250,330,50,-0.1 190,372,36,-0.05',
    things: kit => [
      bank(kit, 461, 900, 560, 90, 0.6),
      bank(kit, 461, 1260, 560, 90, 0.5),
      bank(kit, 461, 1640, 560, 80, 0.45),
      fall(kit, 362, 398, 740, 34),
      tree(kit, 330, 800, 90, blossom),
    ],
  },
  dan: {
    stone: {
      light: [232, 184, 142],
      middle: [184, 116, 84],
      dark: [96, 56, 50],
      head: [168, 142, 98],
      moss: [116, 136, 78],
      mossy: 0.75,
      banded: 0.6,
    },
    air: [241, 230, 212],
    sky: [230, 216, 198],
    valley: [222, 196, 168],
    sun: [620, 380, 420, [255, 230, 184]],
    paving: [208, 184, 150],
    far: '250,310,240,560,0.2,0.87 720,330,250,560,0.15,0.88 90,270,120,640,0.2,0.78 330,340,80,560,0.3,0.8 680,290,90,600,0.2,0.8 860,250,110,640,0.25,0.74 10,460,92,620,0.4,0.64',
    crags:
      '268,1440,126,200,1 850,700,90,420,0.8 120,860,90,460,0.7 330,930,60,300,0.4 890,980,80,460,0.8 60,1250,90,460,0.7 330,1250,56,300,0.6 560,1440,60,300,0.5 885,1330,90,420,0.7 60,1640,100,400,0.8 560,1690,70,300,0.6 700,1720,60,300,0.7 880,1680,110,400,0.8',
    ways: [
      '470,2040 450,1900 470,1780 530,1670 540,1580 480,1460 420,1360 388,1270 392,1190 450,1080 466,960 432,796',
    ],
    landings: '540,1580 391,1192',
    bridges: '510,1580,412,1562 420,1192,508,1182',
    pines: '70,1660,120 60,1268,100 890,1000,90 560,1456,66',
    cranes: '250,360,46,-0.1 200,400,32,-0.05',
    // Each plateau is followed by what stands on it, centred within a few dozen pixels of it.
    // Nothing links the two, so a plateau has to be moved together with its objects.
    things: kit => [
      bank(kit, 461, 930, 560, 90, 0.6),
      bank(kit, 461, 1330, 560, 90, 0.5),
      ...plateau(kit, 760, 1560, 118),
      herbBeds(kit, 760, 1556, 108),
      ...plateau(kit, 215, 1130, 104),
      ...kiln(kit, 190, 1128, 56),
      ...kiln(kit, 254, 1140, 40),
      ...plateau(kit, 800, 840, 86),
      herbBeds(kit, 800, 838, 78),
      tree(kit, 330, 1500, 80, maple),
    ],
  },
  wu: {
    stone: {
      light: [222, 206, 176],
      middle: [160, 142, 120],
      dark: [78, 68, 62],
      head: [174, 158, 134],
      moss: [136, 130, 88],
      mossy: 0.35,
    },
    air: [236, 229, 216],
    sky: [218, 214, 208],
    valley: [204, 194, 178],
    sun: [300, 380, 420, [255, 232, 190]],
    paving: [200, 184, 156],
    far: '240,300,220,560,0,0.87 700,320,240,560,0,0.88 90,300,100,640,0,0.78 300,250,90,640,0,0.78 690,290,90,600,0,0.8 850,250,100,640,0,0.74 20,460,92,620,0.2,0.64',
    crags:
      '80,740,90,460,0.4 890,760,80,420,0.5 330,900,56,300,0.2 700,960,90,420,0.3 880,1080,90,460,0.4 50,1330,90,460,0.4 360,1330,50,300,0.3 210,1640,70,360,0.4 60,1660,110,400,0.6 460,1730,50,260,0.4 880,1640,90,420,0.6',
    ways: [
      '470,2040 490,1900 470,1780 410,1670 390,1580 440,1460 510,1360 540,1270 530,1200 470,1080 462,960 500,796',
    ],
    landings: '390,1582 531,1202',
    bridges: '420,1582,490,1570 502,1202,420,1188',
    pines: '70,1680,120 890,1100,90 80,760,80',
    cranes: '640,350,44,-0.1',
    // The two smaller swords share one plateau and have leans of opposite sign, so they tilt away
    // from being parallel. A negative lean also reverses the sideways offset inside `greatSword`.
    things: kit => [
      bank(kit, 461, 930, 560, 90, 0.6),
      bank(kit, 461, 1330, 560, 90, 0.5),
      ...plateau(kit, 240, 1560, 110, [206, 184, 146]),
      trainingPosts(kit, 240, 1556, 80),
      banner(kit, 150, 1546, 130),
      banner(kit, 330, 1552, 120, [70, 84, 104]),
      ...plateau(kit, 720, 1130, 96, [206, 184, 146]),
      greatSword(kit, 720, 1134, 190),
      banner(kit, 806, 1130, 100),
      ...plateau(kit, 190, 830, 72, [206, 184, 146]),
      greatSword(kit, 180, 832, 96, -0.12),
      greatSword(kit, 216, 838, 76, 0.14),
    ],
  },
  qi: {
    stone: {
      light: [186, 172, 166],
      middle: [112, 102, 104],
      dark: [46, 43, 51],
      head: [112, 104, 110],
      moss: [112, 100, 88],
      mossy: 0.3,
    },
    air: [232, 220, 208],
    sky: [212, 200, 192],
    valley: [222, 184, 156],
    sun: [640, 400, 420, [255, 214, 160]],
    paving: [184, 170, 154],
    far: '250,320,220,560,0,0.87 720,320,250,560,0.1,0.88 90,270,110,640,0.1,0.78 300,320,80,560,0,0.8 680,270,90,600,0,0.8 860,300,110,640,0.1,0.74 10,460,92,620,0.2,0.64',
    crags:
      '850,700,90,460,0.5 120,880,90,460,0.5 330,930,60,300,0.3 890,1000,80,460,0.5 60,1250,90,460,0.5 560,1440,60,300,0.4 885,1340,90,420,0.5 60,1650,100,400,0.6 560,1690,70,300,0.5 700,1740,60,300,0.5 880,1690,110,400,0.6',
    ways: [
      '470,2040 450,1900 470,1780 536,1680 548,1590 490,1470 420,1370 386,1280 392,1210 440,1080 446,960 402,806',
    ],
    landings: '548,1590 391,1212',
    bridges: '518,1590,430,1574 420,1212,500,1202',
    pines: '70,1670,100',
    stream: molten,
    // The molten falls start slightly below the tops of rocks in `crags`: 944 under 930, 1362
    // under 1340 and 1676 under 1650. Of the two towers on the first plateau, the smaller stands
    // 14 pixels lower and is therefore painted in front.
    things: kit => [
      bank(kit, 461, 930, 560, 90, 0.5),
      bank(kit, 461, 1330, 560, 90, 0.4),
      fall(kit, 334, 944, 1190, 15, molten),
      fall(kit, 872, 1362, 1640, 20, molten),
      fall(kit, 84, 1676, 1900, 24, molten),
      ...plateau(kit, 760, 1560, 110, [138, 124, 118]),
      ...furnaceTower(kit, 720, 1560, 120),
      ...furnaceTower(kit, 800, 1574, 90),
      ...plateau(kit, 220, 1130, 100, [138, 124, 118]),
      ...furnaceTower(kit, 220, 1130, 130),
    ],
  },
  fu: {
    stone: {
      light: [214, 206, 168],
      middle: [146, 148, 120],
      dark: [64, 76, 66],
      head: [128, 154, 120],
      moss: [98, 132, 84],
      mossy: 0.85,
    },
    air: [234, 237, 220],
    sky: [210, 224, 206],
    valley: [184, 206, 172],
    sun: [340, 380, 420, [252, 246, 200]],
    paving: [204, 196, 162],
    far: '240,300,220,560,0.2,0.87 700,320,240,560,0.2,0.88 90,300,100,640,0.2,0.78 300,270,90,640,0.2,0.78 690,290,90,600,0.3,0.8 850,250,100,640,0.2,0.74 20,460,92,620,0.4,0.64',
    crags:
      '80,740,90,460,0.8 890,760,80,420,0.8 330,900,56,300,0.6 880,1080,90,460,0.7 50,1350,90,460,0.7 360,1350,50,300,0.6 60,1660,110,400,0.8 460,1740,50,260,0.6 880,1660,90,420,0.8',
    ways: [
      '470,2040 490,1900 470,1780 410,1680 396,1590 440,1460 510,1370 536,1290 528,1220 470,1080 474,960 520,806',
    ],
    landings: '396,1592 529,1222',
    bridges: '426,1592,502,1580 500,1222,410,1208',
    cranes: '640,350,44,-0.1',
    // Each line of slips hangs between two groves. The first gets a depth of 1570, from its lower
    // end at 1480 plus 90, and so passes in front of the bamboo at 1556 and 1560.
    things: kit => [
      bank(kit, 461, 930, 560, 90, 0.6),
      bank(kit, 461, 1330, 560, 90, 0.5),
      ...plateau(kit, 240, 1560, 116),
      bamboo(kit, 160, 1556, 130),
      bamboo(kit, 320, 1560, 120),
      slipLine(kit, [170, 1470], [320, 1480]),
      ...plateau(kit, 730, 1130, 100),
      bamboo(kit, 670, 1126, 110),
      bamboo(kit, 800, 1130, 120),
      slipLine(kit, [680, 1046], [800, 1040]),
      bamboo(kit, 80, 770, 90),
      bamboo(kit, 890, 1110, 100),
      bamboo(kit, 60, 1690, 140),
    ],
  },
  zhen: {
    stone: {
      light: [226, 230, 230],
      middle: [158, 170, 182],
      dark: [80, 94, 116],
      head: [186, 202, 212],
      moss: [232, 238, 240],
      mossy: 0.8,
    },
    air: [232, 236, 236],
    sky: [200, 214, 226],
    valley: [186, 204, 218],
    sun: [430, 420, 420, [238, 246, 248]],
    paving: [200, 202, 200],
    far: '250,320,220,560,0,0.87 720,320,250,560,0.1,0.88 90,270,110,640,0.1,0.78 680,270,90,600,0,0.8 860,300,110,640,0.1,0.74 10,460,92,620,0.2,0.64',
    crags:
      '850,700,90,460,0.5 120,880,90,460,0.5 330,930,60,300,0.3 890,1000,80,460,0.5 60,1250,90,460,0.5 560,1440,60,300,0.4 885,1340,90,420,0.5 60,1650,100,400,0.6 560,1690,70,300,0.5 700,1740,60,300,0.5 880,1690,110,400,0.6',
    ways: [
      '470,2040 450,1900 470,1780 540,1690 556,1600 490,1470 420,1370 386,1290 392,1220 440,1080 456,960 432,806',
    ],
    landings: '556,1600 391,1222',
    bridges: '526,1600,440,1584 420,1222,500,1212',
    pines: '70,1670,110 890,1020,90 60,1270,90',
    cranes: '250,380,44,-0.1',
    // The wheel takes no kit and so gets no haze from it; its faintness comes from its own alpha
    // values. Both stone rings, with eight and seven stones, close into a single star.
    things: kit => [
      skyWheel(430, 470, 225),
      bank(kit, 461, 930, 560, 90, 0.5),
      bank(kit, 461, 1330, 560, 90, 0.4),
      ...plateau(kit, 760, 1560, 116),
      stoneRing(kit, 760, 1556, 88),
      ...plateau(kit, 220, 1130, 100),
      stoneRing(kit, 220, 1126, 74, 7),
    ],
  },
};

/**
 * Each peak adds two entries, named by its `picture` and `wings` in `sectGrounds`. Only the
 * painters are created here; the work happens when one is called.
 */
export const grounds: Record<string, Draw> = Object.fromEntries(
  Object.entries(looks).flatMap(([peak, look]) => {
    // `Object.entries` widens the keys to plain strings, hence the cast. It holds because the type
    // of `looks` allows no other keys.
    const ground = sectGrounds[peak as keyof typeof sectGrounds];
    return [
      [ground.picture, paintGround(ground, look)],
      [ground.wings, paintWings(look)],
    ];
  }),
);
