/*
 * Paints the story pictures as album leaves, each stored under a key in the exported record and
 * drawn when its function is called. A leaf builds its painting on a separate layer: paper, an
 * optional landscape, the scene itself, then grain, and finally sets it clipped into a silk
 * border. Scenes work like a painter, so call order decides what covers what: far things first,
 * then near ones, then the tint for the time of day, then whatever must stay bright. Solids are
 * modelled in their own units and placed by stand, while flat effects use leaf pixels. Random
 * details come from named seeds.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, oval, type Point, pts, rows, trace } from '../ink/brush';
import { crag, type Stone } from '../ink/crag';
import { fire } from '../ink/fire';
import { cragPine, crane, crownTree, tufts } from '../ink/growth';
import { createNoise, fbm, seeded, smooth } from '../ink/noise';
import { cinnabar, css, darker, gold, ink, lighter, mix, paper, type Rgb, spirit } from '../ink/palette';
import { eachPixel, glow, grain, layer, lightColumn, tooth } from '../ink/texture';
import { write } from '../ink/words';
import { draw as drawPerson } from '../portraits';
import { raiseFigure } from '../solid/figure';
import { raiseGate } from '../solid/gate';
import { masonry, raiseHall } from '../solid/hall';
import { stand } from '../solid/paintSolid';
import { BRONZE, blade, cauldron, drum, herb, post, spell, TIMBER, table } from '../solid/props';
import {
  FLOOR,
  raiseBook,
  raiseChest,
  raiseScroll,
  raiseSeal,
  raiseStele,
  raiseToken,
} from '../solid/relics';
import type { Solid, Vec } from '../solid/Solid';
import { fall } from './groundThings';
import { knoll, mineral, mistBank, type VistaStyle, vista } from './vista';

type Ctx = SKRSContext2D;

/** Margin between the edge of the album leaf and its painting. */
const MOUNT = 15;

/** A painting mounted as an album leaf, with a silk border, a fine line and paper grain. */
const leaf =
  (land: VistaStyle | null, tell: (ctx: Ctx, width: number, height: number) => void): Draw =>
  (ctx, { width, height }) => {
    // The painting has the full size of the leaf, border included, so scenes count from the corner
    // of the leaf. The clip below hides the outer 15 pixels: on a leaf 900 wide, x from 15 to 885
    // is visible.
    const painting = layer(width, height, own => {
      own.fillStyle = css([243, 235, 214]);
      own.fillRect(0, 0, width, height);
      if (land) vista(own, land);
      tell(own, width, height);
      // Grain and tooth come last on the layer so that they run over the scene as well as the
      // landscape and bind both to the same paper.
      grain(own, 0.3);
      tooth(own, 0.07);
    });
    ctx.beginPath();
    // The inset of 1 matches half the line width of 2, so the outline covers 0 to 2 and is not cut
    // off at the edge of the canvas.
    ctx.roundRect(1, 1, width - 2, height - 2, 8);
    ctx.fillStyle = css([226, 212, 180]);
    ctx.fill();
    ctx.lineWidth = 2;
    ctx.strokeStyle = css(darker(gold, 0.25));
    ctx.stroke();
    // This grain must come before the painting is placed, which then covers it. It stays visible
    // on the silk only, and the painting keeps its own weaker grain.
    grain(ctx, 0.5);
    ctx.save();
    ctx.beginPath();
    ctx.rect(MOUNT, MOUNT, width - MOUNT * 2, height - MOUNT * 2);
    ctx.clip();
    ctx.drawImage(painting, 0, 0);
    ctx.restore();
    ctx.lineWidth = 1.6;
    ctx.strokeStyle = css([110, 84, 56]);
    ctx.strokeRect(MOUNT, MOUNT, width - MOUNT * 2, height - MOUNT * 2);
  };

/** Tints the whole picture for the time of day, except around `lights` (x, y and radius). */
const dim = (
  ctx: Ctx,
  color: Rgb,
  alpha: number,
  lights: readonly (readonly [number, number, number])[] = [],
) => {
  const { width, height } = ctx.canvas;
  // The tint needs its own layer because destination-out erases whatever is already there. Used
  // directly on the picture it would punch holes in the scene. Here it only thins the tint around
  // the lights, and where the layer is transparent the later multiply leaves the picture
  // unchanged.
  const shade = layer(width, height, own => {
    own.fillStyle = css(color, alpha);
    own.fillRect(0, 0, width, height);
    own.globalCompositeOperation = 'destination-out';
    for (const [x, y, radius] of lights) glow(own, x, y, radius, ink, 1);
  });
  ctx.save();
  ctx.globalCompositeOperation = 'multiply';
  ctx.drawImage(shade, 0, 0);
  ctx.restore();
};

/**
 * Slanting streaks inside a rectangle given by its edges. The seed is fixed, so equal rectangles
 * get the same streaks each time. Draw it before whatever should stand in front of the rain.
 */
const rain = (
  ctx: Ctx,
  [left, top, right, bottom]: readonly [number, number, number, number],
  alpha: number,
): void => {
  const random = seeded('rain');
  ctx.save();
  ctx.beginPath();
  ctx.rect(left, top, right - left, bottom - top);
  ctx.clip();
  for (let i = 0; i < 260; i++) {
    // Streaks fall to the left, by at most 72 * 0.2 = 14.4 pixels, so starting points reach 60
    // past the right edge to keep that side from looking thin. The clip cuts off the surplus.
    const [x, y] = [left + random() * (right - left + 60), top + random() * (bottom - top)];
    const long = 26 + random() * 46;
    ctx.strokeStyle = css([240, 244, 246], alpha * (0.4 + random() * 0.6));
    ctx.lineWidth = 0.8 + random();
    ctx.beginPath();
    ctx.moveTo(x, y);
    ctx.lineTo(x - long * 0.2, y + long);
    ctx.stroke();
  }
  ctx.restore();
};

