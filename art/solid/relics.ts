import { type Point, pts } from '../ink/brush';
import { cinnabar, css, darker, gold, lighter, type Rgb } from '../ink/palette';
import { layer } from '../ink/texture';
import { write } from '../ink/words';
import { BRONZE, printed, STONE, TIMBER } from './props';
import type { Solid, Vec } from './Solid';

// The objects that the founder finds in the story.

const JADE: Rgb = [140, 188, 164];
const PAPER: Rgb = [238, 226, 194];

/** Rotates a flat model upright: its top faces the viewer and its far side points up. */
export const upright = (solid: Solid, build: (solid: Solid) => void): void => {
  solid.at({ tilt: -Math.PI / 2 }, build);
};

/** The founding token, 60 units high and centred on the origin: jade in a bronze rim, with a red cord. */
export function raiseToken(solid: Solid, word = '令'): void {
  // The outline of a tablet with a cloud-shaped top.
  const tablet = (s: number): Point[] =>
    pts(
      '0,31 6,30 10,25 14,26 18,20 16,14 17,6 17,-20 13,-27 5,-28 0,-31 -5,-28 -13,-27 -17,-20 -17,6 -16,14 -18,20 -14,26 -10,25 -6,30',
    ).map(([x, y]) => [x * s, y * s]);
  const face = layer(150, 260, ctx => {
    ctx.fillStyle = css(JADE);
    ctx.fillRect(0, 0, 150, 260);
    ctx.strokeStyle = css(darker(JADE, 0.45));
    ctx.lineWidth = 3;
    ctx.strokeRect(22, 74, 106, 142);
    ctx.beginPath();
    for (const r of [9, 15]) ctx.ellipse(75, 42, r, r, 0, 0, 7);
    ctx.stroke();
    if (word) write(ctx, word, 75, 146, { size: 96, name: 'brush', color: [38, 66, 58] });
  });
  upright(solid, own => {
    own.slab(tablet(1), -2.4, 2, BRONZE, lighter(BRONZE, 0.12));
    own.slab(tablet(0.82), 2, 3.2, darker(JADE, 0.2), printed(face));
  });
  const cord = (way: Vec[], radius = 0.7) => solid.rod(way, radius, cinnabar, 8);
  cord([
    [0, 0, 30],
    [-4, 0, 38],
    [-3, 0, 45],
    [0, 0, 48],
    [3, 0, 45],
    [4, 0, 38],
    [0, 0, 30],
  ]);
  cord([
    [0, 0, -30],
    [0.4, 0, -38],
  ]);
  solid.ball(0.4, 0, -39, 1.8, JADE);
  for (let i = -3; i <= 3; i++)
    cord(
      [
        [0.4, 0, -40],
        [i * 0.8, 0, -46],
        [i * 1.1 + 0.6, 0, -56 + Math.abs(i)],
      ],
      0.5,
    );
}

/** A broken stele, 100 units high, with a flat face for an inscription. */
export function raiseStele(solid: Solid, stone: Rgb = STONE): void {
  solid.box(-31, -13, 0, 62, 26, 7, darker(stone, 0.14), lighter(stone, 0.12));
  solid.box(-26, -9, 7, 52, 18, 5, darker(stone, 0.06), lighter(stone, 0.2));
  const face = layer(220, 440, ctx => {
    ctx.fillStyle = css(lighter(stone, 0.18));
    ctx.fillRect(0, 0, 220, 440);
    ctx.strokeStyle = css(darker(stone, 0.3));
    ctx.lineWidth = 3;
    ctx.strokeRect(14, 70, 192, 356);
    ctx.lineWidth = 2.4;
    ctx.beginPath();
    for (const [x, y] of pts('170,0 160,38 182,66 176,104 196,140 192,178')) ctx.lineTo(x, y);
    ctx.moveTo(182, 66);
    ctx.lineTo(205, 90);
    ctx.stroke();
  });
  solid.at({ z: 12 }, inner =>
    upright(inner, own => {
      const outline = pts('-21,0 21,0 21.6,62 17,65 14,73 8,72 2,80 -5,78 -12,85 -21.4,82');
      own.slab(outline, -5, 5, { coat: darker(stone, 0.05), faceted: true }, printed(face));
    }),
  );
}

