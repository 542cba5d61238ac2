/*
 * Builds town scenery by adding shapes straight to the given Solid; nothing is returned and no
 * state is shared. A wall comes from one ring of plan points, through which its faces, floor and
 * coping or battlements are placed. A tower is a masonry block with a hall from raiseHall on top.
 * The cart and the stall are laid out ten units to the given size and scaled as a whole. Tiles,
 * spokes and seams are coats that colour a surface by u and v, without geometry.
 */
import { type Point, rows } from '../ink/brush';
import { seeded } from '../ink/noise';
import { darker, lighter, mix, type Rgb } from '../ink/palette';
import { type HallStyle, masonry, raiseHall } from './hall';
import { TIMBER } from './props';
import type { Coat, Solid, Vec } from './Solid';

// Town scenery: walls, towers, trees, carts and stalls.

export interface WallStyle {
  /** Half its width and depth. */
  wide: number;
  deep: number;
  height: number;
  /** 1 is an ellipse; towards 0 it becomes a rectangle. */
  round?: number;
  stone: Rgb;
  /** A coping of tiles; without it the wall carries battlements. */
  tiles?: Rgb;
  /** Colour of the enclosed ground. */
  floor: Rgb;
}

/** An enclosing wall, centred on the origin. */
export function raiseWall(
  solid: Solid,
  { wide, deep, height, round = 0, stone, tiles, floor }: WallStyle,
): void {
  const corners: Point[] = [
    [-1, -1],
    [1, -1],
    [1, 1],
    [-1, 1],
  ];
  // Pushes a circle towards a square: with `round` at 0.5, a cosine of 0.25 becomes 0.5, while 1
  // stays 1. The sign is restored afterwards, since a negative number to a fractional power is
  // NaN.
  const square = (value: number) => Math.sign(value) * Math.abs(value) ** round;
  const plan = round
    ? Array.from({ length: 64 }, (_, i): Point => {
        const angle = (i / 64) * Math.PI * 2;
        return [square(Math.cos(angle)), square(Math.sin(angle))];
      })
    : corners;
  const count = plan.length;
  const thick = height * 0.34;
  /** A point on the wall, `inwards` from its outer face. */
  const on = (u: number, inwards: number, z: number): Vec => {
    // Rounding absorbs the fractional error in `u`, and the remainder sends u = 1 back to point 0,
    // which closes the ring.
    const [x, y] = plan[Math.round(u * count) % count];
    return [x * (wide - inwards), y * (deep - inwards), z];
  };
  const around = (coat: Coat, from: [inwards: number, z: number], to: [inwards: number, z: number]) =>
    solid.sheet((u, v) => on(u, from[0] + (to[0] - from[0]) * v, from[1] + (to[1] - from[1]) * v), count, 1, {
      coat,
      faceted: true,
    });
  solid.sheet(
    (u, v) => {
      const [x, y] = on(u, 0, 0);
      return [x * v, y * v, 0.2];
    },
    count,
    1,
    floor,
  );
  const face = tiles ? stone : masonry(stone, Math.round((wide + deep) * 1.2), 4);
  around(face, [0, 0], [0, height]);
  // Runs from top to bottom, the reverse of the outer face, so that the two sheets wind opposite
  // ways and this one faces the enclosed ground.
  around(face, [thick, height], [thick, 0]);
  if (tiles) {
    // A rectangle measures 4 * (wide + deep) around, so a tile with its gutter averages 1.25
    // units. The four sides get equal shares of `u`, which makes the tiles wider on the longer
    // sides.
    const tiled: Coat = u =>
      (u * (wide + deep) * 3.2) % 1 < 0.4 ? darker(tiles, 0.36) : lighter(tiles, 0.1);
    around(tiled, [-thick * 0.4, height], [thick / 2, height + thick * 0.9]);
    around(tiled, [thick / 2, height + thick * 0.9], [thick * 1.4, height]);
    return;
  }
  around(lighter(stone, 0.3), [0, height], [thick, height]);
  const gap = height * 0.42;
  for (let i = 0; i < count; i++) {
    const [a, b] = [on(i / count, 0, height), on((i + 1) / count, 0, height)];
    const length = Math.hypot(b[0] - a[0], b[1] - a[1]);
    // Fits whole merlons to the edge, at least one. With height 10 the gap is 4.2, so an edge of
    // 40 takes 10 of them, centred at 2, 6, 10 and so on.
    const many = Math.max(1, Math.round(length / gap));
    for (let k = 0; k < many; k++) {
      const t = (k + 0.5) / many;
      solid.at(
        {
          x: a[0] + (b[0] - a[0]) * t,
          y: a[1] + (b[1] - a[1]) * t,
          z: height,
          turn: Math.atan2(b[1] - a[1], b[0] - a[0]),
        },
        own => own.box(-gap * 0.28, 0, 0, gap * 0.56, gap * 0.3, gap * 0.5, lighter(stone, 0.16)),
      );
    }
  }
}

