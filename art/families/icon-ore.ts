/*
 * Draws the mineral icons and exports them as one record from name to drawing function, each
 * wrapped in fitted. Longer pictures have a function of their own, while short ones are written
 * inline in the record. A picture is built from back to front, so the order of the calls decides
 * what covers what. Shapes are written as number strings, which pts turns into points and rows
 * into tuples. Noise and scatter start from fixed seeds, so an icon keeps its grain from one
 * drawing to the next.
 */
import type { Draw } from '../families';
import { cloud, fire, shining } from '../ink/breath';
import { oval, type Point, pts, rows } from '../ink/brush';
import { fitted } from '../ink/fitted';
import {
  blob,
  contour,
  even,
  fadeOut,
  line,
  type Pen,
  paint,
  shade,
  strip,
  type Tones,
  tones,
  upon,
  wash,
} from '../ink/gongbi';
import { clamp, createNoise, fbm, seeded, smooth } from '../ink/noise';
import { css, ink, mix, type Rgb } from '../ink/palette';
import { type CrystalStyle, crystal, cube, hewn, rock, type StoneStyle } from '../ink/stones';

// Minerals in the style of an old materia medica. They are mostly shown 20 to 60 units wide, so each has a distinct
// outline and colour.

type Vein = NonNullable<StoneStyle['vein']>;

/** Parallel veins of another mineral, of varying width. */
const lodes = (seed: string, colour: Rgb, turn: number, period = 22, width = 0.2): Vein => {
  // The noise is created once per call of lodes and shared by the returned function, which is
  // asked for a colour and a strength at a point.
  const noise = createNoise(seed);
  const [across, along] = [Math.cos(turn), Math.sin(turn)];
  return (x, y) => {
    // Dividing by the period puts the vein centres at whole numbers. The fbm term is added before
    // the division, so it bends a vein by the same distance whatever the period is.
    const place = (x * across + y * along + 15 * fbm(noise, x / 22, y / 22, 3)) / period;
    // This is the distance to the nearest centre, from 0 to 0.5 of a period: a place of 2.9 gives
    // 0.1.
    const off = Math.abs(place - Math.round(place));
    // The noise varies the half-width along the vein. Where it is 0, the default width of 0.2
    // gives 0.144.
    const open = width * (0.72 + 0.6 * noise(x / 17 + 9, y / 17));
    // The edges are passed in falling order, so the strength grows as the centre gets nearer. With
    // a half-width of 0.144 it starts at 0.144 and is full from 0.074 inwards.
    return [colour, smooth(open, open - 0.07, off)];
  };
};

/**
 * The number strings given to cluster must keep this order, because their values are taken by
 * position.
 */
type Grown = readonly [x: number, y: number, length: number, width: number, turn: number];

/** Crystals that grow side by side; the last stands in front. */
const cluster = (
  pen: Pen,
  colour: Tones,
  grown: readonly Grown[],
  style: Partial<CrystalStyle> = {},
): void => {
  // Seed and roll follow the index, so neighbours differ: the third crystal gets seed 5 and roll
  // 0.64. The style is spread last and therefore wins, so a seed or roll given there would be the
  // same for the whole cluster.
  for (const [i, [x, y, length, width, turn]] of grown.entries())
    crystal(pen, x, y, { colour, length, width, turn, seed: i + 3, roll: 0.3 + i * 0.17, ...style });
};

/** An outline of constant weight. */
const firm = { alpha: 1, press: () => 1 };

/**
 * A set of tones runs from light through middle to dark. Code that needs a dark line or dot takes
 * index 2.
 */
const brightGold: Tones = [
  [255, 232, 138],
  [232, 164, 38],
  [118, 62, 20],
];
const paleRock = tones([206, 196, 176], 0.6, 0.5);
const greyRock = tones([128, 128, 126], 0.55, 0.6);
const brownRock = tones([150, 108, 70], 0.55, 0.6);

/** Resin-brown grains of zinc blende, with a bluish gleam on the lit faces. */
const zinc = (pen: Pen): void => {
  const blende: Tones = [
    [162, 186, 212],
    [92, 72, 64],
    [36, 27, 27],
  ];
  // Each group is x, y, radius and seed. The grains overlap, so their order in the string decides
  // which one lies in front.
  for (const [x, y, r, seed] of rows(
    '-22,-6,17,1 17,-8,18,2 -4,-16,17,3 -31,16,15,4 29,15,15,5 -12,14,20,6 13,18,18,7',
  ))
    rock(pen, x, y, [r, r], { colour: blende, seed, cuts: 14, rough: 0.12, strokes: 0, base: 1 });
};

