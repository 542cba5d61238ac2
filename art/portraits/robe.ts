/*
 * Paints the neck, the robe with its under-layers, and whatever is worn over it. paintBust works
 * from back to front: collar lining, neck, the layers from innermost to outermost, then the
 * over-garment, so each step relies on covering the last. Edges are lists of points running
 * downwards; a panel or band joins one edge to the reverse of another, and paired edges need
 * equally many points. The whole robe shares one random generator, so the order of drawing also
 * decides how folds and fur fall.
 */
import {
  css,
  curve,
  even,
  fadeOut,
  fillShape,
  ink,
  lerp,
  mix,
  type Pen,
  type Point,
  type Rgb,
  scaled,
  smooth,
  soft,
  swell,
  within,
} from './brush';
import { neckTone } from './face';
import type { Head } from './Head';
import type { Robe } from './Person';

/**
 * Everything paintBust and its helpers need to know about one person's clothes and build. Lengths
 * are in picture units, and side is -1 on the left of the picture and 1 on the right.
 */
export interface RobeLook {
  colour: Rgb;
  /** The band along the opening, and the layers worn below it, from outside to inside. */
  band: Rgb;
  layers: readonly Rgb[];
  /** Half the width of the shoulders. */
  shoulders: number;
  /**
   * Half the width of the neck, as the outline runs from lean - n to lean + n.
   */
  neck: number;
  skin: Rgb;
  /** Shifts the chest against the head: the body is turned a little. */
  turn: number;
  /** Shoulder asymmetry: when the body turns right, the left shoulder looks broader. */
  aside: number;
  /**
   * Called once for each outer panel, clipped to it, and again for both panels of a coat.
   */
  pattern?: (pen: Pen, random: () => number) => void;
  /**
   * Receives the midline of the band, from the neck downwards.
   */
  bandPattern?: (pen: Pen, line: readonly Point[]) => void;
  over?: Robe['over'];
  overColour?: Rgb;
  /**
   * Shared by pattern, folds and fur; one extra call anywhere changes everything drawn after it.
   */
  random: () => number;
}

const INK: Rgb = [44, 34, 30];
/**
 * The y where the robe's edges end. The shading rectangles reach down to 320, so moving this below
 * that would leave bare strips.
 */
const FLOOR = 310;

