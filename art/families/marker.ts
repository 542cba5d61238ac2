import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, oval, type Point, pts, rows, wash } from '../ink/brush';
import { at, crystal, disc, shape } from '../ink/emblems';
import { hall, paintRoof } from '../ink/hall';
import { pine } from '../ink/land';
import { cinnabar, css, darker, goldLight, ink, lighter, type Rgb, spirit, wood } from '../ink/palette';
import { glow, layer, part } from '../ink/texture';

// Places on the world map, 384 x 256 and often no more than 60 wide: heavy lines, one silhouette each.

type Ctx = SKRSContext2D;
const look = { depth: 9, rough: 0.16, scale: 20, outline: 4, grain: 0.4 };

/** Paints with room to spare, then fits what was painted into the frame: the game measures markers by their frame. */
const place =
  (paint: (ctx: Ctx) => void): Draw =>
  (ctx, { width, height }) => {
    const [wide, high] = [520, 360];
    const painting = layer(wide, high, c => {
      c.translate(wide / 2, high - 40);
      wash(c, oval(0, -4, 186, 15, 24), { color: ink, alpha: 0.4, spread: 0.15, seed: 'ground' });
      paint(c);
    });
    const { data } = painting.getContext('2d').getImageData(0, 0, wide, high);
    let [left, top, right, bottom] = [wide, high, 0, 0];
    for (let y = 0; y < high; y++) {
      for (let x = 0; x < wide; x++) {
        if (data[(y * wide + x) * 4 + 3] < 24) continue;
        left = Math.min(left, x);
        right = Math.max(right, x);
        top = Math.min(top, y);
        bottom = Math.max(bottom, y);
      }
    }
    const scale = Math.min((width * 0.98) / (right - left + 1), (height * 0.98) / (bottom - top + 1));
    ctx.imageSmoothingQuality = 'high';
    const [w, h] = [(right - left + 1) * scale, (bottom - top + 1) * scale];
    ctx.drawImage(
      painting,
      left,
      top,
      right - left + 1,
      bottom - top + 1,
      (width - w) / 2,
      height * 0.99 - h,
      w,
      h,
    );
  };

/** A wall with crenels and an arched gate. */
const wall = (ctx: Ctx, half: number, height: number, stone: Rgb, gate = true): void =>
  part(
    ctx,
    c => {
      c.fillStyle = css(stone);
      c.fillRect(-half, -height, half * 2, height);
      for (let x = -half; x < half - 8; x += 26) c.fillRect(x, -height - 11, 16, 12);
      c.fillStyle = css(lighter(stone, 0.35));
      c.fillRect(-half, -height, half * 2, 6);
      if (!gate) return;
      c.fillStyle = css([48, 36, 30]);
      c.beginPath();
      c.arc(0, -height * 0.46, 24, Math.PI, 0);
      c.lineTo(24, 0);
      c.lineTo(-24, 0);
      c.fill();
    },
    look,
  );

const flag = (ctx: Ctx, x: number, y: number, height: number, cloth: Rgb): void => {
  part(
    ctx,
    c => {
      c.fillStyle = css(wood);
      c.fillRect(x - 2.5, y - height, 5, height);
      const [top, low] = [y - height + 4, y - height * 0.62];
      shape(
        c,
        cloth,
        [
          [x + 2, top],
          [x + 26, top + 5],
          [x + 54, top - 2],
          [x + 46, (top + low) / 2],
          [x + 56, low - 2],
          [x + 26, low + 4],
          [x + 2, low],
        ],
        true,
      );
    },
    { ...look, rough: 0.04, depth: 5, outline: 3.4 },
  );
};

const hill = (ctx: Ctx, outline: readonly Point[], color: Rgb): void =>
  part(ctx, c => shape(c, color, outline), { ...look, rough: 0.55, depth: 22 });

