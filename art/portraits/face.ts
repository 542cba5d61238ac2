/*
 * Paints a face in layers on a canvas: toned skin and its outline, then wrinkles, nose, mouth,
 * eyes and brows, with marks and ears as separate calls. Shapes are laid out in flat face
 * coordinates, where x is 0 in the middle and y grows downwards, and the head object turns them
 * into places on the canvas. Paired parts are written once and mirrored by a side of -1 or 1. One
 * look object carries colours, sex, age and the random source through the steps. Later layers
 * cover earlier ones, so the order of calls decides what stays visible.
 */
import {
  clamp,
  css,
  curve,
  even,
  fadeIn,
  fadeOut,
  fillShape,
  hill,
  ink,
  lerp,
  mix,
  type Pen,
  type Point,
  pointAt,
  type Rgb,
  scaled,
  smooth,
  soft,
  swell,
  within,
} from './brush';
import type { Head } from './Head';
import type { Features } from './Person';

/**
 * The features are expected to be adapted to the age already; the painters here use them as they
 * are, and only a few strengths depend on age through the other fields.
 */
export interface FaceLook {
  features: Features;
  skin: Rgb;
  /** Colour of brows and beard. */
  hair: Rgb;
  female: boolean;
  /** 0 for a child, 1 for an adult. */
  grown: number;
  /** 0 smooth, 1 deeply lined. */
  lines: number;
  lipColour: Rgb;
  /** Height of the hairline, where the hair casts a soft shadow on the forehead. */
  hairline: number;
  /** Stubble instead of hair on the head. */
  shaven: boolean;
  /** Strength of the shadow that a shaved beard leaves, 0 to 1. */
  stubble: number;
  /**
   * Each draw advances a sequence that hair and robe painting also use, so adding or dropping one
   * draw here changes the strokes painted afterwards.
   */
  random: () => number;
}

/**
 * The dark end of the line colours. Most lines use the softer SEPIA or a mixture of both, while
 * the upper lid line and the lashes use this colour unmixed.
 */
const INK: Rgb = [44, 30, 26];
const SEPIA: Rgb = [116, 66, 50];

/**
 * Skin must come first because it would cover everything else. Wrinkles follow at once, so that
 * nose, mouth, eyes and brows lie on top of the folds beside them. The returned outline is the one
 * the skin was painted with.
 */
export function paintFace(pen: Pen, head: Head, look: FaceLook): Point[] {
  const outline = head.paintSkin(pen, skinTone(head, look));
  paintOutline(pen, outline, look);
  paintLines(pen, head, look);
  paintNose(pen, head, look);
  paintMouth(pen, head, look);
  for (const side of [-1, 1]) {
    paintEye(pen, head, look, side);
    paintBrow(pen, head, look, side);
  }
  return outline;
}

/**
 * Prepares the colours once and returns a function that gives the skin colour at one place. The
 * tints are applied one after another, each on the result of the last, so their order affects the
 * colour.
 */