/** The inside of a ruined temple, open at the back. The picture is 100 units wide. */
const temple = (solid: Solid): void => {
  const floor: Rgb = [176, 166, 146];
  // Divides the floor into 12 by 6 slabs. The whole part of x and y names the slab, the fraction
  // tells how near its joint is. Each slab gets one of four shades: slab 1,0 gives 7 % 4 = 3 and
  // is darkened by 0.12, slab 1,1 gives 12 % 4 = 0 and stays plain.
  const slabs = (u: number, v: number): Rgb => {
    const [x, y] = [u * 12, v * 6];
    const [i, j] = [Math.floor(x), Math.floor(y)];
    return x - i < 0.03 || y - j < 0.04 ? darker(floor, 0.4) : darker(floor, ((i * 7 + j * 5) % 4) * 0.04);
  };
  solid.flat([-64, 34, 0], [64, 34, 0], [64, -52, 0], [-64, -52, 0], slabs);
  const noise = createNoise('plaster');
  // Bricks show where the plaster has fallen off.
  const plaster = (_u: number, _v: number, x: number, _y: number, z: number): Rgb => {
    // The noise is read at x and z rather than at u and v, so damage has the same scale on the
    // wide walls and on the piece above the opening, instead of stretching with each box.
    const fallen = fbm(noise, x / 17, z / 17, 4) > 0.24;
    if (!fallen) return [208, 192, 162];
    const row = Math.floor(z / 2);
    // Courses are 2 units high and bricks 4 long, with odd courses shifted by half a brick. The 40
    // keeps the sum positive, because % keeps the sign of its left side: x = -64 gives -16 + 40 =
    // 24, while without it the joint test would hold for nearly all bricks on the left.
    return (z / 2) % 1 < 0.14 || (x / 4 + (row % 2) * 0.5 + 40) % 1 < 0.07 ? [120, 104, 90] : [166, 146, 124];
  };
  // Both sides come from one pass with mirrored centres. The walls cover 28 to 64 units on either
  // side, which leaves the opening in the middle through which the landscape shows.
  for (const side of [-1, 1]) {
    solid.box(side * 46 - 18, 34, 0, 36, 3, 84, plaster);
    solid.box(side * 27 - 1.6, 32, 0, 3.2, 5, 84, [124, 62, 48]);
    post(solid, side * 42, 12, 92, 3.4, [150, 72, 54]);
    solid.at({ x: side * 42, y: 12 }, own => drum(own, 5, 3));
  }
  solid.box(-30, 32, 54, 60, 5, 4, [112, 62, 50]);
  solid.box(-30, 34, 58, 60, 3, 30, plaster);
  solid.box(-64, 10, 62, 128, 4, 5, [120, 66, 52]);
};

const candle = (solid: Solid, height: number): void => {
  post(solid, 0, 0, height, 0.9, [226, 206, 172]);
};

const DUSK: VistaStyle = {
  sky: [150, 156, 178],
  air: [238, 208, 174],
  low: [196, 176, 160],
  sun: [640, 250, 300, [255, 196, 128]],
  rocks:
    '130,150,120,520,0.15,0.82 300,210,80,420,0.2,0.84 850,170,110,520,0.15,0.82 700,250,90,420,0.2,0.84 470,120,110,560,0.55,0.66 570,290,56,380,0.3,0.7 380,300,50,380,0.4,0.7',
  mists: '470,400,560,80,0.9,5 560,470,520,70,0.9,7',
};
const MORNING: VistaStyle = {
  sky: [196, 218, 222],
  air: [242, 238, 220],
  sun: [470, 170, 340, [255, 234, 172]],
  rocks:
    '120,170,120,500,0.15,0.82 290,250,80,420,0.2,0.84 830,180,120,500,0.15,0.82 680,260,80,420,0.2,0.84 560,310,60,380,0.4,0.74 400,330,56,380,0.4,0.74',
  mists: '450,420,600,90,0.95,4 450,480,600,70,0.9,6',
};
/**
 * Several stories start from this style. Two of them spread it and replace single fields; a
 * replaced field is swapped whole, so a new rocks string drops all the rocks listed here.
 */
const DAWN: VistaStyle = {
  sky: [186, 204, 214],
  air: [250, 232, 204],
  sun: [640, 230, 330, [255, 204, 136]],
  rocks:
    '90,170,110,460,0.15,0.84 300,260,80,380,0.2,0.86 820,200,120,460,0.15,0.82 620,330,70,320,0.3,0.84 460,310,66,340,0.2,0.86 190,390,60,320,0.5,0.7 30,320,80,420,0.5,0.5 880,340,84,420,0.5,0.46,76',
  mists: '450,460,560,90,0.9,5 450,560,560,80,0.95,8',
};

/** The abandoned gate on its rock, at the left of the valley. */
const gateRock = (ctx: Ctx, air: Rgb): void => {
  const rock = { stone: mineral, air, veil: 0.06 };
  crag(ctx, { ...rock, x: 214, top: 446, half: 216, height: 320, flat: 1, foot: 1, seed: 'gate rock' });
  crag(ctx, { ...rock, x: 30, top: 420, half: 70, height: 300, flat: 0.7, foot: 1, seed: 'gate side' });
  cragPine(ctx, 52, 452, 190, { air, veil: 0.05 }, 'gate pine', 1);
  stand(ctx, { x: 222, y: 490, size: 460, turn: 0.3, shadow: 0, line: 1.4 }, solid =>
    raiseGate(solid, { ruined: true, tiles: [104, 118, 112] }),
  );
  tufts(ctx, 220, 506, 170, 20, { air, veil: 0 }, 'gate grass', [118, 130, 84]);
};