/** Native silver that curls out of the rock like a scroll of leaves. */
const silver = (pen: Pen): void => {
  const metal: Tones = [
    [255, 255, 250],
    [204, 212, 220],
    [92, 100, 120],
  ];
  // Each path starts down in the rock and ends in the curl, paired with its half-width. The widest
  // scroll comes last and passes in front of the other two.
  for (const [way, half] of [
    ['-20,18 -31,2 -33,-16 -24,-28 -11,-27 -8,-17 -15,-12 -19,-18', 4.8],
    ['20,18 22,2 30,-10 42,-11 46,-2 40,5 34,1', 4.2],
    ['0,22 -4,2 -4,-22 6,-39 22,-43 33,-33 30,-20 19,-18 17,-27 23,-30', 6.6],
  ] as const) {
    // Both sides taper alike, from 1.1 to 0.35 of the half-width. The scroll of 6.6 goes from
    // about 7.3 at the root to 2.3 at the tip.
    const scroll = strip(
      pts(way),
      u => half * (1.1 - 0.75 * u),
      u => half * (1.1 - 0.75 * u),
      40,
    );
    contour(pen, scroll, 1.9, { alpha: 1, press: even });
    wash(pen, scroll, metal, (u, v) => 0.2 + 0.26 * v + 0.2 * Math.sin(v * 8 + 2) + 0.12 * u);
    // The two shares become 0.325 and 0.675 of the way from one edge to the other, so the threads
    // follow the curl at about a third and two thirds of its width.
    for (const share of [-0.35, 0.35]) {
      const thread = scroll.net.map(([[x, y], , [ex, ey]]): Point => {
        const t = (share + 1) / 2;
        return [x + (ex - x) * t, y + (ey - y) * t];
      });
      // The first six points are dropped, so the threads begin a little way up from the root.
      line(pen, thread.slice(6), 0.7, { color: metal[2], press: fadeOut });
    }
  }
  // The rock comes last to hide the open lower ends of the scrolls, which start at y 18 to 22,
  // inside its outline.
  rock(pen, 0, 25, [44, 23], {
    colour: greyRock,
    seed: 12,
    vein: lodes('silver', [240, 244, 248], 1, 20, 0.2),
  });
};

const cutJade = (pen: Pen): void => {
  rock(pen, 0, 4, [43, 37], { colour: brownRock, seed: 21, rough: 0.6, cuts: 22 });
  const face = blob(pts('-30,8 -24,-16 -4,-25 20,-20 32,-2 26,18 4,28 -20,24'));
  // This outline follows the face point by point a few units further in, which leaves a pale rim
  // between the brown rock and the green stone.
  const stone = blob(pts('-25,8 -20,-12 -3,-20 17,-16 27,-1 22,14 3,23 -16,19'));
  const noise = createNoise('jade');
  contour(pen, face, 1.3);
  wash(pen, face, tones([232, 218, 176]), () => 0.3);
  // In the wash below, v is 0 in the middle and 1 at the edge, so the tone falls from 0.66 to 0.16
  // before the slant and the bands are added.
  const green: Tones = [
    [182, 228, 178],
    [50, 146, 98],
    [14, 74, 62],
  ];
  // Clear at the edge and saturated in the middle, with growth bands.
  wash(
    pen,
    stone,
    green,
    (_, v, x, y) =>
      0.66 -
      0.5 * v ** 2.4 +
      (x + y) / 260 +
      0.1 * Math.sin((y - x * 0.35 + 7 * noise(x / 16, y / 16)) / 2.3),
    0.4,
  );
  contour(pen, stone, 0.9, { color: green[2] });
  for (const way of ['-19,10 -8,3 4,6 18,-3', '-6,-14 4,-8 16,-9'])
    line(pen, pts(way), 0.9, { color: green[2], alpha: 0.6, press: fadeOut });
};

