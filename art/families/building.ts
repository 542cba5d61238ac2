import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, oval, type Point, pts, rows, trace } from '../ink/brush';
import { at, disc, flame, hammer, shape, sword, talisman, trigrams } from '../ink/emblems';
import { type HallStyle, hall, paintRoof } from '../ink/hall';
import { pine, smoke } from '../ink/land';
import {
  cinnabar,
  css,
  darker,
  gold,
  goldLight,
  ink,
  lighter,
  paper,
  type Rgb,
  spirit,
  wood,
} from '../ink/palette';
import { glow, part } from '../ink/texture';

type Ctx = SKRSContext2D;
const stone: Rgb = [188, 178, 154];
const body = { depth: 7, rough: 0.15, outline: 1.8, grain: 0.4 };

/** Paints in a square of 100 units whose base line is y = 0, on the soft shade that the building throws. */
const building =
  (paint: (ctx: Ctx) => void, shadow = 44): Draw =>
  (ctx, { width, height }) => {
    ctx.save();
    ctx.translate(width * 0.52, height * 0.915);
    ctx.scale(1, 0.14);
    // Even under the whole front, and soft where it ends.
    const reach = (width * shadow * 1.16) / 100;
    const shade = ctx.createRadialGradient(0, 0, reach * 0.5, 0, 0, reach);
    for (const [at, alpha] of pts('0,0.42 0.4,0.3 0.75,0.1 1,0')) shade.addColorStop(at, css(ink, alpha));
    ctx.fillStyle = shade;
    ctx.fillRect(-reach, -reach, reach * 2, reach * 2);
    ctx.restore();
    at(ctx, width / 2, height * 0.92, width, paint);
  };

const house = (style: Partial<HallStyle> & { width: number }) => (ctx: Ctx) =>
  hall(ctx, { x: 0, y: -3, height: style.width * 0.31, terrace: 8, columns: 6, ...style });

/** A round drum of stone seen a little from above: the base of altars, basins and platforms. */
const platform = (ctx: Ctx, y: number, rx: number, height: number, color: Rgb = stone): void => {
  const ry = rx * 0.36;
  part(
    ctx,
    c => {
      trace(c, [
        ...oval(0, y - ry, rx, ry, 40).slice(0, 21),
        ...oval(0, y - ry - height, rx, ry, 40).slice(20),
        [rx, y - ry - height],
        [rx, y - ry],
      ]);
      c.fillStyle = css(darker(color, 0.2));
      c.fill();
      c.globalCompositeOperation = 'source-atop';
      c.fillStyle = css(darker(color, 0.6), 0.6);
      for (let i = 0; i < 40; i++) {
        const [px, py] = oval(0, y - ry, rx, ry, 80)[i];
        c.fillRect(px, py - height + (i % 2) * height * 0.5, 0.4, height * 0.5);
      }
      trace(c, oval(0, y - ry - height * 0.5, rx, ry, 40), false);
      c.strokeStyle = css(darker(color, 0.6), 0.6);
      c.lineWidth = 0.4;
      c.stroke();
    },
    { ...body, rough: 0.35 },
  );
  part(ctx, c => disc(c, lighter(color, 0.3), 0, y - ry - height, rx, ry), { ...body, depth: 4 });
  ctx.strokeStyle = css(darker(color, 0.5), 0.5);
  ctx.lineWidth = 0.4;
  for (const ring of [0.9, 0.6]) {
    ctx.beginPath();
    ctx.ellipse(0, y - ry - height, rx * ring, ry * ring, 0, 0, 7);
    ctx.stroke();
  }
};

const flag = (ctx: Ctx, x: number, y: number, height: number, cloth: Rgb = cinnabar): void => {
  part(
    ctx,
    c => {
      c.fillStyle = css(wood);
      c.fillRect(x - 0.6, y - height, 1.2, height);
    },
    { ...body, depth: 2, outline: 1.2 },
  );
  part(
    ctx,
    c =>
      shape(c, cloth, [
        [x + 0.6, y - height],
        [x + height * 0.3, y - height * 0.96],
        [x + height * 0.24, y - height * 0.78],
        [x + height * 0.33, y - height * 0.58],
        [x + 0.6, y - height * 0.55],
      ]),
    { ...body, depth: 4, outline: 1.3 },
  );
};