const town = (ctx: Ctx, air: Rgb): void => {
  // Each entry is x, y and turn. The three rows run from the far one to the near one, so nearer
  // houses cover those behind them; keep that order when adding a house.
  const houses = rows(
    '520,500,0.3 610,492,-0.3 700,488,0.4 790,494,-0.2 560,536,-0.4 650,530,0.3 745,528,-0.3 840,534,0.3 500,576,0.4 600,578,-0.2 700,574,0.35 800,578,-0.4',
  );
  for (const [i, [x, y, turn]] of houses.entries()) {
    // Lights houses 1, 5 and 9, at 610,492, 650,530 and 600,578. The dusk picture repeats these
    // three points as lights for its tint, so a change here or in the list must be made there too.
    const lit = i % 4 === 1;
    // The veil thins as the houses come nearer, from 0.22 for the first to 0.055 for the twelfth.
    // With more than 15 houses it would drop below zero.
    stand(ctx, { x, y, size: 100, turn, line: 1, veil: 0.22 - i * 0.015, air }, solid =>
      raiseHall(solid, {
        width: 62,
        depth: 34,
        height: 24,
        columns: 4,
        terrace: 3,
        roof: [112, 112, 116],
        wood: [126, 92, 70],
        lit,
        pitch: 0.3,
      }),
    );
    if (lit) glow(ctx, x, y - 8, 44, [255, 196, 110], 0.85);
    if (i % 3 === 2) crownTree(ctx, x + 46, y + 8, 44, [126, 134, 92], { air, veil: 0.15 }, i);
  }
};

/** Light that wells up from the ground like vapour and bends with the wind. */
const wellingLight = (
  ctx: Ctx,
  x: number,
  y: number,
  high: number,
  color: Rgb,
  seed: string,
  alpha = 0.85,
): void => {
  const noise = createNoise(`welling ${seed}`);
  const w = Math.ceil(high * 0.8);
  const image = eachPixel(w, high, (px, py, out) => {
    // Runs from 1 at the top row to almost 0 at the foot. The sway to either side is multiplied by
    // it, so the light stays rooted at its source and wanders more the higher it rises.
    const t = 1 - py / high;
    const middle = w / 2 + noise(t * 2.1, 3) * w * 0.42 * t + noise(t * 5, 8) * 10;
    // The column widens upwards: at a height of 380 its half width grows from 10 at the foot to
    // about 59 at the top. Below, u is the distance from the middle measured in these half widths.
    const half = 10 + high * 0.13 * t;
    const u = Math.abs(px - middle) / half;
    const threads = fbm(noise, (px - middle) / (5 + 16 * t), t * 5, 3);
    // Three factors: bright in the middle and fading to the sides, streaked by the threads, and
    // thinning to nothing at the top. The threads can push the product below zero, which is why
    // the alpha is clamped.
    const light = smooth(1, 0, u) ** 1.5 * (0.55 + 0.9 * threads) * (1 - t) ** 0.7;
    // Strong light shifts the colour towards white, so the core looks hot while the faint edges
    // keep the given colour.
    for (let k = 0; k < 3; k++) out[k] = color[k] + (255 - color[k]) * smooth(0.3, 0.8, light);
    out[3] = 255 * Math.min(1, Math.max(0, light * alpha * 1.7)) * smooth(0, 0.06, t);
  });
  ctx.drawImage(image, x - w / 2, y - high);
  const random = seeded(`sparks ${seed}`);
  for (let i = 0; i < 26; i++) {
    const t = random() ** 0.8;
    // The spread grows with the height, following the column: at the foot sparks lie within 0.06
    // of the height on either side, at the top within 0.31.
    const [sx, sy] = [x + (random() - 0.5) * high * (0.12 + 0.5 * t), y - t * high * 1.02];
    glow(ctx, sx, sy, 4 + random() * 5, mix(color, [255, 252, 230], 0.6), 0.9 * (1 - t * 0.6));
  }
};

/** The founding token with its glow. */
const shiningToken = (ctx: Ctx, x: number, y: number, high: number, word?: string, turn = 0.12): void => {
  glow(ctx, x, y, high * 1.5, [255, 226, 150], 0.95);
  stand(ctx, { x, y, size: (high * 100) / 66, turn, shadow: 0, line: 1.4 }, solid => raiseToken(solid, word));
  glow(ctx, x, y, high * 0.8, [255, 244, 204], 0.25);
};

/** Round vignettes of memories, each in a thin ink ring and linked to the centre by a thread of light. */
const memories = (
  ctx: Ctx,
  middle: Point,
  places: readonly Point[],
  radius: number,
  views: readonly { ground: Rgb; word?: string; paint: (ctx: Ctx, size: number) => void }[],
): void => {
  views.forEach(({ ground, word, paint }, i) => {
    const [x, y] = places[i];
    const [dx, dy] = [x - middle[0], y - middle[1]];
    // The sign flips with the quadrant, so threads to the left and right mirror each other: upper
    // right bends by -16, upper left by 16. A place straight above has dx = 0 and takes -16.
    const bend = dx * dy > 0 ? 16 : -16;
    const way: Point[] = [middle, [middle[0] + dx * 0.4 + bend, middle[1] + dy * 0.4], [x, y]];
    // The pairs are width and alpha, from broad and faint to thin and bright, which builds a soft
    // glow around a pale core. Each thread runs to the centre of its circle, and the vignette
    // painted afterwards hides that end.
    for (const [width, alpha] of pts('16,0.2 7,0.4 2.4,0.9'))
      brush(ctx, way, {
        width,
        alpha,
        color: width > 3 ? mix(ground, gold, 0.4) : [255, 250, 226],
        taper: [0.1, 0.1],
        rough: 0.05,
      });
    glow(ctx, x, y, radius * 1.5, ground, 0.8);
    const size = radius * 2;
    const view = layer(size, size, own => {
      own.fillStyle = css(lighter(ground, 0.55));
      own.fillRect(0, 0, size, size);
      glow(own, radius * 0.8, radius * 0.7, radius, [255, 252, 238], 0.7);
      paint(own, size);
    });
    ctx.save();
    trace(ctx, oval(x, y, radius, radius, 60));
    ctx.clip();
    ctx.drawImage(view, x - radius, y - radius);
    ctx.restore();
    // The gold band is centred 1 outside the picture and 5 wide, so it covers from 1.5 inside to
    // 3.5 outside and hides the clipped edge. The thin dark line then closes it on the outside.
    for (const [width, color] of [
      [5, lighter(gold, 0.4)],
      [1.6, darker(gold, 0.6)],
    ] as const) {
      trace(ctx, oval(x, y, radius + (width > 2 ? 1 : 3.4), radius + (width > 2 ? 1 : 3.4), 60));
      ctx.strokeStyle = css(color);
      ctx.lineWidth = width;
      ctx.stroke();
    }
    // Leaves only this turn of the loop, so a view without a word simply gets no badge. The
    // talents rely on this.
    if (!word) return;
    const [wx, wy] = [x, y + radius - 4];
    trace(ctx, oval(wx, wy, 25, 25, 30));
    ctx.fillStyle = css(darker(ground, 0.4));
    ctx.fill();
    ctx.strokeStyle = css(lighter(gold, 0.5));
    ctx.lineWidth = 2.4;
    ctx.stroke();
    write(ctx, word, wx, wy, { size: 34, name: 'brush', color: [252, 244, 222] });
  });
};