/** A splinter of black glass with shell-shaped fractures. */
const obsidian = (pen: Pen): void => {
  const glass: Tones = [
    [176, 184, 204],
    [62, 60, 76],
    [16, 14, 22],
  ];
  // Each row is a face, given as a direction in x, y and z and a distance from the centre. Only
  // the last one points to negative z, so it is the row that closes the back.
  const body = hewn(
    pen,
    1,
    7,
    rows(
      '-1,-0.42,0.3,21 -0.5,-0.36,0.9,17 0.25,-0.28,1,18 1,-0.4,0.5,20 1,0.3,0.3,26 -0.3,0.5,1,22 0.2,1,0.3,36 -0.4,1,0.1,38 -1,0.2,0,28 0,0,-1,20',
    ),
    { colour: glass, line: 1.1 },
  );
  // The ripple arcs are longer than the stone is wide in places, so they are drawn within its
  // outline.
  upon(pen, body.outline, () => {
    // Each row is a centre beside the stone and a range of angles that faces it. The radii run
    // from 26 to 51 in steps of 5, which makes six arcs per centre.
    for (const [x, y, from, to] of rows('-40,52,-1.2,-0.2 46,-30,1.7,2.9'))
      for (let r = 26; r < 52; r += 5) {
        const ripple = Array.from({ length: 9 }, (_, i): Point => {
          // Nine points make eight steps, so both end angles are reached.
          const a = from + ((to - from) * i) / 8;
          return [x + Math.cos(a) * r, y + Math.sin(a) * r];
        });
        line(pen, ripple, 0.9, { color: [206, 212, 228], alpha: 0.65 });
      }
  });
};

/** A stippled heap of sand, with denser dots in the shade. */
const heap = (pen: Pen, outline: string, colour: Tones, grains: readonly Rgb[], seed: string): void => {
  const form = blob(pts(outline));
  contour(pen, form, 2, firm);
  const noise = createNoise(seed);
  // The tone rises to the right and downwards. Without the noise it is 0.42 at the origin and 0.82
  // at (33, 16).
  wash(pen, form, colour, (_, _v, x, y) => 0.42 + x / 110 + y / 160 + 0.5 * fbm(noise, x / 9, y / 6, 3));
  // Each dot takes four numbers from this generator, for x, y, size and darkness. Adding or
  // reordering a call inside the loop changes the whole scatter.
  const random = seeded(seed);
  upon(pen, form.outline, () => {
    for (let i = 0; i < 420; i++) {
      // Dots are thrown over a box from -48 to 48 and from -30 to 46, larger than the heaps, and
      // the outline passed to upon bounds them.
      const x = (random() - 0.5) * 96;
      const y = -30 + random() * 76;
      const size = 0.5 + random() * 0.9;
      // The chance of a dark dot is about 0.05 at (-36, -16) and 0.95 at (36, 32), matching the
      // slant of the wash.
      const dark = random() < 0.45 + x / 120 + y / 160;
      // Light dots take the grain colours in turn by index, so the list must hold at least one
      // colour.
      pen.fillStyle = css(dark ? mix(colour[2], ink, 0.4) : grains[i % grains.length], 0.9);
      pen.beginPath();
      // An end angle of 7 is more than a full turn, so the canvas draws a closed ellipse.
      pen.ellipse(x, y, size, size * 0.8, 0, 0, 7);
      pen.fill();
    }
  });
};

const starSand = (pen: Pen): void => {
  const blue: Tones = [
    [112, 142, 206],
    [44, 62, 132],
    [18, 22, 60],
  ];
  const pearl = tones([228, 210, 190], 0.7, 0.4);
  // The sand goes first, and the shell then covers its lower part.
  heap(pen, '-38,14 -22,-6 -6,-18 4,-20 18,-10 38,14 0,26', blue, rows('255,240,180 150,180,240'), 'stars');
  // One side stays half a unit from the path, while the other swells to 34 and forms the bowl.
  // Clamping u keeps the ends about 6.5 units deep, where the bare sine would bring them to a
  // point.
  const shell = strip(
    pts('-46,8 -24,12 0,13 24,12 46,8'),
    () => 0.5,
    u => 34 * Math.sin(Math.PI * clamp(u, 0.02, 0.98)) ** 0.6,
  );
  contour(pen, shell, 2, firm);
  // The absolute sine gives six and a half light and dark flutes across the shell, and the last
  // term darkens it from left to right.
  wash(
    pen,
    shell,
    pearl,
    (u, v) => 0.3 + 0.3 * Math.abs(Math.sin(u * Math.PI * 6.5)) + 0.25 * v + (u - 0.5) * 0.4,
  );
  // Twelve ribs divide the width into thirteen parts, leaving out the two ends. The factors 0.6
  // and 0.16 draw them together below: the first goes from x -38.9 to about -6.2.
  for (let i = 1; i < 13; i++) {
    const x = -46 + (92 * i) / 13;
    line(
      pen,
      [
        [x, 12],
        [x * 0.6, 30],
        [x * 0.16, 46],
      ],
      0.8,
      { color: pearl[2], press: fadeOut },
    );
  }
  // The Big Dipper, as on star charts.
  const dipper = pts('-36,-26 -22,-34 -10,-32 3,-32 8,-22 24,-24 27,-38');
  // Slicing off the first star shifts the index by one, so dipper[i] is the star before the
  // current one. Seven stars give six links.
  for (const [i, star] of dipper.slice(1).entries())
    line(pen, [dipper[i], star], 1, { color: [150, 112, 50], press: even });
  // The stars come after the links to cover their ends. A dark disc under a smaller gold one
  // leaves a rim one unit wide.
  for (const [x, y] of dipper) {
    pen.fillStyle = css([122, 80, 30]);
    pen.beginPath();
    pen.arc(x, y, 3.6, 0, 7);
    pen.fill();
    pen.fillStyle = css([255, 222, 120]);
    pen.beginPath();
    pen.arc(x, y, 2.6, 0, 7);
    pen.fill();
  }
};

