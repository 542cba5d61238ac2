/*
 * Draws one icon per spirit root and exposes them in `attributes`, so callers pick a painter by
 * key and pass it a pen. The painters stack shapes from back to front: `solid` and `wash` lay down
 * bodies, `line` adds drawing, and `upon` confines details to an outline. Those that rotate or
 * scale the pen wrap this in `save` and `restore`, so the next icon starts from the caller's
 * frame. Because later shapes hide the ends and joints of earlier ones, reordering the calls
 * changes the picture.
 */
import { fire, shining } from './breath';
import { oval, type Point, pts, trace } from './brush';
import { crag } from './crag';
import { curledClouds } from './curledClouds';
import { blob, even, fadeOut, line, type Pen, strip, type Tones, tones, upon, wash } from './gongbi';
import { clamp, smooth } from './noise';
import { cinnabar, css, type Rgb } from './palette';
import { berry, dew, spray } from './plants';
import { solid } from './solids';
import { crystal } from './stones';

// Icons of the eighteen spirit roots, each within 40 units of (0, 0). All are pale, because they are shown on a disc in
// the root's colour.

const ivory: Tones = [
  [255, 251, 234],
  [244, 232, 200],
  [172, 148, 112],
];
/**
 * Like the other tones here, it runs from light through middle to dark; details pick single steps
 * by index, such as `gilt[1]` for a bright line.
 */
const gilt: Tones = [
  [255, 246, 200],
  [240, 202, 116],
  [146, 96, 42],
];
const foam: Tones = [
  [255, 255, 250],
  [206, 228, 236],
  [82, 128, 164],
];
const night: Tones = [
  [92, 86, 108],
  [46, 42, 58],
  [20, 18, 28],
];

/**
 * Returns count + 1 points, both ends included. Since y grows downwards, going from π to 2π passes
 * over the top, and a `to` smaller than `from` runs the other way round.
 */
const arc = (x: number, y: number, reach: number, from: number, to: number, count = 18): Point[] =>
  Array.from({ length: count + 1 }, (_, i) => {
    const a = from + ((to - from) * i) / count;
    return [x + Math.cos(a) * reach, y + Math.sin(a) * reach];
  });

/** Two swirls that circle each other. */
const universal = (pen: Pen) => {
  pen.save();
  pen.rotate(0.35);
  const r = 31;
  solid(pen, blob(oval(0, 0, r, r, 24)), ivory, (_, v) => 0.1 + 0.24 * v ** 3, 2.6);
  // On a canvas this angle points to the bottom of the circle, and its negative to the top.
  const up = Math.PI / 2;
  // The outline goes down the right side of the large circle, back to the centre along the right
  // of the lower small circle, and up along the left of the upper one. That gives the dark half
  // its head above and its tail below.
  const fish = [
    ...arc(0, 0, r - 1.2, -up, up),
    ...arc(0, r / 2, r / 2, up, -up, 10),
    ...arc(0, -r / 2, r / 2, up, up * 3, 10),
  ];
  // The wash covers the whole disc, but within this outline it darkens just one half.
  upon(pen, fish, () => wash(pen, blob(oval(0, 0, r, r, 24)), night, (_, v) => 0.3 + 0.4 * v));
  // The first arc has 19 points, so the slice leaves the S-shaped border between the halves.
  // Changing the default count of `arc` breaks this number.
  line(pen, fish.slice(19), 1.2, { press: even });
  // The eyes take the opposite tone: ivory in the dark head above, night in the light one below.
  for (const [y, colour] of [
    [-r / 2, ivory],
    [r / 2, night],
  ] as [number, Tones][]) {
    const eye = blob(oval(0, y, 4.6, 4.6, 12));
    wash(pen, eye, colour, () => 0.3);
  }
  pen.restore();
};

const bronze: Tones = [
  [240, 246, 222],
  [156, 186, 160],
  [56, 88, 82],
];

