import type { SKRSContext2D } from '@napi-rs/canvas';
import { oval, type Point, rows, trace } from './brush';
import { fadeOut, line } from './gongbi';
import { clamp, fbm, type Noise, smooth } from './noise';
import { css, mix, type Rgb } from './palette';

/** Round masses with creases between them, finer ones on the larger. */
function puffs(noise: Noise, x: number, y: number): number {
  let sum = 0;
  let weight = 1;
  let scale = 1;
  for (let i = 0; i < 4; i++) {
    sum += Math.sqrt(Math.abs(noise(x * scale + i * 17.3, y * scale * 1.35 + i * 5.9))) * weight;
    weight *= 0.46;
    scale *= 2.07;
  }
  return sum / 1.8;
}

/**
 * The light on a bank of clouds, from 0 in its creases to 1 on its crowns, with washes of a few strengths instead of a
 * smooth change. One unit is about the size of one mass.
 */
export function cloudLight(noise: Noise, x: number, y: number): number {
  const [bx, by] = [
    x + 0.4 * fbm(noise, x * 0.7, y * 0.7 + 40, 2),
    y + 0.3 * fbm(noise, x * 0.7 + 60, y * 0.7, 2),
  ];
  const here = puffs(noise, bx, by);
  const above = puffs(noise, bx - 0.07, by - 0.11);
  const light = clamp(0.2 + here * 0.62 + (here - above) * 1.15);
  // Three washes, each with a soft border.
  return (
    0.16 * light +
    0.3 * smooth(0.3, 0.4, light) +
    0.3 * smooth(0.48, 0.6, light) +
    0.24 * smooth(0.68, 0.82, light)
  );
}

export interface CloudStyle {
  body?: Rgb;
  shade?: Rgb;
  ink?: Rgb;
  line?: number;
}

/** Cloud as painters of gods draw it: lobes of one body, each with its curl. A lobe is x, y, reach and the way it turns, 1 or -1. */
export function curledClouds(ctx: SKRSContext2D, lobes: string, style: CloudStyle = {}): void {
  const { body = [248, 246, 236], shade = [168, 192, 200], ink = [74, 96, 112], line: width = 2.2 } = style;
  const all = rows(lobes);
  const lobe = (x: number, y: number, reach: number, color: SKRSContext2D['fillStyle']) => {
    trace(ctx, oval(x, y, reach, reach * 0.8, 40));
    ctx.fillStyle = color;
    ctx.fill();
  };
  for (const [x, y, reach] of all) lobe(x, y, reach + width, css(ink));
  for (const [x, y, reach] of all) {
    const light = ctx.createLinearGradient(x, y - reach * 0.8, x, y + reach * 0.8);
    light.addColorStop(0, css(body));
    light.addColorStop(0.55, css(mix(body, shade, 0.25)));
    light.addColorStop(1, css(mix(body, shade, 0.95)));
    lobe(x, y, reach, light);
  }
  for (const [x, y, reach, flip] of all) {
    const curl = Array.from({ length: 17 }, (_, i): Point => {
      const angle = -3 + (i / 16) * 7.4;
      const away = reach * (0.78 - 0.6 * (i / 16));
      return [x + flip * Math.cos(angle) * away, y + Math.sin(angle) * away * 0.8];
    });
    line(ctx, curl, Math.max(width * 0.9, reach * 0.075), { color: ink, alpha: 0.85, press: fadeOut });
  }
}
