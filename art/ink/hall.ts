/*
 * Paints a hall from the ground up, in canvas pixels. The terrace comes first, then for every
 * storey its front and its roof, while a running floor line climbs and the body narrows. An upper
 * storey is painted after the roof below it and covers part of it, so this order must stay. Most
 * sizes derive from the hall's width, with lower limits in pixels that keep lines visible on small
 * pictures. The shapes are drawn in callbacks given to `part`, which use the same coordinates as
 * the hall.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { brush, type Point, spline, trace } from './brush';
import { seeded } from './noise';
import { css, darker, gold, ink, lighter, mix, type Rgb } from './palette';
import { part } from './texture';

export interface HallStyle {
  /** Middle of the front at the ground, and the width of the body between the outer columns. */
  x: number;
  /**
   * The foot of the terrace; the stairs reach a little below it.
   */
  y: number;
  width: number;
  /** Height of the columns of the lowest storey. */
  height?: number;
  storeys?: number;
  /**
   * Must be at least 2, because the width is divided by the number of gaps between columns. The
   * default is 6, which makes five bays.
   */
  columns?: number;
  /** Height of the stone terrace under it, and how far stairs come forward. */
  terrace?: number;
  roof?: Rgb;
  wall?: Rgb;
  wood?: Rgb;
  /** How high the roof rises, as a share of the width of its storey. */
  pitch?: number;
  /** Columns only: one looks through. */
  open?: boolean;
  /** Warm light behind the windows. */
  lit?: boolean;
  seed?: string;
}

/** A Chinese hall seen from the front and a little from above: terrace, columns, latticed doors, swinging eaves. */
export function hall(ctx: SKRSContext2D, style: HallStyle): void {
  // A terrace of 0 is kept and leaves out both stone base and stairs; only a missing value gets
  // the default.
  const { x, width, storeys = 1, terrace = width * 0.1, seed = 'hall' } = style;
  const { height = width * 0.3, pitch = 0.3 } = style;
  // Below this width the ornaments on the ridge are left out.
  const small = width < 60;
  let floor = style.y;
  if (terrace) {
    paintTerrace(ctx, x, floor, width * 1.22, terrace, seed);
    floor -= terrace;
  }
  let body = width;
  for (let storey = 0; storey < storeys; storey++) {
    const high = storey ? height * 0.46 : height;
    // Passes the seed on with its default filled in. `style.width` stays the width of the whole
    // hall, while `body` is that of this storey.
    paintBody(ctx, { ...style, seed }, floor, body, high, storey === 0);
    const last = storey === storeys - 1;
    const upper = body * 0.7;
    // The eaves hang slightly below the top of the front and hide the seam. A roof with a storey
    // above it has a ridge 1.12 times as wide as that storey, and about half the rise of the top
    // roof.
    paintRoof(ctx, {
      x,
      eave: floor - high + width * 0.035,
      width: body * (1.36 - storey * 0.02),
      ridge: last ? body * 0.62 : upper * 1.12,
      rise: width * pitch * (last ? 1 : 0.52),
      color: style.roof ?? [74, 84, 84],
      crown: last && !small,
      seed: `${seed}${storey}`,
    });
    // Sets the next floor below the ridge just painted, so that no gap shows. With width 200, `y`
    // 300 and two storeys, the first floor is at 280, the eaves at 227 and the ridge at 195.8; the
    // second floor becomes 201.8.
    floor = floor - high - width * pitch * (last ? 1 : 0.42) + width * 0.035;
    body = upper;
  }
}

