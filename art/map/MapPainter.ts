/*
 * Paints a rectangle of the world as layered washes, pixel by pixel, then stamps the plants on
 * top. The relief's projection tells which ground point z is seen at each pixel; the shore
 * distance there chooses sea or ground, and raised ground also gets slope colours and contours.
 * The colour of the current pixel lives in r, g and b: paintSea or paintGround starts it and later
 * washes are laid over it, so their order decides what covers what.
 */
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { createNoise } from '../ink/noise';
import { ink, type Rgb } from '../ink/palette';
import {
  azurite,
  basalt,
  bone,
  ember,
  GROUND,
  glow,
  hillGreen,
  iceInk,
  malachite,
  malachitePale,
  ochre,
  ochreRed,
  seaDeep,
  seaMiddle,
  seaShallow,
  snowShade,
} from './colors';
import { Growth } from './Growth';
import { Land } from './Land';
import { NoiseSheet } from './NoiseSheet';
import { MAX_HEIGHT, Relief } from './Relief';
import { Form, VOLCANO } from './raiseRanges';
import { KINDS, type WorldFields } from './WorldFields';

/** Trees can overhang the edge of their part. */
const MARGIN = 36;

/**
 * These are the indices that Land uses for its weights. A name absent from KINDS would give -1,
 * for which shareOf returns 0.
 */
const DESERT = KINDS.indexOf('desert');
const SNOW = KINDS.indexOf('snowfield');
const MOUNTAIN = KINDS.indexOf('mountain');
const GLACIER = KINDS.indexOf('glacier');
const WETLAND = KINDS.indexOf('wetland');
const COAST = KINDS.indexOf('coast');

/** Where each wash of the sea begins, and its strength. */
const SEA_WASHES = [
  [34, 0.15],
  [120, 0.16],
  [300, 0.17],
  [640, 0.17],
  [1150, 0.16],
] as const;

/** Distance from the shore and strength of each surf line. */
const SURF = [
  [10, 0.75],
  [23, 0.5],
  [39, 0.34],
  [58, 0.2],
] as const;

/**
 * Smooth ramp from 0 at `from` to 1 at `to`, flat beyond both. It also runs downwards: step(16, 0,
 * shore) is 1 at the water, 0.84 at 4 pixels and 0 from 16 on. The two ends must differ.
 */
const step = (from: number, to: number, value: number) => {
  const t = (value - from) / (to - from);
  return t <= 0 ? 0 : t >= 1 ? 1 : t * t * (3 - 2 * t);
};

/** Computes soft ink contours where a ridge hides ground far behind it. */
function traceContours(ground: Float32Array, wide: number): Float32Array {
  const sharp = new Float32Array(ground.length);
  const soft = new Float32Array(ground.length);
  // The range leaves out the first and last rows, whose neighbours don't exist. At row ends the
  // neighbours wrap into the next row, but those columns lie in the margin and are never painted.
  const end = ground.length - wide - 1;
  for (let at = wide + 1; at < end; at++) {
    const here = ground[at]!;
    // Ground holds the z seen at each pixel. On flat land it grows by 1 per row; at a ridge it
    // jumps, and the ink falls on the nearer side.
    const above = here - ground[at - wide]!;
    // Sideways jumps count for less: they need 10 pixels to pass the limit of 7.
    const beside = 0.7 * Math.max(here - ground[at - 1]!, here - ground[at + 1]!);
    const jump = Math.max(above, beside);
    if (jump > 7) sharp[at] = step(7, 26, jump);
  }
  for (let at = wide + 1; at < end; at++) {
    const cross = sharp[at - 1]! + sharp[at + 1]! + sharp[at - wide]! + sharp[at + wide]!;
    const corners =
      sharp[at - wide - 1]! + sharp[at - wide + 1]! + sharp[at + wide - 1]! + sharp[at + wide + 1]!;
    // Isolated pixels come from grazing angles and are not contours.
    const ink = 0.36 * sharp[at]! + 0.17 * cross + 0.06 * corners;
    // A lone pixel of strength 1 reaches 0.36 and all but vanishes at 0.04, while one within a
    // straight line reaches 0.7 and keeps 0.9.
    if (ink > 0.3) soft[at] = step(0.3, 0.8, ink);
  }
  return soft;
}

