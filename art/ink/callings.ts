import { attributes } from './attributes';
import { fire, shining } from './breath';
import { oval, type Point, pts } from './brush';
import { at } from './emblems';
import {
  blob,
  contour,
  even,
  type Form,
  line,
  type Pen,
  paint,
  shade,
  strip,
  type Tones,
  tones,
  upon,
} from './gongbi';
import { lay, rectangle, talismanPaper } from './manuscripts';
import { createNoise, fbm, smooth } from './noise';
import { cinnabar, css, ink, mix, type Rgb } from './palette';
import { berry } from './plants';
import { solid, turned } from './solids';
import { cube } from './stones';
import { weapons } from './weapons';
import { write } from './words';

// The emblems of the sect pursuits, each in a 100-unit square centred on (0, 0).

const aged = createNoise('aged');
const bronze: Tones = [
  [244, 214, 148],
  [176, 128, 68],
  [70, 44, 32],
];
const gilt: Tones = [
  [255, 240, 186],
  [226, 172, 84],
  [124, 76, 34],
];
const iron: Tones = [
  [176, 180, 184],
  [96, 100, 110],
  [38, 38, 48],
];
const redwood: Tones = [
  [214, 140, 96],
  [144, 70, 44],
  [62, 28, 22],
];
const verdigris: Rgb = [112, 156, 132];

/** Old bronze with patches of verdigris. */
const patina = (
  pen: Pen,
  form: Form,
  depth: (u: number, v: number, x: number, y: number) => number,
): void => {
  contour(pen, form, 2.2, { alpha: 1, press: () => 1 });
  paint(pen, form, (u, v, x, y) => {
    const green = smooth(0.02, 0.4, fbm(aged, x / 12, y / 9, 3) + 0.12);
    const metal = shade(bronze, depth(u, v, x, y));
    return mix(metal, mix(verdigris, metal, 0.45), green * 0.8);
  });
};

/** A furnace on three legs, its fire seen through the vent. */
const furnace = (pen: Pen) => {
  for (const way of ['-4,-33 -10,-39 -2,-43 3,-47 -3,-51', '6,-32 12,-38 6,-42 10,-47']) {
    line(pen, pts(way), 5, { alpha: 0.55 });
    line(pen, pts(way), 3.6, { color: [250, 246, 232], alpha: 1 });
  }
  for (const way of ['-22,24 -31,32 -28,40 -33,48', '22,24 31,32 28,40 33,48', '0,28 0,38 0,48']) {
    const leg = strip(pts(way), u => 5.6 - 4 * smooth(0, 0.7, u) + 2.6 * smooth(0.75, 1, u));
    patina(pen, leg, (_, v) => 0.5 + 0.3 * v);
  }
  for (const side of [-1, 1]) {
    const ear = oval(side * 36, -14, 7, 11, 20);
    line(pen, [...ear, ear[0]], 7.4, { alpha: 1, press: even });
    line(pen, [...ear, ear[0]], 4.8, { color: bronze[1], alpha: 1, press: even });
  }
  const body = blob(pts('0,-10 24,-11 36,-8 39,5 31,23 14,32 -14,32 -31,23 -39,5 -36,-8 -24,-11'));
  patina(
    pen,
    body,
    (_, _v, x, y) =>
      0.26 +
      0.42 * smooth(-12, 40, x) +
      0.16 * smooth(4, 32, y) -
      0.16 * smooth(12, 0, Math.hypot(x + 17, y)),
  );
  upon(pen, body.outline, () => {
    for (const y of [-5, 5])
      line(pen, pts(`-42,${y} 0,${y + 2} 42,${y}`), 1.6, { color: gilt[1], press: even });
    for (let x = -33; x <= 33; x += 8.2)
      line(
        pen,
        pts('-3,3 -3,-2 2.6,-2 2.6,1.6 -0.6,1.6 -0.6,0').map(
          ([px, py]): Point => [px + x, py + 0.6 + 2 * (1 - (x / 40) ** 2)],
        ),
        1.1,
        { color: bronze[2], press: even },
      );
  });
  const vent = blob(pts('-9,26 -9,17 0,10 9,17 9,26'));
  solid(
    pen,
    vent,
    [
      [70, 30, 24],
      [54, 24, 22],
      [30, 16, 18],
    ],
    () => 0.5,
    2,
  );
  shining(pen, [255, 150, 60], own => fire(own, 0, 26, 14), 5);
  const lid = blob(pts('0,-32 14,-30 26,-22 32,-11 0,-7 -32,-11 -26,-22 -14,-30'));
  patina(pen, lid, (_, v, x, y) => 0.2 + 0.44 * smooth(-10, 30, x) + 0.1 * smooth(-30, -10, y) + 0.1 * v);
  for (const [x, y] of pts('-18,-18 -6,-20 6,-20 18,-18'))
    solid(pen, blob(oval(x, y, 2.6, 3.6, 10)), bronze, () => 1, 1);
  turned(pen, [0, -30], [0, -36], 3, gilt);
  berry(pen, 0, -38, { colour: gilt, size: 4.6 });
};