const lantern = (ctx: Ctx, x: number, y: number, size = 4): void => {
  glow(ctx, x, y, size * 2.6, [255, 190, 90], 0.6);
  part(ctx, c => disc(c, [224, 84, 48], x, y, size * 0.8, size), { ...body, outline: 1.2, depth: 3 });
  ctx.fillStyle = css(goldLight);
  ctx.fillRect(x - size * 0.4, y - size * 1.15, size * 0.8, size * 0.3);
  ctx.fillRect(x - size * 0.4, y + size * 0.85, size * 0.8, size * 0.3);
};

const fence = (ctx: Ctx, from: number, to: number, y: number): void =>
  part(
    ctx,
    c => {
      c.fillStyle = css([146, 108, 68]);
      for (let x = from; x <= to; x += 5) c.fillRect(x, y - 7, 1.5, 8);
      c.fillRect(from, y - 5.4, to - from, 1.1);
      c.fillRect(from, y - 2.6, to - from, 1.1);
    },
    { ...body, depth: 2, outline: 1.1 },
  );

/** A row of plants in a bed of earth. */
const bed = (ctx: Ctx, x: number, y: number, width: number, leaf: Rgb, flower?: Rgb): void => {
  part(
    ctx,
    c =>
      shape(
        c,
        [118, 88, 62],
        [
          [x - width / 2, y],
          [x - width / 2 + 2, y - 6],
          [x + width / 2 - 2, y - 6],
          [x + width / 2, y],
        ],
        true,
      ),
    { ...body, rough: 0.4, outline: 1.2, depth: 3 },
  );
  for (let px = x - width / 2 + 3; px < x + width / 2 - 1; px += 3.6) {
    for (const lean of [-2, 0, 2])
      brush(
        ctx,
        [
          [px, y - 3],
          [px + lean, y - 10 - (lean ? 0 : 2)],
        ],
        { width: 1.9, color: lean ? leaf : darker(leaf, 0.25), taper: [0.1, 0.7] },
      );
    if (flower) disc(ctx, flower, px, y - 12, 1.3);
  }
};

const gourdHall = (ctx: Ctx) => {
  house({ width: 60, storeys: 2, terrace: 9, roof: [134, 74, 54], wood: [156, 44, 34], seed: 'dan' })(ctx);
  part(
    ctx,
    c => {
      disc(c, [222, 168, 72], 0, -66.5, 4.4);
      disc(c, [222, 168, 72], 0, -72.4, 2.9);
      c.fillRect(-0.5, -77, 1, 3);
    },
    { ...body, depth: 4 },
  );
};

const paperHall = (ctx: Ctx) => {
  house({ width: 60, storeys: 2, terrace: 9, roof: [72, 92, 78], wood: [120, 76, 48], seed: 'fu' })(ctx);
  for (let i = 0; i < 11; i++) {
    const x = -35 + i * 7;
    brush(
      ctx,
      [
        [x, -28],
        [x + 0.8, -23],
        [x - 0.5, -18 + (i % 3) * 2],
      ],
      { width: 2.6, color: i % 3 === 1 ? cinnabar : [244, 228, 172], taper: [0, 0.05] },
    );
  }
};

const bronzeHall = house({
  width: 60,
  storeys: 2,
  terrace: 9,
  roof: [46, 46, 52],
  wood: [142, 98, 54],
  wall: [166, 146, 118],
  lit: true,
  seed: 'qi',
});

const rack = (ctx: Ctx, x: number, y: number): void => {
  for (let i = 0; i < 4; i++) at(ctx, x - 5 + i * 3.4, y - 10, 22, sword, (i - 1.5) * 0.05);
  part(
    ctx,
    c => {
      c.fillStyle = css(wood);
      c.fillRect(x - 8, y - 8, 16, 1.6);
      c.fillRect(x - 8, y - 14, 1.5, 15);
      c.fillRect(x + 6.5, y - 14, 1.5, 15);
    },
    { ...body, depth: 2, outline: 1.2 },
  );
};

