import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, pts, rows } from '../ink/brush';
import { at, crystal, disc, person, shape } from '../ink/emblems';
import {
  cinnabar,
  css,
  darker,
  gold,
  goldDark,
  goldLight,
  ink,
  jadeLight,
  lighter,
  paper,
  type Rgb,
  wood,
} from '../ink/palette';
import { glow, part } from '../ink/texture';

type Ctx = SKRSContext2D;

/** Ten signs of one size and weight; they are often no larger than a character. */
const sign =
  (paint: (ctx: Ctx) => void): Draw =>
  (ctx, { width }) =>
    at(ctx, width / 2, width / 2, width * 0.93, paint);

const body = { depth: 8, outline: 4, rough: 0.1, grain: 0.2 };

const balance = (ctx: Ctx) => {
  part(
    ctx,
    c => {
      c.fillStyle = css(gold);
      c.fillRect(-4, -36, 8, 74);
      shape(c, gold, pts('-26,46 -18,36 18,36 26,46'), true);
      shape(c, gold, pts('-42,-30 0,-36 42,-30 42,-24 0,-28 -42,-24'), true);
      disc(c, cinnabar, 0, -40, 8);
    },
    body,
  );
  for (const x of [-33, 33]) {
    brush(
      ctx,
      [
        [x, -26],
        [x - 13, 6],
      ],
      { width: 3, taper: [0, 0] },
    );
    brush(
      ctx,
      [
        [x, -26],
        [x + 13, 6],
      ],
      { width: 3, taper: [0, 0] },
    );
    part(
      ctx,
      c =>
        shape(
          c,
          jadeLight,
          [
            [x - 18, 5],
            [x + 18, 5],
            [x + 11, 17],
            [x - 11, 17],
          ],
          true,
        ),
      body,
    );
  }
};

const broom = (ctx: Ctx) => {
  part(
    ctx,
    c => {
      c.fillStyle = css(wood);
      c.fillRect(34, -44, 6, 62);
      shape(c, [204, 166, 96], pts('33,14 41,14 48,46 27,46'), true);
    },
    body,
  );
};

const threePeople = (ctx: Ctx) => {
  at(ctx, -22, 0, 58, c => person(c, { robe: [110, 128, 134] }));
  at(ctx, 22, 0, 58, c => person(c, { robe: [156, 120, 84] }));
  at(ctx, 0, 9, 78, c => person(c, { robe: [54, 112, 92] }));
};

const mapWithFlag = (ctx: Ctx) => {
  part(
    ctx,
    c => {
      shape(c, [240, 222, 178], pts('-46,-14 -16,-24 16,-14 46,-24 46,30 16,42 -16,30 -46,40'), true);
      shape(c, [206, 182, 132], pts('-16,-24 16,-14 16,42 -16,30'), true);
      brush(c, pts('-40,24 -20,8 0,18 26,4 42,8'), { width: 6, color: [70, 130, 140] });
    },
    body,
  );
  part(
    ctx,
    c => {
      c.fillStyle = css(wood);
      c.fillRect(4, -48, 5, 56);
      shape(c, cinnabar, pts('8,-48 40,-38 8,-24'), true);
    },
    body,
  );
};

const spiritStone = (ctx: Ctx) => {
  glow(ctx, 0, 0, 54, [150, 232, 236], 0.5);
  crystal(ctx, [70, 186, 200], { width: 58, height: 96 });
};

const fortune = (ctx: Ctx) => {
  part(
    ctx,
    c => {
      const purple: Rgb = [142, 92, 172];
      for (const [x, y, r] of rows('-26,14,18 0,2,25 27,13,19 8,20,18 -12,20,16')) disc(c, purple, x, y, r);
      c.strokeStyle = css(lighter(purple, 0.5));
      c.lineWidth = 4;
      for (const [x, y, r] of rows('-24,16,9 4,8,12 27,16,9')) {
        c.beginPath();
        c.arc(x, y, r, 2.4, 7.4);
        c.stroke();
      }
    },
    body,
  );
  part(
    ctx,
    c => {
      const points = Array.from({ length: 10 }, (_, i) => {
        const angle = -Math.PI / 2 + (i / 10) * Math.PI * 2;
        const r = i % 2 ? 9 : 22;
        return [Math.cos(angle) * r, -24 + Math.sin(angle) * r] as const;
      });
      shape(c, [255, 216, 104], points, true);
    },
    { ...body, depth: 5 },
  );
};

