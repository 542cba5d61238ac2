/*
 * Builds scene props by adding turned profiles, boxes, rods, balls and sheets to a Solid the
 * caller supplies. Coordinates are local, with z up and negative y towards the viewer, so a caller
 * places a prop by wrapping the call in solid.at. Nothing here paints the final picture; small
 * canvases serve just as textures, read back through printed. Larger props reuse smaller ones,
 * such as post and blade, and irregular shapes draw on seeded random numbers, so equal arguments
 * give equal results.
 */
import type { Canvas } from '@napi-rs/canvas';
import { type Point, pts } from '../ink/brush';
import { seeded } from '../ink/noise';
import { cinnabar, css, darker, gold, lighter, mix, type Rgb } from '../ink/palette';
import { layer } from '../ink/texture';
import { write } from '../ink/words';
import { masonry } from './hall';
import type { Coat, Look, Solid, Vec } from './Solid';

// Props for sect scenes, each built at the origin.

export const STONE: Rgb = [200, 190, 166];
export const TIMBER: Rgb = [146, 102, 66];
export const BRONZE: Rgb = [150, 124, 78];
const STEEL: Rgb = [196, 204, 208];

/** Uses a canvas as a texture. */
export function printed(canvas: Canvas): Coat {
  const { width, height } = canvas;
  // Pixels are read once, here, so drawing on the canvas afterwards does not change the coat.
  // Alpha is dropped below, which is why the textures in this file fill their whole canvas first.
  const { data } = canvas.getContext('2d').getImageData(0, 0, width, height);
  return (u, v) => {
    // Without the clamp, u = 1 on a canvas 48 wide would give column 48, one past the last.
    const x = Math.min(width - 1, Math.max(0, Math.floor(u * width)));
    const y = Math.min(height - 1, Math.max(0, Math.floor(v * height)));
    const i = (y * width + x) * 4;
    return [data[i], data[i + 1], data[i + 2]];
  };
}

/** A strip of yellow paper with a spell in cinnabar. */
export const spell = (seed: number): Coat =>
  printed(
    layer(48, 96, ctx => {
      ctx.fillStyle = css([240, 208, 118]);
      ctx.fillRect(0, 0, 48, 96);
      ctx.strokeStyle = ctx.fillStyle = css(cinnabar);
      ctx.lineWidth = 4;
      ctx.lineCap = ctx.lineJoin = 'round';
      const random = seeded(`spell ${seed}`);
      ctx.beginPath();
      ctx.moveTo(12, 12);
      ctx.lineTo(36, 12);
      ctx.moveTo(24, 12);
      // Continues from the middle of the top bar through eight points. The sideways jitter of up
      // to 14 keeps x between 10 and 38, within the paper.
      for (let y = 22; y < 86; y += 8) ctx.lineTo(24 + (random() * 2 - 1) * 14, y);
      ctx.stroke();
      for (const y of [30, 52, 74]) ctx.fillRect(10, y + random() * 6, 28, 3);
    }),
  );

/** A round drum of stone: the base of altars, basins and platforms. Its top lies at `height`. */
export function drum(solid: Solid, radius: number, height: number, stone = STONE, top?: Coat): void {
  // The second limit keeps the rim of a tall drum slim: radius 20 and height 10 give min(2.4, 1) =
  // 1.
  const rim = Math.min(height * 0.24, radius * 0.05);
  // The block count follows the radius, so a block stays about seven units long on small and large
  // drums alike.
  solid.turned(
    [
      [radius, 0],
      [radius, height - rim],
    ],
    masonry(stone, Math.round(radius * 0.9), 2),
    56,
  );
  const edge: Point[] = [
    [radius, height - rim],
    [radius * 1.025, height - rim],
    [radius * 1.025, height],
    [radius * 0.94, height],
  ];
  solid.turned(edge, lighter(stone, 0.3), 56);
  solid.turned(
    [
      [radius * 0.94, height],
      [0.01, height],
    ],
    top ??
      ((u, v) => {
        const ring = v * 5;
        // Slabs per ring fall from 36 through 29, 22 and 15 to 8. At v = 1 the ring number reaches
        // 5 and the formula would give 1, so the lower limit holds it at 8.
        const way = u * Math.max(8, 36 - Math.floor(ring) * 7);
        const joint = ring - Math.floor(ring) < 0.06 || way - Math.floor(way) < 0.04;
        return joint ? darker(stone, 0.2) : lighter(stone, 0.16);
      }),
    56,
  );
}

