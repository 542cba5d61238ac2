import type { SKRSContext2D } from '@napi-rs/canvas';
import { pts } from './brush';
import { createNoise, fbm, seeded } from './noise';
import {
  css,
  darker,
  gold,
  goldDark,
  goldLight,
  ink,
  lacquer,
  lighter,
  mix,
  type Rgb,
  wood,
} from './palette';
import { eachPixel, grain, layer } from './texture';

export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

export const inset = ({ x, y, width, height }: Box, by: number): Box => ({
  x: x + by,
  y: y + by,
  width: width - 2 * by,
  height: height - 2 * by,
});

/**
 * A rectangle with quarter-circle notches at the corners, as on old Chinese frames. A negative `corner` rounds them
 * instead.
 */
export function tracePlate(ctx: SKRSContext2D, { x, y, width, height }: Box, corner: number): void {
  const r = Math.min(Math.abs(corner), width / 2, height / 2);
  ctx.beginPath();
  if (corner <= 0) {
    ctx.roundRect(x, y, width, height, r);
    return;
  }
  ctx.moveTo(x + r, y);
  ctx.lineTo(x + width - r, y);
  ctx.arc(x + width, y, r, Math.PI, Math.PI / 2, true);
  ctx.lineTo(x + width, y + height - r);
  ctx.arc(x + width, y + height, r, -Math.PI / 2, Math.PI, true);
  ctx.lineTo(x + r, y + height);
  ctx.arc(x, y + height, r, 0, -Math.PI / 2, true);
  ctx.lineTo(x, y + r);
  ctx.arc(x, y, r, Math.PI / 2, 0, true);
  ctx.closePath();
}

export interface PlateStyle {
  fill: Rgb;
  rim: Rgb;
  /** Width of the metal or painted rim. */
  rimWidth?: number;
  /** A hairline inside the rim, and its distance from it. */
  line?: Rgb;
  lineGap?: number;
  /** Radius of the corner notches; a negative value rounds the corners. */
  corner?: number;
  /** How much the fill darkens towards the rim. */
  shade?: number;
  grain?: number;
  /** Room for the shadow below. */
  shadow?: number;
  /** Strength of the lengthwise wood grain. */
  woody?: number;
}

export const paperPlate: PlateStyle = {
  fill: [247, 241, 224],
  rim: gold,
  line: [205, 180, 136],
  shade: 0.1,
  grain: 0.3,
};
export const darkPlate: PlateStyle = {
  fill: lacquer,
  rim: [156, 122, 78],
  line: [112, 86, 56],
  shade: 0.3,
  grain: 0.3,
};
export const jadePlate: PlateStyle = {
  fill: [52, 86, 76],
  rim: [190, 158, 104],
  line: [104, 146, 118],
  shade: 0.28,
  grain: 0.35,
};
export const woodPlate: PlateStyle = {
  fill: wood,
  rim: [58, 38, 26],
  line: [166, 126, 78],
  shade: 0.3,
  grain: 0.3,
  woody: 0.5,
};

/** A rimmed plate that fills the box. Its middle is uniform, so that it can be stretched. */
export function plate(ctx: SKRSContext2D, box: Box, style: PlateStyle): void {
  const { fill, rim, rimWidth = 3, corner = 10, shade = 0.12, shadow = 0, woody = 0 } = style;
  const whole = { x: 0, y: 0, width: box.width, height: box.height - shadow };
  const body = layer(Math.ceil(box.width), Math.ceil(box.height), own => {
    tracePlate(own, whole, corner);
    own.fillStyle = css(darker(rim, 0.62));
    own.fill();
    tracePlate(own, inset(whole, 1.5), corner);
    own.fillStyle = css(rim);
    own.fill();
    // Highlights the rim's upper edge and shades its lower one.
    own.save();
    own.clip();
    own.fillStyle = css(lighter(rim, 0.5));
    own.fillRect(0, 0, whole.width, 1.5 + rimWidth * 0.45);
    own.fillStyle = css(darker(rim, 0.35));
    own.fillRect(0, whole.height - 1.5 - rimWidth * 0.45, whole.width, rimWidth);
    own.restore();
    const ground = inset(whole, 1.5 + rimWidth);
    tracePlate(own, ground, corner);
    own.fillStyle = css(fill);
    own.fill();
    own.save();
    own.clip();
    if (woody) woodLines(own, ground, woody);
    own.strokeStyle = css(darker(fill, 0.75), shade * 0.35);
    for (const width of [2, 5, 9, 14, 20]) {
      tracePlate(own, ground, corner);
      own.lineWidth = width;
      own.stroke();
    }
    own.restore();
    if (style.line) {
      const gap = style.lineGap ?? 4;
      tracePlate(
        own,
        inset(ground, gap),
        Math.sign(corner) * Math.max(2, Math.abs(corner) - (corner > 0 ? 0 : gap)),
      );
      own.strokeStyle = css(style.line);
      own.lineWidth = 1.4;
      own.stroke();
    }
    if (style.grain !== 0) grain(own, style.grain ?? 0.3);
  });
  ctx.save();
  if (shadow) {
    ctx.shadowColor = css(ink, 0.42);
    ctx.shadowBlur = shadow * 0.9;
    ctx.shadowOffsetY = shadow * 0.45;
  }
  ctx.drawImage(body, box.x, box.y);
  ctx.restore();
}