/** A temple bell. */
const metal = (pen: Pen) => {
  const loop = arc(0, -28, 6, Math.PI * 0.9, Math.PI * 2.1);
  // The dark stroke is 2.4 wider than the gilt one, which leaves an edge of 1.2 on both sides. The
  // body painted next hides the loop's ends.
  line(pen, loop, 5.4, { alpha: 1, press: even });
  line(pen, loop, 3, { color: gilt[1], alpha: 1, press: even });
  // Half the bell's width along its height: 3 at the crown, where the last term takes off 12, then
  // 21 around the waist and 28 at the mouth, close to the lip's 27.5.
  const half = (u: number) => 15 + 6 * smooth(0, 0.5, u) + 7 * smooth(0.72, 1, u) - 12 * smooth(0.12, 0, u);
  const body = strip(pts('0,-28 0,4 0,34'), half);
  solid(
    pen,
    body,
    bronze,
    (_, v) =>
      0.2 + 0.5 * smooth(0, 1, v) + 0.2 * smooth(-0.6, -1, v) - 0.16 * smooth(0.3, 0, Math.abs(v + 0.4)),
  );
  const lip = blob(oval(0, 34, 27.5, 4.4, 16));
  solid(pen, lip, bronze, (_, v) => 0.95 - 0.5 * smooth(0.8, 1, v));
  upon(pen, body.outline, () => {
    for (const [y, w] of [
      [-16, 1.2],
      [6, 1.2],
      [20, 1.6],
    ])
      line(pen, pts(`-30,${y} 0,${y + 2.4} 30,${y}`), w, { color: bronze[2], press: even });
  });
  // The two inner studs of a row sit 1.2 lower than the outer ones, so the rows sag like the bands
  // and suggest a round surface.
  for (const [i, x] of [-13, -4.6, 4.6, 13].entries())
    for (const y of [-10, -2.6]) berry(pen, x, y + (i % 3 ? 1.2 : 0), { colour: gilt, size: 2.4 });
};

const woodLeaf: Tones = [
  [244, 250, 196],
  [176, 212, 116],
  [62, 110, 60],
];
const wood = (pen: Pen) => {
  // Stem and leaves share this path, so bending it moves both.
  const way = pts('-18,36 -9,16 1,-2 8,-22');
  line(pen, way, 4, { color: [88, 58, 40], alpha: 1 });
  spray(pen, way, {
    size: 25,
    slim: 0.52,
    count: 6,
    from: 0.16,
    spread: 1,
    colour: woodLeaf,
    back: ivory,
    veins: 4,
    last: 0.85,
    line: 1.1,
    seed: 4,
  });
};

/** A wave about to break, with foam along its lip. */
const water = (pen: Pen) => {
  // Draws one wave around x, y. Points, foam and light all scale with `size`, which lets one set
  // of coordinates serve both waves.
  const crest = (x: number, y: number, size: number) => {
    const on = (text: string) => pts(text).map(([px, py]): Point => [x + px * size, y + py * size]);
    const form = blob(on('-38,38 -28,8 -12,-18 10,-31 28,-26 36,-12 26,-16 14,-12 8,2 12,20 24,38'), [
      x - 4 * size,
      y + 8 * size,
    ]);
    solid(
      pen,
      form,
      foam,
      (_, v, px) => 0.34 + 0.34 * smooth(-20, 20, px - x) + 0.16 * v - 0.3 * smooth(0.8, 1, v),
    );
    upon(pen, form.outline, () => {
      for (const way of [
        '-28,40 -18,10 -4,-14 14,-24 30,-18',
        '-18,40 -9,12 2,-8 16,-18 28,-16',
        '-8,40 -1,16 6,-2 15,-12',
      ])
        line(pen, on(way), 1.7, { color: foam[0], press: fadeOut });
    });
    // These points trace the upper lip of the form; if the outline changes, they have to follow
    // it.
    for (const [fx, fy] of on('16,-29 25,-28 32,-22 36,-14 34,-7 27,-12'))
      berry(pen, fx, fy, { colour: foam, size: 3.5 * size });
  };
  // The small wave comes first, so the large one overlaps it.
  crest(-16, 12, 0.66);
  crest(8, -2, 0.94);
  // Three rows of scales cover the feet of the waves, which end at the same height of 38.
  for (const [x, half] of [
    [-22, 14],
    [20, 16],
    [-2, 16],
  ])
    for (const size of [1, 0.66, 0.34]) {
      // For a half width of 14 the arcs have radii 14, 9.2 and 4.8. The largest is painted first
      // as a filled body, and the smaller two are drawn on it as lines.
      const scale = arc(x, 38, half * size, Math.PI, Math.PI * 2);
      if (size === 1)
        solid(pen, blob(arc(x, 38, half, Math.PI, Math.PI * 2, 10)), foam, (_, v) => 0.2 + 0.3 * v);
      else line(pen, scale, 1, { color: foam[2] });
    }
};

