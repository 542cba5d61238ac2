import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { oval, type Point, rows, spline, trace } from '../ink/brush';
import { curledClouds } from '../ink/clouds';
import { crag, type Stone } from '../ink/crag';
import { at } from '../ink/emblems';
import { fadeOut, line, tones } from '../ink/gongbi';
import { cragPine, crownTree } from '../ink/growth';
import { type HallStyle, hall } from '../ink/hall';
import { cinnabar, css, darker, lighter, mix, type Rgb } from '../ink/palette';
import { ruled } from '../ink/ruled';
import { gateBlock, ground, mapTree, townWall } from '../ink/settlement';
import { crystal } from '../ink/stones';
import { banner, cart, stall } from '../ink/street';
import { glow } from '../ink/texture';
import { mineral, vista } from '../scenes/vista';

// Places on the world map, as old painted maps show them. Most are seen no more than 60 to 130 pixels wide: each has
// one colour and one outline of its own, and runs out into the land without an edge.

type Ctx = SKRSContext2D;

/** Drawn twice as large and shrunk, so that lines stay fine. All measures below are those of the large drawing. */
const FINE = 2;

const place =
  (paint: (ctx: Ctx) => void): Draw =>
  (ctx, { width, height }) => {
    const pen = createCanvas(width * FINE, height * FINE).getContext('2d');
    pen.lineCap = pen.lineJoin = 'round';
    paint(pen);
    ctx.imageSmoothingQuality = 'high';
    ctx.drawImage(pen.canvas, 0, 0, width, height);
  };

/** Hardly any air lies before what stands on a map. */
const near = { air: [226, 226, 200] as Rgb, veil: 0.06 };
const earth: Rgb = [206, 192, 146];
const meadow: Rgb = [150, 168, 122];

const peak = (ctx: Ctx, x: number, top: number, half: number, flat: number, foot = 490, stone = rock) =>
  crag(ctx, { x, top, half, height: foot - top, flat, stone, ...near, foot: 0.72, seed: `peak ${x}` });
const rock: Stone = { ...mineral, light: [226, 208, 170], head: [98, 166, 146], moss: [72, 132, 92] };

/** Trees given by x, y and size, darker and lighter ones by turns. */
const trees = (ctx: Ctx, list: string) =>
  rows(list).forEach(([x, y, size], i) => {
    mapTree(ctx, x, y, size, i % 3 === 1 ? [128, 146, 96] : [92, 130, 96]);
  });

/** Houses given by x, y and width. */
const houses = (ctx: Ctx, list: string, style: Partial<HallStyle>) => {
  for (const [x, y, width] of rows(list))
    hall(ctx, { terrace: 0, columns: 4, seed: `house ${x}`, ...style, x, y, width });
};

/** Four corners, narrower at the back, as one sees a court from above. */
const court = (left: number, right: number, back: number, front: number, narrow: number): Point[] => {
  const middle = (left + right) / 2;
  const behind = (x: number) => middle + (x - middle) * narrow;
  return [
    [behind(left), back],
    [behind(right), back],
    [right, front],
    [left, front],
  ];
};

const pave = (ctx: Ctx, plan: readonly Point[], color: Rgb) => {
  const light = ctx.createLinearGradient(0, plan[0][1], 0, plan[2][1]);
  light.addColorStop(0, css(darker(color, 0.16)));
  light.addColorStop(0.6, css(lighter(color, 0.2)));
  trace(ctx, plan);
  ctx.fillStyle = light;
  ctx.fill();
};

