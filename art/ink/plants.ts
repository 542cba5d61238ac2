import { oval, type Point } from './brush';
import {
  blob,
  contour,
  even,
  type Form,
  fadeOut,
  joined,
  type Knot,
  line,
  type Pen,
  type Profile,
  paint,
  shade,
  stations,
  strip,
  type Tones,
  tones,
  upon,
  wash,
} from './gongbi';
import { clamp, createNoise, fbm, seeded, smooth } from './noise';
import { darker, ink, mix, type Rgb } from './palette';

// Plants in the style of a herbal. Each part follows a curved path from its base to its tip.

/** A width profile that is widest at `peak` and tapers to the tip; `blunt` below 1 rounds both ends. */
export const outlineOf = (peak: number, blunt = 0.8): Profile => {
  const out = (blunt * (1 - peak)) / peak;
  const full = peak ** blunt * (1 - peak) ** out;
  return u => (clamp(u) ** blunt * (1 - clamp(u)) ** out) / full;
};

export interface LeafStyle {
  /** Full width at the widest point. */
  width: number;
  colour?: Tones;
  /** The underside, seen where a half is folded over. */
  back?: Tones;
  /** Position of the widest point, from base (0) to tip (1). */
  peak?: number;
  blunt?: number;
  /** Roll towards the left (-1) or right (1) half. Beyond that range one half folds over the other. */
  turn?: number | ((u: number) => number);
  /** Side veins on each half; none on grass. */
  veins?: number;
  /** How far a vein leans towards the tip. */
  lean?: number;
  teeth?: number;
  /** How far both halves extend behind the base, as in a heart-shaped leaf. */
  lobe?: number;
  /** Colour of a withered tip. */
  tip?: Rgb;
  /** Width of the outline. */
  line?: number;
}

const leafGreen: Tones = [
  [178, 194, 122],
  [96, 138, 84],
  [36, 76, 62],
];
const paleBack = tones([158, 176, 128], 0.4, 0.35);

/** A leaf with its veins along a curved midrib; colour gathers along midrib and veins and thins towards the edge. */
export function leaf(pen: Pen, way: readonly Point[], style: LeafStyle): void {
  const { width, colour = leafGreen, back = paleBack, peak = 0.4, blunt = 0.75, turn = 0, veins = 6 } = style;
  const { lean = 0.16, teeth = 0, lobe = 0, tip } = style;
  const count = teeth ? teeth * 6 : 30;
  const middle = stations(way, count);
  const profile = outlineOf(peak, blunt);
  const turned = typeof turn === 'function' ? turn : () => turn;
  const outlineWidth = style.line ?? 0.9;
  const half = (side: 1 | -1) => {
    const edge = middle.map(({ u, x, y, nx, ny }): Point => {
      const bite = teeth ? 0.8 + 0.28 * ((u * teeth) % 1) : 1;
      const reach = (width / 2) * profile(u) * bite * (1 - side * turned(u)) * side;
      // The lobes of a heart-shaped leaf extend behind the base.
      const hang = lobe * Math.sin(Math.PI * clamp(u / 0.45)) ** 0.8 * (1 - smooth(0.1, 0.5, u));
      return [x - nx * reach + ny * hang, y - ny * reach - nx * hang];
    });
    const net = middle.map(({ u, x, y }, i): Knot[] => [
      [x, y, u, 0],
      [edge[i][0], edge[i][1], u, 1],
    ]);
    const form: Form = {
      outline: [...middle.map(({ x, y }): Point => [x, y]), ...[...edge].reverse()],
      net,
      lines: [edge],
    };
    const mid = middle[count >> 1];
    const folded = 1 - side * turned(0.5) < 0;
    // The half that rises towards the light at the upper left is paler.
    const facing = (mid.nx * -0.55 + mid.ny * -0.83) * -side * (folded ? -1 : 1);
    return { form, folded, facing, side };
  };
  const halves = [half(-1), half(1)].sort((a, b) => Number(a.folded) - Number(b.folded));
  for (const { form, folded, facing } of halves) {
    const depthAt = (u: number, v: number) => {
      let depth = 0.36 - facing * 0.16 + 0.3 * Math.exp(-v * 3.2) + 0.22 * (1 - u) ** 3;
      if (veins) {
        const along = ((u - v * lean * 1.1) * (veins + 1)) % 1;
        depth += 0.2 * (1 - Math.abs(along)) ** 2 * (1 - v * 0.7) - 0.05;
      }
      return depth - 0.26 * smooth(0.45, 1, v);
    };
    const ripe = (u: number, v: number) => 0.75 * smooth(0.62, 1.05, u + 0.14 * v);
    paint(pen, form, (u, v) => {
      const green = shade(folded ? back : colour, depthAt(u, v));
      return tip ? mix(green, tip, ripe(u, v)) : green;
    });
    const inkColour = mix(ink, (folded ? back : colour)[2], 0.3);
    for (let i = 1; i <= veins; i++) {
      const from = i / (veins + 1.3);
      const way = [0, 0.45, 0.86].map((v): Point => {
        const goal = clamp(from + lean * v * (0.75 + v * 0.5), 0, 0.97);
        const k = middle.findIndex(({ u }) => u > goal) - 1;
        const at = k + (goal - middle[k].u) / (middle[k + 1].u - middle[k].u);
        const row = form.net[k];
        const next = form.net[Math.min(count, k + 1)];
        const place = (axis: 0 | 1) => {
          const a = row[0][axis] + (row[1][axis] - row[0][axis]) * v;
          const b = next[0][axis] + (next[1][axis] - next[0][axis]) * v;
          return a + (b - a) * (at - k);
        };
        return [place(0), place(1)];
      });
      line(pen, way, outlineWidth * 0.55, { color: inkColour, alpha: 0.62, press: fadeOut });
    }
    contour(pen, form, outlineWidth, { color: mix(ink, colour[2], 0.15) });
  }
  line(
    pen,
    middle.map(({ x, y }): Point => [x, y]),
    outlineWidth * 0.95,
    { color: mix(ink, colour[2], 0.25), press: fadeOut },
  );
}