function paintTerrace(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  width: number,
  height: number,
  seed: string,
): void {
  const stone: Rgb = [186, 178, 158];
  const w = width / 2;
  const line = Math.max(0.8, width * 0.005);
  part(
    ctx,
    c => {
      c.fillStyle = css(stone);
      trace(c, [
        [x - w, y],
        [x - w * 0.985, y - height],
        [x + w * 0.985, y - height],
        [x + w, y],
      ]);
      c.fill();
      c.fillStyle = css(lighter(stone, 0.45));
      c.fillRect(x - w * 1.01, y - height, w * 2.02, height * 0.24);
      // Keeps the joints on the stone already painted; the lowest ones would otherwise run past
      // the foot.
      c.globalCompositeOperation = 'source-atop';
      c.strokeStyle = css(darker(stone, 0.5), 0.6);
      c.lineWidth = line;
      c.beginPath();
      const random = seeded(`terrace ${seed}`);
      for (let row = 1; row < 3; row++) {
        // The two courses start at 0.4 and 0.04 of the height above the foot, below the light top
        // slab.
        const ly = y - height * (0.76 - row * 0.36);
        c.moveTo(x - w, ly);
        c.lineTo(x + w, ly);
        for (let bx = x - w + random() * 20; bx < x + w; bx += width * (0.06 + random() * 0.05)) {
          c.moveTo(bx, ly);
          c.lineTo(bx, ly + height * 0.34);
        }
      }
      c.stroke();
    },
    {
      depth: 4,
      rough: 0.35,
      scale: width * 0.05,
      outline: Math.max(0.8, width * 0.006),
      seed,
      strength: 0.7,
    },
  );
  // Stairs in the middle, each step a light edge over a dark one.
  const half = width * 0.13;
  part(
    ctx,
    c => {
      // At least three steps. A terrace 244 wide and 20 high gets six, of about 4.5 pixels each.
      const steps = Math.max(3, Math.round(height / Math.max(2.5, width * 0.014)));
      for (let i = 0; i < steps; i++) {
        const t = i / steps;
        // Runs from the top of the terrace down to 0.34 of its height below the foot. Lower steps
        // are wider, as they come towards the viewer.
        const sy = y + height * 0.34 - (height * 1.34 * (steps - i)) / steps;
        const sw = half * (0.9 + t * 0.22);
        c.fillStyle = css(lighter(stone, 0.5));
        c.fillRect(x - sw, sy, sw * 2, (height * 1.34) / steps);
        c.fillStyle = css(darker(stone, 0.42));
        c.fillRect(x - sw, sy + ((height * 1.34) / steps) * 0.58, sw * 2, ((height * 1.34) / steps) * 0.42);
      }
      // The sloping side walls come after the steps because they cover their ragged ends.
      for (const side of [-1, 1]) {
        c.fillStyle = css(lighter(stone, 0.1));
        trace(c, [
          [x + side * half * 0.86, y - height],
          [x + side * half * 1.02, y - height],
          [x + side * half * 1.26, y + height * 0.34],
          [x + side * half * 1.06, y + height * 0.34],
        ]);
        c.fill();
      }
    },
    { lit: false, outline: Math.max(0.7, width * 0.005), seed },
  );
}