const city = (ctx: Ctx) => {
  const plan = Array.from({ length: 52 }, (_, i): Point => {
    const angle = (i / 52) * Math.PI * 2;
    const square = (v: number) => Math.sign(v) * Math.abs(v) ** 0.5;
    const depth = square(Math.sin(angle));
    return [384 + square(Math.cos(angle)) * (322 + depth * 26), 340 + depth * 122];
  });
  const stone: Rgb = [182, 164, 134];
  const wall = { plan, height: 46, thick: 17, stone };
  ground(ctx, { x: 384, y: 376, rx: 384, ry: 134, color: earth, seed: 'city' });
  townWall(ctx, wall, 'back');
  const roof: Rgb = [84, 94, 98];
  houses(ctx, '566,262,74', { height: 44, storeys: 5, terrace: 8, pitch: 0.36, roof: [104, 88, 72] });
  line(
    ctx,
    [
      [566, 76],
      [566, 30],
    ],
    9,
    { color: [150, 112, 62], press: fadeOut },
  );
  houses(
    ctx,
    '212,262,104 330,256,110 470,258,112 590,266,104 150,312,106 280,312,118 520,318,118 628,320,106 170,370,116 600,374,118',
    { height: 30, roof },
  );
  trees(ctx, '100,330,52 674,352,52 400,300,52 236,380,52 534,372,52 106,392,52');
  townWall(ctx, wall, 'front');
  gateBlock(ctx, { x: 384, y: 470, width: 196, height: 78, stone });
  houses(ctx, '384,396,176', { height: 50, storeys: 2, columns: 6, roof: [66, 78, 84] });
};

const palace = (ctx: Ctx) => {
  const red: Rgb = [176, 78, 58];
  const roof: Rgb = [212, 160, 58];
  const wood: Rgb = [158, 44, 34];
  const wall = { plan: court(40, 728, 214, 456, 0.86), height: 54, thick: 18, stone: red, tiles: roof };
  ground(ctx, { x: 384, y: 376, rx: 384, ry: 134, color: earth, seed: 'palace' });
  pave(ctx, wall.plan, [214, 204, 180]);
  townWall(ctx, wall, 'back');
  houses(ctx, '88,200,64 680,200,64', { height: 30, storeys: 2, roof, wood });
  houses(ctx, '384,330,300', { height: 70, storeys: 2, terrace: 34, columns: 8, pitch: 0.27, roof, wood });
  houses(ctx, '158,374,116 610,374,116', { height: 36, terrace: 8, columns: 5, roof, wood });
  townWall(ctx, wall, 'front');
  for (const x of [74, 694]) gateBlock(ctx, { x, y: 464, width: 92, height: 70, stone: red, closed: true });
  houses(ctx, '74,398,76 694,398,76', { height: 32, storeys: 2, roof, wood });
  gateBlock(ctx, { x: 384, y: 474, width: 220, height: 72, stone: red });
  houses(ctx, '384,404,172', { height: 38, columns: 6, roof, wood });
};

const white: Rgb = [236, 230, 212];
const slate: Rgb = [74, 90, 116];
const timber: Rgb = [124, 62, 46];
const lacquer: Rgb = [158, 50, 38];

const manor = (ctx: Ctx) => {
  const wall = { plan: court(46, 722, 262, 450, 0.8), height: 46, thick: 14, stone: white, tiles: slate };
  const style = { roof: slate, wood: timber };
  ground(ctx, { x: 384, y: 384, rx: 384, ry: 126, color: earth, seed: 'manor' });
  pave(ctx, wall.plan, earth);
  townWall(ctx, wall, 'back');
  trees(ctx, '150,262,110 226,250,126 548,250,120 622,266,104 312,240,96');
  houses(ctx, '384,346,262', { ...style, height: 68, storeys: 2, terrace: 18, columns: 6 });
  houses(ctx, '168,398,152 600,398,152', { ...style, height: 46, terrace: 8, columns: 5 });
  townWall(ctx, wall, 'front');
  houses(ctx, '384,474,136', { ...style, height: 66, terrace: 8, wood: lacquer });
  trees(ctx, '92,482,66 690,480,58');
};

const cottage = (ctx: Ctx) => {
  const wall = { plan: court(96, 664, 316, 458, 0.82), height: 42, thick: 14, stone: white, tiles: slate };
  ground(ctx, { x: 384, y: 398, rx: 380, ry: 112, color: earth, seed: 'cottage' });
  pave(ctx, wall.plan, earth);
  townWall(ctx, wall, 'back');
  trees(ctx, '160,336,120 226,322,140 118,352,84');
  houses(ctx, '350,408,290', { height: 92, terrace: 18, columns: 6, roof: slate, wood: timber });
  crownTree(ctx, 600, 424, 280, [222, 154, 146], near, 'cottage');
  townWall(ctx, wall, 'front');
  houses(ctx, '350,472,92', { height: 54, columns: 3, roof: slate, wood: lacquer });
};