export interface StemStyle {
  width: number;
  /** Fraction of the width that remains at the end. */
  end?: number;
  colour?: Tones;
  line?: number;
}

export const stemOf = (way: readonly Point[], { width, end = 0.6 }: StemStyle): Form =>
  strip(way, u => (width / 2) * (1 + (end - 1) * u), undefined, way.length * 6);

/** Cylindrical shading, with the highlight on the left or upper side. */
const round = (form: Form) => {
  const [a, , b] = form.net[form.net.length >> 1];
  const side = (b[0] - a[0]) * 0.6 + (b[1] - a[1]) * 0.8 > 0 ? 1 : -1;
  return (_: number, v: number) => 0.42 + 0.36 * v * side + 0.12 * v * v;
};

export function stem(pen: Pen, way: readonly Point[], style: StemStyle): void {
  const form = stemOf(way, style);
  wash(pen, form, style.colour ?? leafGreen, round(form));
  contour(pen, form, style.line ?? 1, { press: t => 0.75 + 0.25 * Math.sin(t * 9) });
}

export interface Limb {
  way: readonly Point[];
  width: number;
  /** Where it is thickest. */
  peak?: number;
}

/** A branching root with rings, wrinkles and hairs. */
export function root(pen: Pen, limbs: readonly Limb[], colour: Tones, seed = 1, hairs = 5): void {
  const random = seeded(`root ${seed}`);
  const noise = createNoise(seed);
  const forms = limbs.map(({ way, width, peak = 0.12 }, k) => {
    const knobs = (u: number, side: number) => 1 + 0.22 * fbm(noise, u * 7 + k * 9, side, 2);
    const body = (u: number) =>
      (width / 2) *
      Math.sin((Math.PI / 2) * clamp(u / peak)) ** 0.5 *
      (1 - 0.93 * smooth(peak, 1.02, u) ** 0.8);
    return strip(
      way,
      u => body(u) * knobs(u, 1),
      u => body(u) * knobs(u, 5),
      34,
    );
  });
  const whisker = (x: number, y: number, turn: number, length: number, width: number) => {
    const bend = (random() - 0.5) * 1.6;
    let [px, py, heading] = [x, y, turn];
    const way: Point[] = [[x, y]];
    for (let i = 0; i < 5; i++) {
      heading += bend * 0.3 + (random() - 0.5) * 0.7;
      // Roots gradually turn downwards.
      heading += (Math.PI / 2 - heading) * 0.12;
      px += (Math.cos(heading) * length) / 5;
      py += (Math.sin(heading) * length) / 5;
      if (Math.max(Math.abs(px), py) > 50) break;
      way.push([px, py]);
    }
    line(pen, way, width, {
      color: darker(colour[1], 0.42),
      press: t => (1 - t * 0.8) * (1 + 0.3 * Math.sin(t * 40)),
    });
  };
  for (const { way } of limbs) {
    const places = stations(way, 20);
    for (let i = 0; i < hairs; i++) {
      const { x, y, nx, ny } = places[Math.round(10 + random() * 9)];
      const side = random() < 0.5 ? -1 : 1;
      whisker(x, y, Math.atan2(nx, -ny) - side * (0.4 + random() * 0.5), 7 + random() * 9, 1);
    }
    const tip = places[19];
    for (const turn of [-0.35, 0.3])
      whisker(tip.x, tip.y, Math.atan2(tip.nx, -tip.ny) + turn, 9 + random() * 7, 1.3);
  }
  joined(pen, forms, form => wash(pen, form, colour, round(form)));
  forms.forEach((form, k) => {
    const rings = Math.round(limbs[k].width * 0.9) + 3;
    upon(pen, form.outline, () => {
      for (let i = 0; i < rings; i++) {
        const row = form.net[Math.min(30, Math.round(2 + (i / rings) ** 1.3 * 26 + random() * 2))];
        const [a, m, b] = row;
        const start = random() * 0.5;
        const end = start + 0.3 + random() * 0.5;
        const place = (t: number): Point => {
          const [p, q, s] = t < 0.5 ? [a, m, t * 2] : [m, b, t * 2 - 1];
          const sag = Math.sin(t * Math.PI) * limbs[k].width * 0.09;
          return [p[0] + (q[0] - p[0]) * s, p[1] + (q[1] - p[1]) * s + sag];
        };
        line(pen, [place(start), place((start + end) / 2), place(end)], 0.75, {
          color: darker(colour[2], 0.35),
          alpha: 0.75,
        });
      }
    });
  });
}