function skinTone(head: Head, look: FaceLook) {
  const { features: f, skin } = look;
  // Blue and green lose more than red, which makes the shadow warm and not grey: a skin of [240,
  // 200, 170] gives about [199, 145, 115].
  const shade: Rgb = [skin[0] * 0.83, skin[1] * 0.725, skin[2] * 0.675];
  const glow: Rgb = mix(skin, [255, 248, 234], 0.55);
  const blush: Rgb = [skin[0] * 0.97, skin[1] * 0.76, skin[2] * 0.72];
  const eyeX = f.eyeGap / 2 + f.eyeWidth / 2;
  return (x: number, y: number, light: number, edge: number): Rgb => {
    // Distance from the middle replaces x, so one formula tints both cheeks and both eyelids.
    const ax = Math.abs(x);
    let colour = mix(shade, skin, smooth(-0.05, 0.62, light));
    colour = mix(colour, glow, 0.75 * smooth(0.72, 1, light));
    // The blush is strongest 33 units from the middle and 19 below the eye line. With a rouge of
    // 0.8 its share there is 0.5 * 0.8 = 0.4, and it fades smoothly around that point.
    colour = mix(colour, blush, 0.5 * f.rouge * hill(ax - 33, y - head.eyeY - 19, 13, 9));
    colour = mix(colour, blush, 0.4 * hill(ax, y - head.noseBase + 5, 8, 5));
    colour = mix(colour, blush, (look.female ? 0.5 : 0.12) * hill(ax - eyeX - 3, y - head.eyeY + 5, 15, 5));
    // On a shaven head the grey of the stubble ends near the hairline. Beyond 30 units from the
    // middle that edge sinks by 0.8 per unit, so at 40 units it lies 8 lower, towards the temples.
    // With hair on the head, a shadow below the hairline takes its place.
    if (look.shaven)
      colour = mix(
        colour,
        [104, 98, 98],
        0.3 * smooth(look.hairline + 5, look.hairline - 6, y + Math.max(0, ax - 30) * -0.8),
      );
    else colour = mix(colour, shade, 0.5 * smooth(look.hairline + 17, look.hairline, y));
    colour = mix(colour, shade, 0.55 * smooth(0.55, 0.1, edge));
    if (look.stubble) {
      // Three masks multiplied together: the first starts around the base of the nose, the second
      // drops to 0 at the middle of the mouth to keep the lips free, and the third leaves 15
      // percent at a spot on the cheek beside the mouth.
      const grown =
        smooth(head.noseBase - 4, head.noseBase + 16, y + ax * 0.25) *
        (1 - hill(ax, y - head.mouthY, f.mouthWidth * 0.7, 4.5)) *
        (1 - 0.85 * hill(ax - 25, y - head.mouthY + 6, 10, 11));
      // Darkens the colour reached so far and not the plain skin, so light and blush still show
      // through. A strength of 0.35 gives at most 0.34 * 0.35, about 0.12, of the dark tone.
      colour = mix(
        colour,
        [colour[0] * 0.66, colour[1] * 0.66, colour[2] * 0.68],
        0.34 * look.stubble * clamp(grown),
      );
    }
    return colour;
  };
}

function paintOutline(pen: Pen, outline: readonly Point[], look: FaceLook): void {
  // With hair on the head the crown needs no contour, so points at -40 and above are dropped. A
  // shaven head keeps the whole ring.
  const lower = outline.filter(([, y]) => look.shaven || y > -40);
  // The ring starts at the top left, so the part below the temples is one unbroken run.
  ink(pen, lower, 1.5, css(mix(SEPIA, INK, 0.35), 0.85), t => 0.55 + 0.45 * Math.sin(t * Math.PI * 3) ** 2);
}

function paintNose(pen: Pen, head: Head, look: FaceLook): void {
  const { noseWidth: w } = look.features;
  const base = head.noseBase;
  // A face seen straight on has a yaw of 0, whose sign would put all three ridge points on the
  // middle line; the fallback picks the positive side.
  const turn = Math.sign(head.pose.yaw) || 1;
  const line = css(SEPIA, 0.85);
  // The ridge shows only where the face turns away.
  const ridge = head.line(
    [
      [turn * 4.6, head.eyeY - 7],
      [turn * 3.9, head.eyeY + 3],
      [turn * 4.4, base - 14],
    ],
    8,
    true,
  );
  // The line gets stronger with the turn: opacity is 0.28 at a yaw of 0 and 0.48 at a yaw of 0.4
  // or -0.4.
  soft(pen, 0.5, () => ink(pen, ridge, 1.2, css(SEPIA, 0.28 + 0.5 * Math.abs(head.pose.yaw)), fadeOut));
  for (const side of [-1, 1]) {
    const wing = head.line(
      [
        [side * w * 0.98, base - 8],
        [side * w * 1.2, base - 3.6],
        [side * w * 1.02, base + 0.2],
        [side * w * 0.72, base + 0.1],
      ],
      8,
      true,
    );
    // The points run from the upper edge of the wing down to the base, so this pressure puts the
    // thickest part at the bottom, next to the nostril.
    ink(pen, wing, 1.25, line, fadeIn);
    const nostril = head.line(
      [
        [side * w * 0.74, base + 0.6],
        [side * w * 0.46, base - 0.9],
        [side * w * 0.2, base + 0.9],
      ],
      8,
      true,
    );
    ink(pen, nostril, 2.1, css(mix(SEPIA, INK, 0.5), 0.85));
  }
  const under = head.line(
    [
      [-w * 0.3, base + 0.9],
      [0, base + 2],
      [w * 0.3, base + 0.9],
    ],
    8,
    true,
  );
  ink(pen, under, 1, css(SEPIA, 0.6));
}