/** A slip with its script still wet, and the brush that wrote it. */
const talisman = (pen: Pen) => {
  pen.save();
  pen.rotate(-0.12);
  const slip = rectangle(-25, -45, 50, 90);
  lay(pen, slip, talismanPaper, 0.26);
  upon(pen, slip.outline, () => {
    pen.strokeStyle = css(cinnabar);
    pen.lineWidth = 1.6;
    pen.strokeRect(-21, -41, 42, 82);
    write(pen, '敕令', 0, -31, { size: 14, name: 'brush', color: cinnabar });
    write(pen, '符', 0, -4, { size: 38, name: 'brush', color: cinnabar });
    line(pen, pts('0,16 -14,20 14,22 -12,27 11,30 0,38'), 3, { color: cinnabar });
  });
  pen.restore();
  pen.save();
  pen.translate(20, 8);
  pen.rotate(0.5);
  turned(pen, [0, -46], [0, 14], 2.9, [
    [250, 226, 160],
    [206, 164, 94],
    [112, 74, 40],
  ]);
  turned(pen, [0, 10], [0, 16], 3.5, gilt);
  const hair = strip(pts('0,16 0,28 -1,38'), u => 4.4 * Math.sin(Math.PI * (0.3 + 0.7 * u)) ** 0.8 + 0.1);
  solid(
    pen,
    hair,
    [
      [252, 246, 230],
      [214, 120, 92],
      [150, 30, 26],
    ],
    (u, v) => 0.1 + 0.9 * smooth(0.2, 0.7, u) + 0.1 * v,
  );
  pen.restore();
};

/** A glowing blade on the anvil, and the hammer over it. */
const smithy = (pen: Pen) => {
  turned(pen, [0, 18], [0, 48], u => 25 + 3 * u, redwood);
  for (const y of [25, 41]) line(pen, pts(`-27,${y} 0,${y + 3} 27,${y}`), 3, { color: iron[2], press: even });
  cube(pen, 0, 9, [54, 20, 30], { colour: iron, turn: 0.22, tilt: 0.34, line: 1.2, rough: 0.12, seed: 4 });
  shining(
    pen,
    [255, 160, 60],
    own => {
      const blade = strip(pts('-46,6 0,-3 44,-12'), u => 3.6 * smooth(1, 0.86, u) + 0.2);
      solid(
        own,
        blade,
        [
          [255, 250, 200],
          [255, 176, 74],
          [206, 62, 34],
        ],
        (u, v) => 0.1 + 0.5 * Math.abs(u - 0.55) * 1.6 + 0.24 * v,
        1.6,
      );
    },
    8,
  );
  pen.save();
  pen.translate(8, -20);
  pen.rotate(0.62);
  turned(pen, [0, 0], [0, -34], 2.8, redwood);
  turned(pen, [-16, 0], [16, 0], u => 8 - 1.2 * Math.sin(Math.PI * u), iron);
  for (const x of [-11, 11]) turned(pen, [x - 1.4, 0], [x + 1.4, 0], 8.4, gilt);
  pen.restore();
  for (const [x, y, size] of [
    [-20, -14, 2],
    [-31, -22, 1.5],
    [-12, -27, 1.4],
    [-38, -8, 1.3],
    [28, -26, 1.6],
    [-24, -34, 1.1],
  ])
    shining(
      pen,
      [255, 190, 90],
      own =>
        berry(own, x, y, {
          colour: [
            [255, 250, 210],
            [255, 206, 110],
            [220, 110, 50],
          ],
          size,
        }),
      3,
    );
};

const arms = (pen: Pen) => {
  pen.save();
  pen.scale(-1, 1);
  at(pen, 0, 0, 96, weapons.saber, Math.PI / 4);
  pen.restore();
  shining(pen, ink, own => at(own, 0, 0, 100, weapons.sword, Math.PI / 4), 2);
};

/** A solid line is 1. Lines run from the inside out, and trigrams start in the south. */
const TRIGRAMS = ['111', '110', '010', '100', '000', '001', '101', '011'];

