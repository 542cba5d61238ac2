import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, type Point, pts, rows } from '../ink/brush';
import { at, disc, flame, shape } from '../ink/emblems';
import { css, goldLight, ink, lighter, type Rgb } from '../ink/palette';
import { glow, part } from '../ink/texture';

type Ctx = SKRSContext2D;
const look = { depth: 24, rough: 0.04, outline: 4, grain: 0.25, strength: 1.1 };

interface PillStyle {
  color: Rgb;
  light?: Rgb;
  y?: number;
  size?: number;
  behind?: (ctx: Ctx) => void;
  /** Painted on the pill itself. */
  on?: (ctx: Ctx) => void;
  before?: (ctx: Ctx) => void;
}

const pill =
  ({ color, light = color, y = 0, size = 34, behind, on, before }: PillStyle): Draw =>
  (ctx, { width }) =>
    at(ctx, width / 2, width / 2, width * 0.92, c => {
      glow(c, 0, y, 56, lighter(light, 0.3), 0.8);
      behind?.(c);
      part(
        c,
        own => {
          disc(own, color, 0, y, size);
          own.globalCompositeOperation = 'source-atop';
          on?.(own);
        },
        look,
      );
      disc(c, lighter(color, 0.85), -size * 0.36, y - size * 0.48, size * 0.2, size * 0.12);
      before?.(c);
    });

const coil = (r: number, turns: number, y = 0): Point[] =>
  Array.from({ length: Math.round(turns * 12) + 1 }, (_, i) => {
    const a = (i / 12) * Math.PI * 2;
    const reach = r * (1 - i / (turns * 13.5));
    return [Math.cos(a) * reach, y + Math.sin(a) * reach];
  });

const clouds = (c: Ctx, points: readonly (readonly [number, number, number])[], color: Rgb): void =>
  part(
    c,
    own => {
      for (const [x, y, r] of points) disc(own, color, x, y, r, r * 0.8);
    },
    { ...look, depth: 8, outline: 3.4 },
  );

const feather = (c: Ctx): void =>
  part(
    c,
    own => {
      shape(own, [246, 120, 44], pts('-34,42 -20,10 4,-20 36,-46 34,-10 12,20 -18,36'));
      shape(own, [255, 206, 96], pts('-22,26 2,-4 28,-34 26,-10 4,16'));
      brush(own, pts('-40,48 -8,12 32,-40'), { width: 3.6, color: [150, 44, 24], taper: [0, 0.4] });
      disc(own, [56, 120, 150], 24, -30, 5);
    },
    { ...look, depth: 6, outline: 3.4 },
  );