/** Antialiases the edges on raised ground by blending each pixel with its neighbours. */
function smoothSteps(
  data: Uint8ClampedArray,
  width: number,
  isRaised: (row: number, column: number) => boolean,
): void {
  const line = width * 4;
  // The blend reads from a copy, or pixels already smoothed would bleed into the next ones.
  const before = data.slice();
  const around = [-line, line, -4, 4];
  const corners = [-line - 4, -line + 4, line - 4, line + 4];
  for (let row = 1; row < data.length / line - 1; row++) {
    for (let column = 1; column < width - 1; column++) {
      if (!isRaised(row, column)) continue;
      // Points at the green channel, which stands in for brightness when looking for edges.
      const at = row * line + column * 4 + 1;
      const level = Math.abs(before[at - 4]! - before[at + 4]!);
      const upright = Math.abs(before[at - line]! - before[at + line]!);
      // A pixel that differs from all four neighbours is noise, not a stroke.
      const twice = 2 * before[at]!;
      // Along a thin line one of the two differences is near zero, so the minimum is large only
      // for specks.
      const speck = Math.min(
        Math.abs(twice - before[at - 4]! - before[at + 4]!),
        Math.abs(twice - before[at - line]! - before[at + line]!),
      );
      const edge = Math.max(level, upright, speck * 1.6);
      if (edge < 14) continue;
      // Contrast below 14 leaves the pixel alone, 22 blends it by half and 44 or more fully.
      const share = Math.min(1, edge / 44);
      for (let i = at - 1; i < at + 2; i++) {
        let sum = 0;
        for (const step of around) sum += 0.15 * before[i + step]!;
        for (const step of corners) sum += 0.06 * before[i + step]!;
        // The weights add up to 1 (4 * 0.15 + 4 * 0.06 + 0.16), so even colour stays unchanged.
        // Alpha isn't touched.
        data[i] = before[i]! + (sum + 0.16 * before[i]! - before[i]!) * share;
      }
    }
  }
}

/** Paints any rectangle of the world. Overlapping rectangles get the same pixels. */
export class MapPainter {
  private readonly grain = new NoiseSheet(11, 64, 2);
  private readonly fleck = new NoiseSheet(15, 256, 1);
  private readonly cloud = new NoiseSheet(12, 5, 5);
  private readonly swell = new NoiseSheet(14, 6, 2);
  private readonly wobble = new NoiseSheet(13, 8, 4);
  private readonly hair = createNoise('hair');
  private readonly relief: Relief;
  private readonly growth: Growth;
  /**
   * Colour of the current pixel, from 0 to 255 and unrounded until it is stored.
   */
  private r = 0;
  private g = 0;
  private b = 0;

  constructor(private readonly fields: WorldFields) {
    // Field initialisers run before this body, so the noise sheets exist already. Relief and
    // Growth share them with the painter.
    this.relief = new Relief(fields, this.wobble, this.swell);
    this.growth = new Growth(this.relief, this.cloud);
  }

  paint(left: number, top: number, width: number, height: number): SKRSContext2D {
    const x0 = left - MARGIN;
    const y0 = top - MARGIN;
    const wide = width + 2 * MARGIN;
    const high = height + 2 * MARGIN;
    // The extra height covers ground south of the rectangle that rises into it.
    const land = new Land(this.fields, x0, y0, wide, high + MAX_HEIGHT);
    // For each pixel, margin included, the z of the ground point seen there.
    const ground = this.relief.project(land, x0, y0, wide, high);
    const contours = traceContours(ground, wide);
    const ctx = createCanvas(width, height).getContext('2d');
    const image = ctx.createImageData(width, height);
    const { data } = image;
    for (let row = 0; row < height; row++) {
      const y = top + row;
      for (let column = 0; column < width; column++) {
        const x = left + column;
        const at = (row + MARGIN) * wide + column + MARGIN;
        const z = ground[at]!;
        // Terrain is looked up at z, the ground point, not at y, the place on the canvas. The
        // wobble roughens the shoreline.
        const shore = land.shoreAt(x, z) + 2.2 * this.wobble.at(x * 3, (z * 3) | 0);
        if (shore <= 0) this.paintSea(x, y, -shore);
        else {
          // A pixel at y 460 that shows ground from z 500 has a rise of 40.
          const rise = z - y;
          this.paintGround(land, x, z, shore);
          if (rise > 1.5) this.paintSlope(land, x, z, rise);
          const contour = contours[at]!;
          if (contour > 0) this.lay(ink, 0.85 * contour * (0.8 + 0.5 * this.wobble.at(x * 2, y * 2)));
        }
        // Rotated slightly, so that the grain doesn't align with the tile edges.
        const tooth =
          1 + 0.034 * this.grain.soft(x * 0.83 + y * 0.56, y * 0.83 - x * 0.56) + 0.026 * this.fleck.at(x, y);
        const to = (row * width + column) * 4;
        data[to] = this.r * tooth;
        data[to + 1] = this.g * tooth;
        data[to + 2] = this.b * tooth;
        data[to + 3] = 255;
      }
    }
    // Runs before the plants are drawn, so their sprites stay crisp, and only touches ground
    // raised by more than 1.5 pixels.
    smoothSteps(data, width, (row, column) => {
      const at = (row + MARGIN) * wide + column + MARGIN;
      return ground[at]! - top - row > 1.5;
    });
    // This replaces whatever is on the canvas, so it has to come before the plants.
    ctx.putImageData(image, 0, 0);
    this.growth.paint(ctx, land, left, top, width, height, (x, z, y) => {
      const column = Math.round(x) - x0;
      const row = Math.round(y) - y0;
      if (column < 0 || row < 0 || column >= wide || row >= high) return false;
      // If something nearer covers the foot of a plant, the pixel there shows a larger z. A plant
      // at z 500 is hidden where the ground seen is 530; the tolerance of 7 absorbs rounding and
      // steep slopes.
      return Math.abs(ground[row * wide + column]! - z) < 7;
    });
    return ctx;
  }