/**
 * Lays out three curves across the mouth and builds both lips against the same parting line. The
 * lips are filled softly first, and the sharp parting is drawn over them to hide the blurred seam.
 */
function paintMouth(pen: Pen, head: Head, look: FaceLook): void {
  const f = look.features;
  const y = head.mouthY;
  const w = f.mouthWidth;
  // Lifts the corners, since y grows downwards: a smile of 0.2 raises them by 0.52 units. The
  // middle of the mouth stays where it is, and a negative value pulls the corners down.
  const up = f.smile * 2.6;
  const full = f.lips;
  const parting: Point[] = [
    [-w, y - up],
    [-w * 0.55, y + 0.5 - up * 0.1],
    [-w * 0.2, y + 0.1],
    [0, y + 0.9],
    [w * 0.2, y + 0.1],
    [w * 0.55, y + 0.5 - up * 0.1],
    [w, y - up],
  ];
  // The middle point lies lower than its two neighbours, 2.9 against 3.7 times the fullness, which
  // makes the dip in the upper lip. The end points equal those of the parting, so the lip closes
  // to a point.
  const upper: Point[] = [
    [-w, y - up],
    [-w * 0.5, y - 2.3 * full - up * 0.3],
    [-w * 0.17, y - 3.7 * full],
    [0, y - 2.9 * full],
    [w * 0.17, y - 3.7 * full],
    [w * 0.5, y - 2.3 * full - up * 0.3],
    [w, y - up],
  ];
  const lower: Point[] = [
    [-w * 0.9, y - up * 0.8 + 0.4],
    [-w * 0.5, y + 3.9 * full],
    [0, y + 5.4 * full],
    [w * 0.5, y + 3.9 * full],
    [w * 0.9, y - up * 0.8 + 0.4],
  ];
  // Each lip outline runs along its own edge and back along this line reversed. Without the
  // reversal the shape would cross itself.
  const middle = head.line(parting);
  const strength = look.female ? 0.9 : 0.45;
  soft(pen, 0.55, () => {
    fillShape(
      pen,
      head.line(upper).concat([...middle].reverse()),
      css(scaled(look.lipColour, 0.86), strength),
    );
    fillShape(pen, head.line(lower).concat([...middle].reverse()), css(look.lipColour, strength * 0.9));
  });
  const shine = head.line([
    [-w * 0.42, y + 2.7 * full],
    [-w * 0.1, y + 3.2 * full],
    [w * 0.2, y + 2.9 * full],
  ]);
  soft(pen, 0.6, () => ink(pen, shine, 1.5, css([255, 232, 214], look.female ? 0.55 : 0.12)));
  // The cosine makes the line full in the middle and thin at a quarter and three quarters of its
  // length: 1.9 units against 1.9 * 0.45, about 0.86. The two smooth factors thin it again at the
  // corners.
  ink(
    pen,
    middle,
    1.9,
    css(mix(SEPIA, INK, 0.45), 0.95),
    t =>
      0.45 +
      0.55 * Math.abs(Math.cos(t * Math.PI * 2)) ** 0.7 * smooth(0, 0.1, t + 0.03) * smooth(0, 0.1, 1.03 - t),
  );
  // The shadow under the lower lip moves down with its fullness, so a fuller lip doesn't run into
  // it.
  const groove = head.line([
    [-w * 0.4, y + 8 * full],
    [0, y + 9.2 * full],
    [w * 0.4, y + 8 * full],
  ]);
  soft(pen, 0.8, () => ink(pen, groove, 1.6, css(SEPIA, 0.3)));
}

/**
 * Builds the eye from two lid curves that share their corner points. The white is filled first,
 * then iris, pupil, shadow and reflections are painted inside it, and the lid lines come last to
 * cover the clipped edge.
 */