const escort = (ctx: Ctx) => {
  ground(ctx, { x: 384, y: 404, rx: 384, ry: 106, color: earth, seed: 'escort' });
  trees(ctx, '560,350,140 640,366,120 700,384,90 196,372,110');
  const style = { roof: [98, 82, 70], wood: [132, 72, 46] } as const;
  houses(ctx, '366,420,330', { ...style, height: 96, terrace: 20, columns: 7 });
  banner(ctx, { x: 150, y: 474, height: 420, cloth: cinnabar, word: '镖' });
  banner(ctx, { x: 628, y: 480, height: 360, cloth: [190, 138, 52], word: '威' });
  cart(ctx, 290, 478, 0.9);
  cart(ctx, 500, 486, 1.25);
};

const market = (ctx: Ctx) => {
  const style = { roof: [142, 94, 58], wood: [154, 80, 46], lit: true } as const;
  ground(ctx, { x: 384, y: 408, rx: 384, ry: 104, color: earth, seed: 'market' });
  trees(ctx, '96,396,130 676,392,120');
  houses(ctx, '174,396,170 594,396,170', { ...style, height: 60, terrace: 10, columns: 5 });
  houses(ctx, '384,420,270', { ...style, height: 84, storeys: 3, terrace: 12, columns: 6, pitch: 0.28 });
  banner(ctx, { x: 226, y: 470, height: 270, cloth: cinnabar, word: '商', side: -1 });
  stall(ctx, 130, 478, 150, [64, 116, 124]);
  stall(ctx, 640, 478, 150, cinnabar);
  stall(ctx, 500, 490, 134, [206, 152, 62]);
};

const sectRoof: Rgb = [44, 98, 90];

const sect = (ctx: Ctx) => {
  ground(ctx, { x: 384, y: 420, rx: 384, ry: 92, color: meadow, seed: 'sect' });
  peak(ctx, 216, 14, 104, 0.5);
  peak(ctx, 590, 92, 104, 0.45);
  peak(ctx, 110, 236, 88, 0.5);
  peak(ctx, 684, 270, 72, 0.5);
  peak(ctx, 404, 290, 206, 1);
  houses(ctx, '404,332,286', { height: 76, storeys: 2, terrace: 24, columns: 6, roof: sectRoof });
  cragPine(ctx, 196, 372, 150, near, 'sect pine', 1);
};

const branch = (ctx: Ctx) => {
  ground(ctx, { x: 384, y: 424, rx: 384, ry: 88, color: meadow, seed: 'branch' });
  peak(ctx, 606, 176, 92, 0.55);
  peak(ctx, 150, 330, 80, 0.7);
  peak(ctx, 370, 300, 230, 1);
  houses(ctx, '360,352,250', { height: 84, terrace: 24, columns: 5, roof: sectRoof });
  cragPine(ctx, 560, 380, 250, near, 'branch pine', 1);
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

/** A prop or beam of the mine. */
const beam = (ctx: Ctx, from: Point, to: Point, width: number) => {
  ruled(ctx, [from, to], width, 1);
  ruled(ctx, [from, to], width - 5, 1, [170, 122, 78]);
  const lit = ([x, y]: Point): Point => [x - 2, y - 2];
  ruled(ctx, [lit(from), lit(to)], 3, 0.7, [226, 186, 134]);
};

const mine = (ctx: Ctx) => {
  ground(ctx, { x: 384, y: 424, rx: 384, ry: 88, color: [176, 158, 130], seed: 'mine' });
  peak(ctx, 566, 120, 170, 0.16, 490, ochre);
  peak(ctx, 180, 168, 160, 0.16, 490, ochre);
  peak(ctx, 372, 10, 230, 0.16, 500, ochre);
  glow(ctx, 384, 400, 210, [130, 226, 232], 0.8);
  trace(ctx, rows<Point>('296,470 304,372 330,330 438,330 464,372 472,470'));
  ctx.fillStyle = css([34, 36, 44]);
  ctx.fill();
  glow(ctx, 384, 440, 90, [120, 226, 236], 0.9);
  beam(ctx, [300, 476], [308, 330], 19);
  beam(ctx, [468, 476], [460, 330], 19);
  beam(ctx, [284, 330], [484, 326], 22);
  const colour = tones([84, 172, 184], 0.8, 0.5);
  for (const [x, y, length, width, turn] of rows(
    '222,474,56,18,-0.32 256,480,38,14,0.16 184,478,32,12,-0.6 550,476,60,20,0.3 512,482,36,14,-0.14 592,480,34,13,0.62 384,474,42,15,0.08 354,478,26,11,-0.3 414,478,24,11,0.36',
  ))
    at(ctx, x, y, 200, c =>
      crystal(c, 0, 0, { length, width, turn, colour, line: 0.8, seed: x, clear: 0.5 }),
    );
};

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
  for (let i = 0; i < 7; i++) {
    const side = i % 2 ? 1 : -1;
    trace(ctx, oval(x + side * 5.5, y + (long * i) / 7, 7, 4, 10, side * 0.6));
    ctx.fillStyle = css(i % 3 ? [84, 122, 78] : [132, 160, 100]);
    ctx.fill();
  }
};