  /** A quick preview at 1/`scale` of the size, without relief or plants. */
  sketch(left: number, top: number, side: number, scale: number): Uint8ClampedArray {
    // The side is in preview pixels: 64 at scale 8 covers 512 world pixels. Each point is coloured
    // where it lies on the map, so ridges hide nothing behind them.
    const data = new Uint8ClampedArray(side * side * 4);
    const land = new Land(this.fields, left, top, side * scale, side * scale);
    for (let at = 0; at < side * side; at++) {
      const x = left + (at % side) * scale;
      const y = top + Math.floor(at / side) * scale;
      const shore = land.shoreAt(x, y);
      if (shore <= 0) this.paintSea(x, y, -shore);
      else {
        this.paintGround(land, x, y, shore);
        const rise = this.relief.heightAt(land, x, y);
        if (rise > 1.5) this.paintSlope(land, x, y, rise);
      }
      data.set([this.r, this.g, this.b, 255], at * 4);
    }
    return data;
  }

  private set([r, g, b]: Rgb): void {
    this.r = r;
    this.g = g;
    this.b = b;
  }

  /**
   * Blends a wash over the current colour: 200 laid over 100 at 0.25 gives 125. Callers rely on
   * the clamping, since many of their formulas go below 0 to mean no paint.
   */
  private lay([r, g, b]: Rgb, alpha: number): void {
    const share = Math.max(0, Math.min(1, alpha));
    this.r += (r - this.r) * share;
    this.g += (g - this.g) * share;
    this.b += (b - this.b) * share;
  }

  /** How cold a point is, by how far north it lies. Cold mountains are white. */
  private coldAt(x: number, z: number): number {
    // Without the noise, the cold begins at z 3500, is half at 3100 and full from 2700 northwards.
    return step(3500, 2700, z + 500 * this.cloud.soft(x / 9, z / 9));
  }

  /** Width of the shoreline, varied like brush pressure. */
  private penAt(x: number, y: number): number {
    return 2.1 + 1.5 * this.wobble.at(x * 0.8, y * 0.8);
  }