/**
 * The profile has a side and a top but no underside, so the foot should rest on something. It
 * stands at z = 0 of the current frame; to raise it, wrap the call in solid.at.
 */
export function post(
  solid: Solid,
  x: number,
  y: number,
  height: number,
  radius: number,
  look: Look | Coat,
): void {
  solid.at({ x, y }, own =>
    own.turned(
      [
        [radius, 0],
        [radius, height],
        [0.01, height],
      ],
      look,
      14,
    ),
  );
}

/** A waving banner on a pole. */
export function standard(solid: Solid, height: number, cloth: Rgb = cinnabar, word = ''): void {
  post(solid, 0, 0, height, height * 0.012, TIMBER);
  solid.ball(0, 0, height, height * 0.025, gold);
  // The same 1 : 2.8 proportion as the 60 by 168 texture below, so lettering is not stretched.
  const [wide, long] = [height * 0.2, height * 0.56];
  solid.rod(
    [
      [-height * 0.02, 0, height * 0.95],
      [wide * 1.05, 0, height * 0.95],
    ],
    height * 0.01,
    TIMBER,
    6,
  );
  const cloths = layer(60, 168, ctx => {
    ctx.fillStyle = css(cloth);
    ctx.fillRect(0, 0, 60, 168);
    ctx.strokeStyle = css(lighter(cloth, 0.5));
    ctx.lineWidth = 3;
    ctx.strokeRect(5, 5, 50, 158);
    if (word) write(ctx, word, 30, 60, { size: 40, name: 'brush', color: [250, 236, 200] });
  });
  // The wave is multiplied by v, which keeps the top edge straight along the crossbar. The last
  // factor shortens the sides: at height 100 the middle hangs down to 39 and the corners to 44.6.
  solid.sheet(
    (u, v): Vec => [
      u * wide,
      Math.sin(v * 5 + u * 2.4) * height * 0.02 * v,
      height * 0.95 - v * long * (1 - 0.1 * Math.abs(u * 2 - 1)),
    ],
    8,
    12,
    printed(cloths),
  );
}

/**
 * Centred on the origin rather than standing on it, so the caller must lift it. Because it shines,
 * paintSolid uses its colour without light or shadow; it does not light its surroundings.
 */
export function lantern(solid: Solid, radius: number, shine: Rgb = [240, 128, 74]): void {
  solid.ball(
    0,
    0,
    0,
    radius,
    { coat: (u, _v) => ((u * 12) % 1 < 0.1 ? darker(shine, 0.3) : shine), shines: true },
    radius * 1.15,
  );
  for (const z of [-radius * 1.15, radius])
    solid.box(-radius * 0.4, -radius * 0.4, z, radius * 0.8, radius * 0.8, radius * 0.2, gold);
}

/** A straight sword, its point up. */
export function blade(solid: Solid, length: number, steel: Rgb = STEEL): void {
  // Half the width of the blade. The length counts from the pommel: a sword of 100 has its grip up
  // to 20, its guard up to 22 and steel for the remaining 78.
  const w = length * 0.045;
  const [grip, guard] = [length * 0.2, length * 0.22];
  solid.rod(
    [
      [0, 0, 0],
      [0, 0, grip],
    ],
    w * 0.6,
    darker(TIMBER, 0.4),
    8,
  );
  solid.ball(0, 0, 0, w * 0.9, gold);
  solid.box(-w * 2.2, -w * 0.6, grip, w * 4.4, w * 1.2, guard - grip, gold);
  // Two halves meet in a ridge that stands out towards the viewer at u = 0, and their different
  // tones make it visible.
  for (const side of [-1, 1])
    solid.sheet(
      (u, v): Vec => {
        // Full width up to v = 6/7, then a straight taper to nothing at the point.
        const half = w * Math.min(1, (1 - v) * 7);
        return [side * half * u, -w * 0.35 * (1 - u), guard + (length - guard) * v];
      },
      2,
      8,
      side < 0 ? lighter(steel, 0.4) : darker(steel, 0.14),
    );
}

