/*
 * Adds a columned hall to a Solid as geometry with procedural colours, and can also paint it onto
 * a canvas. The terrace comes first, then the storeys from the ground up; the floor height and the
 * half sizes w and d carry over from one storey to the next. Joints, lattice and beams are not
 * modelled: coats compute them from (u, v) while pixels are shaded. Painting comes last, once the
 * solid is complete.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { darker, gold, lighter, mix, type Rgb } from '../ink/palette';
import { paintSolid, type SolidStyle } from './paintSolid';
import { raiseRoof } from './roof';
import { type Coat, Solid } from './Solid';

/**
 * Only width is required, and the other sizes default to shares of it: a width of 100 gives a
 * depth of 56, columns 30 high and a terrace of 10. A terrace of 0 leaves out the stonework and
 * its stair.
 */
export interface HallStyle {
  /** Width of the body between the outer columns; its depth; height of the columns of the lowest storey. */
  width: number;
  depth?: number;
  height?: number;
  storeys?: number;
  /**
   * Must be at least two, because the spacing divides by the number of bays, which is one less.
   */
  columns?: number;
  /** Height of the stone terrace under it. */
  terrace?: number;
  roof?: Rgb;
  wall?: Rgb;
  wood?: Rgb;
  /** How high the roof rises, as a share of the width. */
  pitch?: number;
  /** Columns only, without walls. */
  open?: boolean;
  /** Masonry without windows. */
  blind?: boolean;
  /** Warm light behind the windows. */
  lit?: boolean;
}

const STONE: Rgb = [196, 187, 164];

/** Courses of hewn stone. */
export const masonry =
  (stone: Rgb, blocks: number, courses: number) =>
  (u: number, v: number): Rgb => {
    const row = Math.floor(v * courses);
    // Odd rows shift by half a block, so upright joints do not line up from one course to the
    // next.
    const x = u * blocks + (row % 2) * 0.5;
    const inRow = v * courses - row;
    const joint = inRow < 0.1 || x - Math.floor(x) < 0.05;
    // Gives a block a repeatable tone without random state: row 1, block 2 yields (7 + 26) % 5 =
    // 3, which darkens it by 0.105.
    const worn = ((row * 7 + Math.floor(x) * 13) % 5) * 0.035;
    return joint ? darker(stone, 0.34) : darker(stone, worn);
  };

/** A stone terrace with a stair in front. */
export function raiseTerrace(
  solid: Solid,
  width: number,
  depth: number,
  height: number,
  stone = STONE,
): void {
  const [w, d] = [width / 2, depth / 2];
  const rim = height * 0.16;
  const coat = masonry(stone, 12, 3);
  solid.box(-w, -d, 0, width, depth, height - rim, coat);
  solid.box(
    -w * 1.012,
    -d - w * 0.012,
    height - rim,
    width * 1.024,
    depth + w * 0.024,
    rim,
    lighter(stone, 0.28),
  );
  const steps = Math.max(3, Math.round(height / (width * 0.016)));
  const half = width * 0.1;
  const run = height * 1.25;
  // The boxes overlap instead of stacking: they start at the terrace front, and later ones are
  // lower but reach farther out. With five steps their tops lie at 0.8, 0.6, 0.4, 0.2 and 0 of the
  // height.
  for (let i = 0; i < steps; i++) {
    const z = (height * (steps - i - 1)) / steps;
    const out = (run * (i + 1)) / steps;
    solid.box(-half, -d - out, 0, half * 2, out, z, darker(stone, 0.12), lighter(stone, 0.3));
  }
  for (const side of [-1, 1]) {
    // The inner face lies at 1.12 - 0.14 = 0.98 of half, just inside the stair's edge, so no gap
    // opens beside the steps.
    const x = side * half * 1.12;
    const thick = half * 0.14;
    const wall = (dx: number) =>
      solid.flat(
        [x + dx, -d, height * 1.04],
        [x + dx, -d - run * 1.06, height * 0.1],
        [x + dx, -d - run * 1.06, 0],
        [x + dx, -d, 0],
        stone,
      );
    wall(-thick);
    wall(thick);
    solid.flat(
      [x - thick, -d, height * 1.04],
      [x + thick, -d, height * 1.04],
      [x + thick, -d - run * 1.06, height * 0.1],
      [x - thick, -d - run * 1.06, height * 0.1],
      lighter(stone, 0.32),
    );
  }
}

/** Latticed doors between the columns, a painted beam above them. */
const front = (
  bays: number,
  { wall, wood, lit, blind }: Required<Pick<HallStyle, 'wall' | 'wood' | 'lit' | 'blind'>>,
): Coat => {
  const pane = lit ? ([252, 214, 138] as Rgb) : lighter(wall, 0.2);
  const bar = darker(wood, 0.3);
  const beam = mix(wood, [46, 92, 92], 0.72);
  if (blind) return masonry(wall, bays * 3, 7);
  return (u, v) => {
    const bay = u * bays;
    const x = bay - Math.floor(bay);
    // v runs down from the beam to the floor.
    if (v < 0.2) return v > 0.07 && v < 0.13 && (bay * 4) % 1 > 0.3 ? mix(gold, beam, 0.2) : beam;
    // Two leaves per bay. With five bays, u = 0.43 gives bay 2.15, x 0.15 and leaf 0.3; at v = 0.4
    // that misses both bar tests below and shows the pane.
    const leaf = (x * 2) % 1;
    if (leaf < 0.07 || leaf > 0.93 || v < 0.25) return wood;
    if (v > 0.72)
      return v < 0.76 ? bar : v > 0.8 && v < 0.94 && leaf > 0.2 && leaf < 0.8 ? lighter(wood, 0.12) : wood;
    return (leaf * 5) % 1 < 0.28 || (v * 14) % 1 < 0.3 ? bar : pane;
  };
};