const fireSand = (pen: Pen): void => {
  const red: Tones = [
    [250, 176, 92],
    [206, 70, 32],
    [104, 22, 18],
  ];
  // The flames are drawn before the sand, so the heap covers the places where they start. The
  // tallest comes last and stands in front of the side ones.
  fire(pen, -21, 12, 34);
  fire(pen, 22, 14, 32);
  fire(pen, 0, 0, 46);
  heap(
    pen,
    '-47,40 -34,20 -18,2 0,-8 16,2 34,20 47,40 24,45 -24,45',
    red,
    rows('255,226,130 255,180,70'),
    'fire',
  );
};

const earthSoul = (pen: Pen): void => {
  const core: Tones = [
    [255, 240, 178],
    [224, 160, 56],
    [128, 72, 26],
  ];
  // These two crystals lean outwards behind the ball. The factor side mirrors place and turn,
  // while the seeds 4 and 6 keep them from being exact mirror images.
  for (const side of [-1, 1])
    crystal(pen, side * 13, 34, {
      colour: brownRock,
      length: 66,
      width: 20,
      turn: side * 0.5,
      rough: 0.45,
      sides: 5,
      seed: 5 + side,
      point: 1.6,
    });
  // Whatever should take part in the glow has to be drawn with the pen handed to this function,
  // not with the outer one.
  shining(pen, [250, 196, 90], own => {
    const ball = blob(oval(0, -12, 21, 21));
    contour(own, ball, 2.1, firm);
    wash(own, ball, core, (_, _v, x, y) => {
      // The distance is measured from a highlight up and to the left of the ball's centre, in
      // units of its radius, so it reaches about 1.5 at the opposite rim.
      const far = Math.hypot(x + 7, y + 20) / 21;
      // The tone darkens away from the highlight, then the last term lightens the far rim again,
      // as reflected light would: there it ends near 0.99 instead of 1.21.
      return 0.06 + 0.62 * far ** 1.5 - 0.22 * smooth(1.02, 1.32, far);
    });
  });
  for (const way of [
    '-17,-12 -10,-22 2,-25 11,-19 10,-9 1,-6 -5,-11',
    '17,-12 12,0 0,4 -12,0',
    '-8,-30 4,-31 14,-24',
  ])
    line(pen, pts(way), 1.3, { color: core[2], press: fadeOut });
  // These four come after the ball and stand in front of it, so it seems to sit among the
  // crystals. Adding 40 to x gives four different positive seeds.
  for (const [x, turn, length] of [
    [-21, -0.72, 44],
    [21, 0.72, 44],
    [-9, -0.3, 40],
    [10, 0.32, 40],
  ])
    crystal(pen, x * 0.8, 42, {
      colour: brownRock,
      length,
      width: 21,
      turn,
      rough: 0.45,
      sides: 5,
      seed: x + 40,
      point: 1.5,
    });
};

const moonJade = (pen: Pen): void => {
  const jade: Tones = [
    [255, 255, 250],
    [172, 202, 232],
    [62, 102, 160],
  ];
  // Nineteen points include both end angles. If to is smaller than from, the arc runs backwards,
  // which the inner edge below depends on.
  const arc = (r: number, x: number, from: number, to: number) =>
    Array.from({ length: 19 }, (_, i): Point => {
      const a = from + ((to - from) * i) / 18;
      return [x + Math.cos(a) * r, Math.sin(a) * r];
    });
  // The outer arc runs one way and the inner one back, so together they make a single outline.
  // They meet near (24, 33) and (24, -33), to within half a unit.
  const edge = [
    ...arc(41, 0, Math.PI * 0.3, Math.PI * 1.7),
    ...arc(34, 18.6, Math.PI * 1.552, Math.PI * 0.448),
  ];
  // The centre is given by hand because the origin lies in the hollow. At y 0 the crescent spans x
  // from -41 to -15.4, so -30 is well inside.
  const form = blob(edge, [-30, 0]);
  const noise = createNoise('moon');
  shining(pen, [120, 170, 236], own => {
    contour(own, form, 2, { alpha: 1, color: [50, 58, 84], press: () => 1 });
    wash(own, form, jade, (_, _v, x, y) => {
      // This is the distance from the hollow edge: 0 there and about 25.6 at the far left. The
      // exponential term therefore shades the hollow side and fades towards the outer rim.
      const inner = Math.hypot(x - 18.6, y) - 34;
      return (
        0.1 + 0.5 * Math.exp(-inner / 6) + 0.5 * fbm(noise, x / 9, y / 22, 3) + 0.16 * smooth(-10, 40, y)
      );
    });
  });
  // The cloud uses the outer pen and comes last, so it stays out of the glow and drifts across the
  // foot of the crescent.
  cloud(pen, 4, 36, 66);
};