const prestige = (ctx: Ctx) => {
  for (let i = 0; i < 7; i++) {
    at(ctx, 0, 0, 100, c => shape(c, [240, 178, 66], pts('-5,-32 5,-32 2,-49 -2,-49'), true), (i - 3) * 0.52);
  }
  part(
    ctx,
    c => {
      shape(c, [234, 174, 56], pts('-27,-30 27,-30 27,40 0,26 -27,40'), true);
      c.fillStyle = css(cinnabar);
      c.fillRect(-27, -18, 54, 8);
      disc(c, [255, 236, 170], 0, 7, 11);
    },
    body,
  );
  part(
    ctx,
    c => {
      c.fillStyle = css([122, 74, 36]);
      c.fillRect(-36, -39, 72, 9);
    },
    { ...body, depth: 5 },
  );
};

const elder = (ctx: Ctx) => {
  part(
    ctx,
    c => {
      c.fillStyle = css(wood);
      c.fillRect(35, -34, 6, 82);
      disc(c, [196, 144, 74], 38, -38, 9);
    },
    body,
  );
  at(ctx, -5, 5, 90, c => person(c, { robe: [108, 84, 128], hair: [206, 204, 198], beard: true }));
};

const trueDisciple = (ctx: Ctx) => {
  part(
    ctx,
    c => {
      c.strokeStyle = css([250, 204, 92]);
      c.lineWidth = 7;
      c.beginPath();
      c.arc(0, -20, 27, 0, 7);
      c.stroke();
    },
    { ...body, outline: 3, depth: 4 },
  );
  at(ctx, 0, 6, 84, c => person(c, { robe: [170, 58, 44], belt: goldLight }));
};

/** Points right: the game turns it when a list is open. */
const foldArrow: Draw = (ctx, { width }) =>
  at(ctx, width / 2, width / 2, width, c => {
    part(c, own => shape(own, [196, 152, 92], pts('-24,-36 -10,-34 32,-4 32,4 -10,34 -24,36 -16,0'), true), {
      ...body,
      outline: 3,
      depth: 5,
    });
  });

const dropArrow: Draw = (ctx, { width }) =>
  at(ctx, width / 2, width / 2, width, c => {
    part(c, own => shape(own, [150, 112, 66], pts('-36,-20 36,-20 0,28'), true), {
      ...body,
      outline: 2,
      depth: 4,
    });
  });

const reminder: Draw = (ctx, { width }) => {
  const m = width / 2;
  glow(ctx, m, m, m, [240, 90, 60], 0.5);
  disc(ctx, [255, 240, 218], m, m, m * 0.74);
  disc(ctx, [206, 44, 32], m, m, m * 0.6);
  disc(ctx, [240, 112, 82], m - 5, m - 6, m * 0.2);
};

const roundPlate = (ctx: Ctx, size: number, ground: Rgb, rim: Rgb): void => {
  const m = size / 2;
  part(
    ctx,
    c => {
      disc(c, rim, m, m, m - 4);
      disc(c, darker(rim, 0.5), m, m, m - size * 0.095);
      disc(c, ground, m, m, m - size * 0.11);
    },
    { depth: 5, outline: 2.4, rough: 0.06 },
  );
};

const starPlate: Draw = (ctx, { width }) => roundPlate(ctx, width, [240, 230, 204], gold);

/** A strip of film with a sign to play; near white, the game gives it its gold. */
const film: Draw = (ctx, { width }) => {
  const white: Rgb = [250, 250, 247];
  ctx.lineJoin = 'round';
  ctx.fillStyle = css([92, 88, 82]);
  ctx.beginPath();
  ctx.roundRect(7, 17, width - 14, width - 34, 10);
  ctx.fill();
  ctx.strokeStyle = css(white);
  ctx.lineWidth = 6;
  ctx.stroke();
  ctx.fillStyle = css(white);
  for (let i = 0; i < 5; i++) {
    for (const y of [25, width - 33]) ctx.fillRect(17 + i * 15.5, y, 9, 8);
  }
  shape(
    ctx,
    white,
    [
      [width * 0.42, width * 0.37],
      [width * 0.42, width * 0.63],
      [width * 0.65, width * 0.5],
    ],
    true,
  );
};