/** A Chinese hall at the origin, facing the viewer: terrace, columns, latticed doors and upturned eaves. */
export function raiseHall(solid: Solid, style: HallStyle): void {
  const {
    width,
    depth = width * 0.56,
    storeys = 1,
    columns = 6,
    terrace = width * 0.1,
    pitch = 0.24,
  } = style;
  const { height = width * 0.3, roof = [74, 90, 92], wood = [150, 62, 44], wall = [226, 212, 178] } = style;
  const { open = false, lit = false, blind = false } = style;
  if (terrace) raiseTerrace(solid, width * 1.26, depth + width * 0.26, terrace);
  let floor = terrace;
  let [w, d] = [width / 2, depth / 2];
  const bays = columns - 1;
  // From eight columns on, the narrower bays make the columns thinner.
  const thick = Math.min(width * 0.016, (width / bays) * 0.1);
  for (let storey = 0; storey < storeys; storey++) {
    const isLast = storey === storeys - 1;
    const high = storey ? height * 0.62 : height;
    const top = floor + high;
    // An open hall loses its walls on the ground storey only.
    if (!open || storey) {
      const coat = front(bays, { wall, wood, lit, blind });
      // Keeps side bays about as wide as front ones: five bays at the default depth give 2.8,
      // rounded to 3.
      const flank = front(Math.max(1, Math.round((bays * d) / w)), { wall, wood, lit, blind });
      const k = 0.97;
      const side = solid.flat(
        [-w * k, -d * k, top],
        [w * k, -d * k, top],
        [w * k, -d * k, floor],
        [-w * k, -d * k, floor],
        coat,
      );
      for (const s of [-1, 1])
        solid.flat(
          [s * w * k, -d * k, top],
          [s * w * k, d * k, top],
          [s * w * k, d * k, floor],
          [s * w * k, -d * k, floor],
          flank,
        );
      solid.flat(
        [w * k, d * k, top],
        [-w * k, d * k, top],
        [-w * k, d * k, floor],
        [w * k, d * k, floor],
        coat,
        side,
      );
    } else {
      solid.flat(
        [-w, d * 0.9, top],
        [w, d * 0.9, top],
        [w, d * 0.9, floor],
        [-w, d * 0.9, floor],
        darker(wall, 0.2),
      );
      solid.box(-w, -d, top - high * 0.16, width, thick * 2, high * 0.16, mix(wood, [46, 92, 92], 0.72));
    }
    if (!blind)
      for (let i = 0; i < columns; i++)
        for (const y of open && !storey ? [-d, d * 0.8] : [-d]) {
          const x = -w + (2 * w * i) / bays;
          solid.at({ x, y, z: floor }, () =>
            solid.turned(
              [
                [thick * 1.7, 0],
                [thick * 1.5, thick * 1.4],
                [thick, thick * 1.5],
                [thick, high],
              ],
              (_u, v) => (v < 0.6 ? STONE : wood),
              12,
            ),
          );
        }
    const over = width * (isLast ? 0.15 : 0.14);
    const rise = width * pitch * (isLast ? 1 : 0.62);
    const [nextW, nextD] = [w * 0.76, d * 0.74];
    // Width 100 with two storeys: the next half width is 38 and this eave reaches 64, so from is
    // 0.57. Then 64 × 0.57 = 36.5, just inside the next wall at 38 × 0.97 = 36.9.
    const from = isLast ? 0 : Math.max(nextW / (w + over), nextD / (d + over)) * 0.96;
    raiseRoof(solid, {
      wide: w + over,
      deep: d + over,
      eave: top - width * 0.012,
      rise: isLast ? rise : rise / (1 - from * 0.6),
      ridge: isLast ? w * 0.66 : 0,
      gable: isLast ? 0.42 : 0,
      from,
      tiles: roof,
      wood,
      crowned: isLast && storeys > 1,
    });
    // The next storey stands where the slope of this roof ends.
    floor = top + (isLast ? 0 : rise * 0.3);
    [w, d] = [nextW, nextD];
  }
}

/** Paints a hall with the centre of its floor plan at (x, y). */
export function hall(
  ctx: SKRSContext2D,
  { x, y, turn = 0, ...style }: HallStyle & SolidStyle & { turn?: number },
): void {
  // The turn goes into the geometry, so the light keeps its fixed direction however the hall is
  // rotated.
  const solid = new Solid().at({ turn }, own => raiseHall(own, style));
  paintSolid(ctx, solid, { ...style, x, y });
}