const clear = (air: Rgb) => ({ air, veil: 0 });

/** The six portraits reflected in the shards of the mirror. */
const MIRROR_PORTRAITS = ['male/m001', 'female/f001', 'male/m004', 'female/f005', 'male/m007', 'female/f003'];
const BLANK_PICTURE = { bundle: '', family: '' };
const GLASS = rows<[number, number, number]>(
  '206,220,216 222,212,200 214,222,204 210,214,226 226,214,196 204,216,224',
);

const brokenMirror = (ctx: Ctx): void => {
  const [x, y, radius] = [450, 316, 252];
  glow(ctx, x, y, 420, [255, 238, 196], 0.9);
  stand(ctx, { x, y: 612, size: 500, line: 1.6 }, solid => {
    solid.box(-44, -10, 0, 88, 20, 6, [112, 62, 46], [146, 88, 62]);
    for (const side of [-1, 1])
      solid.rod(
        [
          [side * 34, 0, 6],
          [side * 42, 0, 20],
          [side * 47, 0, 38],
          [side * 56, 0, 46],
        ],
        t => 3.4 - t * 1.4,
        [132, 74, 54],
      );
  });
  // The rim: bronze with a row of studs.
  for (const [r, color] of [
    [radius + 36, darker(BRONZE, 0.7)],
    [radius + 33, lighter(BRONZE, 0.16)],
    [radius + 24, darker(BRONZE, 0.3)],
    [radius + 21, BRONZE],
    [radius + 6, darker(BRONZE, 0.6)],
    [radius + 3, lighter(BRONZE, 0.4)],
  ] as const) {
    trace(ctx, oval(x, y, r, r, 90));
    ctx.fillStyle = css(color);
    ctx.fill();
  }
  // The studs sit at 265.5 from the centre, midway across the band between the discs of 258 and
  // 273.
  for (let i = 0; i < 48; i++) {
    const a = (i / 48) * Math.PI * 2;
    const [sx, sy] = [x + Math.cos(a) * (radius + 13.5), y + Math.sin(a) * (radius + 13.5)];
    trace(ctx, oval(sx, sy, 4.4, 4.4, 12));
    // Canvas y grows downwards, so the sine is lowest at the upper left and highest at the lower
    // right. Studs are therefore lightened by up to 0.72 above and as little as 0.12 below, as if
    // lit from the upper left.
    ctx.fillStyle = css(lighter(BRONZE, 0.42 - 0.3 * Math.sin(a + 0.8)));
    ctx.fill();
    ctx.strokeStyle = css(darker(BRONZE, 0.6));
    ctx.lineWidth = 1;
    ctx.stroke();
  }
  // The shards are slightly displaced.
  const centre: Point = [x + 12, y - 8];
  const random = seeded('mirror');
  // Six lines run from a point slightly off the middle, about 60 degrees apart with a small random
  // deviation. Alternate points are turned a little either way, which makes the zigzag of a crack.
  const cracks = Array.from({ length: 6 }, (_, i): Point[] => {
    const a = (i / 6) * Math.PI * 2 - Math.PI / 2 + (random() - 0.5) * 0.16;
    return [0, 0.3, 0.55, 0.8, 1.05].map((t, k): Point => {
      const turn = a + (k % 2 ? 0.05 : -0.04) * (k ? 1 : 0);
      return [centre[0] + Math.cos(turn) * radius * t, centre[1] + Math.sin(turn) * radius * t];
    });
  });
  cracks.forEach((crack, i) => {
    // The remainder closes the circle: the last shard lies between crack 5 and crack 0. Neighbours
    // use the same crack points, so no gap opens between them.
    const next = cracks[(i + 1) % 6];
    const a = ((i + 0.5) / 6) * Math.PI * 2 - Math.PI / 2;
    // Three points well outside the glass, at 1.3 times its radius, spread over the angle of the
    // shard. They only have to enclose the rim, because the round clip gives the shard its curved
    // edge.
    const outside = [0.12, 0.5, 0.88].map((t): Point => {
      const turn = a + (t - 0.5) * (Math.PI / 3);
      return [x + Math.cos(turn) * radius * 1.3, y + Math.sin(turn) * radius * 1.3];
    });
    ctx.save();
    trace(ctx, oval(x, y, radius, radius, 90));
    ctx.clip();
    // The outline goes out along one crack, round the outside and back in along the next, hence
    // the reversed copy. The second clip narrows the first, so paint lands only where circle and
    // shard overlap.
    trace(ctx, [...crack, ...outside, ...next.toReversed()]);
    ctx.clip();
    ctx.fillStyle = css(GLASS[i]);
    ctx.fillRect(x - radius, y - radius, radius * 2, radius * 2);
    const [px, py] = [x + Math.cos(a) * radius * 0.6, y + Math.sin(a) * radius * 0.6];
    glow(ctx, px - 20, py - 40, 130, [255, 253, 244], 0.8);
    // Painted larger than shown, because portraits of 300 pixels or more use half the supersampling.
    const [size, face] = [300, 216];
    // The portrait needs its own layer, because destination-in keeps only what lies under the
    // gradient and would wipe the mirror if used on the picture. The figure stays whole down to
    // 198 of 300 pixels and is then scaled to 216.
    const person = layer(size, size, own => {
      drawPerson(own, {
        ...BLANK_PICTURE,
        path: `member_portraits/${MIRROR_PORTRAITS[i]}/adult`,
        width: size,
        height: size,
      });
      // The figure fades out towards the bottom.
      const fade = own.createLinearGradient(0, size * 0.66, 0, size);
      fade.addColorStop(0, css(ink));
      fade.addColorStop(1, css(ink, 0));
      own.globalCompositeOperation = 'destination-in';
      own.fillStyle = fade;
      own.fillRect(0, 0, size, size);
    });
    ctx.imageSmoothingQuality = 'high';
    ctx.drawImage(person, px - face / 2, py - face * 0.46, face, face);
    // The bronze mirror makes all colours slightly green and dim.
    ctx.fillStyle = css([116, 140, 128], 0.2);
    ctx.fillRect(x - radius, y - radius, radius * 2, radius * 2);
    ctx.restore();
  });
  // The cracks wait until all shards are done; otherwise the next shard would cover half of each
  // line. A broad pale stroke and a thin dark one, shifted by 1.6, look like a broken edge with
  // thickness.
  for (const crack of cracks) {
    brush(ctx, crack, { width: 6, color: [250, 248, 236], taper: [0, 0], rough: 0.3 });
    brush(
      ctx,
      crack.map(([cx, cy]) => [cx + 1.6, cy + 1.6] as const),
      { width: 2.6, color: [66, 60, 50], taper: [0, 0], rough: 0.4 },
    );
  }
};