const martialHall = (ctx: Ctx) => {
  house({
    width: 58,
    storeys: 2,
    terrace: 9,
    roof: [70, 62, 58],
    wood: [70, 50, 40],
    wall: [178, 160, 130],
    seed: 'wu',
  })(ctx);
  rack(ctx, -40, 0);
  rack(ctx, 40, 0);
};

const ringHall = (ctx: Ctx) => {
  const standing = (from: number, to: number) => {
    for (let i = from; i < to; i++) {
      const angle = (i / 12) * Math.PI * 2;
      const [x, y] = [Math.cos(angle) * 43, -8 + Math.sin(angle) * 9];
      glow(ctx, x, y - 8, 7, spirit, 0.6);
      part(
        ctx,
        c =>
          shape(
            c,
            [136, 142, 152],
            [
              [x - 2.6, y],
              [x - 2, y - 13],
              [x + 0.6, y - 15],
              [x + 2.4, y - 12],
              [x + 2.8, y],
            ],
            true,
          ),
        { ...body, rough: 0.4, depth: 3 },
      );
    }
  };
  standing(6, 12);
  house({ width: 46, storeys: 2, terrace: 8, roof: [82, 92, 116], wood: [92, 74, 108], seed: 'zhen', y: -6 })(
    ctx,
  );
  standing(0, 6);
};

const roundHouse = (ctx: Ctx) => {
  part(
    ctx,
    c => {
      c.fillStyle = css([112, 88, 70]);
      c.fillRect(19, -60, 9, 44);
      c.fillRect(17.5, -62, 12, 4);
    },
    { ...body, rough: 0.4 },
  );
  smoke(ctx, 23, -63, 26, 5, [222, 214, 200]);
  hall(ctx, {
    x: 0,
    y: -3,
    width: 48,
    height: 20,
    terrace: 7,
    columns: 5,
    roof: [124, 70, 52],
    wood: [150, 54, 38],
    lit: true,
    pitch: 0.42,
    seed: 'alchemy',
  });
  part(ctx, c => disc(c, [222, 168, 72], 0, -50, 3), { ...body, depth: 3 });
};

const drum = (ctx: Ctx, x: number, y: number): void => {
  part(
    ctx,
    c => {
      disc(c, [150, 44, 34], x, y, 7.5, 8);
      disc(c, [238, 222, 186], x, y, 5.6, 6.2);
      c.fillStyle = css(wood);
      c.fillRect(x - 6, y + 6, 2, 7);
      c.fillRect(x + 4, y + 6, 2, 7);
    },
    body,
  );
};

const muster = (ctx: Ctx) => {
  platform(ctx, 0, 42, 9);
  platform(ctx, -11, 27, 6, lighter(stone, 0.1));
  for (const [x, y, h] of rows('-37,-14,40 37,-14,40 -22,-24,46 22,-24,46'))
    flag(ctx, x, y, h, Math.abs(x) > 30 ? cinnabar : [62, 78, 112]);
  drum(ctx, -11, -38);
  drum(ctx, 11, -38);
  part(ctx, c => shape(c, [156, 112, 66], pts('-7,-26 -6,-32 6,-32 7,-26'), true), body);
};

const arrayHall = (ctx: Ctx) => {
  hall(ctx, {
    x: 0,
    y: -3,
    width: 54,
    height: 18,
    terrace: 8,
    columns: 7,
    storeys: 1,
    roof: [90, 84, 122],
    wood: [92, 70, 104],
    pitch: 0.34,
    seed: 'array',
  });
  glow(ctx, 0, -56, 22, [170, 150, 230], 0.7);
  part(
    ctx,
    c => {
      disc(c, gold, 0, -56, 13);
      disc(c, [58, 48, 84], 0, -56, 11.2);
    },
    body,
  );
  at(ctx, 0, -56, 21, c => trigrams(c, goldLight, [58, 48, 84]));
};

