/*
 * Grows beards out of single painted strands. paintBeard chooses by the kind of beard which
 * patches to lay on jaw, chin and lip, and each patch hands grow a recipe for roots and falls.
 * Roots are front-view coordinates that head.at places in the picture; falls are added after that,
 * in the picture. The patches share hair.random, so one more or one less call shifts the hairs
 * that follow.
 */
import { clamp, lerp, type Pen, smooth } from './brush';
import type { Vector } from './Head';
import type { Hair } from './hair';
import type { Beard } from './Person';
import { curve3, paintStrand } from './strands';

/** A hair's root in front-view coordinates, and the offset of its tip in the picture. */
interface Growth {
  root: (random: () => number) => readonly [x: number, y: number];
  fall: (x: number, y: number) => readonly [dx: number, dy: number];
  count: number;
  /** How much the hairs bend out before they fall. */
  bend?: number;
}

function grow(pen: Pen, hair: Hair, { root, fall, count, bend = 0 }: Growth): void {
  const { random } = hair;
  const { head } = hair.scalp;
  // Sorting by height paints upper hairs first and lets lower ones overlap them. The index then
  // also runs the strands from wide and dark at the top to thin and light below.
  const hairs = Array.from({ length: count }, () => root(random)).sort((a, b) => a[1] - b[1]);
  for (const [i, [x, y]] of hairs.entries()) {
    const [px, py] = head.at(x, y, 1);
    const [dx, dy] = fall(x, y);
    const reach = lerp(0.7, 1.05, random());
    const sway = (random() - 0.5) * 0.14 * dy;
    const away = Math.sign(x) * bend;
    const way = curve3(
      [
        [px, py, 40],
        [px + dx * 0.22 + away, py + dy * 0.3 * reach, 44],
        [px + dx * 0.62 + away * 0.8 + sway, py + dy * 0.66 * reach, 36],
        [px + dx + sway * 0.6, py + dy * reach, 30],
      ],
      4,
    ) as Vector[];
    paintStrand(pen, way, {
      colour: hair.colour,
      width: lerp(1.9, 0.75, i / hairs.length) + random() * 0.4,
      light: lerp(0.35, 1, i / hairs.length) * (px > 6 ? 0.8 : 1),
      pressure: t => smooth(-0.1, 0.25, t) * smooth(1.02, 0.45, t),
      random,
    });
  }
}

/** Paints a beard hair by hair on lip, chin and jaw. */
export function paintBeard(pen: Pen, hair: Hair, beard: Beard): void {
  const { head } = hair.scalp;
  const w = head.features.mouthWidth;
  const mouth = head.mouthY;

  const moustache = (droop: number, thick: number): void =>
    grow(pen, hair, {
      count: 90 * thick,
      root: random => {
        const x = (random() < 0.5 ? -1 : 1) * lerp(1.5, w * 0.95, random());
        return [x, mouth - 5.2 + Math.abs(x) * 0.12 - random() * 2.4 * thick];
      },
      fall: x => [
        Math.sign(x) * lerp(w * 0.8, 5, clamp(Math.abs(x) / w)),
        lerp(3.5, droop, smooth(0.35, 1, Math.abs(x) / w)),
      ],
      bend: 1.5,
    });
  const chin = (reach: number, width: number, count: number): void => {
    grow(pen, hair, {
      count,
      root: random => {
        const x = (random() + random() - 1) * width;
        return [x, lerp(mouth + 13 + Math.abs(x) * 0.1, 78, random())];
      },
      // Subtracting the root's height lines up the tips: with reach 88, roots on the middle line
      // at 60 and 78 fall by 98 and 80, both to 158 before grow varies them. Outer hairs shrink to
      // 66%, which tapers the beard.
      fall: (x, y) => [-x * 0.5 + 2, (reach - (y - 70)) * lerp(1, 0.66, clamp(Math.abs(x) / width))],
      bend: 2,
    });
    grow(pen, hair, {
      count: 26,
      root: random => [(random() - 0.5) * 5, mouth + 8 + random() * 4],
      fall: x => [-x * 0.3, 9],
    });
  };
  const jaw = (reach: number): void =>
    grow(pen, hair, {
      count: 620,
      root: random => {
        // An exponent below 1 crowds the roots low on the face: a draw of 0.5 gives y 56, not 50.
        const y = lerp(24, 76, random() ** 0.7);
        return [
          (random() < 0.5 ? -1 : 1) *
            head.halfWidth(y) *
            lerp(0.99, lerp(0.93, 0.35, smooth(40, 72, y)), random() ** 1.6 * smooth(16, 52, y)),
          y,
        ];
      },
      fall: (x, y) => [-x * 0.2, lerp(6, reach, smooth(34, 74, y))],
      bend: 1,
    });

  if (beard === 'moustache') moustache(3, 0.9);
  if (beard === 'goatee') {
    chin(24, 8, 90);
    moustache(6, 0.8);
  }
  // The moustache comes last so that it hangs over the other hair.
  if (beard === 'short') {
    jaw(13);
    chin(17, 19, 160);
    moustache(9, 1.5);
  }
  if (beard === 'long') {
    chin(88, 13, 210);
    moustache(48, 1.1);
  }
  if (beard === 'full') {
    jaw(46);
    chin(74, 24, 330);
    moustache(34, 1.8);
  }
}