const earth = (pen: Pen) => {
  const stone = {
    light: [255, 240, 204],
    middle: [226, 194, 140],
    dark: [112, 78, 52],
    head: [232, 208, 156],
    moss: [150, 160, 98],
    mossy: 0.4,
    banded: 0.35,
  } as const;
  pen.save();
  // The rocks are given at four times their final size: a top at -146 becomes -36.5.
  pen.scale(0.25, 0.25);
  // The height is 138 minus the top, so the three rocks share one foot line, at 34.5 after
  // scaling. The tallest comes last and stands in front.
  for (const [x, top, half] of [
    [-74, -40, 92],
    [82, -66, 84],
    [4, -146, 112],
  ])
    crag(pen, {
      x,
      top,
      half,
      height: 138 - top,
      flat: 0.2,
      stone,
      air: [255, 244, 214],
      veil: 0,
      foot: 1,
      grain: 34,
      seed: `earth ${x}`,
    });
  pen.restore();
};

const ice = (pen: Pen) => {
  const colour: Tones = [
    [255, 255, 255],
    [214, 236, 246],
    [96, 148, 184],
  ];
  for (const [x, length, width, turn] of [
    [-6, 40, 12, -0.85],
    [7, 42, 13, 0.8],
    [-3, 54, 14, -0.34],
    [6, 50, 12, 0.4],
    [0, 66, 17, 0.04],
  ])
    crystal(pen, x, 32, { length, width, turn, colour, line: 1.1, clear: 0.6, seed: length });
};

/** A jagged, branching bolt. */
const thunder = (pen: Pen) => {
  // The branches begin at corners of the trunk, such as 8,5 and 3,19; moving a trunk corner means
  // moving the branch that starts there.
  const bolts: [way: string, width: number][] = [
    ['9,-12 3,-1 8,5 -1,13 3,19 -7,28 -4,33 -13,43', 7],
    ['8,5 15,9 15,16 22,21 22,28', 2.6],
    ['3,19 10,24 10,31 15,36', 2.2],
    ['-1,13 -10,15 -13,21 -21,23', 2.2],
  ];
  const strike = (own: Pen, color: Rgb, grow: number) => {
    own.strokeStyle = css(color);
    for (const [text, width] of bolts) {
      const way = pts(text);
      // A canvas path has a single line width, so the bolt is stroked piece by piece to make it
      // taper. The trunk goes from 7 down to about 3 over its seven pieces.
      way.slice(1).forEach((to, i) => {
        own.lineWidth = width * (1 - (i / way.length) * 0.75) + grow;
        trace(own, [way[i], to], false);
        own.stroke();
      });
    }
  };
  // The first pass is 1.6 wider and dark, which leaves an outline of 0.8 on both sides of the
  // bright second pass.
  shining(pen, [255, 240, 170], own => strike(own, night[1], 1.6), 6);
  strike(pen, [255, 248, 200], 0);
  // Painted last, so the clouds cover the bolt's upper end.
  curledClouds(pen, '-27,-13,10,1 28,-12,9,-1 -12,-23,14,1 15,-22,13,-1 1,-11,12,1', {
    body: night[0],
    shade: night[2],
    ink: [226, 214, 244],
    line: 1.3,
  });
};