const garden = (ctx: Ctx) => {
  fence(ctx, -44, 44, -42);
  part(
    ctx,
    c => {
      c.fillStyle = css(wood);
      for (const x of [-26, 2]) c.fillRect(x, -64, 1.6, 26);
      c.fillRect(-30, -63, 38, 1.5);
      c.fillRect(-30, -54, 38, 1.5);
    },
    { ...body, depth: 2, outline: 1.2 },
  );
  for (let i = 0; i < 9; i++)
    brush(
      ctx,
      [
        [-27 + i * 4, -62 + (i % 2) * 9],
        [-27 + i * 4, -56 + (i % 2) * 9],
      ],
      { width: 2.8, color: i % 3 ? [132, 150, 84] : [188, 110, 80], taper: [0, 0.5] },
    );
  hall(ctx, {
    x: 28,
    y: -38,
    width: 22,
    height: 9,
    terrace: 2,
    columns: 4,
    roof: [150, 124, 78],
    seed: 'shed',
  });
  const beds = rows(
    '92,138,80 120,156,92,206,90,96 78,120,94,232,196,96 108,148,76 96,132,110,168,136,200 84,132,72',
  );
  beds.forEach(([r, g, b, ...blossom], i) => {
    const flower = blossom.length ? (blossom as unknown as Rgb) : undefined;
    bed(ctx, i % 2 ? 21 : -21, -27 + Math.floor(i / 2) * 12, 37, [r, g, b], flower);
  });
  fence(ctx, -44, -8, 2);
  fence(ctx, 8, 44, 2);
};

const dwellings = (ctx: Ctx) => {
  const home = (x: number, y: number, width: number, seed: string, lit = false) =>
    hall(ctx, {
      x,
      y,
      width,
      height: width * 0.36,
      terrace: 2.5,
      columns: 4,
      roof: [92, 96, 92],
      wood: [124, 82, 54],
      lit,
      seed,
    });
  part(ctx, c => shape(c, [214, 200, 168], pts('-43,1 -38,-30 -16,-38 16,-38 38,-30 43,1')), {
    ...body,
    outline: 1,
    outlineColor: [150, 132, 104],
    rough: 0.1,
  });
  home(-18, -34, 27, 'home a');
  home(19, -34, 27, 'home b', true);
  pine(ctx, 0, -12, 22, 1, 'yard');
  home(-29, -13, 24, 'home c', true);
  home(30, -13, 24, 'home d');
  fence(ctx, -42, -9, 0);
  fence(ctx, 9, 42, 0);
};

const storehouse = (ctx: Ctx) => {
  hall(ctx, {
    x: 0,
    y: -3,
    width: 60,
    height: 24,
    terrace: 8,
    columns: 2,
    roof: [70, 72, 76],
    wall: [172, 164, 148],
    wood: [112, 106, 98],
    seed: 'store',
  });
  part(
    ctx,
    c => {
      c.fillStyle = css([172, 162, 142]);
      c.fillRect(-28, -34, 56, 23);
    },
    { ...body, rough: 0.3 },
  );
  part(
    ctx,
    c => {
      c.fillStyle = css([66, 68, 74]);
      c.fillRect(-12, -31, 24, 20);
      c.fillStyle = css([148, 150, 154]);
      for (const x of [-9, -4, 3, 8]) for (const y of [-28, -22, -16]) c.fillRect(x, y, 1.4, 1.4);
      c.fillStyle = css(ink);
      c.fillRect(-0.4, -31, 0.8, 20);
      disc(c, gold, 0, -20, 2.6);
    },
    { ...body, depth: 3 },
  );
};

const paddies = (ctx: Ctx) => {
  hall(ctx, {
    x: -22,
    y: -46,
    width: 18,
    height: 8,
    terrace: 1.5,
    columns: 3,
    roof: [170, 138, 82],
    seed: 'hut',
  });
  for (let step = 0; step < 4; step++) {
    const y = -34 + step * 11;
    const half = 30 + step * 5;
    part(
      ctx,
      c =>
        shape(
          c,
          [142, 110, 74],
          [
            [-half, y + 4],
            [-half * 0.9, y - 7],
            [0, y - 10],
            [half * 0.92, y - 7],
            [half, y + 4],
            [half * 0.6, y + 10],
            [-half * 0.55, y + 10],
          ],
        ),
      { ...body, rough: 0.35, depth: 4 },
    );
    part(
      ctx,
      c =>
        shape(
          c,
          [132, 174, 172],
          [
            [-half * 0.88, y + 2],
            [-half * 0.82, y - 5],
            [0, y - 8],
            [half * 0.84, y - 5],
            [half * 0.9, y + 2],
            [half * 0.55, y + 6],
            [-half * 0.5, y + 6],
          ],
        ),
      { ...body, lit: false, outline: 0.8 },
    );
    for (let i = 0; i < 22; i++) {
      const x = -half * 0.78 + (i / 21) * half * 1.56;
      const ry = y - 3 + (i % 3) * 3;
      for (const lean of [-1.4, 0, 1.4])
        brush(
          ctx,
          [
            [x, ry],
            [x + lean, ry - 5.5],
          ],
          { width: 1.2, color: (i + step) % 4 ? [92, 146, 76] : [186, 168, 78], taper: [0, 0.7] },
        );
    }
  }
};

