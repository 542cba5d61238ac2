import type { Draw } from '../families';
import { shining } from '../ink/breath';
import { oval, type Point, pts, rows, trace } from '../ink/brush';
import { fitted } from '../ink/fitted';
import {
  blob,
  contour,
  even,
  type Form,
  fadeOut,
  joined,
  line,
  type Pen,
  paint,
  plate,
  strip,
  type Tones,
  tones,
  upon,
  wash,
} from '../ink/gongbi';
import { clamp, createNoise, fbm, smooth } from '../ink/noise';
import { cinnabar, css, goldLight, mix, paper, type Rgb } from '../ink/palette';
import { crystal } from '../ink/stones';

// UI icons in ink and gold. They must be legible at the size of one character, on paper and on dark wood.

const OUTLINE = 4.2;
const gilt: Tones = [
  [255, 238, 176],
  [218, 166, 74],
  [118, 72, 30],
];
const red: Tones = [
  [238, 122, 92],
  [190, 50, 36],
  [108, 22, 22],
];
/** An outline of constant weight. */
const firm = { alpha: 1, press: () => 1 };
const worn = createNoise('worn');

const icon =
  (draw: (pen: Pen) => void): Draw =>
  (ctx, { width }) =>
    plate(ctx, width, draw);

/** A filled and outlined form, lit from the upper left. */
const piece = (pen: Pen, form: Form, colour: Tones, width = OUTLINE): Form => {
  const xs = form.outline.map(([x]) => x);
  const ys = form.outline.map(([, y]) => y);
  const [x0, x1, y0, y1] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
  contour(pen, form, width, firm);
  wash(
    pen,
    form,
    colour,
    (_u, _v, x, y) =>
      0.16 +
      (0.36 * (x - x0)) / (x1 - x0 + 1) +
      (0.28 * (y - y0)) / (y1 - y0 + 1) +
      0.2 * fbm(worn, x / 11, y / 11, 2),
    0.5,
  );
  return form;
};

/** A form with straight sides. */
const cut = (outline: readonly Point[]): Form => {
  const [x, y] = [0, 1].map(k => outline.reduce((sum, point) => sum + point[k], 0) / outline.length);
  const closed = [...outline, outline[0]];
  const edge = closed.slice(1).flatMap((b, i): Point[] => {
    const a = closed[i];
    return Array.from(
      { length: 8 },
      (_, k): Point => [a[0] + ((b[0] - a[0]) * k) / 8, a[1] + ((b[1] - a[1]) * k) / 8],
    );
  });
  return {
    outline: edge,
    net: [...edge, edge[0]].map((point, i) => [
      [x, y, i / edge.length, 0],
      [point[0], point[1], i / edge.length, 1],
    ]),
    lines: [[...edge, ...edge.slice(0, 2)]],
  };
};

const rod = (pen: Pen, from: Point, to: Point, half: number, colour: Tones): void => {
  const form = strip([from, [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2], to], () => half);
  piece(pen, { ...form, lines: [[...form.outline, form.outline[0]]] }, colour);
};

const silk = (pen: Pen, way: string, width: number, colour: Rgb): void => {
  line(pen, pts(way), width + 3, { alpha: 1, press: even });
  line(pen, pts(way), width, { color: colour, alpha: 1, press: even });
};

interface PersonStyle {
  robe: Rgb;
  collar?: Rgb;
  hair?: Rgb;
  beard?: boolean;
  /** Colours of the crown that holds the topknot. */
  crown?: Tones;
}