const city = (ctx: Ctx) => {
  hall(ctx, {
    x: -112,
    y: -62,
    width: 78,
    height: 26,
    terrace: 0,
    columns: 4,
    roof: [92, 96, 96],
    seed: 'city a',
  });
  hall(ctx, {
    x: 112,
    y: -62,
    width: 78,
    height: 26,
    terrace: 0,
    columns: 4,
    roof: [92, 96, 96],
    seed: 'city b',
  });
  wall(ctx, 178, 74, [176, 156, 124]);
  hall(ctx, {
    x: 0,
    y: -76,
    width: 150,
    height: 44,
    storeys: 2,
    terrace: 0,
    columns: 6,
    roof: [78, 84, 84],
    pitch: 0.3,
    seed: 'city',
  });
};

const dynasty = (ctx: Ctx) => {
  const yellow: Rgb = [214, 158, 48];
  for (const side of [-1, 1])
    hall(ctx, {
      x: side * 128,
      y: -58,
      width: 68,
      height: 30,
      terrace: 0,
      columns: 4,
      storeys: 2,
      roof: yellow,
      wood: [160, 42, 32],
      seed: `tower ${side}`,
    });
  wall(ctx, 182, 60, [172, 74, 56]);
  hall(ctx, {
    x: 0,
    y: -60,
    width: 160,
    height: 40,
    storeys: 2,
    terrace: 14,
    columns: 8,
    roof: yellow,
    wood: [168, 42, 32],
    pitch: 0.26,
    seed: 'palace',
  });
};

const escort = (ctx: Ctx) => {
  hall(ctx, {
    x: -30,
    y: -10,
    width: 176,
    height: 56,
    terrace: 10,
    columns: 6,
    roof: [86, 70, 58],
    wood: [118, 66, 42],
    seed: 'escort',
  });
  flag(ctx, -158, 0, 190, cinnabar);
  flag(ctx, 146, -4, 206, [206, 150, 56]);
  at(ctx, 96, -30, 120, c => {
    part(
      c,
      o => {
        shape(o, [156, 106, 62], pts('-46,-20 44,-20 38,6 -40,6'), true);
        shape(o, [214, 190, 140], pts('-38,-20 -30,-44 26,-46 36,-20'));
        o.fillStyle = css(darker(wood, 0.3));
        o.fillRect(-42, -8, 82, 4);
      },
      look,
    );
    for (const x of [-24, 24]) {
      part(
        c,
        o => {
          disc(o, [92, 62, 42], x, 10, 15);
          disc(o, [190, 146, 94], x, 10, 9.5);
          disc(o, [92, 62, 42], x, 10, 3.6);
        },
        { ...look, outline: 3.4, depth: 4 },
      );
    }
  });
};

const manor = (ctx: Ctx) => {
  hall(ctx, {
    x: 0,
    y: -62,
    width: 150,
    height: 40,
    storeys: 2,
    terrace: 0,
    columns: 6,
    roof: [62, 78, 112],
    wood: [118, 58, 44],
    seed: 'manor',
  });
  for (const side of [-1, 1])
    hall(ctx, {
      x: side * 118,
      y: -40,
      width: 82,
      height: 30,
      terrace: 0,
      columns: 4,
      roof: [62, 78, 112],
      seed: `wing ${side}`,
    });
  part(
    ctx,
    c => {
      c.fillStyle = css([232, 224, 202]);
      c.fillRect(-178, -44, 356, 44);
      c.fillStyle = css([58, 70, 98]);
      c.fillRect(-184, -54, 368, 13);
    },
    look,
  );
  hall(ctx, {
    x: 0,
    y: 0,
    width: 62,
    height: 42,
    terrace: 3,
    columns: 3,
    roof: [62, 78, 112],
    wood: [150, 44, 34],
    seed: 'door',
  });
};

const smallManor = (ctx: Ctx) => {
  pine(ctx, 136, -12, 176, 1, 'family branch');
  hall(ctx, {
    x: -18,
    y: -26,
    width: 186,
    height: 58,
    terrace: 8,
    columns: 5,
    roof: [70, 88, 122],
    wood: [120, 66, 46],
    seed: 'family branch',
  });
  part(
    ctx,
    c => {
      for (const [x, w] of [
        [-180, 138],
        [6, 138],
      ]) {
        c.fillStyle = css([232, 224, 202]);
        c.fillRect(x, -28, w, 28);
        c.fillStyle = css([58, 70, 98]);
        c.fillRect(x - 4, -37, w + 8, 11);
      }
    },
    look,
  );
};