function paintEye(pen: Pen, head: Head, look: FaceLook, side: number): void {
  const f = look.features;
  const { eyeWidth: w, eyeOpen: open } = f;
  // Here u runs from 0 at the inner corner to 1 at the outer one, and side mirrors it. The tilt
  // turns about u = 0.35: with a tilt of 2.5 the outer corner rises by about 1.6 and the inner one
  // sinks by about 0.9.
  const place = (u: number, dy: number): Point => [
    side * (f.eyeGap / 2 + u * w),
    head.eyeY + dy - f.eyeTilt * (u - 0.35),
  ];
  // Lowers the upper lid only. A lid of 0.1 and an opening of 10.4 give about 0.44 units, applied
  // in full near the middle and partly towards the sides.
  const droop = f.lid * open * 0.42;
  const upperPoints: Point[] = [
    place(-0.04, 3.2),
    place(0.08, 0.2 - open * 0.1),
    place(0.24, -open * 0.47 + droop * 0.7),
    place(0.43, -open * 0.61 + droop),
    place(0.66, -open * 0.53 + droop * 0.9),
    place(0.87, -open * 0.27 + droop * 0.4),
    place(1.03, open * 0.02),
  ];
  // First and last points repeat those of the upper lid. If they differ, the white gets a blunt
  // edge at the corner.
  const lowerPoints: Point[] = [
    place(-0.04, 3.2),
    place(0.14, 3 + open * 0.03),
    place(0.4, open * 0.36),
    place(0.68, open * 0.35),
    place(0.89, open * 0.2),
    place(1.03, open * 0.02),
  ];
  const upper = head.line(upperPoints);
  const lower = head.line(lowerPoints);
  const white = upper.concat([...lower].reverse());
  fillShape(pen, white, css([244, 236, 224]));
  within(pen, white, () => {
    // The mirroring in place would send the eyes in opposite directions; the extra side cancels
    // it. With a gaze of 1 the right iris sits at u = 0.67 and the left at 0.33, both moved
    // towards positive x.
    const [ix, iy] = head.at(...place(0.5 + side * head.pose.gaze * 0.17, -open * 0.12));
    // An iris is taller than the opening, so the lids cut it off. For an opening of 10 an adult's
    // is 11.4 high, while the lids are about 9.7 apart; a child's is slightly larger.
    const radius = lerp(open * 0.6, open * 0.57, look.grown);
    const narrow = 0.95;
    // Leaves its ellipse as the current path, so the fill and the stroke after it both apply to
    // the same disc.
    const disc = (r: number, dy = 0): void => {
      pen.beginPath();
      pen.ellipse(ix, iy + dy, r * narrow, r, 0, 0, Math.PI * 2);
    };
    disc(radius);
    // Dark at the top and light at the bottom, as if light passed through the iris from above.
    const depth = pen.createLinearGradient(0, iy - radius, 0, iy + radius);
    depth.addColorStop(0, css(scaled(f.iris, 0.35)));
    depth.addColorStop(0.55, css(scaled(f.iris, 0.8)));
    depth.addColorStop(1, css(mix(f.iris, [255, 226, 180], 0.35)));
    pen.fillStyle = depth;
    pen.fill();
    pen.lineWidth = 0.9;
    pen.strokeStyle = css(mix(INK, f.iris, 0.2), 0.9);
    pen.stroke();
    disc(radius * 0.46);
    pen.fillStyle = css([22, 15, 15]);
    pen.fill();
    // The lid casts a shadow on the eyeball; without it the eye seems to stare.
    soft(pen, 0.9, () =>
      ink(
        pen,
        upper.map(([x, y]): Point => [x, y + 1.2]),
        4.2,
        css([70, 44, 40], 0.5),
        even,
      ),
    );
    // The reflections are not mirrored: both eyes have the bright one at the upper left and the
    // faint one at the lower right, which suggests a single light source.
    const spark = radius * 0.24;
    pen.beginPath();
    pen.ellipse(ix - radius * 0.34, iy - radius * 0.3, spark, spark * 1.1, 0, 0, Math.PI * 2);
    pen.fillStyle = css([255, 253, 246], 0.95);
    pen.fill();
    pen.beginPath();
    pen.ellipse(ix + radius * 0.35, iy + radius * 0.42, spark * 0.55, spark * 0.5, 0, 0, Math.PI * 2);
    pen.fillStyle = css([255, 246, 230], 0.4);
    pen.fill();
    // The pink inner corner of the eye. It lies within the clip too, so it can't spill onto the
    // skin.
    const [cx, cy] = head.at(...place(0.01, 2.2));
    pen.beginPath();
    pen.ellipse(cx, cy, 2, 1.4, 0, 0, Math.PI * 2);
    pen.fillStyle = css([214, 130, 112], 0.6);
    pen.fill();
  });
  ink(pen, lower, 1.1, css(SEPIA, 0.75), t => 0.35 + 0.65 * smooth(0.3, 0.9, t));
  // Only a woman's lid line runs on past the corner of the eye.
  ink(
    pen,
    look.female ? head.line([...upperPoints, place(1.12, -open * 0.12)]) : upper,
    look.female ? 3 : 2.1,
    css(INK, 0.96),
    t => 0.3 + 0.7 * smooth(0.05, 0.45, t) * smooth(1.02, 0.8, t),
  );
  if (look.female) {
    for (const [u, reach] of [
      [0.78, 2.6],
      [0.88, 3.2],
      [0.97, 3.6],
    ]) {
      const root = pointAt(upper, u);
      // The outer direction is measured after projection, from a point beyond the corner, because
      // the turn of the head may move both. If the two fall on the same x, the side decides.
      const [ox] = head.at(...place(1.2, 0));
      const outward = Math.sign(ox - root[0]) || side;
      ink(
        pen,
        curve(
          [
            root,
            [root[0] + outward * reach * 0.6, root[1] - reach * 0.25],
            [root[0] + outward * reach, root[1] - reach * 0.8],
          ],
          4,
        ),
        1,
        css(INK, 0.85),
        fadeOut,
      );
    }
  }
  // The crease follows only about half of the droop, so a heavy lid comes closer to it. With an
  // opening of 10, a droop of 2 narrows the gap near the middle from about 4.3 to 3.3.
  const crease = head.line([
    place(0.08, -2.2 - open * 0.22),
    place(0.28, -open * 0.72 - 1.7 + droop * 0.4),
    place(0.5, -open * 0.84 - 2 + droop * 0.5),
    place(0.75, -open * 0.7 - 1.6 + droop * 0.5),
    place(1.02, -open * 0.28),
  ]);
  ink(pen, crease, 1, css(SEPIA, look.female ? 0.7 : 0.45));
}