function paintBody(
  ctx: SKRSContext2D,
  style: HallStyle,
  floor: number,
  width: number,
  height: number,
  doors: boolean,
): void {
  const { x, wall = [206, 190, 158], wood = [112, 52, 38], open, lit, columns = 6, seed } = style;
  const left = x - width / 2;
  // Measured on the whole hall, so that lines are equally thick on all storeys.
  const line = Math.max(0.7, style.width * 0.005);
  const bay = width / (columns - 1);
  // In a hall 200 wide with six columns a bay is 40 and a column 5.6. The limit of a fifth of the
  // bay leaves room for the window between two columns; the minimum of 1.6 takes over in bays
  // under 8 pixels.
  const column = Math.max(1.6, Math.min(bay * 0.2, style.width * 0.028));
  part(
    ctx,
    c => {
      c.fillStyle = open ? css([60, 48, 38], 0.85) : css(mix(wall, wood, 0.25));
      c.fillRect(left, floor - height, width, height);
      // An open hall gets no windows unless it is lit.
      if (lit || !open) {
        for (let i = 0; i < columns - 1; i++) {
          const bx = left + bay * i + column;
          const by = floor - height * 0.74;
          const w = bay - column * 2;
          // Doors end just above the floor; the shorter windows of upper storeys leave a strip of
          // wall below them.
          const h = height * (doors ? 0.7 : 0.5);
          c.fillStyle = lit ? css([246, 206, 128]) : css(lighter(wall, 0.25));
          c.fillRect(bx, by, w, h);
          c.strokeStyle = css(darker(wood, 0.45));
          c.lineWidth = line;
          c.strokeRect(bx, by, w, h);
          // The whole lattice is one path with one stroke, so its crossings do not turn darker
          // than its bars at partial opacity.
          c.beginPath();
          // The minimum spacing keeps the lattice of a small hall from closing into a solid patch.
          const gap = Math.max(2.6, style.width * 0.016);
          for (let gx = bx + gap; gx < bx + w; gx += gap) {
            c.moveTo(gx, by);
            c.lineTo(gx, by + h * 0.62);
          }
          for (let gy = by + gap; gy < by + h * 0.62; gy += gap) {
            c.moveTo(bx, gy);
            c.lineTo(bx + w, gy);
          }
          c.globalAlpha = 0.55;
          c.stroke();
          // Without this reset the panel below and the following bays would be translucent.
          c.globalAlpha = 1;
          c.fillStyle = css(darker(wood, 0.15));
          c.fillRect(bx, by + h * 0.64, w, h * 0.36);
        }
      }
      c.fillStyle = css(mix(wood, [54, 78, 72], 0.65));
      c.fillRect(left, floor - height, width, height * 0.2);
      c.fillStyle = css(gold, 0.8);
      for (let i = 0; i < (columns - 1) * 3; i++)
        c.fillRect(left + (bay / 3) * (i + 0.3), floor - height * 0.92, bay / 8, height * 0.05);
      // The eaves throw their shade on the upper half of the front.
      const shade = c.createLinearGradient(0, floor - height, 0, floor - height * 0.2);
      // Laid over the wall, windows and beam, but before the columns, which therefore stand out
      // bright in front of the shade.
      shade.addColorStop(0, css(ink, 0.72));
      shade.addColorStop(0.5, css(ink, 0.5));
      shade.addColorStop(1, css(ink, 0));
      c.fillStyle = shade;
      c.fillRect(left, floor - height, width, height * 0.8);
    },
    { lit: false, outline: line, seed },
  );
  // The first and last columns are centred on the edges of the front, so half of each stands
  // outside it.
  part(
    ctx,
    c => {
      for (let i = 0; i < columns; i++) {
        c.fillStyle = css(wood);
        c.fillRect(left + bay * i - column / 2, floor - height * 0.86, column, height * 0.86);
        c.fillStyle = css([170, 162, 144]);
        c.fillRect(left + bay * i - column * 0.8, floor - column * 0.7, column * 1.6, column * 0.7);
      }
    },
    { depth: Math.max(2, column * 0.8), rough: 0.05, strength: 1.2, outline: line * 0.8, seed },
  );
}

/**
 * `eave` and `rise` are vertical: the ridge lies at `eave - rise`. `width` and `ridge` are the
 * full lengths of the lower and upper edges. `rise` must be above 0, since the spacing of the tile
 * rows divides by it.
 */
interface RoofStyle {
  x: number;
  eave: number;
  width: number;
  ridge: number;
  rise: number;
  color: Rgb;
  crown: boolean;
  seed: string;
}