  private paintSea(x: number, y: number, depth: number): void {
    // Long horizontal strokes of a wide brush: layered washes, each with its own irregular edge.
    const streak = this.cloud.soft(x / 6, y / 2.2);
    // Rotated, because noise contours tend to follow the noise grid.
    const drift = this.cloud.soft(x * 0.19 + y * 0.09 + 90, y * 0.2 - x * 0.08);
    // Warps the distance from the shore, so the washes don't simply repeat the coastline.
    const far = depth * (1 + 0.5 * drift + 0.12 * streak) + 50 * drift;
    this.set(seaShallow);
    let tone = 0;
    for (const [edge, strength] of SEA_WASHES) {
      const soft = edge * 0.16 + 9;
      const inside = step(edge - soft, edge + soft, far);
      // Each wash is darker just inside its edge, where pigment gathers. The one at 120 fades in
      // from about 92 to 148, and its extra 30% is gone by 261.
      tone += strength * (inside + 0.3 * inside * step(edge + soft * 5, edge + soft, far));
    }
    this.lay(seaMiddle, tone * 2);
    // Deep blue waits for about the third wash: two full ones give 0.31 * 1.7 = 0.53, still below
    // 0.55.
    this.lay(seaDeep, tone * 1.7 - 0.55 + 0.1 * streak);
    if (depth < 84) {
      const broken = this.wobble.at(x * 1.5, y * 1.5);
      for (const [at, strength] of SURF) {
        // The shift by at * 9 gives each surf line a wobble of its own.
        const off = Math.abs(depth + 6 * this.wobble.at(x + at * 9, y) - at);
        // Fainter lines break up more: gaps open fully below a noise of -0.4 for the strongest
        // line, but already below -0.18 for the weakest.
        if (off < 3)
          this.lay(bone, strength * step(2.4, 0.6, off) * step(-0.1 - strength * 0.4, 0.15, broken));
      }
      // The water's half of the shoreline; paintGround draws the other half. It is left open where
      // a river flows out.
      if (depth < 3 && this.relief.riverAt(x, y) > 0) this.lay(ink, 0.75 * step(this.penAt(x, y), 0, depth));
    }
  }

  private paintGround(land: Land, x: number, z: number, shore: number): void {
    // Terrain weights are read at a shifted point, which frays the borders between washes.
    // Patterns such as dunes and pools use the true point.
    const sx = x + 7 * this.wobble.at(x * 4, z * 4) + 30 * this.wobble.soft(x * 0.7 + 40, z * 0.7);
    const sz = z + 7 * this.wobble.at(x * 4 + 99, z * 4) + 30 * this.wobble.soft(x * 0.7, z * 0.7 + 180);
    let r = 0;
    let g = 0;
    let b = 0;
    let sum = 0;
    let rim = 0;
    for (const kind of land.present) {
      let share = land.shareOf(kind, sx, sz);
      if (share <= 0) continue;
      // Measures how mixed the terrain is: 0 within one kind, 0.32 at 80 to 20, and 0.5 at an even
      // border of two, where the ochre rim is strongest.
      rim += share * (1 - share);
      // Sand lies along the water only.
      if (kind === COAST) share *= 1 - 0.8 * step(60, 130, shore);
      // Cubing sharpens the borders: weights of 0.7 and 0.3 mix as 93% to 7%.
      share = share * share * share;
      const color = GROUND[kind]!;
      r += color[0] * share;
      g += color[1] * share;
      b += color[2] * share;
      sum += share;
    }
    // The sum must be above 0. Reducing the coast doesn't endanger that, as its factor stays at
    // 0.2 or more.
    this.r = r / sum;
    this.g = g / sum;
    this.b = b / sum;
    const wet = this.cloud.soft(x / 2.3, z / 2.3);
    this.lay(bone, 0.16 + 0.4 * wet);
    // Pigment pools at the edge of a wash.
    this.lay(ochre, 0.12 * step(0.36, 0.5, rim));
    // Gentle undulation keeps plains from looking flat.
    const swell = this.swell.soft(x / 2.9, z / 1.9) - this.swell.soft(x / 2.9 - 6, z / 1.9 - 8);
    const desert = land.shareOf(DESERT, x, z);
    // The difference of two nearby swell samples acts as a slope: one side is tinted green, the
    // other lightened.
    this.lay(hillGreen, 0.13 * (1 - desert) * step(0.03, 0.24, swell));
    this.lay(bone, 0.16 * step(-0.03, -0.22, swell));
    if (desert > 0.3) this.paintDunes(x, z, step(0.3, 0.7, desert));
    const icy = land.shareOf(SNOW, sx, sz) + land.shareOf(GLACIER, sx, sz);
    // Mountains count as snow only as far as they are cold.
    const snow = icy + land.shareOf(MOUNTAIN, sx, sz) * this.coldAt(x, z);
    if (snow > 0.2) this.paintSnow(x, z, step(0.35, 0.55, snow));
    const marsh = land.shareOf(WETLAND, x, z);
    if (marsh > 0.3) this.paintPools(x, z, step(0.3, 0.6, marsh));
    this.lay(ochreRed, 0.3 * (1 - snow) * step(16, 0, shore));
    // Drawn after the ground washes so that they don't cover the line.
    this.lay(ink, 0.75 * step(this.penAt(x, z), 0, shore));
    const river = this.relief.riverAt(x, z);
    // River distance is negative within the water. The bank is inked first and the water then
    // covers the inner part, leaving a line outside. Near the sea the river takes on the colour of
    // the shallows.
    if (river < 3) {
      this.lay(ink, 0.5 * step(2.2, 0, river));
      this.lay(seaMiddle, step(0.6, -0.9, river));
      this.lay(seaShallow, step(0.6, -0.9, river) * step(60, 0, shore));
      this.lay(bone, 0.3 * step(-2.5, -5, river));
    }
  }