function paintBrow(pen: Pen, head: Head, look: FaceLook, side: number): void {
  const f = look.features;
  // Frowning draws the inner end towards the nose: a gap of 26 and a frown of 0.2 give 13 - 1 -
  // 0.6 = 11.4 units from the middle.
  const inner = f.eyeGap / 2 - 1 - f.frown * 3;
  const y = head.eyeY - 17.5 + f.browDrop;
  const arc = head.line(
    [
      [side * inner, y + 0.9 + f.frown * 2.6 + f.browTilt * 0.1],
      [side * (inner + f.browLength * 0.3), y - f.browArch * 0.45 - f.browTilt * 0.1 + f.frown],
      [side * (inner + f.browLength * 0.66), y - f.browArch - f.browTilt * 0.85],
      [side * (inner + f.browLength), y + 1.2 - f.browTilt * 1.25],
    ],
    12,
  );
  // Relative thickness along the brow: 0.55 at the inner end, 1 from 0.4 to 0.6 of the length, and
  // 0.12 at the tip. The soft base and the scatter of the hairs both use it, so hairs start within
  // the brow.
  const width = (t: number): number => 0.55 + 0.45 * smooth(0, 0.4, t) - 0.88 * smooth(0.6, 1, t);
  soft(pen, 0.7, () => ink(pen, arc, f.browThick, css(look.hair, look.female ? 0.55 : 0.8), width));
  // A thicker brow needs more hairs to look filled: a thickness of 7 gives 88, one of 3.2 gives
  // 65.
  const hairs = Math.round(46 + f.browThick * 6);
  for (let i = 0; i < hairs; i++) {
    const t = i / hairs;
    const across = (look.random() - 0.5) * f.browThick * width(t) * 0.95;
    const [x, by] = pointAt(arc, t);
    // The hair points towards a place slightly further along the brow. Near the tip that place is
    // held at the end, and a distance of 0 is replaced by 1 to avoid dividing by zero.
    const [nx, ny] = pointAt(arc, Math.min(1, t + 0.14));
    const length = Math.hypot(nx - x, ny - by) || 1;
    // Hairs near the nose stand up most; from the middle of the brow outwards they lie almost
    // flat.
    const rise = lerp(2.2, 0.1, smooth(0, 0.5, t));
    const reach = lerp(4.5, 6, look.random());
    const tip: Point = [
      x + ((nx - x) / length) * reach,
      by + across * 0.6 + ((ny - by) / length) * reach - rise * 0.7,
    ];
    ink(
      pen,
      [[x, by + across], [(x + tip[0]) / 2, (by + across + tip[1]) / 2 - 0.3], tip],
      0.95,
      css(look.hair, 0.75),
      fadeOut,
    );
  }
}