/** Head and shoulders in a crossed robe, the hair in a knot with a pin. */
const person = (
  pen: Pen,
  { robe, collar = paper, hair = [50, 44, 44], beard, crown = gilt }: PersonStyle,
): void => {
  piece(
    pen,
    blob(pts('-6,4 -15,7 -31,14 -41,26 -46,49 0,50 46,49 41,26 31,14 15,7 6,4 0,8')),
    tones(robe, 0.45, 0.5),
  );
  for (const way of ['-28,22 -31,34 -30,48', '28,22 31,34 30,48', '20,26 12,38 10,48'])
    line(pen, pts(way), 2, { alpha: 0.75, press: fadeOut });
  const neck = blob(pts('-6,-6 6,-6 7,5 4,14 0,18 -4,14 -7,5'));
  contour(pen, neck, 2, { alpha: 1 });
  paint(pen, neck, () => [226, 176, 142], 0.3);
  for (const way of ['-11,3 -6,14 3,26', '11,3 5,16 -5,30 -18,45']) {
    line(pen, pts(way), 9, { alpha: 1, press: even });
    line(pen, pts(way), 5.8, { color: collar, alpha: 1, press: even });
  }
  const locks = tones(hair, 0.35, 0.5);
  piece(pen, blob(pts('-8,-44 -7,-52 0,-55 7,-52 8,-44 0,-40')), locks, 3.4);
  piece(pen, blob(pts('-18,-16 -18.5,-29 -11,-39 0,-42 11,-39 18.5,-29 18,-16 13,-9 -13,-9')), locks, 3.4);
  const face = blob(pts('-14,-25 -7,-32 0,-29 7,-32 14,-25 14.6,-14 10,-4 3,1.4 -3,1.4 -10,-4 -14.6,-14'));
  contour(pen, face, 2.4, { color: [104, 66, 48], alpha: 1, press: () => 1 });
  paint(
    pen,
    face,
    (_, v, x, y) => mix([253, 232, 204], [222, 164, 128], clamp(0.5 * v ** 3 + x / 32 + (y + 15) / 54 - 0.1)),
    0.3,
  );
  for (const side of [-1, 1]) {
    const half = (way: string) => pts(way).map(([x, y]): Point => [x * side, y]);
    line(pen, half('2.6,-19 6.4,-21 11,-18.6'), 1.8, { alpha: 1, press: fadeOut });
    line(pen, half('3.4,-14 7,-15.4 10.6,-13.6'), 2.6, { alpha: 1 });
  }
  line(pen, pts('-0.4,-13 -1.4,-8.4 0.8,-8'), 0.9, { color: [150, 96, 70] });
  line(pen, pts('-3,-4.4 0,-3.6 3,-4.4'), 2, { color: cinnabar });
  if (beard) {
    piece(
      pen,
      blob(pts('-11,-7 -4,-5.4 0,-7 4,-5.4 11,-7 10,8 5,22 0,33 -5,22 -10,8')),
      tones([238, 236, 228], 0.6, 0.25),
      3,
    );
    for (const way of ['-4,0 -4,12 -1,24', '4,0 4,12 1,24'])
      line(pen, pts(way), 1.2, { color: [130, 126, 120] });
  }
  line(pen, pts('-16,-43 0,-44.6 17,-46.6'), 4.4, { alpha: 1, press: even });
  line(pen, pts('-15,-43 0,-44.6 16,-46.4'), 2, { color: crown[0], alpha: 1, press: even });
  const band = strip(pts('-8,-43 0,-41 8,-43'), () => 3);
  piece(pen, { ...band, lines: [[...band.outline, band.outline[0]]] }, crown, 3);
};

const balance = (pen: Pen): void => {
  const pan = (x: number, y: number) => {
    for (const side of [-1, 1])
      line(
        pen,
        [
          [x, y - 30],
          [x + side * 15, y],
        ],
        2.6,
        { alpha: 1, press: even },
      );
    piece(
      pen,
      blob([
        [x - 19, y - 1],
        [x, y + 1],
        [x + 19, y - 1],
        [x + 12, y + 11],
        [x, y + 14],
        [x - 12, y + 11],
      ]),
      tones([86, 158, 124], 0.6),
    );
  };
  rod(pen, [0, 40], [0, -36], 3.6, gilt);
  piece(pen, blob(pts('-24,47 -16,39 0,36 16,39 24,47 0,48')), gilt);
  pan(-30, 12);
  pan(30, 12);
  const beam = strip(pts('-38,-21 -24,-27 0,-30 24,-27 38,-21'), u => 3 + 2 * Math.sin(Math.PI * u));
  piece(pen, { ...beam, lines: [[...beam.outline, beam.outline[0]]] }, gilt);
  piece(pen, blob(oval(0, -39, 8, 8, 10)), red);
};