const gear: Draw = (ctx, { width }) => {
  roundPlate(ctx, width, [58, 46, 38], [176, 138, 86]);
  const m = width / 2;
  part(
    ctx,
    c => {
      const teeth = 8;
      const points = Array.from({ length: teeth * 4 }, (_, i) => {
        const angle = ((i + 0.5) / (teeth * 4)) * Math.PI * 2;
        const r = i % 4 < 2 ? 43 : 33;
        return [m + Math.cos(angle) * r, m + Math.sin(angle) * r] as const;
      });
      shape(c, [214, 172, 108], points, true);
      c.globalCompositeOperation = 'destination-out';
      disc(c, ink, m, m, 14);
    },
    { depth: 8, outline: 2.6, rough: 0.12 },
  );
};

const crystalRice: Draw = (ctx, { width }) =>
  at(ctx, width / 2, width / 2, width * 0.95, c => {
    brush(c, pts('-22,48 -10,18 4,-14 24,-40'), { width: 6, color: [110, 140, 70], taper: [0, 0.5] });
    part(
      c,
      own => {
        for (let i = 0; i < 7; i++) {
          const x = -10 + i * 5.4;
          const y = 16 - i * 9;
          for (const side of [-1, 1]) {
            own.save();
            own.translate(x + side * 10, y - side * 3);
            own.rotate(0.5 + side * 0.55);
            disc(own, [196, 232, 214], 0, 0, 6, 11);
            disc(own, [250, 255, 248], -1.6, -3, 2, 4);
            own.restore();
          }
        }
      },
      { ...body, outline: 3, depth: 5 },
    );
    brush(c, pts('-16,32 -34,12 -44,-18'), { width: 8, color: [126, 158, 82], taper: [0.2, 0.8] });
  });

const closeSeal: Draw = (ctx, { width }) => {
  roundPlate(ctx, width, [138, 38, 32], [196, 156, 98]);
  const m = width / 2;
  const arm = 27;
  for (const side of [-1, 1]) {
    brush(
      ctx,
      [
        [m - arm * side, m - arm],
        [m, m],
        [m + arm * side, m + arm],
      ],
      { width: 15, color: paper, taper: [0.1, 0.25], rough: 0.2 },
    );
  }
};

/** The middle is free for two words; a returning arrow runs along the rim. */
const recall: Draw = (ctx, { width }) => {
  roundPlate(ctx, width, [56, 48, 42], [164, 130, 84]);
  const m = width / 2;
  ctx.strokeStyle = css(goldDark);
  ctx.lineWidth = 5;
  ctx.beginPath();
  ctx.arc(m, m, m * 0.7, Math.PI * 0.75, Math.PI * 2.2);
  ctx.stroke();
  const angle = Math.PI * 0.75;
  const [x, y] = [m + Math.cos(angle) * m * 0.7, m + Math.sin(angle) * m * 0.7];
  shape(
    ctx,
    goldDark,
    [
      [x - 12, y - 8],
      [x + 9, y - 6],
      [x + 4, y + 12],
    ],
    true,
  );
};

export const draw: Record<string, Draw> = {
  daoyi: sign(balance),
  disciple_inner: sign(c => at(c, 0, 5, 92, own => person(own, { robe: [78, 112, 150], belt: jadeLight }))),
  disciple_outer: sign(c => {
    broom(c);
    at(c, -6, 5, 90, own => person(own, { robe: [146, 132, 108], belt: [104, 86, 64] }));
  }),
  disciple_true: sign(trueDisciple),
  dizi: sign(threePeople),
  icon_arrow_down: foldArrow,
  jiangyu: sign(mapWithFlag),
  lingshi: sign(spiritStone),
  qiyun: sign(fortune),
  shengwang: sign(prestige),
  zhanglao: sign(elder),
  member_dropdown_arrow: dropArrow,
  member_reminder_dot: reminder,
  member_star_button: starPlate,
  rewarded_ad: film,
  settings_icon: gear,
  jingsuidao: crystalRice,
  auction_invitation_close_v1: closeSeal,
  world_garrison_recall_button_v1: recall,
};