const wind = (pen: Pen) => {
  /** A gust that comes from the left and curls around (x, y). */
  const gust = (start: string, x: number, y: number, reach: number, width: number) => {
    // The coil starts directly above x, y and turns about 8.8 radians, some 1.4 rounds, while its
    // radius shrinks to roughly a quarter.
    const coil = Array.from({ length: 22 }, (_, i): Point => {
      const a = -Math.PI / 2 + i * 0.42;
      return [x + Math.cos(a) * reach * (1 - i * 0.036), y + Math.sin(a) * reach * (1 - i * 0.036)];
    });
    // Thin at both ends and widest near the middle: a width of 7.4 gives a half width of up to
    // 4.2. The clamp keeps the sine from going negative, as a negative number raised to 1.3 is
    // NaN.
    const form = strip(
      [...pts(start), ...coil],
      u => 0.5 + (width / 2) * Math.sin(Math.PI * clamp(u * 0.9 + 0.04)) ** 1.3,
      undefined,
      60,
    );
    solid(pen, form, ivory, (u, v) => 0.06 + 0.3 * smooth(-0.2, 1, v) + 0.1 * u);
  };
  // The last point of each start lies level with the top of its coil, y minus reach, here -11 - 17
  // = -28. That makes the join smooth.
  gust('-40,-10 -24,-22 -6,-28', 12, -11, 17, 7.4);
  gust('-38,8 -18,10 4,7', 22, 19, 12, 6);
  gust('-34,25 -26,21 -18,18', -8, 26, 8, 5);
};

/** A solar eclipse. */
const dark = (pen: Pen) => {
  // The bright disc has radius 27; what the dark disc below leaves uncovered becomes the burning
  // rim.
  shining(
    pen,
    [255, 236, 190],
    own => {
      const rim = blob(oval(0, 0, 27, 27, 24));
      wash(own, rim, gilt, () => 0.05);
    },
    9,
  );
  // The tongues start at 26, inside the rim, so no gap shows. Their lengths cycle through 33, 36.4
  // and 39.8, which stays within the icon's 40 units, and the growing angle makes them lean to one
  // side.
  for (let i = 0; i < 14; i++) {
    const a = (i / 14) * Math.PI * 2 + 0.1;
    const reach = 33 + (i % 3) * 3.4;
    line(
      pen,
      [
        [Math.cos(a) * 26, Math.sin(a) * 26],
        [Math.cos(a + 0.12) * reach * 0.92, Math.sin(a + 0.12) * reach * 0.92],
        [Math.cos(a + 0.3) * reach, Math.sin(a + 0.3) * reach],
      ],
      2.6,
      { color: gilt[0], press: fadeOut },
    );
  }
  // The offset of 1.4, 1 makes the rim uneven: about 4.3 wide at the upper left and 0.9 at the
  // lower right.
  wash(pen, blob(oval(1.4, 1, 24.4, 24.4, 24), [-8, -9]), night, (_, v) => 0.62 + 0.4 * v);
};

const light = (pen: Pen) => {
  for (let i = 0; i < 16; i++) {
    const a = (i / 16) * Math.PI * 2;
    // Long rays reach 40 and short ones 31. Both begin at 22, just clear of the sun's radius of
    // 19.5.
    const [from, to, half] = i % 2 ? [22, 31, 2.4] : [22, 40, 3.2];
    // The angle advances by 0.05 per point, which curves the ray slightly. A long ray narrows from
    // a half width of 3.4 to 0.2.
    const ray = strip(
      [from, (from + to) / 2, to].map(
        (r, k): Point => [Math.cos(a + k * 0.05) * r, Math.sin(a + k * 0.05) * r],
      ),
      u => half * (1 - u) ** 0.8 + 0.2,
      undefined,
      8,
    );
    solid(pen, ray, ivory, () => 0.1, 1.9);
  }
  solid(
    pen,
    blob(oval(0, 0, 19.5, 19.5, 20), [-6, -7]),
    [
      [255, 196, 120],
      [222, 88, 48],
      [140, 34, 26],
    ],
    (_, v) => 0.12 + 0.42 * v ** 1.4,
  );
};