export interface BerryStyle {
  colour: Tones;
  size: number;
  /** Angle of the dried calyx; omit it to draw none. */
  eye?: number;
}

export function berry(pen: Pen, x: number, y: number, { colour, size, eye }: BerryStyle): void {
  const form = blob(oval(x, y, size, size * 0.96, 14), [x - size * 0.35, y - size * 0.42]);
  wash(pen, form, colour, (_, v) => 0.18 + 0.62 * v ** 1.6, 0.7);
  contour(pen, form, 1.05, { press: t => 0.65 + 0.5 * Math.sin(Math.PI * t) });
  if (eye === undefined) return;
  const [ex, ey] = [x + Math.cos(eye) * size * 0.55, y + Math.sin(eye) * size * 0.55];
  for (const turn of [-0.7, 0, 0.7])
    line(
      pen,
      [
        [ex, ey],
        [ex + Math.cos(eye + turn) * size * 0.34, ey + Math.sin(eye + turn) * size * 0.34],
      ],
      0.9,
      { press: fadeOut },
    );
}

/** A path that leaves (x, y) in the direction `turn` (0 points up, positive to the right) and bends by `bow`. */
export function shoot(x: number, y: number, length: number, turn: number, bow = 0): Point[] {
  return [0, 0.33, 0.66, 1].map((t): Point => {
    const side = bow * length * t * t;
    return [
      x + Math.sin(turn) * length * t + Math.cos(turn) * side,
      y - Math.cos(turn) * length * t + Math.sin(turn) * side,
    ];
  });
}

/** A path that coils towards its tip, like a young fern or a tendril; `curl` is the number of turns. */
export function crozier(x: number, y: number, length: number, turn: number, curl: number): Point[] {
  const way: Point[] = [[x, y]];
  const steps = 36;
  for (let i = 1; i <= steps; i++) {
    const t = i / steps;
    const heading = turn + curl * Math.PI * 2 * t ** 2.4;
    const step = (length / steps) * (1.5 - t);
    x += Math.sin(heading) * step;
    y -= Math.cos(heading) * step;
    way.push([x, y]);
  }
  return way;
}

export interface SprayStyle extends Omit<LeafStyle, 'width' | 'turn'> {
  /** Length of the largest leaf. */
  size: number;
  /** Leaf width as a fraction of its length. */
  slim?: number;
  count: number;
  /** Positions of the first and the last leaf along the path. */
  from?: number;
  to?: number;
  /** Angle between stem and leaf, in radians. */
  spread?: number;
  /** How far leaves hang (positive) or rise. */
  droop?: number;
  /** Two leaves at each node instead of one. */
  paired?: boolean;
  /** Size of the last leaf, as a fraction of `size`. */
  last?: number;
  seed?: number;
}