/** A painted map, half unrolled, with a flag on it. */
const mapWithFlag = (pen: Pen): void => {
  piece(pen, cut(pts('-38,-18 38,-18 38,40 -38,40')), tones([240, 224, 182], 0.5, 0.35));
  for (const [x, peak, colour] of [
    [-18, 6, [88, 142, 130]],
    [14, 12, [70, 116, 140]],
  ] as const) {
    const hill = blob([
      [x - 17, 34],
      [x - 7, peak + 8],
      [x, peak - 4],
      [x + 8, peak + 9],
      [x + 17, 34],
      [x, 35],
    ]);
    contour(pen, hill, 2.4, { alpha: 1 });
    paint(pen, hill, (_u, _v, _x, y) => mix(colour, [236, 226, 190], smooth(peak, 36, y)));
  }
  for (const x of [-40, 40]) rod(pen, [x, 46], [x, -24], 5, tones([132, 76, 46], 0.5));
  rod(pen, [4, 16], [4, -48], 2, gilt);
  piece(pen, blob(pts('7,-47 22,-44 39,-48 35,-35 38,-24 22,-21 7,-25')), red);
};

/** A banner of honour before the rising sun. */
const banner = (pen: Pen): void => {
  const sun = blob(oval(0, -9, 39, 38, 20), [0, -9]);
  contour(pen, sun, OUTLINE, firm);
  paint(pen, sun, (_, v, x, y) => {
    const ray = smooth(-0.25, 0.25, Math.sin(Math.atan2(y + 9, x) * 14));
    return mix([255, 240, 190], [238, 158, 62], 0.8 * ray * smooth(0.3, 0.6, v));
  });
  const cloth = piece(pen, cut(pts('-22,-30 22,-30 22,47 0,34 -22,47')), [
    [250, 214, 124],
    [220, 152, 48],
    [140, 80, 30],
  ]);
  upon(pen, cloth.outline, () => {
    for (const y of [-19, 23])
      line(pen, pts(`-30,${y} 0,${y} 30,${y}`), 6.5, { color: red[1], alpha: 1, press: even });
  });
  piece(pen, blob(oval(0, 2, 11, 11, 12)), red, 3);
  rod(pen, [-33, -32], [33, -32], 4.4, tones([132, 66, 44], 0.5));
};

/** The fortune icon: a purple cloud with three coils and a long tail, under a star. */
const fortune = (pen: Pen): void => {
  const purple = tones([158, 98, 194], 0.6, 0.5);
  const heads = rows('-24,2,16,-1 24,2,16,1 0,-12,20,1');
  const forms = [
    strip(pts('2,6 -4,24 8,36 30,37 48,30'), u => 11 * (1 - u) ** 0.8),
    ...[...heads, [0, 6, 14]].map(([x, y, r]) => blob(oval(x, y, r, r, 14))),
  ];
  joined(pen, forms, form => wash(pen, form, purple, (_u, _v, x, y) => 0.36 + x / 150 + y / 90, 0.5), 2.2);
  for (const [x, y, r, turn] of heads) {
    const coil = Array.from({ length: 22 }, (_, i): Point => {
      const a = Math.PI * 0.5 - turn * i * 0.4;
      const reach = r * (0.74 - i * 0.03);
      return [x + Math.cos(a) * reach, y + Math.sin(a) * reach];
    });
    line(pen, coil, 3, { alpha: 1, press: fadeOut });
  }
  piece(pen, blob(oval(31, -33, 10, 10, 12)), gilt);
};

const elder = (pen: Pen): void => {
  silk(pen, '37,50 37,10 38,-26 33,-38 25,-36 27,-28', 6, [150, 92, 50]);
  pen.translate(-6, 3);
  pen.scale(0.92, 0.92);
  person(pen, { robe: [96, 76, 120], hair: [214, 212, 206], beard: true });
};