/** A snake that rears from its coils. */
const poison = (pen: Pen) => {
  const skin: Tones = [
    [250, 250, 196],
    [204, 212, 110],
    [88, 98, 40],
  ];
  // The oval starts at its left end, and repeating that point closes the ring.
  const coil = (y: number, rx: number) =>
    strip([...oval(0, y, rx, rx * 0.3, 16, Math.PI), [-rx, y]], () => 5.4, undefined, 40);
  // The sine makes seven dark bands along the strip, and its last factor fades them towards the
  // sides, so the body keeps a clean edge.
  const scales = (u: number, v: number) =>
    0.2 +
    0.3 * smooth(-0.2, 1, v) +
    0.46 * smooth(0.55, 0.9, Math.sin(u * 44)) * smooth(0.9, 0.3, Math.abs(v));
  // The wide coil lies lowest; the narrower one, the neck and the head are then stacked over it,
  // hiding the joints.
  solid(pen, coil(29, 27), skin, scales);
  solid(pen, coil(20, 19), skin, scales);
  const neck = strip(pts('10,20 20,8 10,-6 -8,-10 -10,-24 2,-30'), u => 5.2 - 1.6 * u, undefined, 40);
  solid(pen, neck, skin, scales);
  const head = blob(pts('-2,-34 8,-38 18,-34 27,-27 25,-23 12,-22 0,-25'));
  solid(pen, head, skin, (_, v, _x, y) => 0.2 + 0.3 * smooth(-34, -22, y) + 0.1 * v);
  line(pen, pts('26,-25 33,-23 38,-26'), 1.5, { color: cinnabar });
  line(pen, pts('33,-23 37,-20'), 1.3, { color: cinnabar });
  berry(pen, 13, -31, { colour: night, size: 1.8 });
};

const blood = (pen: Pen) => {
  // The ripples come first so the drop hangs in front of them. The first point is repeated to
  // close the ring.
  for (const [rx, width] of [
    [36, 1.6],
    [24, 2],
  ]) {
    const ring = oval(0, 30, rx, rx * 0.2, 30);
    line(pen, [...ring, ring[0]], width, { color: [255, 226, 206], press: even });
  }
  shining(
    pen,
    [255, 232, 210],
    own =>
      dew(
        own,
        0,
        4,
        23,
        [
          [255, 132, 100],
          [200, 34, 32],
          [104, 8, 20],
        ],
        1.55,
      ),
    6,
  );
};

/** A soul lamp. */
const soul = (pen: Pen) => {
  // The flame is painted before bowl and oil, which cover its foot.
  shining(
    pen,
    [190, 240, 255],
    own =>
      fire(own, 0, 6, 42, {
        root: [255, 255, 255],
        body: [186, 236, 250],
        tip: [104, 170, 226],
        edge: [52, 82, 140],
      }),
    7,
  );
  const bowl = blob(pts('-25,4 0,8 25,4 20,17 8,23 -8,23 -20,17'));
  // The stem keeps a half width of 4 for its upper half, then flares to 18 at the ground.
  solid(
    pen,
    strip(pts('0,20 0,28 0,38'), u => 4 + 14 * smooth(0.5, 1, u)),
    gilt,
    (_, v) => 0.4 + 0.35 * v,
  );
  solid(pen, bowl, gilt, (_, v, x) => 0.3 + 0.4 * smooth(-10, 24, x) + 0.1 * v);
  // This ellipse is the bowl's opening and must stay on the rim line at y 4 to 5.
  solid(pen, blob(oval(0, 5, 25, 4, 16)), night, () => 0.3);
  for (const x of [-14, -5, 5, 14]) line(pen, pts(`${x},9 ${x * 0.8},20`), 1, { color: gilt[2] });
};

