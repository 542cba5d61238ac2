import type { Point } from './brush';
import { contour, type Form, type Pen, type Profile, strip, type Tones, type Wash, wash } from './gongbi';
import { smooth } from './noise';

// Man-made objects in the gongbi style: outlined forms and lathe-turned shapes.

/** A closed form, filled and outlined. */
export function solid(pen: Pen, form: Form, colour: Tones, depth: Wash, width = 2.2): Form {
  contour(pen, form, width, { alpha: 1, press: () => 1 });
  wash(pen, form, colour, depth);
  return form;
}

/** Cylindrical shading across a strip, with the highlight on the side that faces the upper left. */
export function rounded({ net }: Form): (v: number) => number {
  const [first] = net;
  const [left, right] = [first[0], first[first.length - 1]];
  const side = right[0] - left[0] + right[1] - left[1] > 0 ? 1 : -1;
  return v => {
    const across = v * side;
    const shine = smooth(0.3, 0, Math.abs(across + 0.4));
    return 0.3 + 0.5 * smooth(0.1, 1, across) + 0.16 * smooth(-0.6, -1, across) - 0.24 * shine;
  };
}

/** A shape turned around a straight axis, such as a rod, roll or vessel; `half` is its radius along the axis. */
export function turned(pen: Pen, from: Point, to: Point, half: number | Profile, colour: Tones): Form {
  const middle: Point = [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2];
  const form = strip([from, middle, to], typeof half === 'number' ? () => half : half, undefined, 24);
  for (const row of [form.net[0], form.net[form.net.length - 1]])
    form.lines.push(row.map((knot): Point => [knot[0], knot[1]]));
  const light = rounded(form);
  return solid(pen, form, colour, (_, v) => light(v));
}
