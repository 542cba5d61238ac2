import type { SKRSContext2D } from '@napi-rs/canvas';
import { brush, type Point, pts } from './brush';
import { disc, shape } from './emblems';
import { cinnabar, css, darker, gold, goldLight, lighter, type Rgb, wood } from './palette';
import { part } from './texture';

// Upright weapons round (0, 0), 100 units high, point up: turn them as the picture needs.

type Ctx = SKRSContext2D;
const steel: Rgb = [188, 200, 208];
const look = { depth: 4, rough: 0.08, outline: 3.4, grain: 0.25 };

export const weapons: Record<string, (ctx: Ctx) => void> = {
  sword: ctx => {
    part(
      ctx,
      c => {
        shape(c, steel, pts('0,-50 5.6,-40 5,20 -5,20 -5.6,-40'), true);
        shape(c, darker(steel, 0.35), pts('0.6,-48 5.6,-40 5,20 0.6,20'), true);
      },
      look,
    );
    part(
      ctx,
      c => {
        shape(c, gold, pts('-17,16 -8,21 0,19 8,21 17,16 14,27 0,28 -14,27'));
        c.fillStyle = css([92, 48, 40]);
        c.fillRect(-3.6, 27, 7.2, 17);
        disc(c, goldLight, 0, 46, 5.4);
      },
      look,
    );
    brush(ctx, pts('2,48 9,52 6,62'), { width: 3.4, color: cinnabar, taper: [0, 0.2] });
  },
  saber: ctx => {
    part(
      ctx,
      c => {
        const blade: Point[] = pts('-4,22 -7,-10 -2,-36 12,-50 14,-30 10,-4 7,22');
        shape(c, steel, blade);
        shape(c, lighter(steel, 0.6), pts('4,20 8,-6 12,-32 13,-46 14,-30 10,-4 7,20'));
      },
      look,
    );
    part(
      ctx,
      c => {
        disc(c, gold, 1, 24, 13, 4.6);
        c.fillStyle = css([64, 52, 70]);
        c.fillRect(-3, 27, 7.4, 17);
        c.strokeStyle = css(gold);
        c.lineWidth = 3.4;
        c.beginPath();
        c.arc(0.6, 49, 5, 0, 7);
        c.stroke();
      },
      look,
    );
    brush(ctx, pts('2,52 12,56 8,66'), { width: 5, color: cinnabar, taper: [0, 0.2] });
  },
  spear: ctx => {
    part(
      ctx,
      c => {
        c.fillStyle = css(wood);
        c.fillRect(-2.6, -26, 5.2, 80);
      },
      look,
    );
    part(
      ctx,
      c => {
        for (let i = -3; i <= 3; i++)
          brush(
            c,
            [
              [0, -25],
              [i * 3, -16],
              [i * 4.4, -4],
            ],
            { width: 5, color: i % 2 ? cinnabar : darker(cinnabar, 0.25), taper: [0, 0.3] },
          );
      },
      look,
    );
    part(
      ctx,
      c => {
        shape(c, steel, pts('0,-60 7.4,-40 3,-25 -3,-25 -7.4,-40'), true);
        shape(c, darker(steel, 0.35), pts('0.6,-58 7.4,-40 3,-25 0.6,-25'), true);
      },
      look,
    );
  },
  staff: ctx => {
    part(
      ctx,
      c => {
        c.fillStyle = css([142, 84, 46]);
        c.fillRect(-4.2, -58, 8.4, 116);
      },
      look,
    );
    part(
      ctx,
      c => {
        c.fillStyle = css(goldLight);
        for (const y of [-60, -46, -8, 4, 42, 50]) c.fillRect(-6.2, y, 12.4, y === -60 || y === 50 ? 10 : 4);
      },
      look,
    );
  },
  hammer: ctx => {
    part(
      ctx,
      c => {
        c.fillStyle = css(wood);
        c.fillRect(-3.6, -18, 7.2, 72);
        c.fillStyle = css(gold);
        c.fillRect(-4.6, 47, 9.2, 7);
      },
      look,
    );
    part(
      ctx,
      c => {
        disc(c, [142, 148, 158], 0, -34, 21);
        c.fillStyle = css(gold);
        c.fillRect(-21, -37, 42, 6);
      },
      { ...look, depth: 18 },
    );
    part(
      ctx,
      c => {
        disc(c, goldLight, 0, -34, 6);
        disc(c, goldLight, 0, -57, 4.4);
      },
      { ...look, outline: 2 },
    );
  },
};