  /** Bare paper, with blue snowdrifts. */
  private paintSnow(x: number, z: number, share: number): void {
    // The difference of two shifted samples shades one side of each drift.
    const rise = this.swell.soft(x / 2.2, z / 1.1) - this.swell.soft(x / 2.2 - 7, z / 1.1 - 9);
    this.lay(bone, 0.8 * share);
    this.lay(snowShade, share * (0.62 * step(0.02, 0.2, rise) + 0.06));
    this.lay(seaDeep, share * 0.3 * step(0.13, 0.24, rise) * step(0, 0.4, this.wobble.soft(x / 3, z * 2.5)));
  }

  /** Horizontally stretched pools between the reeds. */
  private paintPools(x: number, z: number, share: number): void {
    const level = this.swell.soft(x / 1.5 + 60, z * 1.3) + 0.25 * this.wobble.soft(x / 2, z * 2);
    // Level works like a height map: water fills what lies above about 0.15, a dark rim follows
    // that contour, and highlights need more than 0.2.
    this.lay(seaShallow, 0.85 * share * step(0.12, 0.17, level));
    this.lay(seaDeep, 0.55 * share * step(0.05, 0.03, Math.abs(level - 0.15)));
    this.lay(bone, 0.5 * share * step(0.2, 0.3, level) * step(0.1, 0.3, this.wobble.soft(x / 3, z * 3)));
  }

  private paintDunes(x: number, z: number, share: number): void {
    const bend = 70 * this.swell.soft(x / 2.6, z / 4) + 0.16 * x;
    // Dunes repeat every 27 pixels of z, tilted by x and bent by noise. The fraction runs from 0
    // just past one crest to 1 at the next.
    const wave = (z + bend) / 27;
    const place = wave - Math.floor(wave);
    // Dunes vary from high to barely visible.
    const strength = share * step(-0.35, 0.4, this.swell.soft(x / 1.7 + 50, z / 1.2));
    // Red deepens towards the crest and drops out over the last 3%, which softens the jump to the
    // light side.
    this.lay(ochreRed, 0.38 * strength * step(0.3, 1, place) * step(1, 0.97, place));
    this.lay(bone, 0.5 * strength * step(0.4, 0, place));
    // Pixels to the nearest crest, on either side: 0.98 is 0.54 away. Squaring the strength below
    // makes the ink line of low dunes fade sooner than their colour.
    const line = 27 * Math.min(place, 1 - place);
    this.lay(ink, 0.62 * strength * strength * step(1.9, 0.3, line));
  }

  private paintSlope(land: Land, x: number, z: number, rise: number): void {
    // The details of the point are read from relief.slope directly after climb, before any other
    // call to the relief.
    if (this.relief.climb(x, z) <= 0) return;
    const { fall, distance, along, towardsX, towardsZ, crest, form } = this.relief.slope;
    // Light favours directions towards smaller x and z. With no stroke, towardsX of -1 gives 0.8
    // and no shade, and 1 gives -0.8 and full shade.
    const light = -0.8 * towardsX - 0.45 * towardsZ;
    // The noise changes about seven times faster along the ridge than with distance from it, which
    // draws it out into brush strokes.
    const stroke = this.hair(along / 4.2 + 1.5 * this.wobble.soft(x * 3, z * 3), distance / 30);
    const shade = step(0.55, -0.75, light + 0.25 * stroke);
    // The strongest reason for snow wins; they don't add up.
    const white = Math.max(land.shareOf(SNOW, x, z), land.shareOf(GLACIER, x, z), this.coldAt(x, z));
    if (form === Form.Hill || form === Form.Drift) this.paintMound(rise / crest, shade, white);
    else if (form === Form.Gorge) this.paintGorge(x, rise, crest, shade, stroke, white);
    else if (form === Form.Volcano || form === Form.Lava) this.paintLava(x, z, rise, shade, stroke);
    else {
      // The highest summits keep their snow all year.
      const summit = step(96, 118, crest) * step(0.42, 0.2, fall + 0.3 * stroke);
      this.paintRock(x, z, rise, fall, shade, stroke, Math.max(white, summit));
    }
  }