/** The Big Dipper, as on star charts. */
const star = (pen: Pen) => {
  const stars = pts('-34,22 -22,28 -6,20 6,6 20,8 32,-12 12,-24');
  // Runs through the seven stars in order and then back to the fourth, which closes the bowl of
  // the dipper.
  const way = [...stars.slice(0, 4), ...stars.slice(4), stars[3]];
  way.slice(1).forEach((to, i) => {
    // A broad half-transparent stroke under the thin ivory one keeps the line readable on a pale
    // ground.
    line(pen, [way[i], to], 3.4, { alpha: 0.5, press: even });
    line(pen, [way[i], to], 1.7, { color: ivory[0], press: even });
  });
  // Stars go over the lines and hide their ends. The one at index 3, where handle and bowl meet,
  // is smaller: 4.4 against 5.8.
  for (const [i, [x, y]] of stars.entries())
    shining(pen, [255, 240, 190], own => berry(own, x, y, { colour: gilt, size: i === 3 ? 4.4 : 5.8 }), 4);
  for (const [x, y] of pts('-24,-20 -8,-34 -30,0 26,28 2,34 34,6'))
    berry(pen, x, y, { colour: ivory, size: 1.6 });
};

/** A lute with four strings. */
const sound = (pen: Pen) => {
  pen.save();
  pen.rotate(0.55);
  const timber: Tones = [
    [255, 226, 172],
    [226, 164, 96],
    [124, 66, 38],
  ];
  solid(
    pen,
    strip(pts('0,-6 0,-26 -7,-38'), u => 3.6 - u, undefined, 14),
    night,
    (_, v) => 0.2 + 0.3 * v,
  );
  for (const [x, y] of [
    [-1, -24],
    [-1, -29],
    [-3, -33],
  ])
    for (const side of [-1, 1])
      line(
        pen,
        [
          [x + side * 2, y],
          [x + side * 9, y - 1.4],
        ],
        2.4,
        { color: ivory[1], alpha: 1 },
      );
  // The body starts at y -14 and the neck ends at -6, so painting it afterwards hides the joint.
  const body = blob(pts('0,-14 6,-8 14,6 20,20 17,33 8,38 -8,38 -17,33 -20,20 -14,6 -6,-8'));
  solid(pen, body, timber, (_, v, x) => 0.2 + 0.3 * smooth(-14, 20, x) + 0.16 * v ** 4, 2.6);
  line(pen, pts('-7,29 7,29'), 3.4, { alpha: 1, press: even });
  // The strings spread from the neck to the bridge at y 29: the outer ones go from 1.8 to 3.9 off
  // the middle.
  for (const x of [-3, -1, 1, 3])
    line(
      pen,
      [
        [x * 0.6, -32],
        [x * 1.3, 29],
      ],
      0.8,
      { color: ivory[0], alpha: 1, press: even },
    );
  pen.restore();
};

const dream = (pen: Pen) => {
  const colour: Tones = [
    [255, 252, 240],
    [214, 196, 240],
    [92, 70, 150],
  ];
  pen.save();
  pen.rotate(-0.3);
  // `edge` is the wing's outline, `root` the point where its veins start, and `tip` the colour of
  // its spot.
  const wing = (edge: string, root: Point, tip: Rgb) => {
    const form = blob(pts(edge), root);
    // The tone jumps between v 0.82 and 0.94, which draws a dark border.
    solid(pen, form, colour, (_, v) => 0.04 + 0.3 * v ** 2 + 0.5 * smooth(0.82, 0.94, v));
    const count = form.outline.length;
    upon(pen, form.outline, () => {
      // Eleven veins run to evenly spaced outline points; the modulo keeps a rounded index inside
      // the list.
      for (let i = 0; i < 11; i++) {
        const [x, y] = form.outline[Math.round((i / 11) * count) % count];
        // The middle point is pushed sideways by 5% of the vein's height, so the veins curve a
        // little.
        line(pen, [root, [(root[0] + x) / 2 + (y - root[1]) * 0.05, (root[1] + y) / 2], [x, y]], 0.9, {
          color: colour[2],
          press: fadeOut,
        });
      }
    });
    // The spot lies 64% of the way from the root to a point two fifths along the outline, and so
    // moves with the wing's shape.
    const [mx, my] = form.outline[Math.round(count * 0.4)];
    berry(pen, root[0] + (mx - root[0]) * 0.64, root[1] + (my - root[1]) * 0.64, {
      colour: tones(tip, 0.5, 0.4),
      size: 3.4,
    });
  };
  // On both sides the lower wing comes before the upper one, which overlaps it. The body follows
  // and covers the four roots.
  wing('2,2 14,10 22,24 18,34 8,30 2,16', [2, 4], [222, 110, 84]);
  wing('2,2 8,-18 24,-34 36,-34 36,-18 22,0', [2, 2], [226, 170, 80]);
  wing('0,4 -12,12 -24,22 -20,32 -8,26 0,14', [0, 5], [222, 110, 84]);
  wing('0,0 -16,-20 -36,-28 -42,-20 -32,-2 -14,6', [0, 2], [226, 170, 80]);
  solid(
    pen,
    strip(pts('4,-9 2,4 -3,20'), u => 2.6 * Math.sin(Math.PI * clamp(0.12 + u * 0.8)) + 0.4, undefined, 14),
    night,
    (_, v) => 0.2 + 0.3 * v,
  );
  for (const end of ['4,-9 8,-20 15,-25', '4,-9 2,-20 -4,-27']) line(pen, pts(end), 1.2);
  pen.restore();
};