/** The slope between ridge and eaves sags like cloth; the corners of the eaves swing up. */
export function paintRoof(
  ctx: SKRSContext2D,
  { x, eave, width, ridge, rise, color, crown, seed }: RoofStyle,
): void {
  const w = width / 2;
  const r = ridge / 2;
  const top = eave - rise;
  // The smaller limit wins, so neither a flat nor a narrow roof gets oversized corners. With width
  // 272 and rise 60 it is 20.4.
  const lift = Math.min(rise * 0.42, width * 0.075);
  /** A line down the roof: `s` from -1 at the left edge to 1 at the right, `t` from 0 at the ridge to 1 at the eaves. */
  const onRoof = (s: number, t: number): Point => {
    // Goes from half the ridge to half the eaves, but has covered only 39% of the difference
    // halfway down, which curves the flanks inwards.
    const spread = r + (w - r) * (t * 0.55 + t * t * 0.45);
    // Drops fast below the ridge and flattens towards the eaves: 61% of the rise is reached at t =
    // 0.5.
    const sag = t ** 0.72;
    // The fifth power keeps the eaves nearly straight until close to the corners; halfway out the
    // lift is only 3% of its full value.
    return [x + s * spread, top + rise * sag - lift * Math.abs(s) ** 5 * t * t];
  };
  const edge = (t: number, count = 28): Point[] =>
    Array.from({ length: count + 1 }, (_, i) => onRoof((i / count) * 2 - 1, t));
  const flank = (s: number): Point[] => Array.from({ length: 9 }, (_, i) => onRoof(s, i / 8));
  const line = Math.max(0.8, width * 0.005);
  part(
    ctx,
    c => {
      c.fillStyle = css(color);
      // Walks round the roof: ridge, right side, eaves backwards, left side upwards. Without the
      // two reversals the outline would cross itself.
      trace(c, [...edge(0), ...flank(1), ...edge(1).reverse(), ...flank(-1).reverse()]);
      c.fill();
      c.save();
      // Holds the tile lines inside the roof; the light line beside the leftmost groove would fall
      // outside.
      c.clip();
      // Wide roofs all get about 48 grooves. Below some 190 pixels the 4-pixel minimum thins them
      // out, to 25 at width 100.
      const tiles = Math.max(8, Math.round(width / Math.max(4, width * 0.021)));
      for (let i = 0; i <= tiles; i++) {
        const s = (i / tiles) * 2 - 1;
        c.lineWidth = Math.max(0.8, (width / tiles) * 0.34);
        c.strokeStyle = css(darker(color, 0.5), 0.85);
        trace(c, flank(s), false);
        c.stroke();
        c.lineWidth = Math.max(0.5, (width / tiles) * 0.2);
        // Fades from 0.9 at the left edge to 0.3 at the right, away from the light.
        c.strokeStyle = css(lighter(color, 0.42), 0.6 - 0.3 * s);
        trace(c, flank(s - 0.9 / tiles), false);
        c.stroke();
      }
      c.lineWidth = Math.max(0.5, width * 0.002);
      c.strokeStyle = css(darker(color, 0.7), 0.35);
      // Rows are spaced wider on low roofs so that they do not merge: 0.07 at rise 60, but 0.16 at
      // rise 20.
      for (let t = 0.1; t < 1; t += Math.max(0.07, 3.2 / rise)) {
        trace(c, edge(t), false);
        c.stroke();
      }
      c.restore();
    },
    { depth: Math.max(4, rise * 0.22), strength: 0.75, rough: 0.1, scale: width * 0.06, outline: line, seed },
  );
  // Eaves: a light row of tile ends over a dark line of rafters.
  part(
    ctx,
    c => {
      const under = edge(1).map(([px, py]) => [px, py + Math.max(1.5, width * 0.012)] as const);
      c.fillStyle = css(darker(color, 0.35));
      trace(c, [...edge(0.985), ...under.reverse()]);
      c.fill();
      c.strokeStyle = css(mix(color, gold, 0.65));
      c.lineWidth = Math.max(0.8, width * 0.005);
      trace(c, edge(1), false);
      c.stroke();
    },
    { lit: false, outline: line * 0.7, seed },
  );
  // The ridge and the two hips that run down to the corners.
  part(
    ctx,
    c => {
      const thick = Math.max(1.8, width * 0.018);
      const style = { color: mix(color, [150, 140, 116], 0.35), taper: [0, 0] as const, rough: 0.08 };
      for (const s of [-1, 1]) {
        const hip = spline(flank(s), 4);
        const [ex, ey] = onRoof(s, 1);
        // Every third point is enough for the brush. The added last point carries the hip out and
        // up beyond the corner.
        brush(c, [...hip.filter((_, i) => i % 3 === 0), [ex + s * thick * 0.9, ey - thick * 0.9]], {
          ...style,
          width: thick * 0.8,
        });
      }
      // Makes the ridge hang a little: at rise 60 its ends lie 4.2 above `top` and its middle 1.2
      // below.
      const dip = rise * 0.05;
      brush(
        c,
        [
          [x - r - thick, top - dip * 1.4],
          [x - r * 0.5, top + dip * 0.2],
          [x, top + dip * 0.4],
          [x + r * 0.5, top + dip * 0.2],
          [x + r + thick, top - dip * 1.4],
        ],
        { ...style, width: thick * 1.25 },
      );
      if (crown) {
        for (const s of [-1, 1]) {
          const tx = x + s * (r + thick * 0.4);
          brush(
            c,
            [
              [tx, top],
              [tx + s * thick * 0.6, top - thick * 1.4],
              [tx - s * thick * 0.5, top - thick * 2.2],
            ],
            { ...style, width: thick * 1.1, taper: [0, 0.5] },
          );
        }
        c.fillStyle = css(mix(gold, color, 0.2));
        c.beginPath();
        c.ellipse(x, top - thick * 1.1, thick * 0.62, thick * 0.9, 0, 0, 7);
        c.fill();
      }
    },
    { depth: 3, rough: 0.1, outline: line * 0.9, seed },
  );
}