/** The dwelling of someone long gone: a door of stone in an overgrown rock, and light that nobody has lit. */
const cave = (ctx: Ctx) => {
  ground(ctx, { x: 224, y: 384, rx: 222, ry: 60, color: meadow, seed: 'cave' });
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
  ctx.save();
  ctx.clip();
  glow(ctx, 224, 380, 150, [110, 214, 214], 0.95);
  glow(ctx, 224, 392, 70, [250, 255, 240], 1);
  ctx.restore();
  ruled(ctx, inner, 3);
  const jointAt = (way: Point[], share: number) => way[Math.round(share * (way.length - 1))];
  for (let i = 1; i < 8; i++) ruled(ctx, [jointAt(inner, i / 8), jointAt(outer, i / 8)], 2, 0.6);
  [78, 92, 106].forEach((half, i) => {
    const y = 416 + i * 10;
    const step = court(224 - half - 4, 224 + half + 4, y - 6, y + 4, 0.96);
    pave(ctx, step, i ? [206, 196, 170] : [226, 222, 200]);
    ruled(ctx, [...step, step[0]], 2);
  });
  cragPine(ctx, 286, 112, 96, near, 'cave pine', 1);
  for (const [x, y, long] of rows('168,262,70 190,246,46 262,248,58 284,270,84 146,290,50'))
    creeper(ctx, x, y, long);
};

/** A hole in the clouds, and another country behind it. */
const realm = (ctx: Ctx) => {
  const [x, y, reach] = [240, 220, 190];
  glow(ctx, x, y, 238, [255, 240, 196], 0.95);
  curledClouds(
    ctx,
    '66,196,30,1 84,142,44,1 134,84,52,1 200,50,34,1 376,104,34,-1 420,152,46,-1 436,214,34,-1',
  );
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
  hall(pen, {
    x: 280,
    y: 236,
    width: 92,
    height: 30,
    storeys: 2,
    terrace: 10,
    roof: sectRoof,
    seed: 'realm',
  });
  const rim = oval(x, y, reach - 22, reach - 22, 90);
  ctx.save();
  trace(ctx, rim);
  ctx.clip();
  ctx.drawImage(world, x - reach, y - reach);
  ctx.restore();
  ruled(ctx, [...rim, rim[0]], 9, 1, [252, 238, 196]);
  ruled(ctx, [...rim, rim[0]], 2.6, 0.9);
  curledClouds(
    ctx,
    '52,330,34,1 424,336,38,-1 96,366,58,1 388,378,56,-1 164,402,46,1 318,404,52,-1 236,402,58,1',
  );
};

/** Points right; white, as each side gives it its own colour. */
const routeArrow = (ctx: Ctx) => {
  const upper = [
    ...spline(rows<Point>('10,59 68,49 136,46'), 3),
    ...spline(rows<Point>('120,12 168,34 222,60'), 3),
  ];
  const lower = upper.map(([x, y]): Point => [x, 120 - y]).reverse();
  trace(ctx, [...upper, ...lower]);
  ctx.strokeStyle = css(mix([0, 0, 0], [255, 255, 255], 0.3), 0.8);
  ctx.lineWidth = 8;
  ctx.stroke();
  ctx.fillStyle = css([255, 255, 255]);
  ctx.fill();
};

export const draw: Record<string, Draw> = {
  world_cave_marker_v1: place(cave),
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