const lightPillar = (ctx: Ctx) => {
  platform(ctx, 0, 42, 7);
  part(
    ctx,
    c => {
      disc(c, [92, 78, 132], 0, -22, 33, 11.5);
      c.strokeStyle = css(goldLight);
      c.lineWidth = 0.9;
      for (const r of [30, 22, 12]) {
        c.beginPath();
        c.ellipse(0, -22, r, r * 0.35, 0, 0, 7);
        c.stroke();
      }
    },
    { ...body, depth: 4 },
  );
  const beam = ctx.createLinearGradient(0, -90, 0, -20);
  beam.addColorStop(0, css(spirit, 0));
  beam.addColorStop(0.4, css([170, 228, 232], 0.5));
  beam.addColorStop(1, css([236, 255, 250], 0.95));
  ctx.fillStyle = beam;
  for (const half of [11, 7, 3.5]) ctx.fillRect(-half, -90, half * 2, 68);
  glow(ctx, 0, -24, 34, [180, 236, 236], 0.9);
  for (let i = 0; i < 6; i++) {
    const angle = (i / 6) * Math.PI * 2 + 0.4;
    const [x, y] = [Math.cos(angle) * 34, -14 + Math.sin(angle) * 11];
    part(
      ctx,
      c =>
        shape(
          c,
          [136, 142, 156],
          [
            [x - 2.4, y],
            [x - 1.8, y - 15],
            [x + 1.8, y - 15],
            [x + 2.4, y],
          ],
          true,
        ),
      { ...body, depth: 3 },
    );
    disc(ctx, [190, 240, 240], x, y - 17, 1.6);
  }
};

const forge = (ctx: Ctx) => {
  part(
    ctx,
    c => shape(c, [92, 84, 80], pts('-46,0 -43,-28 -32,-50 -16,-58 -4,-72 14,-66 28,-48 40,-34 46,0'), true),
    { ...body, rough: 0.7, scale: 20, depth: 16, outline: 2.4 },
  );
  smoke(ctx, 12, -68, 24, 9, [140, 130, 124]);
  glow(ctx, 0, -16, 40, [255, 120, 40], 0.8);
  hall(ctx, {
    x: 0,
    y: -1,
    width: 48,
    height: 20,
    terrace: 5,
    columns: 4,
    roof: [58, 56, 60],
    wood: [92, 66, 48],
    open: true,
    seed: 'forge',
  });
  part(ctx, c => shape(c, [70, 62, 60], pts('-10,-6 -9,-20 9,-20 10,-6'), true), body);
  flame(ctx, 0, -7, 13);
  at(ctx, 15, -10, 15, hammer, 0.7);
};

const noticeHall = (ctx: Ctx) => {
  hall(ctx, {
    x: 0,
    y: -3,
    width: 60,
    height: 23,
    terrace: 7,
    columns: 5,
    roof: [76, 90, 86],
    wood: [148, 60, 42],
    open: true,
    seed: 'task',
  });
  part(
    ctx,
    c => {
      c.fillStyle = css([128, 88, 56]);
      c.fillRect(-24, -28, 48, 17);
    },
    body,
  );
  for (let i = 0; i < 10; i++) {
    const [x, y] = [-21 + (i % 5) * 9, -26 + Math.floor(i / 5) * 8];
    ctx.fillStyle = css(i % 4 === 1 ? [236, 196, 120] : paper);
    ctx.fillRect(x, y, 6, 6.4);
    ctx.fillStyle = css(ink, 0.7);
    for (const line of [1.4, 3]) ctx.fillRect(x + line, y + 1, 0.6, 4);
    ctx.fillStyle = css(cinnabar);
    ctx.fillRect(x + 4.3, y + 4.4, 1.1, 1.1);
  }
};