export const draw: Record<string, Draw> = {
  pill_breakthrough: pill({
    color: [232, 170, 44],
    y: -6,
    behind: c => clouds(c, rows('-40,6,10 -28,0,10 28,0,10 40,6,10'), [226, 234, 240]),
    before: c => {
      clouds(c, rows('-38,18,11 -22,25,12 22,25,12 38,18,11'), [246, 250, 252]);
      shape(c, [255, 252, 224], pts('0,-50 5,10 0,48 -5,10'), true);
    },
  }),
  pill_combat: pill({
    color: [186, 38, 32],
    behind: c =>
      part(c, own => flame(own, 0, 10, 62, [240, 104, 34], [255, 214, 110]), { ...look, depth: 6 }),
    on: c => brush(c, pts('20,-26 2,2 -18,30'), { width: 14, color: [255, 216, 120], taper: [0.05, 0.8] }),
    y: 10,
    size: 31,
  }),
  pill_cultivation: pill({
    color: [66, 146, 102],
    on: c => brush(c, coil(27, 2.2), { width: 7, color: [206, 244, 206], taper: [0.1, 0.4] }),
  }),
  pill_lingtaiqiqiao: pill({
    color: [52, 96, 178],
    on: c => {
      for (let i = 0; i < 7; i++) {
        const a = (i / 6) * Math.PI * 2;
        const [x, y] = i ? [Math.cos(a) * 19, Math.sin(a) * 19] : [0, 0];
        disc(c, [120, 190, 255], x, y, 6.6);
        disc(c, [250, 254, 255], x, y, 3.8);
      }
    },
  }),
  pill_lingtaixianzhen: pill({
    color: [124, 76, 172],
    on: c => {
      shape(c, [250, 244, 255], pts('-27,0 -12,-14 12,-14 27,0 12,14 -12,14'));
      disc(c, [88, 44, 140], 0, 0, 10);
      disc(c, [20, 12, 34], 0, 0, 5);
      disc(c, [255, 255, 255], -4, -4, 2.6);
    },
  }),
  pill_longevity: pill({
    color: [238, 142, 160],
    y: 8,
    size: 32,
    on: c => {
      shape(c, [250, 224, 190], pts('0,-8 14,2 13,18 0,26 -13,18 -14,2'));
      brush(c, pts('0,-6 -4,8 0,22'), { width: 2.8, color: [214, 84, 96] });
      shape(c, [86, 142, 78], pts('0,-7 -14,-12 -6,-3'));
    },
    before: c =>
      part(
        c,
        own => {
          // A crane that flies over the pill.
          const white: Rgb = [252, 252, 248];
          brush(own, pts('-20,-26 -34,-20 -48,-18'), { width: 3, color: ink, taper: [0, 0.2] });
          shape(own, white, pts('-24,-27 -6,-33 12,-30 10,-22 -8,-20'));
          shape(own, white, pts('-14,-28 -18,-48 -2,-40 6,-29'));
          shape(own, ink, pts('-18,-49 -20,-40 -12,-44'), true);
          brush(own, pts('8,-27 20,-34 30,-31 38,-33'), { width: 6, color: white, taper: [0, 0.2] });
          brush(
            own,
            [
              [38, -33],
              [50, -30],
            ],
            { width: 3, color: ink, taper: [0, 0.7] },
          );
          disc(own, [206, 44, 36], 38, -36, 3);
        },
        { ...look, depth: 5, outline: 3 },
      ),
  }),
  pill_negative: pill({
    color: [44, 62, 44],
    light: [110, 150, 60],
    behind: c => {
      for (const [x, top] of pts('-20,-48 4,-50 24,-44'))
        brush(
          c,
          [
            [x, 0],
            [x - 9, -22],
            [x + 6, -34],
            [x - 2, top],
          ],
          { width: 11, color: [120, 164, 66], taper: [0, 0.8], rough: 0.4 },
        );
    },
    on: c => {
      for (const crack of [
        pts('-6,-14 2,2 -8,14 4,40'),
        pts('2,2 20,8 30,2'),
        [
          [-8, 14],
          [-26, 12],
        ],
      ] as Point[][])
        brush(c, crack, { width: 4.6, color: [172, 230, 80], taper: [0.1, 0.5] });
    },
    y: 8,
    size: 32,
  }),
  pill_revive: pill({ color: [244, 240, 228], light: [255, 200, 120], before: feather, y: -4 }),
  pill_taiyiyanming: pill({
    color: [236, 178, 54],
    size: 24,
    behind: c => {
      for (const [r, width, color] of [
        [45, 8, ink],
        [45, 4, goldLight],
        [34, 5, ink],
        [34, 2.4, goldLight],
      ] as [number, number, Rgb][]) {
        c.strokeStyle = css(color);
        c.lineWidth = width;
        c.beginPath();
        c.arc(0, 0, r, 0, 7);
        c.stroke();
      }
      for (let i = 0; i < 7; i++) {
        const a = i * 0.9 + 0.3;
        disc(c, ink, Math.cos(a) * 45, Math.sin(a) * 45, 6.4);
        disc(c, [255, 250, 210], Math.cos(a) * 45, Math.sin(a) * 45, 4);
      }
    },
  }),
  pill_talent_upgrade: pill({
    color: [96, 168, 206],
    y: -18,
    size: 24,
    behind: c => {
      for (let i = 0; i < 3; i++)
        part(
          c,
          own =>
            shape(
              own,
              i % 2 ? [255, 226, 140] : [250, 206, 96],
              [
                [-44 + i * 11, 46 - i * 13],
                [44 - i * 11, 46 - i * 13],
                [40 - i * 11, 34 - i * 13],
                [-40 + i * 11, 34 - i * 13],
              ],
              true,
            ),
          { ...look, depth: 4, outline: 3.2 },
        );
    },
  }),
};