/** A round rock with a swirl pattern and a glowing crack. */
const chaos = (pen: Pen): void => {
  const violet: Tones = [
    [206, 196, 220],
    [116, 102, 142],
    [44, 36, 66],
  ];
  shining(pen, [186, 150, 240], own => {
    // The light is painted first and shows only where the two halves leave a gap.
    const light = blob(pts('2,-38 14,-34 10,-10 8,10 0,36 -12,34 -8,10 -4,-12'));
    paint(own, light, (_, v) => mix([255, 255, 236], [255, 214, 130], v ** 2));
    for (const side of [-1, 1]) {
      // Both halves are the same stone, with equal seed and size, cut by one plane through its
      // centre facing opposite ways. Moving them 4.5 to either side opens the crack, so seed, size
      // and cuts must stay equal for the edges to match.
      const half = rock(own, side * 4.5, 0, [43, 43], {
        colour: violet,
        seed: 31,
        cuts: 34,
        base: 0.95,
        rough: 0.5,
        strokes: 0.2,
        split: [[[-side * 0.98, side * 0.2, 0], 0]],
      });
      // The whole swirl is drawn for each half around the same origin and kept to that half's
      // outline, so the arms carry on across the crack.
      upon(own, half.outline, () => {
        for (let arm = 0; arm < 11; arm++) {
          const whirl = Array.from({ length: 15 }, (_, i): Point => {
            const a = (arm / 11) * Math.PI * 2 + i * 0.2;
            // The radius falls from 44 to 3.4 over the 15 points, and the offset per arm is at
            // most 3, so it never drops below zero.
            const r = 44 - i * 2.9 + 3 * Math.sin(arm * 5);
            return [Math.cos(a) * r, Math.sin(a) * r];
          });
          line(own, whirl, 1.3 + (arm % 3) * 0.7, { color: violet[2], alpha: 0.6, press: fadeOut });
        }
      });
    }
  });
};

/** A colourless, iridescent stone. */
const purest = (pen: Pen): void => {
  // Six directions, 60 degrees apart, each give an upper and a lower face below, twelve in total.
  const around = Array.from({ length: 6 }, (_, i) => 0.26 + (i / 6) * Math.PI * 2);
  const play: Rgb[] = rows('255,190,200 255,232,160 176,238,196 160,214,252 214,186,250');
  shining(pen, [255, 255, 255], own =>
    hewn(
      own,
      0,
      0,
      around.flatMap(a => [
        [Math.cos(a), -0.62, Math.sin(a), 24.5] as const,
        [Math.cos(a), 0.5, Math.sin(a), 21.5] as const,
      ]),
      {
        colour: tones([222, 228, 232], 0.85, 0.4),
        clear: 0.8,
        // The strength is the same everywhere, so this vein tints the entire stone and forms no
        // separate streaks.
        vein: (x, y) => {
          // The remainder of a negative number is negative in JavaScript, hence the second one. A
          // sum of -30 gives -2, then 3, and so a valid index from 0 up to but not including 5.
          const place = ((((x * 0.9 + y * 1.3) / 15) % 5) + 5) % 5;
          // Neighbouring colours blend by the fraction, and the last runs into the first: a place
          // of 4.5 mixes index 4 and index 0 half and half.
          return [mix(play[Math.floor(place)], play[Math.floor(place + 1) % 5], place % 1), 0.55];
        },
      },
    ),
  );
};

