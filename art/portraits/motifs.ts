/*
 * Draws small woven motifs onto a canvas pen, either spread over cloth or strung along a band.
 * Each sign is drawn around the origin, and turned shifts and rotates the pen so that one drawing
 * serves many spots. scatter repeats a sign over a loose grid or hands over to patches, which sews
 * on three squares; threadAlong follows a line of points instead. Nothing here clips, so the
 * drawing runs past the cloth unless the caller confines it.
 */
import {
  css,
  curve,
  fadeOut,
  fillShape,
  ink,
  type Pen,
  type Point,
  points,
  type Rgb,
  scaled,
  swell,
} from './brush';
import type { Robe } from './Person';

/**
 * Translating before rotating turns the drawing about its own centre at (x, y); save and restore
 * keep the shifts from piling up.
 */
const turned = (pen: Pen, x: number, y: number, angle: number, paint: () => void): void => {
  pen.save();
  pen.translate(x, y);
  pen.rotate(angle);
  paint();
  pen.restore();
};

const arc = (x: number, y: number, radius: number, from: number, to: number): Point[] =>
  Array.from({ length: 15 }, (_, i) => {
    // Dividing by 14 for 15 points puts a point on both ends, so a full turn closes.
    const angle = from + ((to - from) * i) / 14;
    return [x + Math.cos(angle) * radius, y + Math.sin(angle) * radius];
  });

const signs: Record<Exclude<Robe['motif'], undefined>, (pen: Pen, style: string) => void> = {
  cloud: (pen, style) => {
    ink(pen, [...arc(-6, 0, 5, 2.4, 6.6), ...arc(3, -4, 6.5, 3.3, 7), ...arc(11, 1, 4, 4.4, 8)], 1.4, style);
    ink(pen, arc(-6, 0, 2.2, 0, 5), 1.1, style);
    ink(pen, arc(3, -4, 3, 0.5, 5.5), 1.1, style);
    ink(pen, curve(points([-14, 6, 0, 5, 20, 7])), 1.3, style);
  },
  plum: (pen, style) => {
    pen.fillStyle = style;
    for (let i = 0; i < 5; i++) {
      pen.beginPath();
      // Petals sit a fifth of a turn apart, the first straight up at (0, -4.6). An end angle of 7
      // is more than a full turn, so the whole circle is drawn.
      pen.arc(Math.sin(i * 1.2566) * 4.6, -Math.cos(i * 1.2566) * 4.6, 3, 0, 7);
      pen.fill();
    }
  },
  bamboo: (pen, style) => {
    ink(pen, curve(points([0, 16, 1, 0, 4, -14])), 1, style);
    for (const [x, y] of points([13, 3, 9, 12, -9, 9, 14, -8]))
      ink(
        pen,
        curve([
          [1, 0],
          [x * 0.5, y * 0.4 - 1],
          [x, y],
        ]),
        4.4,
        style,
      );
  },
  wave: (pen, style) => {
    for (const radius of [4, 7.5, 11]) ink(pen, arc(0, 6, radius, Math.PI, Math.PI * 2), 1.2, style, () => 1);
  },
  coin: (pen, style) => {
    ink(pen, arc(0, 0, 8, 0, Math.PI * 2), 1.4, style, () => 1);
    ink(pen, points([-3, -3, 3, -3, 3, 3, -3, 3, -3, -3]), 1.2, style, () => 1);
  },
  flame: (pen, style) => {
    for (const side of [-1, 1])
      ink(
        pen,
        curve([
          [0, 10],
          [side * 7, 2],
          [side * 2, -4],
          [side * 5, -13],
        ]),
        2.6,
        style,
        fadeOut,
      );
  },
  leaf: (pen, style) => {
    fillShape(pen, curve(points([0, 9, -5, 1, 0, -10, 5, 1, 0, 9])), style);
  },
  // Empty because scatter deals with patches before it looks here; the Record type still demands
  // the key.
  patch: () => {},
};

/** Woven motifs, scattered evenly over the cloth. */
export function scatter(pen: Pen, motif: Robe['motif'], colour: Rgb, random: () => number): void {
  if (motif === 'patch') patches(pen, colour, random);
  if (!motif || motif === 'patch') return;
  const style = css(colour, 0.26);
  for (let row = 0; row < 6; row++) {
    for (let column = -4; column <= 4; column++) {
      // Odd rows shift by 23, half a column, so the motifs interlock. Three random numbers go to
      // each motif, in the order x, y, angle; a seeded generator gives another picture if that
      // order changes.
      const x = column * 46 + (row % 2) * 23 + (random() - 0.5) * 6;
      turned(pen, x, 118 + row * 33 + (random() - 0.5) * 6, (random() - 0.5) * 0.5, () =>
        signs[motif](pen, style),
      );
    }
  }
}

function patches(pen: Pen, colour: Rgb, random: () => number): void {
  for (const [x, y, angle, tone] of [
    [-72, 152, 0.2, 0.72],
    [74, 196, -0.15, 1.12],
    [-44, 236, -0.3, 0.9],
  ]) {
    turned(pen, x, y, angle, () => {
      const size = 15 + random() * 4;
      const corners: Point[] = [
        [-size, -size * 0.8],
        [size, -size],
        [size * 0.9, size],
        [-size * 1.1, size * 0.9],
      ];
      fillShape(pen, corners, css(scaled(colour, tone)));
      corners.forEach((corner, i) => {
        const next = corners[(i + 1) % 4];
        // k runs 0.08, 0.24 and so on to 0.88: six stitches a side, the last ending at 0.95, short
        // of the corner.
        for (let k = 0.08; k < 1; k += 0.16) {
          const at = (t: number): Point => [
            corner[0] + (next[0] - corner[0]) * t,
            corner[1] + (next[1] - corner[1]) * t,
          ];
          const [a, b] = [at(k), at(k + 0.07)];
          ink(pen, [a, [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2], b], 1.5, 'rgba(50,40,34,0.7)', swell);
        }
      });
    });
  }
}

/** Woven lozenges between two threads along a band. */
export function threadAlong(pen: Pen, line: readonly Point[], colour: Rgb): void {
  for (const offset of [-5, 5]) {
    const thread = line.map(([x, y], i): Point => {
      const next = line[Math.min(line.length - 1, i + 1)];
      const before = line[Math.max(0, i - 1)];
      // At either end a point stands in for its own missing neighbour; where both neighbours
      // coincide, 1 avoids a division by zero.
      const length = Math.hypot(next[0] - before[0], next[1] - before[1]) || 1;
      return [x - ((next[1] - before[1]) / length) * offset, y + ((next[0] - before[0]) / length) * offset];
    });
    ink(pen, thread.slice(8), 1, css(colour, 0.85), () => 1);
  }
  // Carries the 9-unit spacing across segments. With segments 5 long, a lozenge falls at 0 in the
  // first and at 4 in the second, and none in the third, where 8 is past the end. A segment of no
  // length draws nothing.
  let walked = 0;
  for (let i = 9; i < line.length - 1; i++) {
    const [x, y] = line[i];
    const [nx, ny] = line[i + 1];
    const length = Math.hypot(nx - x, ny - y);
    for (; walked < length; walked += 9) {
      const at = walked / length;
      turned(pen, x + (nx - x) * at, y + (ny - y) * at, Math.atan2(ny - y, nx - x), () =>
        fillShape(pen, points([-2.8, 0, 0, -1.9, 2.8, 0, 0, 1.9]), css(colour, 0.85)),
      );
    }
    walked -= length;
  }
}