/**
 * Painted once when the module loads and reused as the surface of the map scroll.
 */
const mapSheet = layer(160, 120, ctx => {
  ctx.fillStyle = 'rgb(236,222,186)';
  ctx.fillRect(0, 0, 160, 120);
  ctx.strokeStyle = 'rgb(86,72,56)';
  ctx.lineWidth = 3;
  ctx.lineJoin = 'round';
  ctx.beginPath();
  // Right after beginPath there is no current point, so the first lineTo only sets the start, and
  // no moveTo is needed.
  for (const [x, y] of pts('14,96 40,46 56,76 84,22 112,74 124,52 146,94')) ctx.lineTo(x, y);
  ctx.stroke();
  ctx.strokeStyle = `rgb(${cinnabar})`;
  ctx.setLineDash([6, 5]);
  ctx.beginPath();
  for (const [x, y] of pts('30,108 60,96 78,70 84,44')) ctx.lineTo(x, y);
  ctx.stroke();
});

const openChest = (ctx: Ctx): void => {
  glow(ctx, 450, 330, 460, [255, 232, 176], 0.9);
  stand(ctx, { x: 450, y: 524, size: 800, line: 1.5 }, solid => {
    raiseChest(solid);
    // Placing and turning happen in the outer frame and the nod in the inner one, so each item
    // tilts about its own axis after it has been turned. The lift is measured from the chest floor
    // and keeps tilted items from sinking into it.
    const lay = (
      x: number,
      y: number,
      turn: number,
      lift: number,
      nod: number,
      what: (solid: Solid) => void,
    ) => solid.at({ x, y, z: FLOOR + lift, turn }, own => own.at({ tilt: nod }, what));
    // The items tilt towards the viewer, so that each is recognisable.
    lay(-24, 12, 0.1, 10, -0.95, own => raiseBook(own, [17, 22, 2.6], [92, 116, 128], '名册'));
    lay(1, 14, 0, 11, -1, own => raiseScroll(own, 22, 19, mapSheet));
    lay(25, 15, -0.1, 15, 0.1, own => own.at({ size: 0.5 }, token => raiseToken(token, '拓')));
    lay(-24, -12, 0.35, 0, 0, own => raiseSeal(own, 12));
    lay(1, -12, 0.12, 5, -0.6, own => raiseBook(own, [15, 18, 1.8], [158, 116, 86], '手札'));
    const deed = layer(130, 100, own => {
      own.fillStyle = 'rgb(236,218,178)';
      own.fillRect(0, 0, 130, 100);
      write(own, '矿契', 100, 42, { size: 36, name: 'brush', upright: 1.1 });
      own.fillStyle = 'rgb(96,82,66)';
      // Stands in for columns of writing. The remainder varies their length: the four bars come
      // out 44, 56, 46 and 58 high.
      for (const x of [18, 32, 46, 60]) own.fillRect(x, 14, 4, 60 - ((x * 7) % 22));
      own.fillStyle = 'rgb(158,36,28)';
      for (const [x, y, r] of rows('18,92,16 40,98,12 8,76,9 62,94,5')) {
        trace(own, oval(x, y, r, r * 0.8, 12));
        own.fill();
      }
    });
    lay(25, -12, -0.14, 5, -0.6, own => raiseScroll(own, 20, 16, deed));
  });
};

/** A single-colour rock for the earth and water roots. */
const ochre: Stone = {
  ...mineral,
  light: [232, 204, 150],
  middle: [186, 148, 98],
  dark: [96, 74, 54],
  head: [176, 150, 104],
  mossy: 0.35,
};