const cover = (width: number, height: number, color: Rgb, word: string) =>
  printed(
    layer(width * 8, height * 8, ctx => {
      ctx.fillStyle = css(color);
      ctx.fillRect(0, 0, width * 8, height * 8);
      ctx.strokeStyle = css(PAPER);
      ctx.lineWidth = 1.6;
      ctx.beginPath();
      ctx.moveTo(width, 0);
      ctx.lineTo(width, height * 8);
      for (let i = 1; i < 6; i++) {
        ctx.moveTo(0, (height * 8 * i) / 6);
        ctx.lineTo(width, (height * 8 * i) / 6);
      }
      ctx.stroke();
      ctx.fillStyle = css(PAPER);
      ctx.fillRect(width * 2, height * 0.8, width * 2, height * 4);
      write(ctx, word, width * 3, height * 2.8, { size: width * 1.5, upright: 1.1, color: [60, 46, 36] });
    }),
  );

/** A stitched book that lies on its back; width, depth and thickness. */
export function raiseBook(solid: Solid, [w, d, h]: Vec, color: Rgb, word: string): void {
  solid.box(-w / 2 + 0.3, -d / 2 + 0.3, 0, w - 0.6, d - 0.6, h, (_u, v) =>
    (v * 9) % 1 < 0.3 ? darker(PAPER, 0.2) : PAPER,
  );
  solid.box(-w / 2, -d / 2, h, w, d, 0.5, darker(color, 0.2), cover(w, d, color, word));
}

/** A rolled picture, half open. */
export function raiseScroll(
  solid: Solid,
  width: number,
  depth: number,
  picture: ReturnType<typeof layer>,
): void {
  solid.flat(
    [-width / 2, depth / 2, 0.6],
    [width / 2, depth / 2, 0.6],
    [width / 2, -depth / 2, 0.6],
    [-width / 2, -depth / 2, 0.6],
    printed(picture),
  );
  for (const y of [depth / 2, -depth / 2]) {
    solid.rod(
      [
        [-width / 2, y, 1.4],
        [width / 2, y, 1.4],
      ],
      1.4,
      PAPER,
    );
    for (const side of [-1, 1])
      solid.rod(
        [
          [(side * width) / 2, y, 1.4],
          [side * (width / 2 + 2), y, 1.4],
        ],
        0.8,
        [120, 56, 42],
        8,
      );
  }
}

/** A seal of jade with a beast's back for a handle. */
export function raiseSeal(solid: Solid, size: number): void {
  solid.box(-size / 2, -size / 2, 0, size, size, size * 0.5, JADE, lighter(JADE, 0.2));
  solid.rod(
    [
      [-size * 0.36, 0, size * 0.5],
      [-size * 0.3, 0, size * 0.86],
      [0, 0, size * 1.02],
      [size * 0.3, 0, size * 0.86],
      [size * 0.36, 0, size * 0.5],
    ],
    size * 0.14,
    lighter(JADE, 0.06),
  );
}

/** An open, flat wooden chest, 80 units wide. Place its contents at height `FLOOR`. */
export function raiseChest(solid: Solid): void {
  const board: Rgb = darker(TIMBER, 0.06);
  const planks = (u: number, v: number): Rgb =>
    (v * 3) % 1 < 0.05 ? darker(board, 0.5) : darker(board, (Math.floor(v * 3) * 0.37 + u * 0.1) % 0.14);
  solid.box(-40, -26, 0, 80, 52, FLOOR, planks, [128, 70, 54]);
  // Its walls rise above the cloth on which the things lie.
  for (const [x, y, w, d] of [
    [-40, -26, 80, 3],
    [-40, 23, 80, 3],
    [-40, -23, 3, 46],
    [37, -23, 3, 46],
  ] as const)
    solid.box(x, y, FLOOR, w, d, 3, planks, lighter(board, 0.2));
  for (const x of [-31, 27]) solid.box(x, -26.8, 0, 4, 1, FLOOR + 3.4, BRONZE);
  solid.box(-5, -27.2, 4, 10, 1.4, 10, gold);
  solid.ball(0, -27.6, 8, 1.4, [70, 52, 36]);
  solid.at({ y: 25, z: FLOOR + 3, tilt: 0.3 }, own => {
    own.box(-40, 0, 0, 80, 4, 34, planks);
    own.flat([-36, -0.3, 31], [36, -0.3, 31], [36, -0.3, 3], [-36, -0.3, 3], [140, 76, 58]);
    for (const x of [-31, 27]) own.box(x, -0.8, 0, 4, 1, 34, BRONZE);
  });
}
/** Height of the cloth in the chest. */
export const FLOOR = 11;