/** Paints the wrinkles. */
function paintLines(pen: Pen, head: Head, look: FaceLook): void {
  const f = look.features;
  const deep = look.lines;
  // A fold is two strokes on the same line: a blurred one three times as wide at 28 percent of the
  // strength, then the thin line itself. The wide one gives the fold depth.
  const draw = (points: readonly Point[], width: number, strength: number, pressure = swell): void => {
    const line = head.line(points);
    soft(pen, 1.3, () => ink(pen, line, width * 3, css(SEPIA, strength * 0.28), pressure));
    ink(pen, line, width, css(SEPIA, strength), pressure);
  };
  if (deep <= 0) return;
  const base = head.noseBase;
  const mouth = head.mouthY;
  const far = f.eyeGap / 2 + f.eyeWidth;
  for (const side of [-1, 1]) {
    draw(
      [
        [side * (f.noseWidth + 3), base - 5],
        [side * (f.mouthWidth + 4), base + 7],
        [side * (f.mouthWidth + 6), mouth + 2],
      ],
      1.2,
      0.62 * deep,
      fadeOut,
    );
    draw(
      [
        [side * (f.mouthWidth + 2), mouth + 3],
        [side * (f.mouthWidth + 3.5), mouth + 11],
      ],
      1,
      0.4 * deep,
    );
    draw(
      [
        [side * (f.eyeGap / 2 + 2), head.eyeY + 7.5],
        [side * (f.eyeGap / 2 + 12), head.eyeY + 12.5],
        [side * (far - 4), head.eyeY + 10.5],
      ],
      1,
      0.5 * deep,
    );
    // The lines beside the eye fan out: the upper one rises by 3.5, the middle one is nearly level
    // and the lower one falls by 4.5.
    for (const [dy, fall] of [
      [-3, -3.5],
      [0.5, 0.5],
      [4, 4.5],
    ]) {
      draw(
        [
          [side * (far + 3), head.eyeY + dy],
          [side * (far + 9), head.eyeY + dy + fall],
        ],
        0.8,
        0.55 * deep,
        fadeOut,
      );
    }
    draw(
      [
        [side * 3.2, head.eyeY - 13],
        [side * 4, head.eyeY - 20],
      ],
      0.9,
      0.45 * deep,
    );
    draw(
      [
        [side * 38, head.eyeY + 24],
        [side * 34, mouth - 2],
        [side * 31, mouth + 9],
      ],
      0.9,
      0.13 * deep,
    );
  }
  // Forehead lines get shorter and fainter upwards: they reach 24, 20 and 16 units to each side,
  // and the top one has 0.6 of the full strength.
  for (const [i, y] of [-30, -36.5, -43].entries()) {
    const reach = 24 - i * 4;
    draw(
      [
        [-reach, head.eyeY + y + 1],
        [-reach * 0.4, head.eyeY + y - 1.2],
        [reach * 0.3, head.eyeY + y - 0.4],
        [reach, head.eyeY + y + 1.4],
      ],
      0.9,
      0.42 * deep * clamp(1.1 - i * 0.25),
    );
  }
}