const mountainGate = (ctx: Ctx) => {
  part(
    ctx,
    c => {
      for (let i = 0; i < 15; i++) {
        const t = i / 15;
        const half = 17 + t * 13;
        const y = -32 + t * 33;
        c.fillStyle = css(lighter(stone, 0.4));
        c.fillRect(-half, y, half * 2, 1.3);
        c.fillStyle = css(darker(stone, 0.35));
        c.fillRect(-half, y + 1.3, half * 2, 1);
      }
    },
    { ...body, lit: false },
  );
  for (const side of [-1, 1])
    part(
      ctx,
      c =>
        shape(
          c,
          stone,
          [
            [side * 18, -33],
            [side * 23, -35],
            [side * 38, 0],
            [side * 31, 2],
          ],
          true,
        ),
      { ...body, rough: 0.35 },
    );
  part(
    ctx,
    c => {
      c.fillStyle = css(lighter(stone, 0.12));
      for (const [x, w] of pts('-37,6 -17,7 10,7 31,6')) c.fillRect(x, -66, w, 36);
      c.fillRect(-40, -52, 80, 5);
      c.fillRect(-20, -62, 40, 5);
    },
    { ...body, rough: 0.35 },
  );
  part(
    ctx,
    c => {
      c.fillStyle = css([44, 74, 76]);
      c.fillRect(-11, -61, 22, 9);
      c.fillStyle = css(goldLight);
      for (const x of [-7, -1.5, 4]) c.fillRect(x, -58.5, 3.4, 4);
    },
    { ...body, depth: 2, outline: 1.2 },
  );
  const tiles: Rgb = [66, 88, 84];
  paintRoof(ctx, {
    x: -34,
    eave: -60,
    width: 24,
    ridge: 12,
    rise: 7,
    color: tiles,
    crown: false,
    seed: 'gate a',
  });
  paintRoof(ctx, {
    x: 34,
    eave: -60,
    width: 24,
    ridge: 12,
    rise: 7,
    color: tiles,
    crown: false,
    seed: 'gate b',
  });
  paintRoof(ctx, {
    x: 0,
    eave: -65,
    width: 50,
    ridge: 28,
    rise: 13,
    color: tiles,
    crown: true,
    seed: 'gate',
  });
  for (const side of [-1, 1])
    part(
      ctx,
      c =>
        shape(c, stone, [
          [side * 40, 0],
          [side * 39, -9],
          [side * 42, -14],
          [side * 46, -9],
          [side * 47, 0],
        ]),
      { ...body, rough: 0.5 },
    );
};

const writingHall = (ctx: Ctx) => {
  hall(ctx, {
    x: 0,
    y: -8,
    width: 64,
    height: 20,
    terrace: 5,
    columns: 6,
    roof: [86, 104, 84],
    wood: [134, 86, 54],
    open: true,
    pitch: 0.26,
    seed: 'write',
  });
  for (const x of [-22, 0, 22]) {
    part(
      ctx,
      c => {
        c.fillStyle = css([146, 98, 60]);
        c.fillRect(x - 8, -16, 16, 2.4);
        c.fillRect(x - 7, -14, 1.6, 6);
        c.fillRect(x + 5.4, -14, 1.6, 6);
      },
      { ...body, depth: 2, outline: 1.2 },
    );
    ctx.fillStyle = css([244, 218, 140]);
    ctx.fillRect(x - 4, -17.6, 7, 1.7);
  }
  for (const x of [-33, -11, 11, 33]) lantern(ctx, x, -27, 3);
};