const roots = [
  {
    ground: [222, 190, 112] as Rgb,
    word: '金',
    paint: (ctx: Ctx, size: number) =>
      stand(ctx, { x: size / 2, y: size * 0.76, size: size * 0.95, shadow: 0.2 }, solid => {
        // A bell stands for the metal root.
        solid.turned(pts('25,0 23,4 20,16 18.6,30 15,41 7,47 0.1,48'), (u, v) =>
          v < 0.1 || (v > 0.5 && v < 0.56)
            ? lighter(gold, 0.2)
            : (u * 18) % 1 < 0.2 && v < 0.5
              ? darker(gold, 0.3)
              : [206, 160, 84],
        );
        solid.rod(
          [
            [-5, 0, 47],
            [-4, 0, 54],
            [0, 0, 57],
            [4, 0, 54],
            [5, 0, 47],
          ],
          2,
          [190, 146, 78],
        );
      }),
  },
  {
    ground: [138, 184, 126] as Rgb,
    word: '木',
    paint: (ctx: Ctx, size: number) => {
      knoll(ctx, { line: [size * 0.76, size * 0.7, size * 0.78], grass: [150, 178, 112], seed: 'wood root' });
      crownTree(ctx, size * 0.48, size * 0.8, size * 0.66, [110, 158, 92], clear(paper), 'root of wood');
    },
  },
  {
    ground: [126, 176, 206] as Rgb,
    word: '水',
    paint: (ctx: Ctx, size: number) => {
      const air: Rgb = [232, 240, 238];
      const kit = { stone: mineral, air, paving: mineral.light, veil: () => 0.1 };
      for (const [x, top, half] of rows('0.2,0.12,0.26 0.82,0.08,0.28'))
        crag(ctx, {
          x: x * size,
          top: top * size,
          half: half * size,
          height: size,
          flat: 0.5,
          veil: 0.12,
          air,
          stone: mineral,
          foot: 0.9,
          seed: `water ${x}`,
        });
      // The fall ends at 0.78 of the size, exactly where the water surface begins. The surface is
      // filled afterwards and hides the feet of the rocks, and the ripples share the middle of the
      // fall at 0.52.
      fall(kit, size * 0.52, size * 0.2, size * 0.78, size * 0.2).paint(ctx);
      ctx.fillStyle = css([112, 168, 190]);
      ctx.fillRect(0, size * 0.78, size, size);
      ctx.strokeStyle = css([232, 244, 244], 0.85);
      ctx.lineWidth = 2;
      for (const [r, dy] of rows('0.14,0 0.26,0.02 0.4,0.05')) {
        trace(ctx, oval(size * 0.52, size * (0.8 + dy), size * r, size * r * 0.2, 40));
        ctx.stroke();
      }
    },
  },
  {
    ground: [230, 136, 96] as Rgb,
    word: '火',
    paint: (ctx: Ctx, size: number) => {
      glow(ctx, size / 2, size * 0.6, size * 0.5, [255, 206, 130], 0.9);
      fire(ctx, {
        x: size / 2,
        y: size * 0.84,
        width: size * 0.5,
        height: size * 0.72,
        seed: 'root of fire',
      });
    },
  },
  {
    ground: [190, 158, 112] as Rgb,
    word: '土',
    paint: (ctx: Ctx, size: number) => {
      const air: Rgb = [240, 226, 196];
      // The two veiled rocks at the sides come first and the clear one in the middle last, so it
      // overlaps them and looks nearest.
      for (const [x, top, half, veil] of rows('0.24,0.34,0.2,0.4 0.78,0.28,0.22,0.4 0.5,0.2,0.26,0'))
        crag(ctx, {
          x: x * size,
          top: top * size,
          half: half * size,
          height: size,
          flat: 0.15,
          veil,
          air,
          stone: ochre,
          foot: 0.5,
          seed: `earth ${x}`,
        });
    },
  },
];

const talents = [
  {
    ground: [214, 168, 116] as Rgb,
    paint: (ctx: Ctx, size: number) => {
      fire(ctx, { x: size / 2, y: size * 0.92, width: size * 0.7, height: size * 0.36, seed: 'pill fire' });
      stand(ctx, { x: size / 2, y: size * 0.82, size: size * 0.95, shadow: 0 }, solid =>
        cauldron(solid, 25, [176, 134, 76]),
      );
    },
  },
  {
    ground: [158, 182, 196] as Rgb,
    paint: (ctx: Ctx, size: number) =>
      stand(ctx, { x: size / 2, y: size * 0.88, size: size * 0.98, shadow: 0 }, solid => {
        // The upright blade comes last and stands in front: leaning ones are moved 16.8 sideways
        // and 4 back, while a lean of 0 gives no shift at all.
        for (const lean of [-0.42, 0.42, 0])
          solid.at({ lean, x: lean * 40, y: lean ? 4 : 0 }, own => blade(own, 78));
      }),
  },
  {
    ground: [176, 164, 206] as Rgb,
    paint: (ctx: Ctx, size: number) => {
      stand(ctx, { x: size / 2, y: size * 0.68, size: size, shadow: 0 }, solid =>
        drum(solid, 40, 5, [150, 146, 172], (u, v) => {
          // Draws four rings along v and six short spokes around u. Beyond v = 0.5 the spokes
          // shift by half a step, which is 30 degrees, so both sets alternate, and they stop at
          // 0.78.
          const isLine =
            (v * 4) % 1 < 0.14 || (Math.abs(((u * 6 + (v > 0.5 ? 0.5 : 0)) % 1) - 0.5) < 0.04 && v < 0.78);
          return isLine ? [206, 244, 242] : [112, 102, 150];
        }),
      );
      lightColumn(ctx, size / 2, size * 0.64, size * 0.2, spirit, 0.6);
    },
  },
  {
    ground: [232, 194, 112] as Rgb,
    paint: (ctx: Ctx, size: number) => {
      glow(ctx, size / 2, size / 2, size * 0.5, [255, 240, 180], 0.9);
      stand(ctx, { x: size / 2, y: size / 2, size: size, shadow: 0 }, solid => {
        for (const [i, x] of [-21, 21, 0].entries())
          solid.at({ x, z: x ? -3 : 2, lean: x * 0.014 }, own =>
            own.sheet(
              (u, v): Vec => [(u - 0.5) * 24, Math.sin(v * 4 + i) * 1.6 - (x ? 0 : 4), (0.5 - v) * 52],
              4,
              10,
              spell(i + 5),
            ),
          );
      });
    },
  },
  {
    ground: [150, 186, 126] as Rgb,
    paint: (ctx: Ctx, size: number) =>
      stand(ctx, { x: size / 2, y: size * 0.66, size: size, turn: 0.3, shadow: 0.2 }, solid => {
        solid.box(-36, -26, 0, 72, 52, 7, TIMBER, [128, 92, 66]);
        // Twelve herbs in three rows of four: number 5 stands in column 1 of row 1, at -8.4, -1.
        // As the colours repeat every three and the rows hold four, equal colours run diagonally
        // across the bed.
        for (let i = 0; i < 12; i++)
          solid.at({ x: -25 + (i % 4) * 16.6, y: -17 + Math.floor(i / 4) * 16, z: 7 }, own =>
            herb(
              own,
              20,
              i % 3 ? [112, 160, 92] : [134, 172, 100],
              (
                [
                  [218, 98, 80],
                  [240, 206, 112],
                  [200, 154, 214],
                ] as Rgb[]
              )[i % 3],
              i,
            ),
          );
      }),
  },
];