/** A rack with swords and spears. */
export function armsRack(solid: Solid, width: number): void {
  const high = width * 0.62;
  const thick = width * 0.03;
  for (const x of [-width / 2, width / 2]) post(solid, x, 0, high, thick, TIMBER);
  for (const z of [high * 0.3, high * 0.86])
    solid.box(-width / 2, -thick, z, width, thick * 2, thick * 1.6, TIMBER);
  for (let i = 0; i < 5; i++) {
    const x = -width * 0.38 + i * width * 0.19;
    solid.at({ x, y: -thick * 2.4, z: high * 0.16, tilt: 0.1 }, own => {
      // Odd places hold swords and even ones spears, so five places give two swords and three
      // spears.
      if (i % 2) blade(own, width * 0.95);
      else {
        own.rod([[0, 0, 0] as Vec, [0, 0, width * 1.05] as Vec], thick * 0.5, darker(TIMBER, 0.2), 8);
        own.rod(
          [[0, 0, width * 1.02] as Vec, [0, 0, width * 1.09] as Vec, [0, 0, width * 1.25] as Vec],
          t => thick * 1.3 * (1 - t),
          STEEL,
          6,
        );
        // Covers the joint where the spearhead starts at 1.02 of the width.
        own.rod([[0, 0, width * 0.96] as Vec, [0, 0, width * 1.03] as Vec], thick * 1.2, cinnabar, 8);
      }
    });
  }
}

/** A table with slim legs. */
export function table(
  solid: Solid,
  width: number,
  depth: number,
  height: number,
  timber: Rgb = TIMBER,
): void {
  const thick = height * 0.12;
  const leg = thick * 0.8;
  // A box is placed by its lowest corner, so the far legs subtract their own thickness to keep the
  // four symmetrical.
  for (const x of [-width * 0.44, width * 0.44 - leg])
    for (const y of [-depth * 0.42, depth * 0.42 - leg])
      solid.box(x, y, 0, leg, leg, height - thick, darker(timber, 0.12));
  // Reaches 0.1 of thick into the table top, so no slit shows between them.
  solid.box(
    -width * 0.44,
    -depth * 0.4,
    height - thick * 2.1,
    width * 0.88,
    depth * 0.8,
    thick * 1.2,
    darker(timber, 0.2),
  );
  // The upper face lies exactly at height, which is where things on the table belong.
  solid.box(-width / 2, -depth / 2, height - thick, width, depth, thick, timber, lighter(timber, 0.12));
}

/** A cauldron on three legs, with a lid and two ears. */
export function cauldron(solid: Solid, radius: number, bronze: Rgb = BRONZE): void {
  const r = radius;
  for (let i = 0; i < 3; i++) {
    // The quarter turn back points the first leg at the viewer. The legs begin inside the belly,
    // which hides their upper ends.
    const angle = (i / 3) * Math.PI * 2 - Math.PI / 2;
    const [c, s] = [Math.cos(angle), Math.sin(angle)];
    solid.rod(
      [
        [c * r * 0.66, s * r * 0.66, r * 0.75],
        [c * r * 0.84, s * r * 0.84, r * 0.45],
        [c * r * 0.74, s * r * 0.74, r * 0.16],
        [c * r * 0.86, s * r * 0.86, 0],
      ],
      t => r * (0.19 - t * 0.07),
      bronze,
      10,
    );
  }
  const band = mix(bronze, [70, 96, 84], 0.5);
  // In the band, the two comparisons must differ for the lighter tone, so the pattern swaps at v =
  // 0.66: at u = 0 it is light at v = 0.6 and dark at v = 0.7.
  solid.turned(
    [
      [r * 0.2, r * 0.5],
      [r * 0.7, r * 0.58],
      [r * 0.95, r * 0.84],
      [r, r * 1.15],
      [r * 0.94, r * 1.4],
      [r * 0.9, r * 1.5],
    ],
    (u, v) =>
      v > 0.56 && v < 0.76 ? ((u * 16) % 1 < 0.5 !== v > 0.66 ? lighter(bronze, 0.24) : band) : bronze,
  );
  // Starts slightly below the mouth of the body and wider than it, so the lid closes over the
  // edge.
  solid.turned(
    [
      [r * 1.02, r * 1.48],
      [r * 1.02, r * 1.58],
      [r * 0.8, r * 1.72],
      [r * 0.4, r * 1.88],
      [r * 0.12, r * 1.94],
    ],
    lighter(bronze, 0.1),
  );
  solid.ball(0, 0, r * 2.02, r * 0.13, gold);
  for (const side of [-1, 1])
    solid.rod(
      Array.from({ length: 9 }, (_, i): Vec => {
        const a = (i / 8) * Math.PI;
        // Traces half a ring from z = 1.2 r to 1.8 r, bulging out to 1.26 r halfway up.
        return [side * (r * 0.92 + Math.sin(a) * r * 0.34), 0, r * 1.4 - Math.cos(a) * r * 0.3 + r * 0.1];
      }),
      r * 0.08,
      bronze,
      8,
    );
}