/** Jade river pebbles: milky and translucent, with patches of russet skin. */
const spiritJade = (pen: Pen): void => {
  const noise = createNoise('milk');
  const pebble = (own: Pen, edge: string, crease: string, milk: Tones): void => {
    const stone = blob(pts(edge));
    // The first point of the net serves as the middle of the pebble.
    const [mx, my] = [stone.net[0][0][0], stone.net[0][0][1]];
    // The reach to the right is the unit for both directions, so on an uneven pebble dx and dy may
    // go beyond -1 or 1.
    const r = Math.max(...stone.outline.map(([x]) => x)) - mx;
    contour(own, stone, 2.1, firm);
    paint(
      own,
      stone,
      (_, v, x, y) => {
        const [dx, dy] = [(x - mx) / r, (y - my) / r];
        // Light enters at the upper left and leaves through the far edge.
        const through = smooth(0.55, 1, v) * smooth(0.1, 0.9, dx + dy);
        // At dx -0.5 and dy -0.4 the last term takes the tone down to 0.06, the highlight. At the
        // opposite point it is 0.7, which the light passing through lowers to 0.28 at the rim.
        const body = 0.4 + 0.3 * smooth(-0.5, 0.6, dx + dy * 1.4) - 0.34 * smooth(-0.3, -0.9, dx + dy * 2);
        // Both factors must be high, so the russet keeps to the left rim, and the noise breaks up
        // its border.
        const skin = smooth(0.3, 0.9, v + 0.5 * noise(x / 9, y / 9)) * smooth(-0.5, -1.2, dx + dy * 0.3);
        return mix(
          shade(milk, body - 0.42 * through + 0.1 * noise(x / 20, y / 9)),
          [182, 104, 50],
          0.8 * skin,
        );
      },
      0.4,
    );
    line(own, pts(crease), 1.3, { color: milk[2], alpha: 0.8, press: fadeOut });
  };
  // The small upper pebble is drawn first, so the large one lies in front of it.
  shining(pen, [150, 226, 176], own => {
    pebble(own, '-14,-6 -10,-28 6,-40 24,-36 32,-20 28,0 14,10 -4,8', '4,-36 14,-28 17,-12', [
      [255, 255, 246],
      [208, 228, 196],
      [98, 148, 118],
    ]);
    pebble(
      own,
      '-44,16 -40,0 -24,-10 -2,-9 20,-3 39,5 44,18 34,31 10,36 -18,37 -36,30',
      '-30,-4 -14,4 10,6 28,14',
      [
        [242, 255, 234],
        [132, 198, 156],
        [36, 110, 86],
      ],
    );
  });
};

/** A drop of gold floating in a ring of light. */
const goldDrop = (pen: Pen): void => {
  const liquid: Tones = [
    [255, 240, 170],
    [234, 172, 46],
    [140, 76, 24],
  ];
  // The call draws one stretch of a tilted ellipse, so that the drop can come between its two
  // halves. The dark line of 5.4 under the light one of 3.2 leaves an edge of 1.1 on both sides.
  const ring = (own: Pen, from: number, to: number) => {
    const way = Array.from({ length: 25 }, (_, i): Point => {
      const a = from + ((to - from) * i) / 24;
      return [Math.cos(a) * 44, 12 + Math.sin(a) * 13 - Math.cos(a) * 9];
    });
    line(own, way, 5.4, { press: even, alpha: 1, color: [120, 70, 24] });
    line(own, way, 3.2, { press: even, alpha: 1, color: [255, 236, 160] });
  };
  const drop = blob(pts('2,-45 6,-26 19,-6 25,13 19,31 1,39 -18,32 -25,15 -20,-3 -8,-20 -3,-33'), [-3, 12]);
  const noise = createNoise('liquid');
  shining(pen, [255, 206, 90], own => {
    // From pi to twice pi the sine is negative, which is the upper half of the ring; it goes
    // behind the drop.
    ring(own, Math.PI, Math.PI * 2);
    contour(own, drop, 2.1, firm);
    wash(own, drop, liquid, (_, v, x, y) => {
      // Noise that depends on y sways the streaks, and they fade out near the edge, where the v
      // term darkens the rim instead.
      const flow = Math.sin((x + 9 * noise(y / 24, 3)) / 5.2);
      return 0.3 + x / 90 + 0.34 * v ** 3 + 0.1 * flow * smooth(1, 0.6, v) + 0.18 * smooth(10, -45, y);
    });
    for (const way of ['0,-32 -9,-14 -17,4 -17,18 -11,28', '3,-26 4,-8 13,6 15,20', '-2,-16 -6,2 -4,14'])
      line(own, pts(way), 1.2, { color: liquid[2], press: fadeOut });
    // The front half goes over the drop and meets the back half at (-44, 21) and (44, 3).
    ring(own, 0, Math.PI);
  });
};

/**
 * The keys are looked up exactly as written, with or without spaces, so renaming one also affects
 * whoever asks for it.
 */