const trueDisciple = (pen: Pen): void => {
  const halo = Array.from(
    { length: 41 },
    (_, i): Point => [31 * Math.cos((i / 40) * Math.PI * 2), -17 + 31 * Math.sin((i / 40) * Math.PI * 2)],
  );
  line(pen, halo, 8.4, firm);
  line(pen, halo, 5, { color: [250, 204, 92], alpha: 1, press: () => 1 });
  pen.translate(0, 6);
  pen.scale(0.86, 0.86);
  person(pen, { robe: [172, 52, 40], collar: goldLight });
};

const withBroom = (pen: Pen): void => {
  rod(pen, [37, 20], [31, -44], 2.6, tones([150, 96, 56]));
  piece(pen, blob(pts('33,14 41,13 49,46 26,48')), tones([210, 172, 100]));
  for (const way of ['36,20 34,46', '39,20 43,44']) line(pen, pts(way), 1.4);
  pen.translate(-7, 4);
  pen.scale(0.9, 0.9);
  person(pen, { robe: [150, 134, 108], crown: tones([120, 92, 64]) });
};

const smaller = (pen: Pen, x: number, y: number, size: number, style: PersonStyle): void => {
  pen.save();
  pen.translate(x, y);
  pen.scale(size, size);
  person(pen, style);
  pen.restore();
};

/** A disc of lacquer in a band of old bronze. */
const roundel = (pen: Pen, ground: Tones, band = 7): void => {
  const ring = (r: number) => blob(oval(0, 0, r, r, 20));
  piece(pen, ring(47), gilt, 3);
  for (let i = 0; i < 36; i++) {
    const a = (i / 36) * Math.PI * 2;
    const r = 47 - band / 2;
    pen.fillStyle = css(gilt[2], 0.8);
    pen.beginPath();
    pen.arc(Math.cos(a) * r, Math.sin(a) * r, 0.9, 0, 7);
    pen.fill();
  }
  const inner = ring(47 - band);
  contour(pen, inner, 2.4, firm);
  wash(pen, inner, ground, (_, v, x, y) => 0.44 + 0.2 * v ** 4 + 0.13 * fbm(worn, x / 20, y / 20, 3));
};
const lacquer: Tones = [
  [112, 88, 70],
  [58, 44, 36],
  [28, 20, 17],
];

/** A bronze gear with a square hole, like a coin's. */
const gear = (pen: Pen): void => {
  roundel(pen, lacquer);
  const teeth = 8;
  const wheel = cut(
    Array.from({ length: teeth * 4 }, (_, i): Point => {
      const a = ((i + 0.5) / (teeth * 4)) * Math.PI * 2;
      const r = i % 4 < 2 ? 30 : 23;
      return [Math.cos(a) * r, Math.sin(a) * r];
    }),
  );
  piece(pen, wheel, gilt, 3);
  line(pen, [...oval(0, 0, 17.5, 17.5, 24), [17.5, 0]], 1.4, { color: gilt[2], press: even });
  const hole = cut(pts('-7,-7 7,-7 7,7 -7,7'));
  contour(pen, hole, 2.6, firm);
  paint(pen, hole, () => lacquer[1]);
};

/** A return arrow along the rim; the middle stays empty for two characters. */
const recall = (pen: Pen): void => {
  roundel(pen, lacquer, 5.5);
  const way = Array.from({ length: 30 }, (_, i): Point => {
    const a = Math.PI * (0.78 + (i / 29) * 1.42);
    return [Math.cos(a) * 35.6, Math.sin(a) * 35.6];
  });
  line(pen, way, 3, { color: [150, 114, 66], press: t => 0.4 + 0.6 * (1 - t) });
  const [x, y] = way[0];
  trace(pen, [
    [x - 6.5, y - 4],
    [x + 5.5, y - 4.4],
    [x + 2.5, y + 7],
  ]);
  pen.fillStyle = css([150, 114, 66]);
  pen.fill();
};