/** Slightly varied leaves along a stem, with the last one at its tip. */
export function spray(pen: Pen, way: readonly Point[], style: SprayStyle): void {
  const {
    size,
    slim = 0.42,
    count,
    from = 0.2,
    to = 1,
    spread = 1,
    droop = 0.15,
    paired,
    last = 0.6,
  } = style;
  const random = seeded(`spray ${style.seed ?? count}`);
  const places = stations(way, 60);
  for (let i = 0; i < count; i++) {
    const share = i / Math.max(1, count - 1);
    const { x, y, nx, ny } = places.find(({ u }) => u >= from + (to - from) * share - 1e-6)!;
    const heading = Math.atan2(-ny, -nx);
    const length = size * (1 - (1 - last) * share) * (0.92 + random() * 0.16);
    const closing = i === count - 1 && to >= 1;
    for (const side of paired && !closing ? [-1, 1] : [i % 2 ? 1 : -1]) {
      const turn = heading + (closing ? 0 : side * spread * (1 - 0.25 * share) * (0.9 + random() * 0.2));
      const bow = closing ? (random() - 0.5) * 0.2 : side * droop * (0.7 + random() * 0.6);
      leaf(pen, shoot(x, y, length, turn, bow), {
        ...style,
        width: length * slim,
        turn: closing ? 0 : side * (random() * 0.5 - 0.1),
      });
    }
  }
}

export interface HandStyle extends Omit<LeafStyle, 'width' | 'turn'> {
  size: number;
  slim?: number;
  count?: number;
  /** Where its middle leaflet points; 0 is up. */
  turn?: number;
  /** Angle from the first leaflet to the last, in radians. */
  spread?: number;
  /** How far the outer leaflets hang. */
  droop?: number;
}

/** A palmate leaf, like ginseng's. The middle leaflet is the longest and lies on top. */
export function hand(pen: Pen, x: number, y: number, style: HandStyle): void {
  const { size, slim = 0.42, count = 5, turn = 0, spread = 2.6, droop = 0.12 } = style;
  const order = Array.from({ length: count }, (_, i) => i / (count - 1) - 0.5).sort(
    (a, b) => Math.abs(b) - Math.abs(a),
  );
  for (const side of order) {
    const length = size * (1 - 0.75 * Math.abs(side));
    leaf(pen, shoot(x, y, length, turn + side * spread, Math.sign(side) * droop), {
      ...style,
      width: length * slim,
      turn: side * 0.4,
    });
  }
}

export interface WhorlStyle extends Omit<LeafStyle, 'width' | 'turn'> {
  size: number;
  slim?: number;
  count: number;
  /** 1 is seen from above, 0 from the side. */
  open?: number;
  spin?: number;
}

/** Leaves all round a stem, seen at a slant; the near ones are painted last. */
export function whorl(pen: Pen, x: number, y: number, style: WhorlStyle): void {
  const { size, slim = 0.36, count, open = 0.45, spin = 0 } = style;
  const order = Array.from({ length: count }, (_, i) => spin + (i / count) * Math.PI * 2).sort(
    (a, b) => Math.sin(a) - Math.sin(b),
  );
  for (const angle of order) {
    const [dx, dy] = [Math.cos(angle), Math.sin(angle) * open];
    const length = size * Math.hypot(dx, dy) ** 0.8;
    leaf(pen, shoot(x, y, length, Math.atan2(dx, -dy), Math.sign(dx) * 0.14), {
      ...style,
      width: size * slim * (0.7 + 0.3 * Math.abs(Math.sin(angle))),
      turn: Math.cos(angle) * 0.3,
    });
  }
}

/** A round lotus leaf seen at a slant, with veins from the stalk to the wavy rim. */
export function lotusLeaf(
  pen: Pen,
  x: number,
  y: number,
  [rx, ry]: readonly [number, number],
  colour: Tones,
): void {
  const edge = oval(x, y, rx, ry, 22).map(([px, py], i): Point => {
    const wave = 1 + 0.05 * Math.sin(i * 2.4) + 0.03 * Math.sin(i * 5);
    return [x + (px - x) * wave, y + (py - y) * wave + 0.04 * ry * Math.sin(i * 1.7)];
  });
  const middle: Point = [x, y - ry * 0.12];
  const under = blob(edge.map(([px, py]): Point => [px, py + ry * 0.12]));
  wash(pen, under, paleBack, () => 0.6);
  contour(pen, under, 1);
  const top = blob(edge, middle);
  const ribs = 13;
  wash(
    pen,
    top,
    colour,
    (u, v) => 0.8 - 0.62 * v ** 0.9 + 0.16 * Math.abs(Math.cos(u * ribs * Math.PI)) ** 6,
  );
  for (let i = 0; i < ribs; i++) {
    const [ex, ey] = top.outline[Math.round((i / ribs) * top.outline.length) % top.outline.length];
    const at = (t: number, bend = 0): Point => [
      middle[0] + (ex - middle[0]) * t + bend,
      middle[1] + (ey - middle[1]) * t + Math.abs(bend),
    ];
    line(pen, [middle, at(0.5, rx * 0.02), at(0.94)], 0.8, {
      color: mix(ink, colour[2], 0.3),
      press: fadeOut,
    });
  }
  contour(pen, top, 1);
}