  /** The colour is strongest along the crest and fades into the ground at the base. */
  private paintMound(height: number, shade: number, white: number): void {
    // Height is the share of the crest reached here, so low and high mounds fade alike.
    const body = step(0.05, 0.95, height);
    if (white > 0.4) {
      this.lay(bone, body * 0.8);
      this.lay(snowShade, 0.6 * shade * body);
      return;
    }
    this.lay(malachitePale, 0.75 * body);
    this.lay(hillGreen, (0.22 + 0.6 * shade) * body);
  }

  private paintGorge(
    x: number,
    rise: number,
    crest: number,
    shade: number,
    stroke: number,
    white: number,
  ): void {
    const cover = step(1, 15, rise);
    // Noise that varies quickly with the rise and slowly with x forms nearly level rock layers,
    // tilted slightly by x / 9.
    const band = this.wobble.soft(x / 4, rise * 10 + x / 9);
    this.lay(ochre, cover * 0.8);
    this.lay(ochreRed, cover * (0.08 + 0.55 * shade));
    // The ridge tops stay green.
    this.lay(malachitePale, cover * 0.75 * step(0.45, 0.95, rise / crest + 0.3 * stroke));
    this.lay(bone, cover * 0.3 * (1 - shade));
    // Snow thins out on the shaded side, so the gorge keeps its depth.
    if (white > 0.3) this.lay(bone, cover * 0.8 * white * (1 - shade * 0.6));
    this.lay(
      ink,
      cover * (0.2 * shade + (0.14 + 0.3 * shade) * step(0.05, 0.45, stroke) + 0.16 * step(0.1, 0.4, band)),
    );
  }

  private paintLava(x: number, z: number, rise: number, shade: number, stroke: number): void {
    // Lava blends into the ground over its first 40 pixels of rise.
    const cover = step(2, 40, rise);
    const { distance, angle } = this.relief.findVolcano(x, z);
    this.lay(basalt, cover * 0.9);
    this.lay(ochreRed, cover * 0.5 * (1 - shade));
    this.lay(ink, cover * (0.5 * shade + 0.3 * step(0, 0.5, stroke)));
    const { crater } = VOLCANO;
    // Glowing streams follow a few of the gullies.
    const stream =
      Math.abs(this.hair(angle * 3.1 + 0.004 * distance, distance / 90 + 7)) + 0.25 * step(80, 230, distance);
    // Where the noise crosses zero its absolute value traces thin lines. The amount added with
    // distance narrows them: by 155 pixels it is 0.125, above the limit of 0.1, so the streams
    // have ended.
    this.lay(ember, 0.95 * step(0.1, 0.03, stream) * step(250, 130, distance));
    if (distance < crater + 10) {
      // Ember fills the crater from its rim inwards, and the glow is laid over its middle.
      this.lay(ember, 0.95 * step(crater + 2, crater * 0.7, distance));
      this.lay(glow, 0.9 * step(crater * 0.75, crater * 0.2, distance));
    }
  }

  private paintRock(
    x: number,
    z: number,
    rise: number,
    fall: number,
    shade: number,
    stroke: number,
    white: number,
  ): void {
    // The base fades into mist.
    const cover = step(1, 30, rise + 8 * stroke);
    // Chooses between the two pigments: 0 is pure malachite, and towards 1 azurite takes over.
    const mineral = step(-0.25, 0.25, this.cloud.soft(x / 4, z / 4 + 200));
    // The pigments thin out as fall grows, leaving the ochre beneath to show.
    const cap = step(1, 0.25, fall + 0.25 * stroke);
    this.lay(ochre, cover * 0.75);
    this.lay(malachite, cover * cap * 0.92 * (1 - mineral * 0.5));
    this.lay(azurite, cover * cap * mineral * 0.82);
    this.lay(bone, cover * 0.34 * (1 - shade) * (1 - cap * 0.4));
    if (white > 0) {
      this.lay(bone, cover * white * 0.92);
      this.lay(snowShade, cover * white * shade * 0.9);
    }
    // The ink comes last, over any snow, and gains full strength at a rise of 44, later than the
    // colours, so the foot stays pale.
    const dry = step(4, 44, rise);
    this.lay(
      white > 0.4 ? iceInk : ink,
      dry * (0.34 * shade + (0.18 + 0.26 * shade) * step(0.08, 0.6, stroke)),
    );
  }
}
