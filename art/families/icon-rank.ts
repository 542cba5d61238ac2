/*
 * Draws the portrait icons: `person` paints one bust around the origin, and the other helpers
 * combine it with an attribute. An attribute that belongs behind the figure is drawn first at full
 * size, then the pen is moved and shrunk and `person` covers what it overlaps. Those pen changes
 * stay in force for the rest of the drawing, except in `smaller`, which restores the pen.
 */
import type { Draw } from '../families';
import { cut, firm, gilt, piece, rod } from '../ink/boldForms';
import { type Point, pts } from '../ink/brush';
import { fitted } from '../ink/fitted';
import { blob, contour, even, fadeOut, line, type Pen, paint, strip, type Tones, tones } from '../ink/gongbi';
import { clamp } from '../ink/noise';
import { cinnabar, goldLight, mix, paper, type Rgb } from '../ink/palette';

// The ranks and offices of the sect, each as a bust with its attribute.

const silk = (pen: Pen, way: string, width: number, colour: Rgb): void => {
  // The wider stroke must come first: for width 6 it is 9 wide, which leaves a rim of 1.5 on both
  // sides of the colour.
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
  // The bust is built from back to front: robe, neck, collar, hair, face, beard, crown. Later
  // layers hide the edges of earlier ones, so moving a step changes what overlaps what.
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
  // One lapel gets its outline and colour before the next starts, so the second crosses over the
  // first with its outline intact.
  for (const way of ['-11,3 -6,14 3,26', '11,3 5,16 -5,30 -18,45']) {
    line(pen, pts(way), 9, { alpha: 1, press: even });
    line(pen, pts(way), 5.8, { color: collar, alpha: 1, press: even });
  }
  const locks = tones(hair, 0.35, 0.5);
  piece(pen, blob(pts('-8,-44 -7,-52 0,-55 7,-52 8,-44 0,-40')), locks, 3.4);
  piece(pen, blob(pts('-18,-16 -18.5,-29 -11,-39 0,-42 11,-39 18.5,-29 18,-16 13,-9 -13,-9')), locks, 3.4);
  const face = blob(pts('-14,-25 -7,-32 0,-29 7,-32 14,-25 14.6,-14 10,-4 3,1.4 -3,1.4 -10,-4 -14.6,-14'));
  contour(pen, face, 2.4, { color: [104, 66, 48], alpha: 1, press: () => 1 });
  // Shade grows towards the lower right: at v 0, the point 0,-15 gives -0.1, which is clamped, and
  // 8,-4 gives about 0.35.
  paint(
    pen,
    face,
    (_, v, x, y) => mix([253, 232, 204], [222, 164, 128], clamp(0.5 * v ** 3 + x / 32 + (y + 15) / 54 - 0.1)),
    0.3,
  );
  // Brow and eye are written for one half of the face; side -1 negates x to mirror them.
  for (const side of [-1, 1]) {
    const half = (way: string) => pts(way).map(([x, y]): Point => [x * side, y]);
    line(pen, half('2.6,-19 6.4,-21 11,-18.6'), 1.8, { alpha: 1, press: fadeOut });
    line(pen, half('3.4,-14 7,-15.4 10.6,-13.6'), 2.6, { alpha: 1 });
  }
  line(pen, pts('-0.4,-13 -1.4,-8.4 0.8,-8'), 0.9, { color: [150, 96, 70] });
  line(pen, pts('-3,-4.4 0,-3.6 3,-4.4'), 2, { color: cinnabar });
  // The beard starts at y -7 and therefore covers the mouth.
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
  // The pin is drawn before the band, so its middle disappears behind the crown.
  line(pen, pts('-16,-43 0,-44.6 17,-46.6'), 4.4, { alpha: 1, press: even });
  line(pen, pts('-15,-43 0,-44.6 16,-46.4'), 2, { color: crown[0], alpha: 1, press: even });
  const band = strip(pts('-8,-43 0,-41 8,-43'), () => 3);
  piece(pen, { ...band, lines: [[...band.outline, band.outline[0]]] }, crown, 3);
};

const elder = (pen: Pen): void => {
  // The staff is drawn before the pen changes and keeps its full size; the figure then shifts left
  // by 6 to make room.
  silk(pen, '37,50 37,10 38,-26 33,-38 25,-36 27,-28', 6, [150, 92, 50]);
  pen.translate(-6, 3);
  pen.scale(0.92, 0.92);
  person(pen, { robe: [96, 76, 120], hair: [214, 212, 206], beard: true });
};

const haloed =
  (style: PersonStyle) =>
  (pen: Pen): void => {
    // Points 0 and 40 coincide and close the ring. Its top at y -48 clears the topknot, whose y of
    // -55 becomes -41.3 after the scale of 0.86 and the shift of 6.
    const halo = Array.from(
      { length: 41 },
      (_, i): Point => [31 * Math.cos((i / 40) * Math.PI * 2), -17 + 31 * Math.sin((i / 40) * Math.PI * 2)],
    );
    line(pen, halo, 8.4, firm);
    line(pen, halo, 5, { color: [250, 204, 92], alpha: 1, press: () => 1 });
    pen.translate(0, 6);
    pen.scale(0.86, 0.86);
    person(pen, style);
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
  // Without the save and restore, the offsets and sizes of several figures would add up, and a
  // book drawn afterwards would shrink too.
  pen.save();
  pen.translate(x, y);
  pen.scale(size, size);
  person(pen, style);
  pen.restore();
};

const beforePeak = (pen: Pen): void => {
  piece(pen, cut(pts('6,46 14,-8 21,-14 29,-42 38,-16 43,-24 52,2 56,46')), tones([130, 170, 156], 0.6));
  pen.translate(-7, 4);
  pen.scale(0.9, 0.9);
  person(pen, { robe: [40, 92, 88], collar: goldLight });
};

const withLedger = (pen: Pen): void => {
  smaller(pen, -5, 4, 0.9, { robe: [128, 88, 60] });
  piece(pen, cut(pts('16,8 46,12 42,50 12,46')), tones([66, 92, 134], 0.5));
  piece(pen, cut(pts('31,17 39,18 37,36 29,35')), tones(paper), 2);
};

export const draw: Record<string, Draw> = {
  disciple_inner: fitted(pen => {
    pen.translate(0, 4);
    pen.scale(0.92, 0.92);
    person(pen, { robe: [64, 104, 146] });
    // The pen is still shrunk here, so the sash follows the figure's own coordinates along the hem
    // of the robe.
    silk(pen, '-20,46 0,43 20,46', 5, [126, 196, 160]);
  }),
  disciple_outer: fitted(withBroom),
  disciple_true: fitted(haloed({ robe: [172, 52, 40], collar: goldLight })),
  dizi: fitted(pen => {
    smaller(pen, -22, -4, 0.57, { robe: [108, 128, 136] });
    smaller(pen, 22, -4, 0.57, { robe: [164, 126, 88] });
    smaller(pen, 0, 10, 0.76, { robe: [44, 110, 90] });
  }),
  zhanglao: fitted(elder),
  sect_master: fitted(pen => person(pen, { robe: [214, 162, 62], collar: cinnabar })),
  supreme_elder: fitted(haloed({ robe: [92, 100, 132], hair: [214, 212, 206], beard: true })),
  holy_son: fitted(haloed({ robe: [236, 232, 220], collar: [126, 196, 160] })),
  peak_master: fitted(beforePeak),
  deacon: fitted(withLedger),
};