const market = (ctx: Ctx) => {
  hall(ctx, {
    x: 0,
    y: -34,
    width: 190,
    height: 54,
    storeys: 2,
    terrace: 6,
    columns: 6,
    roof: [132, 88, 52],
    wood: [150, 84, 44],
    lit: true,
    seed: 'market',
  });
  for (const [x, cloth] of [
    [-122, cinnabar],
    [122, [58, 108, 122]],
    [0, [206, 150, 56]],
  ] as [number, Rgb][]) {
    part(
      ctx,
      c => {
        c.fillStyle = css(wood);
        for (const post of [-42, 36]) c.fillRect(x + post, -44, 6, 44);
        c.fillStyle = css([186, 136, 84]);
        c.fillRect(x - 42, -22, 84, 20);
        for (let i = 0; i < 6; i++)
          shape(
            c,
            i % 2 ? [246, 236, 208] : cloth,
            [
              [x - 42 + i * 14, -66],
              [x - 28 + i * 14, -66],
              [x - 24 + i * 16, -38],
              [x - 48 + i * 16, -38],
            ],
            true,
          );
      },
      look,
    );
  }
};

const hillSect = (ctx: Ctx) => {
  hill(ctx, pts('-176,0 -128,-42 -70,-84 0,-96 72,-82 130,-44 176,0'), [112, 136, 104]);
  pine(ctx, -116, -42, 110, 1, 'branch a');
  pine(ctx, 122, -40, 96, 1, 'branch b');
  hall(ctx, {
    x: 0,
    y: -76,
    width: 138,
    height: 44,
    terrace: 10,
    columns: 5,
    roof: [50, 96, 84],
    seed: 'branch',
  });
};

const peakSect = (ctx: Ctx) => {
  hill(ctx, pts('-182,0 -160,-60 -128,-120 -108,-158 -88,-112 -64,-40 -40,0'), [104, 116, 112]);
  hill(ctx, pts('40,0 70,-56 96,-132 118,-176 140,-122 164,-56 182,0'), [104, 116, 112]);
  hill(ctx, pts('-124,0 -100,-54 -58,-94 0,-106 58,-94 100,-54 124,0'), [88, 112, 96]);
  hall(ctx, {
    x: 0,
    y: -88,
    width: 134,
    height: 38,
    storeys: 2,
    terrace: 10,
    columns: 6,
    roof: [44, 98, 84],
    seed: 'sect',
  });
  at(ctx, 0, -30, 92, c => {
    part(
      c,
      o => {
        o.fillStyle = css([196, 186, 160]);
        for (const x of [-40, -14, 8, 34]) o.fillRect(x, -28, 7, 60);
        o.fillRect(-46, -24, 93, 8);
      },
      look,
    );
    paintRoof(c, {
      x: 0,
      eave: -26,
      width: 118,
      ridge: 60,
      rise: 20,
      color: [44, 98, 84],
      crown: false,
      seed: 'sect gate',
    });
  });
};

const mine = (ctx: Ctx) => {
  hill(ctx, pts('-178,0 -158,-62 -112,-118 -52,-150 0,-196 46,-156 108,-128 156,-64 178,0'), [108, 98, 90]);
  glow(ctx, 0, -40, 120, spirit, 0.8);
  part(
    ctx,
    c => {
      shape(c, [34, 34, 42], pts('-52,0 -50,-58 -26,-92 26,-92 50,-58 52,0'));
    },
    { ...look, rough: 0 },
  );
  part(
    ctx,
    c => {
      c.fillStyle = css([150, 104, 62]);
      c.fillRect(-64, -98, 128, 14);
      for (const x of [-60, 46]) c.fillRect(x, -92, 14, 92);
    },
    look,
  );
  for (const [x, y, w, h, turn] of rows(
    '-20,-30,24,66,-0.2 18,-24,22,54,0.3 0,-40,26,78,0 -116,-30,26,70,-0.35 -88,-20,20,46,0.2 112,-32,26,74,0.35 86,-20,20,46,-0.2',
  )) {
    crystal(ctx, [64, 190, 206], { x, y, width: w, height: h, turn });
  }
};