export const draw: Record<string, Draw> = {
  AzureCelestialCrystal: fitted(pen => {
    shining(pen, [120, 190, 250], own =>
      cluster(own, tones([72, 158, 222], 0.62, 0.5), [[0, 34, 80, 30, 0]], { clear: 0.8 }),
    );
    cloud(pen, 0, 32, 84);
  }),

  'Cinnabar Ore': fitted(pen => {
    // Here the rock comes first and the crystals stand in front of it; in the entries where it
    // comes last, it covers their feet.
    rock(pen, 0, 26, [45, 20], { colour: paleRock, seed: 4 });
    cluster(
      pen,
      tones([204, 50, 34], 0.45, 0.55),
      rows('-16,26,46,22,-0.42 18,26,42,20,0.46 0,30,62,26,0.03'),
      { point: 0.8 },
    );
  }),
  'Copper Ore': fitted(pen => {
    const noise = createNoise('patina');
    // Rain streaks: green at the top, bare metal below.
    const vein: Vein = (x, y) => [
      [84, 160, 130],
      0.9 * smooth(-0.02, 0.16, fbm(noise, x / 7, y / 26, 3) - (y + 6) / 70),
    ];
    const colour = tones([202, 112, 56], 0.5, 0.55);
    // Both crystals share one vein function. Around y -34 it gives the full 0.9 where the noise is
    // 0, and around y 36 nothing, so the green thins out downwards.
    crystal(pen, -18, 38, {
      colour,
      vein,
      rough: 0.8,
      seed: 1,
      length: 54,
      width: 40,
      sides: 5,
      point: 0.5,
      turn: -0.1,
    });
    crystal(pen, 14, 40, {
      colour,
      vein,
      rough: 0.8,
      seed: 10,
      length: 76,
      width: 42,
      point: 0.6,
      tilt: 0.4,
    });
  }),

  'Cuprite Ore': fitted(pen => {
    // The crystals fan out from one foot, listed in mirrored pairs from the flattest to the
    // upright one, which therefore stands in front.
    shining(pen, [236, 120, 70], own =>
      cluster(
        own,
        tones([150, 30, 32], 0.4, 0.6),
        rows(
          '0,22,50,16,-1.25 0,22,50,16,1.25 0,24,58,17,-0.78 0,24,58,17,0.78 0,26,66,18,-0.36 0,26,66,18,0.36 0,28,74,20,0',
        ),
        { point: 1.2 },
      ),
    );
    rock(pen, 0, 32, [22, 11], { colour: tones([150, 84, 60]), seed: 14 });
  }),

  'Dark Iron Ore': fitted(pen => {
    const colour: Tones = [
      [104, 92, 132],
      [44, 41, 52],
      [16, 13, 24],
    ];
    shining(pen, [150, 96, 240], own => {
      // The length also serves as the seed. The three lengths differ, and changing one passes a
      // new seed as well.
      for (const [x, y, length, width, turn] of rows('-16,38,72,34,-0.36 18,38,66,34,0.4 0,42,50,42,0.04'))
        crystal(own, x, y, { colour, length, width, turn, rough: 0.5, sides: 5, point: 1.1, seed: length });
    });
  }),

  DivineFireSand: fitted(fireSand),
  'Earth Marrow Crystal': fitted(pen => {
    const amber = tones([226, 142, 40], 0.62, 0.55);
    cluster(pen, amber, rows('-13,40,58,18,-0.3 5,42,90,32,0.05'), { clear: 0.6 });
    // A liquid core with a bubble in it.
    const marrow = blob(pts('4,-22 10,-8 13,6 7,14 -1,11 -2,0'));
    paint(pen, marrow, (_, v) => mix([255, 250, 206], [250, 190, 84], v));
    contour(pen, marrow, 0.9, { color: [150, 80, 24] });
    // The oval does not repeat its first point, so (8.6, 5), the centre plus the radius, is added
    // to close the bubble.
    line(pen, oval(6, 5, 2.6).concat([[8.6, 5]]), 0.8, { color: [170, 96, 30] });
    rock(pen, -25, 30, [21, 18], { colour: brownRock, seed: 8 });
    rock(pen, 25, 32, [21, 15], { colour: brownRock, seed: 9 });
  }),

  'Flame Crystal': fitted(pen => {
    shining(pen, [255, 170, 70], own =>
      cluster(
        own,
        tones([238, 124, 36], 0.6, 0.5),
        rows('-14,38,62,22,-0.3 16,38,58,20,0.34 0,42,86,28,0.04'),
        {
          clear: 0.6,
        },
      ),
    );
    // The flame rises from about the same foot as the crystals and is drawn over them, outside the
    // glow.
    fire(pen, 0, 44, 40);
  }),

  'Frost Crystal': fitted(pen => {
    cluster(
      pen,
      tones([166, 210, 234], 0.7, 0.5),
      rows('-8,30,42,13,-1.15 8,30,42,13,1.15 -6,30,54,15,-0.66 6,30,54,15,0.66 0,32,70,19,0'),
      { clear: 0.8 },
    );
    cloud(pen, 0, 33, 78);
  }),
  'Gold Ore': fitted(pen => {
    const vein = lodes('gold 3', [236, 172, 34], 0.5, 26, 0.24);
    rock(pen, -3, 8, [43, 45], { colour: tones([224, 216, 198], 0.75, 0.5), seed: 2, rough: 0.7, vein });
    // The nuggets lie on top of the veined rock and are slightly flatter than wide.
    for (const [x, y, size, seed] of rows('-14,4,8,3 -6,11,6,5 18,20,7,4'))
      rock(pen, x, y, [size, size * 0.9], {
        colour: brightGold,
        seed,
        cuts: 12,
        rough: 0.15,
        strokes: 0,
        base: 1,
      });
  }),

  'Iron Ore': fitted(pen => {
    const vein = lodes('rust', [176, 78, 44], 1.2, 24, 0.2);
    rock(pen, 0, 2, [41, 44], { colour: tones([92, 92, 98], 0.45, 0.6), seed: 3, rough: 0.8, vein });
  }),

  'Jade Ore': fitted(cutJade),
  KunyuanEarthSoul: fitted(earthSoul),
  'Lead Ore': fitted(pen => {
    const colour: Tones = [
      [190, 202, 220],
      [104, 120, 146],
      [46, 54, 74],
    ];
    for (const [x, y, size, turn] of rows('0,-17,34,0.6 -19,14,36,0.75 21,17,32,0.5'))
      cube(pen, x, y, size, { colour, turn, seed: size, strokes: 1 });
  }),
  'Mithril Ore': fitted(pen => {
    const colour: Tones = [
      [255, 255, 255],
      [184, 206, 228],
      [58, 82, 116],
    ];
    const polished = { colour, rough: 0.08, strokes: 0, base: 1 };
    shining(pen, [176, 212, 255], own => {
      rock(own, -5, -3, [34, 41], { ...polished, seed: 8, cuts: 18 });
      rock(own, 26, 26, [17, 15], { ...polished, seed: 23, cuts: 14 });
    });
  }),

  MoonSoulJade: fitted(moonJade),
  Obsidian: fitted(obsidian),
  'Orichalcum Ore': fitted(pen => {
    // The first two cubes share size 22 and therefore the seed too; only place and turn tell them
    // apart. The smaller rear cubes come first and the front ones last.
    for (const [x, y, size, turn] of rows(
      '-25,-8,22,0.4 25,-6,22,0.9 0,-16,34,0.65 -19,17,32,0.75 20,18,30,0.5',
    ))
      cube(pen, x, y, size, { colour: brightGold, turn, seed: size, strokes: 1 });
  }),
  PrimordialChaosStone: fitted(chaos),
  'Quartz Ore': fitted(pen => {
    cluster(
      pen,
      tones([206, 208, 204], 0.85, 0.5),
      rows('-15,32,50,17,-0.36 17,32,44,16,0.4 -2,34,78,25,-0.02 10,36,36,14,0.16'),
      { clear: 0.9 },
    );
    rock(pen, 0, 36, [38, 12], { colour: paleRock, seed: 14 });
  }),
  'Silver Ore': fitted(silver),
  'Spirit Iron Ore': fitted(pen => {
    const vein = lodes('spirit', [128, 250, 250], 0.3, 25, 0.15);
    const colour = tones([70, 78, 90], 0.45, 0.6);
    shining(pen, [96, 220, 230], own => {
      rock(own, 0, 0, [31, 46], { colour, vein, seed: 11, rough: 0.8, base: 1, cuts: 13 });
    });
  }),

  'Spirit Jade': fitted(spiritJade),

  StarSand: fitted(starSand),
  TaisuImmortalCrystal: fitted(purest),
  TaiyiGoldEssence: fitted(goldDrop),
  'Tin Ore': fitted(pen => {
    cluster(
      pen,
      tones([186, 184, 174], 0.6, 0.5),
      rows('-18,36,50,22,-0.3 22,36,42,22,0.36 2,40,70,28,0.04'),
      { sides: 4, point: 0, tilt: 0.5, strokes: 1 },
    );
  }),
  'Zinc Ore': fitted(zinc),
};