/** A compass of the eight trigrams. */
const compass = (pen: Pen) => {
  const ring = (reach: number, colour: Tones, depth: number, count = 8) =>
    solid(
      pen,
      blob(oval(0, 0, reach, reach, count * 4)),
      colour,
      (_, _v, x, y) => depth + 0.2 * smooth(-30, 50, x + y) + 0.2 * fbm(aged, x / 9, y / 9, 3),
    );
  ring(47, gilt, 0.3);
  ring(42.6, tones([62, 58, 96], 0.3, 0.5), 0.4);
  TRIGRAMS.forEach((sign, i) => {
    pen.save();
    pen.rotate((i / 8) * Math.PI * 2);
    pen.fillStyle = css(gilt[0]);
    [...sign].forEach((bar, row) => {
      const y = -26 - row * 5;
      const half = 7 + row * 0.8;
      if (bar === '1') pen.fillRect(-half, y, half * 2, 2.8);
      else for (const x of [-half, 1.4]) pen.fillRect(x, y, half - 1.4, 2.8);
    });
    pen.restore();
  });
  ring(21, gilt, 0.3);
  at(pen, 0, 0, 60, attributes.tong);
};

/** A mountain gate with the sun between its pillars. */
const gate = (pen: Pen) => {
  solid(
    pen,
    blob(oval(0, 14, 17, 17, 20), [-5, 8]),
    [
      [255, 200, 124],
      [226, 92, 50],
      [150, 38, 28],
    ],
    (_, v) => 0.1 + 0.4 * v,
  );
  const lacquer: Tones = [
    [226, 110, 84],
    [170, 54, 40],
    [82, 22, 22],
  ];
  const stone: Tones = [
    [244, 238, 220],
    [198, 188, 164],
    [112, 102, 88],
  ];
  for (const x of [-36, -17, 17, 36]) {
    turned(pen, [x, -14], [x, 44], 3.2, lacquer);
    turned(pen, [x, 38], [x, 47], u => 4.6 + u, stone);
  }
  for (const [x, y, half] of [
    [0, -9, 20],
    [-27, 0, 12],
    [27, 0, 12],
  ])
    turned(pen, [x - half, y], [x + half, y], 2.6, lacquer);
  const tiles: Tones = [
    [146, 190, 172],
    [52, 108, 98],
    [24, 52, 56],
  ];
  const roof = (x: number, y: number, half: number, rise: number) => {
    const form = blob([
      [x - half * 1.1, y - rise * 0.34],
      [x - half * 0.8, y - rise * 0.3],
      [x - half * 0.56, y - rise * 0.86],
      [x - half * 0.5, y - rise],
      [x, y - rise * 0.96],
      [x + half * 0.5, y - rise],
      [x + half * 0.56, y - rise * 0.86],
      [x + half * 0.8, y - rise * 0.3],
      [x + half * 1.1, y - rise * 0.34],
      [x + half * 0.7, y],
      [x, y + 1],
      [x - half * 0.7, y],
    ]);
    solid(
      pen,
      form,
      tiles,
      (_, _v, px, py) => 0.3 + 0.4 * smooth(x - half, x + half, px) + 0.24 * smooth(y - rise, y, py),
    );
    upon(pen, form.outline, () => {
      for (let i = -5; i <= 5; i++)
        line(
          pen,
          [
            [x + i * half * 0.1, y - rise],
            [x + i * half * 0.13, y - rise * 0.4],
            [x + i * half * 0.2, y + 1],
          ],
          1,
          { color: tiles[2], press: even },
        );
    });
    line(
      pen,
      [
        [x - half * 0.54, y - rise - 0.6],
        [x, y - rise + 0.4],
        [x + half * 0.54, y - rise - 0.6],
      ],
      3,
      { color: tiles[2], alpha: 1, press: even },
    );
  };
  roof(-29, -5, 19, 13);
  roof(29, -5, 19, 13);
  roof(0, -15, 30, 21);
  lay(pen, rectangle(-9, -14, 18, 13), tones([38, 54, 74], 0.3, 0.5), 0.5);
  write(pen, '宗', 0, -7.6, { size: 11, name: 'brush', color: gilt[0] });
};

export const callings = { arms, compass, furnace, gate, smithy, talisman };

/** An auctioneer's gavel, upright. */
export const gavel = (pen: Pen): void => {
  turned(pen, [0, -14], [0, 50], u => 3.4 + 1.2 * Math.sin(u * Math.PI) + 1.4 * smooth(0.86, 1, u), redwood);
  turned(pen, [0, 30], [0, 34], 5, gilt);
  turned(pen, [-30, -30], [30, -30], u => 15 - 2.4 * Math.sin(Math.PI * u) ** 2, redwood);
  for (const x of [-21, 21]) turned(pen, [x - 2.6, -30], [x + 2.6, -30], 15.4, gilt);
  turned(pen, [-3.4, -30], [3.4, -30], 13.4, gilt);
};