/** Neck, chest and robe; the head is painted over them. */
export function paintBust(pen: Pen, head: Head, look: RobeLook): void {
  const { neck: n, shoulders: s, turn } = look;
  const collarSide = n + 7;
  const top = 83;
  // The top of the neck follows the head by only half its sideways shift, while its foot follows
  // turn; paintNeck bends between the two.
  const lean = head.view([0, 60, -10])[0] * 0.5;

  // The collar's lining shows behind the neck.
  for (const [layer, colour] of [look.band, ...look.layers].entries()) {
    // Each deeper layer is 4 narrower on either side and its rim 2 lower, so the rims of the
    // layers behind it stay visible above.
    const half = collarSide - layer * 4;
    const rim = top - 6 + layer * 2;
    const behind = curve([
      [turn - half, top + 8],
      [turn - half * 0.75, rim + 3],
      [turn, rim],
      [turn + half * 0.75, rim + 3],
      [turn + half, top + 8],
    ]);
    fillShape(pen, behind, css(scaled(colour, 0.6)));
    ink(pen, behind, 1.3, css(scaled(colour, 0.35), 0.9), even);
  }

  paintNeck(pen, head, look, lean);

  const shoulder = (side: number): Point[] => {
    // With s = 100 and aside = 0.1 the left shoulder reaches 110 and the right one 90; drop then
    // lowers the left by 1.2 and raises the right by as much.
    const reach = side * s * (1 - side * look.aside);
    const drop = side * look.aside * -12;
    return curve([
      [turn + side * (collarSide + 2), top + 8],
      [turn + reach * 0.42, 107 + drop * 0.4],
      [turn + reach * 0.7, 117 + drop * 0.7],
      [turn + reach * 0.91, 133 + drop],
      [turn + reach * 1.02, 162 + drop],
      [turn + reach * 1.08, 214],
      [turn + reach * 1.15, FLOOR],
    ]);
  };
  const outline = shoulder(-1);
  const other = shoulder(1);

  const count = look.layers.length;
  // Each edge starts beside the neck and crosses the middle near y 139, so the two sides overlap
  // on the chest. A greater depth moves it towards the neck and higher, which lets an under-layer
  // peep out.
  const opening = (side: number, depth: number): Point[] =>
    curve([
      [turn + side * (collarSide - depth * 0.55), top + 3],
      [turn + side * (collarSide - 5 - depth * 0.6), top + 17 - depth * 0.3],
      [turn + side * 3, 139 - depth],
      [turn - side * 34, 196 - depth],
      [turn - side * 74, FLOOR],
    ]);
  // Runs from the innermost layer down to 0, the robe itself; layer n is look.layers[n - 1]. With
  // two layers the order is layers[1], layers[0], robe, at depths 15, 7.5 and 0.
  for (let layer = count; layer >= 0; layer--) {
    const outer = layer === 0;
    const colour = outer ? look.colour : look.layers[layer - 1];
    const band = outer ? look.band : look.layers[layer - 1];
    const depth = layer * 7.5;
    const width = outer ? 17 : 13;
    // The right side comes second and so lies over the left where they cross.
    for (const side of [-1, 1]) {
      const edge = opening(side, depth);
      // Down the opening and back up the shoulder line, which gives one closed outline.
      const panel = edge.concat([...(side < 0 ? outline : other)].reverse());
      if (outer) paintPanel(pen, panel, side, look);
      else fillShape(pen, panel, css(colour));
      // The band is foreshortened where it curves around the neck.
      const border = edge.map(([x, y], i): Point => {
        const next = edge[Math.min(edge.length - 1, i + 1)];
        const before = edge[Math.max(0, i - 1)];
        // Neighbouring points may coincide; 1 then avoids a division by zero.
        const length = Math.hypot(next[0] - before[0], next[1] - before[1]) || 1;
        // For the outer band this grows from 5.1 at the neck to the full 17 at the twelfth point.
        const reach = width * lerp(0.3, 1, smooth(0, 12, i));
        return [
          x + (side * (next[1] - before[1]) * reach) / length,
          y - (side * (next[0] - before[0]) * reach) / length,
        ];
      });
      paintBand(pen, edge, border, band, side, look, outer);
    }
  }
  // Without a colour of its own the over-garment takes that of the band.
  const worn = look.overColour ?? look.band;
  if (look.over === 'leather') paintLeather(pen, look, worn);
  if (look.over === 'fur') paintFur(pen, look, worn);
  if (look.over === 'sash') paintSash(pen, look, worn);
  if (look.over === 'bib') paintBib(pen, look, worn);
  if (look.over === 'coat') {
    for (const [side, border] of [
      [-1, outline],
      [1, other],
    ] as const)
      paintCoat(pen, look, side, border, worn);
  }
}

/** A wide coat worn open over the robe, with a broad band along its edge. */
function paintCoat(pen: Pen, look: RobeLook, side: number, border: readonly Point[], colour: Rgb): void {
  const { turn, neck } = look;
  const edge = curve([
    [turn + side * (neck + 7), 91],
    [turn + side * (neck + 15), 112],
    [turn + side * 52, 152],
    [turn + side * 60, 214],
    [turn + side * 56, FLOOR],
  ]);
  // The shoulder line moves 3 outwards and 2 up, so that the coat covers the robe's outline.
  const panel = edge.concat([...border].reverse().map(([x, y]): Point => [x + side * 3, y - 2]));
  // The shadow lies just inside the coat's edge and falls on the robe, so it must be painted
  // before the coat.
  soft(pen, 4, () =>
    ink(
      pen,
      edge.map(([x, y]): Point => [x - side * 3, y + 3]),
      12,
      css([30, 20, 22], 0.4),
      even,
    ),
  );
  // Only the colour is replaced: the coat keeps the robe's shoulders, pattern and random
  // generator.
  paintPanel(pen, panel, side, { ...look, colour });
  const outer = edge.map(([x, y], i): Point => [x + side * 17 * lerp(0.35, 1, smooth(0, 12, i)), y + 1]);
  paintBand(pen, edge, outer, look.band, side, look, true);
}