/** Paints distinguishing marks, such as a scar, freckles or an ink stain. */
export function paintMarks(
  pen: Pen,
  head: Head,
  look: FaceLook,
  marks: { scar?: boolean; freckles?: boolean; inkStain?: boolean },
): void {
  if (marks.scar) {
    // The scar is on the side facing the viewer, through the brow and on below the eye.
    for (const part of [
      [
        [-33, head.eyeY - 31],
        [-30, head.eyeY - 20],
        [-26.5, head.eyeY - 9],
      ],
      [
        [-23.5, head.eyeY + 8],
        [-21, head.eyeY + 16],
        [-19.5, head.eyeY + 25],
      ],
    ] as Point[][]) {
      const line = head.line(part);
      // A red blur, a pale line and a thin dark edge, in this order. The edge is moved 1.2 units
      // to the right after projection, which makes the scar look raised.
      soft(pen, 1, () => ink(pen, line, 5, css([176, 92, 78], 0.55)));
      ink(pen, line, 2.8, css([246, 206, 184]));
      ink(
        pen,
        line.map(([x, y]): Point => [x + 1.2, y]),
        1,
        css([136, 62, 52], 0.9),
      );
    }
  }
  if (marks.freckles) {
    for (let i = 0; i < 46; i++) {
      // The sum of two random numbers favours the middle, so freckles crowd around the nose and
      // thin out towards 42 units on either side.
      const x = (look.random() + look.random() - 1) * 42;
      const [px, py] = head.at(x, head.eyeY + 17 + (look.random() - 0.5) * 15 - Math.abs(x) * 0.06, 0, true);
      pen.beginPath();
      // An end angle of 7 is more than a full turn of about 6.28, so the circle is complete.
      pen.arc(px, py, 0.6 + look.random() * 0.75, 0, 7);
      pen.fillStyle = css([160, 92, 58], 0.62);
      pen.fill();
    }
  }
  if (marks.inkStain) {
    const [x, y] = head.at(31, head.eyeY + 27);
    soft(pen, 0.5, () => {
      ink(
        pen,
        curve([
          [x - 7, y + 3],
          [x, y],
          [x + 8, y - 5],
        ]),
        6.5,
        css([44, 42, 54], 0.78),
      );
      ink(
        pen,
        curve([
          [x - 5, y + 8],
          [x + 2, y + 5],
          [x + 7, y + 2],
        ]),
        2.6,
        css([44, 42, 54], 0.6),
      );
    });
  }
}

/** The ear stands behind the cheek, so it is painted before the face. */
export function paintEar(pen: Pen, head: Head, look: FaceLook, side: number): void {
  const w = head.halfWidth(10);
  const place = (out: number, dy: number, z = -14): Point =>
    head.flat([side * (w - 3 + out), head.eyeY + dy, z]);
  // The curve starts and ends on the side of the head and is left open. Filling closes it, but the
  // contour drawn later has no line there, where the cheek will cover the join.
  const shell = curve(
    [
      place(-2, -8),
      place(4, -13),
      place(9.5, -10),
      place(10, 0),
      place(6.5, 12),
      place(4, 21),
      place(0, 23),
      place(-4, 17),
    ],
    8,
  );
  // The ear on the negative side gets the full light, the other one 86 percent.
  const lit = side < 0 ? 1 : 0.86;
  fillShape(pen, shell, css([look.skin[0] * lit, look.skin[1] * lit * 0.93, look.skin[2] * lit * 0.9]));
  within(pen, shell, () => {
    soft(pen, 1.5, () =>
      ink(pen, curve([place(2, -6), place(5, -2), place(3, 8), place(-2, 14)], 8), 6, css(SEPIA, 0.4)),
    );
  });
  ink(pen, shell, 1.3, css(mix(SEPIA, INK, 0.3), 0.85));
  ink(pen, curve([place(1, -7), place(5.6, -7), place(6, 1), place(3, 9)], 8), 0.9, css(SEPIA, 0.75));
  ink(pen, curve([place(0, 1), place(2.6, 4), place(1, 10)], 6), 0.8, css(SEPIA, 0.6));
}

export const neckTone = (skin: Rgb): Rgb => [skin[0] * 0.93, skin[1] * 0.83, skin[2] * 0.78];