/** Points right; white, as each side gives it its own colour. */
const routeArrow: Draw = (ctx, { width, height }) => {
  const y = height / 2;
  const outline: Point[] = [
    [8, y - 9],
    [64, y - 9],
    [60, y - 24],
    [width - 6, y],
    [60, y + 24],
    [64, y + 9],
    [8, y + 9],
    [18, y],
  ];
  ctx.lineJoin = 'round';
  ctx.beginPath();
  for (const [px, py] of outline) ctx.lineTo(px, py);
  ctx.closePath();
  ctx.strokeStyle = css([96, 96, 96], 0.8);
  ctx.lineWidth = 5;
  ctx.stroke();
  ctx.fillStyle = css([255, 255, 255]);
  ctx.fill();
};

const cave: Draw = (ctx, { width }) =>
  at(ctx, width / 2, width / 2, width * 0.96, c => {
    part(c, o => shape(o, [124, 116, 106], pts('-48,42 -44,4 -28,-30 -4,-46 24,-36 42,-6 48,42 0,47')), {
      ...look,
      rough: 0.6,
      outline: 4.6,
    });
    glow(c, 0, 12, 40, [110, 214, 220], 0.9);
    part(c, o => shape(o, [26, 26, 34], pts('-24,42 -24,8 -10,-12 10,-12 24,8 24,42')), {
      ...look,
      rough: 0,
      outline: 3.4,
    });
    for (let i = 0; i < 7; i++) {
      const a = Math.PI * (1.02 + (i / 6) * 0.96);
      at(
        c,
        Math.cos(a) * 33,
        12 + Math.sin(a) * 37,
        12,
        o => {
          for (const line of [
            [
              [-30, -30],
              [30, -20],
            ],
            [
              [0, -40],
              [0, 40],
            ],
            [
              [-30, 24],
              [34, 34],
            ],
          ] as Point[][])
            brush(o, line, { width: 17, color: [170, 240, 240], taper: [0, 0] });
        },
        a + Math.PI / 2,
      );
    }
    glow(c, 0, 24, 18, [190, 246, 246], 0.9);
  });

const realmGate: Draw = (ctx, { width }) =>
  at(ctx, width / 2, width / 2, width * 0.94, c => {
    glow(c, 0, -8, 54, [166, 200, 255], 0.8);
    part(
      c,
      o => {
        o.beginPath();
        o.ellipse(0, -10, 33, 37, 0, 0, 7);
        o.ellipse(0, -10, 22, 26, 0, 0, 7);
        o.fillStyle = css([176, 166, 190]);
        o.fill('evenodd');
      },
      { ...look, rough: 0.4, outline: 3.6 },
    );
    for (let i = 0; i < 4; i++) {
      const spiral = Array.from({ length: 12 }, (_, n): Point => {
        const a = (i / 4) * Math.PI * 2 + n * 0.36;
        return [Math.cos(a) * (21 - n * 1.7), -10 + Math.sin(a) * (25 - n * 2)];
      });
      brush(c, spiral, {
        width: 10,
        color: i % 2 ? [120, 170, 250] : [206, 190, 255],
        alpha: 0.95,
        taper: [0, 0.7],
      });
    }
    glow(c, 0, -10, 16, [255, 255, 255], 1);
    part(
      c,
      o => {
        for (const [x, y, r] of rows('-36,32,11 -18,36,14 4,34,15 24,36,13 39,32,9'))
          disc(o, [244, 248, 252], x, y, r, r * 0.72);
      },
      { ...look, rough: 0.1, outline: 3.6 },
    );
    disc(c, goldLight, 0, -50, 3.4);
  });

export const draw: Record<string, Draw> = {
  world_cave_marker_v1: cave,
  world_secret_realm_marker_v1: realmGate,
  city_marker: place(city),
  dynasty_marker: place(dynasty),
  escort_marker: place(escort),
  family_branch_marker: place(smallManor),
  family_marker: place(manor),
  merchant_marker: place(market),
  sect_branch_marker: place(hillSect),
  sect_marker: place(peakSect),
  spirit_vein_mine_marker: place(mine),
  task_route_arrow: routeArrow,
};