/** The red bib of a small child. */
function paintBib(pen: Pen, { turn }: RobeLook, colour: Rgb): void {
  const shape = curve([
    [turn - 19, 110],
    [turn - 40, 138],
    [turn - 46, 180],
    [turn, 226],
    [turn + 46, 180],
    [turn + 40, 138],
    [turn + 19, 110],
    [turn, 117],
    [turn - 19, 110],
  ]);
  soft(pen, 3, () =>
    fillShape(
      pen,
      shape.map(([x, y]): Point => [x + 1, y + 4]),
      css([40, 20, 18], 0.4),
    ),
  );
  fillShape(pen, shape, css(colour));
  within(pen, shape, () => {
    soft(pen, 5, () =>
      ink(
        pen,
        [
          [turn + 44, 120],
          [turn + 46, 170],
          [turn + 10, 226],
        ],
        18,
        css(scaled(colour, 0.5), 0.8),
        () => 1,
      ),
    );
    // Drawn inside the clip, so only the inner half of this trim shows, about 3.5 wide.
    ink(pen, shape, 7, css([226, 182, 98]), () => 1);
  });
  ink(pen, shape, 1.5, css(scaled(colour, 0.35)), () => 1);
  for (let i = 0; i < 5; i++) {
    pen.beginPath();
    // Five discs, a fifth of a turn apart. Neighbouring centres are about 9.4 apart, less than two
    // radii of 5.4, so the discs merge; the centre, 8 away from each, keeps the bib's colour.
    pen.arc(turn + Math.sin(i * 1.2566) * 8, 160 - Math.cos(i * 1.2566) * 8, 5.4, 0, 7);
    pen.fillStyle = css([244, 206, 130]);
    pen.fill();
  }
}

/** A guard of lapped leather plates on one shoulder, held by a strap. */
function paintLeather(pen: Pen, { shoulders: s, turn }: RobeLook, colour: Rgb): void {
  const strap = curve([
    [turn - s * 0.5, 114],
    [turn - 8, 176],
    [turn + s * 0.62, 262],
  ]);
  ink(pen, strap, 15, css(scaled(colour, 0.35)), () => 1);
  ink(pen, strap, 12, css(scaled(colour, 0.85)), () => 1);
  // From the lowest plate to the highest, so each laps over the one below. In the middle the top
  // plate ends near 147 while the next begins at 136.
  for (let k = 2; k >= 0; k--) {
    const y = 110 + k * 25;
    const left = turn - s * (1 + k * 0.07);
    const right = turn - s * 0.42 - k * 2;
    const shape = curve([
      [right, y - 6],
      [lerp(left, right, 0.5), y - 2 + k * 3],
      [left - 3, y + 22],
      [left - 1, y + 45],
      [lerp(left, right, 0.45), y + 37],
      [right + 3, y + 25],
      [right, y - 6],
    ]);
    soft(pen, 2.5, () =>
      fillShape(
        pen,
        shape.map(([x, py]): Point => [x + 2, py + 4]),
        css([30, 20, 18], 0.4),
      ),
    );
    // The top plate is mixed 16% lighter, the next 8%, and the lowest keeps its colour.
    fillShape(pen, shape, css(mix(colour, [255, 226, 190], 0.08 * (2 - k))));
    within(pen, shape, () =>
      soft(pen, 4, () =>
        ink(
          pen,
          curve([
            [left, y + 42],
            [lerp(left, right, 0.5), y + 34],
            [right, y + 22],
          ]),
          16,
          css(scaled(colour, 0.35), 0.75),
          () => 1,
        ),
      ),
    );
    ink(pen, shape, 1.7, css(scaled(colour, 0.3)), () => 1);
    for (const t of [0.2, 0.5, 0.8]) {
      pen.beginPath();
      // The studs rise from y + 30.6 to y + 23.4 towards the chest, in step with the plate's
      // slanting lower edge.
      pen.arc(lerp(left, right, t) + 2, y + 33 - t * 12, 2, 0, 7);
      pen.fillStyle = css([206, 176, 120]);
      pen.fill();
    }
  }
}

/** Fur round the collar, hair by hair. */
function paintFur(pen: Pen, { turn, neck, random }: RobeLook, colour: Rgb): void {
  for (const side of [-1, 1]) {
    const line = curve([
      [turn + side * (neck + 16), 92],
      [turn + side * (neck + 20), 112],
      [turn + side * 27, 146],
      [turn + side * 8, 182],
    ]);
    // A blurred, darker ground under the hairs, so that gaps between them don't show the robe.
    soft(pen, 3, () => ink(pen, line, 34, css(scaled(colour, 0.78)), t => lerp(0.75, 1, t)));
    for (let i = 0; i < 1500; i++) {
      const t = random();
      // random() stays below 1, so the index stays inside the line.
      const [x, y] = line[Math.floor(t * (line.length - 1))];
      const angle = random() * Math.PI * 2;
      const from = random() * 15;
      const reach = from + 4 + random() * 4;
      const a: Point = [x + Math.cos(angle) * from, y + Math.sin(angle) * from];
      // The tip is turned 0.3 radians further than the root and sinks 2.5, so the hairs curl and
      // droop instead of standing out like spokes.
      const b: Point = [x + Math.cos(angle + 0.3) * reach, y + Math.sin(angle + 0.3) * reach + 2.5];
      // Hairs towards the upper left get lighter and those towards the lower right darker, more so
      // the further out they start; that rounds the collar.
      const light = 0.86 + 0.2 * random() - 0.12 * (Math.cos(angle) + Math.sin(angle)) * (from / 15);
      ink(
        pen,
        [a, [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2 - 0.8], b],
        2.2,
        css(scaled(colour, light), 0.8),
        fadeOut,
      );
    }
  }
}