export interface TowerStyle extends HallStyle {
  /** Colour of the masonry base. */
  stone: Rgb;
  base: number;
  /** Leaves out the passage, for corner towers. */
  closed?: boolean;
}

/** A hall on a masonry base with a vaulted passage. */
export function raiseTower(solid: Solid, { stone, base, closed, ...style }: TowerStyle): void {
  const [w, d] = [style.width * 0.64, (style.depth ?? style.width * 0.56) * 0.72];
  solid.box(-w, -d, 0, w * 2, d * 2, base, masonry(stone, 14, 7), lighter(stone, 0.3));
  solid.box(-w * 1.03, -d * 1.04, base, w * 2.06, d * 2.08, base * 0.1, lighter(stone, 0.24));
  if (!closed) {
    const reach = base * 0.34;
    // Paints the passage on a flat panel, with x and z in units of `reach`. Up to 1.1 the sides
    // are straight; above, the distance from the arch's centre rounds them. With base 20, `reach`
    // is 6.8 and the dark opening is 11.7 wide and 13.3 high.
    const vault: Coat = (u, v) => {
      const [x, z] = [Math.abs(u - 0.5) * 2.6, (1 - v) * 2.6];
      const away = z < 1.1 ? x : Math.hypot(x, z - 1.1);
      return away < 0.86 ? [44, 36, 32] : away < 1.12 ? lighter(stone, 0.45) : stone;
    };
    // Keeps the panel slightly in front of the base, so that the two do not share a plane.
    const near = -d - 0.1;
    solid.flat(
      [-reach * 1.3, near, reach * 2.6],
      [reach * 1.3, near, reach * 2.6],
      [reach * 1.3, near, 0],
      [-reach * 1.3, near, 0],
      vault,
    );
  }
  // The hall stands on the ledge, whose top is at 1.1 * base. The spread comes last, so a terrace
  // set by the caller replaces the 0.
  solid.at({ z: base * 1.1 }, own => raiseHall(own, { terrace: 0, ...style }));
}

/** A leafy tree: a few round clumps on a trunk. */
export function raiseTree(solid: Solid, height: number, leaf: Rgb = [104, 142, 104], seed = 1): void {
  const random = seeded(`tree ${seed}`);
  solid.rod(
    [
      [0, 0, 0],
      [height * 0.03, 0, height * 0.25],
      [0, 0, height * 0.6],
    ],
    height * 0.045,
    [104, 78, 58],
    8,
  );
  for (const [x, z, r] of rows(
    '0.2,0.45,0.17 -0.21,0.47,0.18 0.02,0.42,0.17 0.13,0.62,0.17 -0.13,0.65,0.18 0.01,0.79,0.17',
  )) {
    // A clump draws twice, for its tone and then for its y. An extra draw or another order would
    // change the trees of existing seeds.
    const tone = mix(leaf, [160, 172, 106], random() * 0.5);
    solid.ball(x * height, (random() - 0.6) * 0.2 * height, z * height, r * height, tone, r * height * 0.8);
  }
}

