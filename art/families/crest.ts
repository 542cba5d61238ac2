import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush, type Point, pts } from '../ink/brush';
import { at, disc, flame, furnace, gate, hammer, shape, sword, talisman, trigrams } from '../ink/emblems';
import { cinnabar, css, darker, gold, goldLight, lighter, type Rgb, wood } from '../ink/palette';
import { glow, part } from '../ink/texture';

/** Half the width of the cloth, so that all six flags are cut alike. */
const CLOTH = 84;

/** A flag on its pole: cords, a fringe of gold, the sign of the calling on a light disc. */
const flag =
  (cloth: Rgb, sign: (ctx: SKRSContext2D) => void, ground: Rgb = [244, 234, 206]): Draw =>
  (ctx, { width }) => {
    const middle = width / 2;
    for (const side of [-1, 1]) {
      brush(
        ctx,
        [
          [middle, 4],
          [middle + side * 48, 16],
          [middle + side * 88, 27],
        ],
        { width: 4.5, color: cinnabar, taper: [0, 0] },
      );
    }
    part(
      ctx,
      c => {
        const left = middle - CLOTH;
        const right = middle + CLOTH;
        // The cloth hangs in three folds; its foot runs into a point.
        const foot: Point[] = [
          [right, 226],
          [right - 26, 242],
          [middle + 34, 258],
          [middle, 288],
          [middle - 34, 258],
          [left + 26, 242],
          [left, 226],
        ];
        shape(c, cloth, [[left, 30], [right, 30], ...foot], true);
        c.save();
        c.clip();
        for (const [x, dark] of [
          [left + 26, 0.2],
          [middle + 40, 0.16],
          [right - 14, 0.26],
        ]) {
          const fold = c.createLinearGradient(x - 20, 0, x + 20, 0);
          fold.addColorStop(0, css(darker(cloth, 1), 0));
          fold.addColorStop(0.45, css(darker(cloth, 1), dark));
          fold.addColorStop(0.6, css(lighter(cloth, 1), dark * 0.7));
          fold.addColorStop(1, css(cloth, 0));
          c.fillStyle = fold;
          c.fillRect(x - 20, 30, 40, 260);
        }
        c.strokeStyle = css(goldLight);
        c.lineJoin = 'round';
        for (const [gap, line] of [
          [5, 5],
          [14, 1.6],
        ]) {
          c.lineWidth = line;
          c.beginPath();
          for (const [x, y] of [[left, 20], ...foot.toReversed(), [right, 20]])
            c.lineTo(x + Math.sign(middle - x) * gap, y - (y > 100 ? gap * 0.9 : 0));
          c.stroke();
        }
        c.restore();
      },
      { depth: 5, rough: 0.08, outline: 2.2, grain: 0.6, strength: 0.6 },
    );
    part(
      ctx,
      c => {
        disc(c, gold, middle, 138, 62);
        disc(c, ground, middle, 138, 56);
      },
      { depth: 4, outline: 1.6, rough: 0.05 },
    );
    at(ctx, middle, 138, 88, sign);
    part(
      ctx,
      c => {
        c.fillStyle = css(wood);
        c.fillRect(14, 23, width - 28, 12);
        for (const x of [14, width - 14]) disc(c, goldLight, x, 29, 9);
      },
      { depth: 7, outline: 2 },
    );
  };

/** An open gate with the sun rising in it. */
const openGate = (c: SKRSContext2D) => {
  disc(c, [236, 122, 62], 0, 18, 17);
  disc(c, [255, 206, 120], -2, 15, 10);
  gate(c, [150, 58, 42], [40, 88, 76]);
};
const crossedSwords = (c: SKRSContext2D) => {
  at(c, 0, 0, 100, sword, 0.72);
  at(c, 0, 0, 100, sword, -0.72);
};
const litFurnace = (c: SKRSContext2D) => {
  flame(c, 0, -26, 26);
  at(c, 0, 6, 90, furnace);
};

const emblem: Draw = (ctx, { width }) => {
  const middle = width / 2;
  part(
    ctx,
    c => {
      disc(c, gold, middle, middle, 116);
      disc(c, [46, 98, 84], middle, middle, 105);
      disc(c, goldLight, middle, middle, 84);
      disc(c, [244, 234, 206], middle, middle, 80);
      c.fillStyle = css(goldLight);
      for (let i = 0; i < 24; i++) {
        const angle = (i / 24) * Math.PI * 2;
        disc(
          c,
          i % 3 ? gold : goldLight,
          middle + Math.cos(angle) * 94.5,
          middle + Math.sin(angle) * 94.5,
          i % 3 ? 2.4 : 4.6,
        );
      }
    },
    { depth: 6, rough: 0.06, outline: 2.4 },
  );
  at(ctx, middle, middle, 128, openGate);
};

/** Rim of the round sect seal. The light middle of 210 px is free: the game writes the name of the sect there. */
const sectSeal: Draw = (ctx, { width }) => {
  const middle = width / 2;
  glow(ctx, middle, middle, 150, [255, 214, 140], 0.35);
  part(
    ctx,
    c => {
      disc(c, [150, 40, 32], middle, middle, 142);
      disc(c, goldLight, middle, middle, 114);
      disc(c, [250, 242, 220], middle, middle, 109);
      c.strokeStyle = css(goldLight);
      c.lineWidth = 3;
      for (let i = 0; i < 20; i++) {
        c.save();
        c.translate(middle, middle);
        c.rotate((i / 20) * Math.PI * 2);
        c.beginPath();
        for (const [x, y] of pts('-14,-119 -14,-135 13,-135 13,-124 -6,-124 -6,-129')) c.lineTo(x, y);
        c.stroke();
        c.restore();
      }
    },
    { depth: 7, rough: 0.1, outline: 2.6 },
  );
};

export const draw: Record<string, Draw> = {
  sect_quan: emblem,
  sect_flag_dan: flag([196, 140, 54], litFurnace),
  sect_flag_fu: flag([238, 226, 196], c => at(c, 0, 0, 92, talisman), [196, 60, 42]),
  sect_flag_qi: flag([72, 104, 132], c => at(c, 2, 4, 90, hammer, 0.5)),
  sect_flag_quan: flag([50, 108, 90], openGate),
  sect_flag_wu: flag([126, 36, 34], crossedSwords),
  sect_flag_zhen: flag([96, 74, 128], c => trigrams(c, [70, 50, 98], [244, 234, 206])),
  sect_seal: sectSeal,
};