/** A film strip with a play symbol. It is near white, because the game tints it gold. */
const film = (pen: Pen): void => {
  const white: Rgb = [250, 250, 247];
  const grey: Rgb = [88, 84, 78];
  const frame = cut(pts('-43,-34 43,-34 43,34 -43,34'));
  contour(pen, frame, 9, { color: white, alpha: 1, press: () => 1 });
  paint(pen, frame, () => grey, 0.3);
  pen.fillStyle = css(white);
  for (const y of [-28, 20]) for (let x = -37; x < 36; x += 16.4) pen.fillRect(x, y, 9, 8);
  paint(pen, cut(pts('-10,-14 -10,14 16,0')), () => white, 0);
};

const crystalRice = (pen: Pen): void => {
  pen.translate(-3, 1);
  pen.scale(0.95, 0.95);
  const stalk = pts('-26,48 -18,18 -4,-10 14,-28 34,-30');
  const leaf = (way: string, half: number) => {
    const form = strip(pts(way), u => half * Math.sin(Math.PI * clamp(u * 0.94 + 0.06)) ** 0.8);
    piece(pen, form, tones([112, 152, 84], 0.5), 3.4);
  };
  leaf('-24,40 -38,16 -44,-14 -38,-34', 4.5);
  leaf('-22,30 4,22 22,28 36,42', 4.5);
  line(pen, stalk, 5, { alpha: 1, press: even });
  line(pen, stalk, 2.6, { color: [140, 170, 96], alpha: 1, press: even });
  const grain: Tones = [
    [255, 255, 248],
    [176, 226, 216],
    [70, 140, 142],
  ];
  for (const [x, y, turn] of rows(
    '-14,-8,-0.5 4,2,1.9 -5,-21,-0.3 14,-9,1.9 6,-32,0 25,-15,2.1 19,-41,0.5 36,-18,2.5 33,-42,1 44,-29,1.8',
  )) {
    const along = (u: number, v: number): Point => [
      x + Math.sin(turn) * u + Math.cos(turn) * v,
      y - Math.cos(turn) * u + Math.sin(turn) * v,
    ];
    piece(pen, blob([along(-9, 0), along(-2, -5.4), along(9, 0), along(-2, 5.4)]), grain, 2.8);
  }
};

export const draw: Record<string, Draw> = {
  daoyi: fitted(balance),
  disciple_inner: fitted(pen => {
    pen.translate(0, 4);
    pen.scale(0.92, 0.92);
    person(pen, { robe: [64, 104, 146] });
    silk(pen, '-20,46 0,43 20,46', 5, [126, 196, 160]);
  }),
  disciple_outer: fitted(withBroom),
  disciple_true: fitted(trueDisciple),
  dizi: fitted(pen => {
    smaller(pen, -22, -4, 0.57, { robe: [108, 128, 136] });
    smaller(pen, 22, -4, 0.57, { robe: [164, 126, 88] });
    smaller(pen, 0, 10, 0.76, { robe: [44, 110, 90] });
  }),
  jiangyu: fitted(mapWithFlag),
  lingshi: fitted(pen =>
    shining(pen, [130, 226, 232], own =>
      crystal(own, 0, 44, {
        colour: tones([58, 178, 194], 0.65, 0.5),
        length: 85,
        width: 46,
        tilt: 0.2,
        roll: 0.26,
        point: 0.7,
        line: 2,
        clear: 0.5,
      }),
    ),
  ),
  qiyun: fitted(fortune),
  shengwang: fitted(banner),
  zhanglao: fitted(elder),
  // Points right; the game rotates it when a list is open.
  member_reminder_dot: icon(pen => {
    paint(pen, blob(oval(0, 0, 38, 38, 16)), () => [255, 244, 222], 0.2);
    piece(pen, blob(oval(0, 0, 29, 29, 16)), red, 0);
  }),
  rewarded_ad: icon(film),
  settings_icon: icon(gear),
  jingsuidao: fitted(crystalRice),
  world_garrison_recall_button_v1: icon(recall),
};