/** The shadow of bamboo on a moonlit paper window. */
const shadow = (pen: Pen) => {
  const disc = blob(oval(0, 0, 34, 34, 24), [-9, -10]);
  solid(
    pen,
    disc,
    [
      [255, 253, 238],
      [236, 228, 200],
      [168, 164, 164],
    ],
    (_, v) => 0.06 + 0.4 * v ** 3,
  );
  upon(pen, disc.outline, () => {
    // The stem is longer than the disc is high, so it appears to pass behind the window's frame.
    line(pen, pts('-20,38 -15,0 -4,-40'), 4, { color: night[1], alpha: 1, press: even });
    line(pen, pts('-12,-16 2,-21 16,-20'), 1.8, { color: night[1] });
    line(pen, pts('-16,10 -4,4 6,5'), 1.8, { color: night[1] });
    for (const [x, y, turn, length] of [
      [16, -20, 1.8, 17],
      [15, -20, 2.4, 24],
      [11, -21, 2.95, 23],
      [4, -21, 3.4, 18],
      [6, 5, 1.7, 17],
      [5, 5, 2.3, 23],
      [1, 5, 2.9, 22],
      [-16, 8, 3.8, 20],
      [-8, -26, -1.7, 16],
    ]) {
      // `turn` counts clockwise from straight up. The first leaf, 17 long at 1.8, goes from 16,
      // -20 to about 32.6, -16.1, so right and slightly down.
      const end: Point = [x + Math.sin(turn) * length, y - Math.cos(turn) * length];
      // The exponent 0.7 moves the widest part from the middle to about 37% of the length, nearer
      // the twig.
      const blade = strip(
        [[x, y], [(x + end[0]) / 2 + 1, (y + end[1]) / 2 - 1], end],
        u => 3.1 * Math.sin(Math.PI * clamp(u) ** 0.7) + 0.1,
        undefined,
        14,
      );
      wash(pen, blade, night, () => 0.5);
    }
  });
};

/** A flaming pearl. */
const flame = (pen: Pen) => {
  // From y 27 a height of 67 takes the flame to the icon's upper limit at -40. The pearl is
  // painted afterwards and sits in front of its foot.
  fire(pen, 0, 27, 67, { tip: [230, 84, 40] });
  solid(
    pen,
    blob(oval(0, 21, 18, 18, 18), [-6, 14]),
    [
      [255, 244, 196],
      [240, 146, 62],
      [160, 44, 26],
    ],
    (_, v) => 0.06 + 0.5 * v ** 1.5,
  );
};

/** Keyed by the root's short name in picture paths. */
export const attributes: Record<string, (pen: Pen) => void> = {
  tong: universal,
  jin: metal,
  mu: wood,
  shui: water,
  huo: flame,
  tu: earth,
  bing: ice,
  lei: thunder,
  feng: wind,
  an: dark,
  guang: light,
  du: poison,
  xue: blood,
  hun: soul,
  xing: star,
  yin: sound,
  meng: dream,
  ying: shadow,
};