const altar = (ctx: Ctx) => {
  platform(ctx, 0, 40, 7);
  platform(ctx, -9, 27, 6);
  part(
    ctx,
    c => {
      shape(c, [132, 84, 54], pts('-14,-23 -13,-34 13,-34 14,-23'), true);
      shape(c, cinnabar, pts('-15,-34 15,-34 13,-29 -13,-29'), true);
    },
    body,
  );
  flame(ctx, 0, -35, 9);
  glow(ctx, 0, -52, 34, [255, 220, 130], 0.55);
  for (const [x, y, turn] of rows('-27,-46,-0.3 -15,-60,-0.15 0,-68,0 15,-60,0.15 27,-46,0.3'))
    at(ctx, x, y, 19, talisman, turn);
};

const sparring = (ctx: Ctx) => {
  hall(ctx, {
    x: 0,
    y: -24,
    width: 56,
    height: 19,
    terrace: 5,
    columns: 6,
    roof: [84, 76, 68],
    wood: [92, 58, 42],
    open: true,
    seed: 'spar',
  });
  part(ctx, c => shape(c, [206, 190, 156], pts('-44,0 -33,-23 33,-23 44,0'), true), {
    ...body,
    rough: 0.2,
    scale: 22,
  });
  ctx.strokeStyle = css([150, 70, 52], 0.8);
  ctx.lineWidth = 0.9;
  ctx.beginPath();
  ctx.ellipse(0, -10, 20, 7, 0, 0, 7);
  ctx.stroke();
  for (const x of [-8, 9]) {
    part(
      ctx,
      c => {
        c.fillStyle = css([150, 108, 66]);
        c.fillRect(x - 1.5, -24, 3, 16);
        c.fillRect(x - 6, -19, 12, 1.8);
        c.fillRect(x - 5, -14, 10, 1.6);
        disc(c, [176, 132, 84], x, -25, 2.3);
      },
      { ...body, depth: 3, outline: 1.3 },
    );
  }
  rack(ctx, -34, -3);
  rack(ctx, 34, -3);
};

const basin = (ctx: Ctx) => {
  platform(ctx, 0, 41, 8);
  platform(ctx, -9, 30, 9, [164, 168, 168]);
  part(ctx, c => disc(c, [70, 138, 158], 0, -29, 25, 8.6), { ...body, depth: 5, outline: 1.4 });
  ctx.strokeStyle = css([206, 238, 240], 0.8);
  ctx.lineWidth = 0.7;
  for (const r of [6, 12, 18]) {
    ctx.beginPath();
    ctx.ellipse(0, -29, r, r * 0.33, 0, 0, 7);
    ctx.stroke();
  }
  at(ctx, 0, -44, 36, c => sword(c, [255, 170, 96]), Math.PI);
  glow(ctx, 0, -40, 18, [255, 150, 70], 0.6);
  smoke(ctx, -8, -34, 34, 3);
  smoke(ctx, 10, -34, 30, 7);
  const posts: Point[] = [
    [-36, -10],
    [36, -10],
  ];
  for (const [x, y] of posts) lantern(ctx, x, y - 12, 3);
};

export const draw: Record<string, Draw> = {
  alchemyRoom: building(roundHouse, 36),
  cangjingge: building(
    house({
      width: 40,
      height: 15,
      storeys: 3,
      terrace: 7,
      columns: 5,
      roof: [62, 80, 96],
      wood: [104, 66, 50],
      pitch: 0.3,
      seed: 'books',
    }),
    32,
  ),
  danPeakHall: building(gourdHall),
  dianjiangPlatform: building(muster),
  formationHall: building(arrayHall, 40),
  fuPeakHall: building(paperHall),
  herbGarden: building(garden),
  jusuo: building(dwellings),
  kufang: building(storehouse),
  lingtian: building(paddies, 46),
  mainHall: building(house({ width: 64, storeys: 2, terrace: 13, height: 20, columns: 8, seed: 'main' }), 46),
  mountainGuardArrayNexus: building(lightPillar),
  qiPeakHall: building(bronzeHall),
  refiningRoom: building(forge, 48),
  renwutang: building(noticeHall),
  shanmen: building(mountainGate, 40),
  talismanHall: building(writingHall),
  talismanSacrificePlatform: building(altar),
  trainingGround: building(sparring, 46),
  wuPeakHall: building(martialHall, 48),
  xilianPlatform: building(basin),
  zhenPeakHall: building(ringHall, 46),
};