/**
 * Five points on an ellipse, beginning at the top and going clockwise on the canvas. The count is
 * fixed and matches the five roots and the five talents.
 */
const ringAround = (x: number, y: number, rx: number, ry: number): Point[] =>
  Array.from({ length: 5 }, (_, i) => {
    const a = (i / 5) * Math.PI * 2 - Math.PI / 2;
    return [x + Math.cos(a) * rx, y + Math.sin(a) * ry];
  });

/** Three above and two below, leaving the middle free for the token. */
const ROOT_PLACES = ringAround(450, 344, 296, 214);

/**
 * Scenes mix the given width with fixed pixel positions. The two agree at a width of 900, where
 * width / 2 is the 450 used for tokens and lights, so another size would pull them apart.
 */
export const stories: Record<string, Draw> = {
  intro_retreat: leaf(DUSK, ctx => {
    const air: Rgb = [226, 200, 176];
    stand(ctx, { x: 470, y: 146, size: 130, line: 1, veil: 0.35, air, shadow: 0 }, solid =>
      raiseHall(solid, {
        width: 52,
        depth: 30,
        height: 16,
        storeys: 2,
        columns: 5,
        terrace: 5,
        roof: [120, 124, 130],
        wood: [136, 108, 98],
      }),
    );
    // The bank must follow the distant hall, because it covers its foot and lets it float above
    // the valley.
    mistBank(ctx, 470, 236, 230, 46, [244, 220, 190], 0.95);
    knoll(ctx, {
      line: [580, 478, 470],
      grass: [156, 146, 106],
      earth: [140, 120, 94],
      air,
      veil: 0.2,
      seed: 'valley',
    });
    town(ctx, air);
    gateRock(ctx, air);
    // Comes last, so the whole scene takes the dusk colour. The first three lights are the lit
    // houses of the town, and the wide fourth one keeps the sky around the sun bright.
    dim(ctx, [150, 138, 168], 0.5, [
      [610, 492, 120],
      [650, 530, 120],
      [600, 578, 120],
      [620, 240, 280],
    ]);
  }),
  intro_return: leaf(MORNING, ctx => {
    const air: Rgb = [242, 238, 220];
    // Uses the seed and nearly the line of the dusk valley, so both pictures show the same ground,
    // now without its town.
    knoll(ctx, {
      line: [580, 474, 468],
      grass: [150, 176, 114],
      earth: [158, 150, 104],
      air,
      veil: 0.12,
      seed: 'valley',
    });
    // Long-abandoned fields, of which only the walls remain.
    for (let row = 0; row < 4; row++) {
      // Walls further down are nearer, so each row is 34 lower, a little to the right and drawn
      // thicker. The pale stroke lies 3 above the dark one and reads as a lit top.
      const y = 500 + row * 34;
      const line = rows('470,0 600,5 730,-4 900,3').map(([x, dy]): Point => [x + row * 8, y + dy]);
      brush(ctx, line, { width: 7 + row, color: [128, 118, 84], taper: [0.1, 0], rough: 0.6, seed: row });
      brush(
        ctx,
        line.map(([x, ly]) => [x, ly - 3] as const),
        { width: 3 + row, color: [186, 196, 134], taper: [0.1, 0], seed: row },
      );
    }
    stand(ctx, { x: 800, y: 552, size: 130, turn: -0.3 }, solid => raiseStele(solid, [170, 168, 156]));
    gateRock(ctx, air);
    wellingLight(ctx, 240, 500, 380, [244, 206, 116], 'gate', 0.6);
    // The well that had run dry.
    glow(ctx, 590, 576, 190, [255, 240, 180], 0.9);
    stand(ctx, { x: 590, y: 596, size: 190 }, solid => {
      // The profile climbs the outer wall, juts out for the coping and goes down inside to height
      // 14. The water disc at height 15 lies just above that end, so the shaft looks closed.
      solid.turned(pts('30,0 30,20 32,20 32,25 24,25 23,14'), masonry([176, 170, 150], 20, 4), 56);
      solid.turned(
        pts('23,15 0.1,15'),
        { coat: (_u, v) => mix([180, 232, 226], [255, 253, 232], v), shines: true },
        40,
      );
    });
    // Both lights start 30 above the foot of the well and come after it, so they seem to rise out
    // of its mouth.
    wellingLight(ctx, 590, 566, 430, [120, 206, 204], 'well');
    wellingLight(ctx, 604, 566, 330, [248, 214, 128], 'well gold', 0.7);
  }),
  intro_token: leaf(
    { ...DAWN, sky: [120, 138, 162], air: [176, 190, 204], sun: [450, 260, 240, [214, 222, 226]] },
    (ctx, width) => {
      // The rain goes before the temple, whose walls then cover its edges, so it is seen only
      // through the open back.
      rain(ctx, [190, 0, 710, 480], 0.55);
      stand(ctx, { x: width / 2, y: 560, size: width, shadow: 0, line: 1.5 }, solid => {
        temple(solid);
        solid.at({ y: -4 }, own => {
          table(own, 38, 15, 13, [134, 82, 56]);
          for (const [x, high] of rows('-14,5 -11,3.4 14,4.4'))
            own.at({ x, y: 2, z: 13 }, one => candle(one, high));
          own.at({ x: 9, y: -3, z: 13 }, one => cauldron(one, 1.7));
        });
      });
      dim(ctx, [112, 120, 150], 0.74, [
        [450, 390, 300],
        [450, 470, 240],
      ]);
      // Drawn after the tint, so the token keeps its full brightness in the darkened room. The
      // figure in the rain picture follows its tint for the same effect.
      shiningToken(ctx, 450, 372, 150, '令', 0.2);
    },
  ),
  identity_mirror: leaf(null, brokenMirror),
  motive_rain_gate: leaf(DAWN, (ctx, width) => {
    rain(ctx, [190, 0, 710, 500], 0.3);
    stand(ctx, { x: width / 2, y: 560, size: width, shadow: 0, line: 1.5 }, temple);
    dim(ctx, [122, 120, 140], 0.62, [[470, 330, 330]]);
    glow(ctx, 470, 470, 190, [255, 234, 196], 0.5);
    stand(ctx, { x: 450, y: 566, size: 300, turn: Math.PI - 0.25, line: 1.4, shadow: 0.5 }, solid =>
      raiseFigure(solid, { wind: -0.6, robe: [84, 118, 128] }),
    );
  }),
  spiritual_root: leaf(null, ctx => {
    memories(ctx, [450, 350], ROOT_PLACES, 98, roots);
    // The token comes after the memories because their threads all start at the centre, and it
    // covers the place where they meet.
    shiningToken(ctx, 450, 372, 150);
  }),
  talent_memory: leaf(null, ctx => {
    memories(ctx, [450, 350], ROOT_PLACES, 104, talents);
    shiningToken(ctx, 450, 372, 150);
  }),
  ruler_name: leaf(DAWN, ctx => {
    knoll(ctx, { line: [570, 590, 600], grass: [158, 164, 112], seed: 'dawn' });
    cragPine(ctx, 130, 604, 330, clear(paper), 'dawn pine', 1);
    stand(ctx, { x: 366, y: 618, size: 340, turn: Math.PI - 0.5, line: 1.4 }, solid =>
      raiseFigure(solid, {
        wind: -0.3,
        robe: [120, 104, 134],
        hands: [
          [-30, -12, 74],
          [15, -2, 47],
        ],
      }),
    );
    shiningToken(ctx, 552, 350, 160, '', -0.3);
    // The stroke and the spark follow the token, which would otherwise cover them.
    brush(ctx, pts('538,330 560,324 550,352 572,368'), {
      width: 6,
      color: [255, 252, 230],
      taper: [0.2, 0.4],
    });
    glow(ctx, 498, 386, 34, [255, 252, 230], 1);
  }),
  founding_token: leaf(null, openChest),
  sect_pursuit: leaf(
    {
      ...DAWN,
      sun: [450, 190, 340, [255, 214, 150]],
      rocks:
        '60,190,90,460,0.15,0.84 840,180,100,460,0.15,0.84 300,290,60,340,0.25,0.86 620,300,60,340,0.25,0.86 150,330,96,380,0.9,0.5 760,316,100,380,0.9,0.5 452,250,80,380,0.9,0.56',
      mists: '450,500,620,110,1,7 450,580,620,90,1,7',
    },
    ctx => {
      const air: Rgb = [250, 236, 212];
      // Three summits, each with a hall.
      for (const [x, y, size, storeys] of rows('452,270,150,2 150,350,130,1 760,338,130,1'))
        stand(
          ctx,
          { x, y, size, line: 1, veil: 0.26, air, shadow: 0, turn: x < 400 ? 0.35 : x > 500 ? -0.35 : 0.2 },
          solid =>
            raiseHall(solid, {
              width: 60,
              depth: 32,
              height: 18,
              storeys,
              columns: 5,
              terrace: 5,
              roof: x < 400 ? [128, 92, 78] : x > 500 ? [84, 108, 96] : [82, 100, 116],
            }),
        );
      knoll(ctx, { line: [668, 566, 668], grass: [158, 164, 112], seed: 'cross' });
      // All three ways leave from 452,690 and split from there. Each is painted twice, first 5
      // wider and darker, which leaves a border of 2.5 on both sides.
      for (const [way, width] of [
        [pts('452,690 430,640 330,606 230,604'), 34],
        [pts('452,690 476,640 580,606 680,604'), 34],
        [pts('452,690 456,640 448,600 452,572'), 30],
      ] as const) {
        brush(ctx, way, { width: width + 5, color: [150, 136, 96], taper: [0, 0.7], rough: 0.3 });
        brush(ctx, way, { width, color: [224, 208, 168], taper: [0, 0.7], rough: 0.3 });
      }
      stand(ctx, { x: 590, y: 630, size: 240, turn: 0.1 }, solid => {
        post(solid, 0, 0, 62, 2.2, TIMBER);
        for (const [z, way] of [
          [52, 1],
          [40, -1],
        ])
          solid.at({ z, y: -2.6 }, own =>
            own.at({ tilt: -Math.PI / 2 }, board =>
              board.slab(
                pts('-12,-4 20,-4 26,0 20,4 -12,4').map(([x, y]): Point => [x * way, y]),
                -0.8,
                0.8,
                darker(TIMBER, 0.2),
                lighter(TIMBER, 0.14),
              ),
            ),
          );
      });
      stand(ctx, { x: 440, y: 626, size: 280, turn: Math.PI - 0.2, line: 1.4 }, solid =>
        raiseFigure(solid, {
          wind: -0.7,
          robe: [78, 124, 112],
          hands: [
            [-24, -8, 80],
            [15, -2, 47],
          ],
        }),
      );
      shiningToken(ctx, 511, 372, 62);
      crane(ctx, 610, 150, 54, -0.1, true);
      crane(ctx, 680, 196, 38, -0.1, true);
    },
  ),
  sect_name: leaf(MORNING, ctx => {
    knoll(ctx, { line: [580, 596, 574], grass: [150, 172, 112], seed: 'stele' });
    cragPine(ctx, 760, 600, 300, clear(paper), 'stele pine', -1);
    glow(ctx, 442, 360, 320, [255, 242, 200], 0.8);
    stand(ctx, { x: 442, y: 626, size: 500, line: 1.5 }, solid => raiseStele(solid));
    // The tufts follow the stele and sit 14 lower, one on each side, so they belong to the ground
    // in front of it.
    for (const x of [250, 630]) tufts(ctx, x, 640, 60, 9, clear(paper), `stele ${x}`, [118, 142, 88]);
    crane(ctx, 170, 170, 58, -0.1);
    crane(ctx, 236, 228, 42, -0.05);
  }),
};