/** A broad cloth from one shoulder across the chest. */
function paintSash(pen: Pen, { shoulders: s, turn }: RobeLook, colour: Rgb): void {
  const upper = curve([
    [turn + s * 0.36, 104],
    [turn + 6, 160],
    [turn - s * 0.5, 226],
    [turn - s, 276],
  ]);
  const lower = curve([
    [turn + s * 0.78, 121],
    [turn + s * 0.42, 190],
    [turn - s * 0.14, 262],
    [turn - s * 0.5, FLOOR],
  ]);
  // Both edges are built from four points, so upper[i] and lower[i] match; the folds below depend
  // on this.
  const shape = upper.concat([...lower].reverse());
  soft(pen, 3, () =>
    fillShape(
      pen,
      shape.map(([x, y]): Point => [x + 1, y + 5]),
      css([30, 20, 18], 0.4),
    ),
  );
  fillShape(pen, shape, css(colour));
  within(pen, shape, () => {
    for (const t of [0.2, 0.42, 0.66, 0.86]) {
      // A fold lies at the share t between the edges. The sine sways it sideways by up to 5% of
      // the distance, so that the folds aren't parallel copies.
      const fold = upper.map(
        ([x, y], i): Point => [lerp(x, lower[i][0], t + Math.sin(i * 0.4) * 0.05), lerp(y, lower[i][1], t)],
      );
      soft(pen, 2, () =>
        ink(
          pen,
          fold.map(([x, y]): Point => [x + 2, y + 3]),
          8,
          css(scaled(colour, 0.55), 0.5),
          swell,
        ),
      );
      ink(pen, fold, 1.3, css(scaled(colour, 0.4), 0.85), fadeOut);
    }
  });
  for (const line of [upper, lower]) ink(pen, line, 1.6, css(scaled(colour, 0.35)), () => 1);
}

function paintNeck(pen: Pen, head: Head, look: RobeLook, lean: number): void {
  const { neck: n, turn } = look;
  const shape: Point[] = curve([
    [lean - n, 30],
    [lean - n * 0.98, 62],
    [lerp(lean, turn, 0.6) - n * 0.96, 88],
    [turn - n * 1.4, 108],
    [turn - n - 27, 122],
    [turn, 190],
    [turn + n + 27, 122],
    [turn + n * 1.4, 108],
    [lerp(lean, turn, 0.6) + n * 0.96, 88],
    [lean + n * 0.98, 62],
    [lean + n, 30],
  ]);
  const tone = neckTone(look.skin);
  fillShape(pen, shape, css(tone));
  within(pen, shape, () => {
    // Green and blue drop more than red, which keeps the shadow warm: (200, 150, 120) becomes
    // (144, 90, 67.2).
    const dark = css([tone[0] * 0.72, tone[1] * 0.6, tone[2] * 0.56], 0.75);
    // The jaw shades the neck, more so on the side away from the light.
    soft(pen, 4, () => {
      pen.beginPath();
      const [x, y] = head.flat([0, 62, 20]);
      // Follows the jaw by 70% of its sideways position and sits 8 further right, the side away
      // from the light.
      pen.ellipse(x * 0.7 + 8, y + 6, n * 1.5, 32, -0.2, 0, Math.PI * 2);
      pen.fillStyle = dark;
      pen.fill();
      ink(
        pen,
        [
          [lean + n, 50],
          [lean + n, 90],
          [turn + n * 1.5, 112],
        ],
        13,
        dark,
        even,
      );
    });
    for (const side of [-1, 1]) {
      ink(
        pen,
        curve([
          [lean + side * n * 0.72, 84],
          [turn + side * n * 0.42, 104],
          [turn + side * 5, 121],
        ]),
        1.2,
        css([150, 92, 72], 0.5),
        swell,
      );
      ink(
        pen,
        curve([
          [turn + side * 5, 124],
          [turn + side * n, 120],
          [turn + side * n * 2, 117],
        ]),
        1.3,
        css([150, 92, 72], 0.55),
        fadeOut,
      );
    }
  });
  // Drawn after the clip, which would otherwise cut away the outer half of the line.
  for (const side of [-1, 1]) {
    ink(
      pen,
      curve([
        [lean + side * n, 44],
        [lean + side * n * 0.98, 66],
        [lerp(lean, turn, 0.6) + side * n * 0.97, 90],
        [turn + side * n * 1.4, 108],
      ]),
      1.4,
      css([92, 56, 44], 0.85),
      even,
    );
  }
}