export interface BladeStyle {
  width: number;
  colour?: Tones;
  back?: Tones;
  turn?: number;
  /** How high it rises before it bends over. */
  arch?: number;
  tip?: Rgb;
}

/** A blade of grass from its base to its tip, bent by its own weight. */
export function blade(pen: Pen, [x, y]: Point, [tx, ty]: Point, style: BladeStyle): void {
  const { arch = 0.3 } = style;
  const [cx, cy] = [x + (tx - x) * 0.22, y + (ty - y) * (0.5 + arch) - Math.abs(tx - x) * arch];
  const way = [0, 0.2, 0.4, 0.6, 0.8, 1].map((t): Point => {
    const [a, b, c] = [(1 - t) ** 2, 2 * t * (1 - t), t * t];
    return [a * x + b * cx + c * tx, a * y + b * cy + c * ty];
  });
  leaf(pen, way, { peak: 0.38, blunt: 0.5, veins: 0, line: 0.85, ...style });
  const { nx, ny } = stations(way, 2)[1];
  const hair = way
    .slice(1, 5)
    .map(([px, py]): Point => [px - nx * style.width * 0.2, py - ny * style.width * 0.2]);
  line(pen, hair, 0.45, { alpha: 0.45 });
}

/** A drop of water. The light is refracted to its lower right, opposite the source. */
export function dew(pen: Pen, x: number, y: number, size: number, colour: Tones, stretch = 1.5): void {
  const form = blob(
    [
      [x, y - size * stretch],
      [x + size * 0.45, y - size * 0.62],
      [x + size * 0.92, y + size * 0.12],
      [x + size * 0.62, y + size * 0.82],
      [x, y + size],
      [x - size * 0.62, y + size * 0.82],
      [x - size * 0.92, y + size * 0.12],
      [x - size * 0.45, y - size * 0.62],
    ],
    [x + size * 0.3, y + size * 0.38],
  );
  wash(pen, form, colour, (_, v) => 0.02 + 0.62 * v ** 2.2, 0.4);
  contour(pen, form, 0.9);
}

/** The cap of a bracket fungus, with growth rings around the stalk at `(x, y)`. */
export function cap(
  pen: Pen,
  [x, y]: Point,
  edge: readonly Point[],
  rings: readonly Rgb[],
  thickness = 4,
): void {
  const under = blob(edge.map(([px, py]): Point => [px, py + thickness]));
  contour(pen, under, 2, { alpha: 1 });
  wash(pen, under, tones([214, 190, 146], 0.5, 0.45), (_, v, px) => 0.3 + px / 200 + 0.3 * v ** 8);
  const top = blob(edge, [x, y]);
  const noise = createNoise(edge[0][0] + edge[0][1]);
  const wander = (u: number) => 1 + 0.07 * noise(Math.cos(u * 6.28) * 2 + 9, Math.sin(u * 6.28) * 2 + 9);
  const last = rings.length - 1;
  paint(pen, top, (u, v) => {
    const at = clamp(v * wander(u)) * last;
    const k = Math.min(last - 1, Math.floor(at));
    // Each ring is a little darker at its edge.
    const colour = mix(rings[k], rings[k + 1], smooth(0.45, 0.9, at - k));
    const away = 0.5 - 0.5 * Math.cos((u + 0.12) * 6.28);
    return darker(colour, 0.16 * smooth(0.5, 1, at - k) * (k < last - 1 ? 1 : 0) + 0.24 * away * v);
  });
  for (let k = 1; k < last; k++) {
    const ring = top.outline.map(([px, py], i): Point => {
      const share = k / last / wander(i / top.outline.length);
      return [x + (px - x) * share, y + (py - y) * share];
    });
    line(pen, [...ring, ring[0]], 0.7, {
      alpha: 0.6,
      press: t => 0.35 + 0.65 * Math.abs(Math.sin(t * 11 + k * 2)),
    });
  }
  contour(pen, top, 0.95, { press: even });
}