/** A cart with its shafts on the ground, its load tied down under a cloth; it stands along x. */
export function raiseCart(solid: Solid, size: number): void {
  solid.at({ size: size / 10 }, own => {
    for (const y of [-2.7, 2.2]) {
      // The height equals the wheel's radius of 2.3, so the rim just touches the ground.
      own.at({ x: -0.6, y, z: 2.3, tilt: Math.PI / 2 }, wheel => {
        const spokes: Coat = (u, v) =>
          v < 0.26 ? TIMBER : (u * 8) % 1 < 0.3 ? darker(TIMBER, 0.2) : [220, 204, 166];
        for (const z of [-0.3, 0.3])
          wheel.turned(
            [
              [2.3, z],
              [0.01, z],
            ],
            spokes,
            28,
          );
        wheel.turned(
          [
            [2.3, -0.3],
            [2.3, 0.3],
          ],
          darker(TIMBER, 0.3),
          28,
        );
      });
      own.rod(
        [
          [-4, y, 3],
          [4, y, 3],
          [9, y * 0.8, 0.3],
        ],
        0.24,
        TIMBER,
        6,
      );
    }
    own.box(-4.6, -2.3, 2.9, 9, 4.6, 1.5, TIMBER, lighter(TIMBER, 0.2));
    const cloth: Coat = u => (Math.abs(((u * 4) % 1) - 0.5) < 0.07 ? [130, 86, 56] : [222, 202, 158]);
    own.sheet(
      (u, v): Vec => {
        const a = (v - 0.5) * Math.PI;
        const x = (u - 0.5) * 8.4;
        // Falls to 0 at both ends but stays nearly level between them: 2.85 at u = 0.25 and 2.9 in
        // the middle.
        const high = 2.9 * (1 - Math.abs(u * 2 - 1) ** 5) ** 0.5;
        return [x, Math.sin(a) * 2.2, 4.3 + Math.cos(a) ** 0.7 * high];
      },
      20,
      12,
      cloth,
    );
  });
}

/** A stall with baskets under an awning. */
export function raiseStall(solid: Solid, width: number, cloth: Rgb): void {
  solid.at({ size: width / 10 }, own => {
    for (const x of [-4.4, 4.4])
      for (const [y, high] of [
        [-2.4, 6],
        [2.4, 7.6],
      ])
        own.rod(
          [
            [x, y, 0],
            [x, y, high],
          ],
          0.18,
          TIMBER,
          6,
        );
    own.box(-4.2, -2, 0, 8.4, 2.6, 2.8, TIMBER, lighter(TIMBER, 0.3));
    const goods: Rgb[] = [
      [206, 112, 72],
      [232, 200, 116],
      [126, 156, 106],
    ];
    for (const [i, color] of goods.entries()) own.ball((i - 1) * 2.6, -0.8, 2.9, 1.1, color, 0.9);
    const seams: Coat = u => ((u * 6) % 1 < 0.09 ? darker(cloth, 0.4) : cloth);
    // The sine is 0 at both edges, so just the part between them hangs lower. The front edge lies
    // at y = -3.6 and z = 5.6, where the valance below starts; the two must move together.
    const sag = (u: number, v: number): Vec => [
      (u - 0.5) * 10.4,
      3 - v * 6.6,
      8 - v * 2.4 - Math.sin(v * Math.PI) * 0.4,
    ];
    own.sheet(sag, 12, 6, seams);
    own.sheet(
      (u, v) => [(u - 0.5) * 10.4, -3.6, 5.6 - v * 0.9 * (0.7 + 0.3 * Math.sin(u * 38))],
      24,
      1,
      lighter(cloth, 0.5),
    );
  });
}