/** A plant: leaves that bend outwards from one root, and perhaps a flower. */
export function herb(solid: Solid, height: number, leaf: Rgb, flower?: Rgb, seed = 1): void {
  const random = seeded(`herb ${seed}`);
  const count = 5;
  for (let i = 0; i < count; i++) {
    // The jitter stays below one fifth of a circle, so leaves vary in spacing but keep their order
    // around the root.
    const turn = ((i + random() * 0.6) / count) * Math.PI * 2;
    const reach = height * (0.36 + random() * 0.24);
    const wide = height * 0.13;
    const up = height * (0.7 + random() * 0.35);
    // The leaf rises steeply, bends outwards and levels off at about 0.64 of up. Its width follows
    // a sine; the limit of 1 stops it from turning negative near the tip, which would cross the
    // edges over.
    solid.at({ turn }, own =>
      own.sheet(
        (u, v): Vec => [
          reach * v ** 1.5,
          (u * 2 - 1) * wide * Math.sin(Math.PI * Math.min(1, v * 0.9 + 0.12)),
          up * (v - 0.36 * v * v * v),
        ],
        2,
        5,
        i % 2 ? leaf : lighter(leaf, 0.2),
      ),
    );
  }
  if (!flower) return;
  solid.rod([[0, 0, 0] as Vec, [0, 0, height * 1.1] as Vec], height * 0.025, darker(leaf, 0.2), 5);
  solid.ball(0, 0, height * 1.14, height * 0.12, flower);
}

/** A fence of split wood from one post to the next. */
export function fence(solid: Solid, from: Point, to: Point, height: number): void {
  const length = Math.hypot(to[0] - from[0], to[1] - from[1]);
  // At least one span, so the division below is valid even when both ends coincide. A length of 50
  // at height 10 gives six spans and seven posts.
  const count = Math.max(1, Math.round(length / (height * 0.9)));
  const at = (t: number, z: number): Vec => [
    from[0] + (to[0] - from[0]) * t,
    from[1] + (to[1] - from[1]) * t,
    z,
  ];
  for (let i = 0; i <= count; i++) {
    const [x, y] = at(i / count, 0);
    post(solid, x, y, height * (i % 2 ? 0.94 : 1.04), height * 0.07, TIMBER);
  }
  // Each rail is a single straight rod from end to end, running through the posts between.
  for (const z of [height * 0.42, height * 0.78])
    solid.rod([at(0, z), at(1, z)], height * 0.045, lighter(TIMBER, 0.1), 6);
}

/** A rough standing stone. */
export function menhir(solid: Solid, height: number, stone: Rgb = [150, 156, 166], mark?: Rgb): void {
  const w = height * 0.17;
  // The height is the seed, so stones of equal height share the same bend, which alters just one
  // ring of the profile.
  const random = seeded(`menhir ${height}`);
  const bend = random() * 0.1 - 0.05;
  const coat: Coat = mark
    ? (u, v) => (Math.abs(u - 0.5) < 0.035 && v > 0.35 && v < 0.8 ? mark : stone)
    : stone;
  solid.turned(
    [
      [w * 1.15, 0],
      [w * 1.05, height * 0.3],
      [w * (0.96 + bend), height * 0.62],
      [w * 0.86, height * 0.86],
      [w * 0.45, height * 0.98],
      [0.01, height],
    ],
    { coat, faceted: true },
    6,
  );
}

/** A brick kiln, 47 units high, with its burning mouth facing the viewer. */
export function kiln(solid: Solid, clay: Rgb = [178, 116, 90]): void {
  solid.turned(pts('13,0 13.4,9 12,17 8,24 5.4,28 5,44'), masonry(clay, 16, 9), 40);
  solid.turned(pts('6,44 6,46.4 3,46.4'), darker(clay, 0.34), 24);
  // A half disc fanned out from its base: u sweeps the angle and v runs from the centre to the
  // arch. Its y stays between -13.6 and -13.5, in front of the widest wall radius of 13.4, so the
  // bricks do not hide the fire.
  solid.sheet(
    (u, v): Vec => {
      const a = Math.PI * u;
      return [-Math.cos(a) * 5.4 * v, -13.6 + 0.1 * v, 2 + Math.sin(a) * 9 * v];
    },
    16,
    4,
    {
      coat: (_u, v) => (v > 0.86 ? darker(clay, 0.4) : mix([255, 236, 160], [238, 108, 40], v)),
      shines: true,
    },
  );
}