/** A ring of metal: ink at both edges, light along its upper side. */
export function roundRim(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  radius: number,
  thick: number,
  metal: Rgb = gold,
): void {
  const band = (from: number, to: number, color: Rgb) => {
    ctx.beginPath();
    ctx.arc(x, y, radius - thick * from, 0, Math.PI * 2);
    ctx.arc(x, y, radius - thick * to, 0, Math.PI * 2, true);
    ctx.fillStyle = css(color);
    ctx.fill();
  };
  const edge = Math.min(0.3, 1.5 / thick);
  band(0, 1, darker(metal, 0.75));
  band(edge, 1 - edge, metal);
  band(edge, edge + (1 - 2 * edge) * 0.45, lighter(metal, 0.32));
}

/** Wood grain along the length, even enough to be stretched. */
export function woodLines(ctx: SKRSContext2D, box: Box, strength: number): void {
  const random = seeded(`wood ${box.width}`);
  for (let y = box.y; y < box.y + box.height; y += 1.6) {
    const dark = random();
    ctx.strokeStyle =
      dark < 0.55 ? css(ink, strength * dark * 0.7) : css([214, 168, 112], strength * (dark - 0.55) * 0.5);
    ctx.lineWidth = 0.8 + random();
    ctx.beginPath();
    const wave = random() * 6;
    for (let x = box.x; x <= box.x + box.width + 20; x += 20)
      ctx.lineTo(x, y + Math.sin(x / 150 + wave) * 1.3);
    ctx.stroke();
  }
}

/** Fret ornaments in the corners. The shape is defined for the upper left and reused for the others. */
export function fretCorners(
  ctx: SKRSContext2D,
  box: Box,
  size: number,
  color: Rgb = gold,
  width = 2,
  alpha = 1,
): void {
  ctx.strokeStyle = css(color, alpha);
  ctx.lineWidth = width;
  ctx.lineJoin = 'miter';
  for (const [sx, sy] of pts('1,1 -1,1 1,-1 -1,-1')) {
    ctx.save();
    ctx.translate(sx > 0 ? box.x : box.x + box.width, sy > 0 ? box.y : box.y + box.height);
    ctx.scale(sx, sy);
    const u = size / 6;
    ctx.beginPath();
    const steps = pts('0,6 0,0 6,0 6,3 3,3 3,6 1.5,6 1.5,1.5 4.5,1.5');
    for (const [a, b] of steps) ctx.lineTo(a * u, b * u);
    ctx.stroke();
    ctx.restore();
  }
}

/** Curled auspicious cloud: three coils on a long tail, in lines. */
export function cloudCurl(
  ctx: SKRSContext2D,
  x: number,
  y: number,
  size: number,
  color: Rgb,
  width = 2,
  flip = 1,
): void {
  ctx.save();
  ctx.translate(x, y);
  ctx.scale(flip, 1);
  ctx.strokeStyle = css(color);
  ctx.lineWidth = width;
  ctx.lineCap = 'round';
  const coil = (cx: number, cy: number, r: number, from: number) => {
    ctx.beginPath();
    for (let i = 0; i <= 26; i++) {
      const angle = from + (i / 26) * Math.PI * 3;
      const reach = r * (1 - i / 32);
      ctx.lineTo(cx + Math.cos(angle) * reach, cy + Math.sin(angle) * reach);
    }
    ctx.stroke();
  };
  coil(0, 0, size * 0.3, Math.PI * 0.5);
  coil(size * 0.46, -size * 0.1, size * 0.22, Math.PI * 0.7);
  coil(-size * 0.42, size * 0.08, size * 0.18, Math.PI * 0.4);
  ctx.beginPath();
  ctx.moveTo(-size * 0.62, size * 0.3);
  ctx.quadraticCurveTo(size * 0.2, size * 0.36, size * 1.25, size * 0.16);
  ctx.stroke();
  ctx.restore();
}

/** Places the clouds between the title and the ornaments or buttons at the ends of the band. */
const CLOUD_PLACE = 0.215;

/** The dark band behind the title of a panel, with an edge of gold and a cloud on either side of the words. */
export function titleBand(ctx: SKRSContext2D, box: Box, fill: Rgb = [52, 40, 34]): void {
  const noise = createNoise(`band ${box.width}`);
  const band = eachPixel(Math.ceil(box.width), Math.ceil(box.height), (x, y, out) => {
    const t = y / box.height;
    const cloud = fbm(noise, x / 90, y / 26, 4);
    const color = mix(darker(fill, 0.35), lighter(fill, 0.09), 0.5 + cloud * 0.34 - Math.abs(t - 0.45) * 0.5);
    for (let k = 0; k < 3; k++) out[k] = color[k];
  });
  ctx.drawImage(band, box.x, box.y);
  for (const [y, color, thick] of [
    [box.y + box.height, goldDark, 5],
    [box.y + box.height, gold, 3],
    [box.y + box.height - 7, mix(gold, fill, 0.55), 1.4],
    [box.y + 6, mix(gold, fill, 0.55), 1.4],
  ] as const) {
    ctx.fillStyle = css(color);
    ctx.fillRect(box.x, y - thick / 2, box.width, thick);
  }
  const size = box.height * 0.36;
  for (const side of [-1, 1]) {
    const x = box.x + box.width * (side < 0 ? CLOUD_PLACE : 1 - CLOUD_PLACE);
    cloudCurl(
      ctx,
      x,
      box.y + box.height * 0.5,
      size,
      mix(goldLight, fill, 0.45),
      Math.max(1.2, size * 0.07),
      -side,
    );
  }
}