function paintPanel(pen: Pen, panel: readonly Point[], side: number, look: RobeLook): void {
  const { colour, turn, random } = look;
  // The same sided reach as in shoulder, so the folds stay on their own panel when one shoulder is
  // broader.
  const s = look.shoulders * (1 - side * look.aside);
  fillShape(pen, panel, css(colour));
  within(pen, panel, () => {
    const across = pen.createLinearGradient(turn - s, 90, turn + s, 250);
    across.addColorStop(0, css(mix(colour, [255, 250, 236], 0.28), 0.9));
    // Fully transparent near the middle, so the plain robe colour shows between the light upper
    // left and the dark lower right.
    across.addColorStop(0.45, css(colour, 0));
    across.addColorStop(1, css(scaled(colour, 0.55), 0.85));
    pen.fillStyle = across;
    pen.fillRect(turn - s * 1.3, 60, s * 2.6, 260);
    // The pattern comes before the folds, whose washes then darken it along with the cloth.
    look.pattern?.(pen, random);
    // Each fold is one line with a wash on its lower side, as on silk paintings.
    const folds: [points: Point[], wash: number][] = [
      [
        [
          [side * s * 0.86, 152],
          [side * s * 0.74, 186],
          [side * s * 0.72, 240],
          [side * s * 0.78, FLOOR],
        ],
        20,
      ],
      [
        [
          [side * s * 0.55, 124],
          [side * s * 0.42, 160],
          [side * s * 0.2, 214],
          [side * s * 0.02, 290],
        ],
        15,
      ],
      [
        [
          [side * s * 0.72, 178],
          [side * s * 0.56, 200],
          [side * s * 0.36, 238],
          [side * s * 0.24, 300],
        ],
        12,
      ],
    ];
    for (const [points, wash] of folds) {
      const line = curve(
        points.map(([x, y]): Point => [turn + x + (random() - 0.5) * 9, y + (random() - 0.5) * 9]),
      );
      soft(pen, wash * 0.32, () =>
        ink(
          pen,
          line.map(([x, y]): Point => [x + wash * 0.42, y + 2]),
          wash,
          css(scaled(colour, 0.5), 0.42),
          swell,
        ),
      );
      ink(pen, line, 1.5, css(mix(INK, colour, 0.25), 0.75), fadeOut);
    }
  });
  ink(pen, panel, 1.7, css(mix(INK, colour, 0.15), 0.85), () => 0.9);
}

function paintBand(
  pen: Pen,
  edge: readonly Point[],
  border: readonly Point[],
  colour: Rgb,
  side: number,
  look: RobeLook,
  outer: boolean,
): void {
  const shape = edge.concat([...border].reverse());
  // Pairs the points by index, so border must have as many as edge; both callers derive it from
  // edge by map.
  const middle = edge.map(([x, y], i): Point => [(x + border[i][0]) / 2, (y + border[i][1]) / 2]);
  soft(pen, 2.5, () =>
    fillShape(
      pen,
      shape.map(([x, y]): Point => [x + 1.5, y + 3]),
      css([40, 26, 22], 0.35),
    ),
  );
  fillShape(pen, shape, css(colour));
  within(pen, shape, () => {
    // Set in picture coordinates rather than along the band, so both sides share one light.
    const light = pen.createLinearGradient(-50, 90, 40, 210);
    light.addColorStop(0, css([255, 250, 238], 0.28));
    light.addColorStop(0.5, css([255, 250, 238], 0));
    light.addColorStop(1, css([40, 26, 24], 0.28));
    pen.fillStyle = light;
    pen.fillRect(-200, 60, 400, 260);
    // Only the right band is shaded near the neck, as it faces away from the light.
    if (side > 0) soft(pen, 3, () => ink(pen, middle.slice(0, 14), 16, css([40, 26, 24], 0.25), fadeOut));
    // Under-layers stay plain. The pattern is painted inside the clip and before the edge lines,
    // so it can't spill over them.
    if (outer) look.bandPattern?.(pen, middle);
  });
  for (const line of [edge, border]) ink(pen, line, 1.2, css(mix(INK, colour, 0.3), 0.85), () => 1);
}
