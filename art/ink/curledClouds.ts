/*
 * Paints a cloud in three passes over the same lobe list: enlarged ink ovals, gradient bodies,
 * then the curls. Every ink oval goes down before any body, so the bodies cover the ink where
 * lobes overlap and only the cloud's outer rim stays outlined.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { oval, type Point, rows, trace } from './brush';
import { fadeOut, line } from './gongbi';
import { css, mix, type Rgb } from './palette';

export interface CloudStyle {
  body?: Rgb;
  shade?: Rgb;
  ink?: Rgb;
  line?: number;
}

/** A stylised cloud of merged, curled lobes. Each lobe is x, y, radius and curl direction (1 or -1). */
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
    // The spiral winds inwards from 0.78 to 0.18 of the radius while the angle runs from -3 to 4.4
    // radians; a `flip` of -1 mirrors it.
    const curl = Array.from({ length: 17 }, (_, i): Point => {
      const angle = -3 + (i / 16) * 7.4;
      const away = reach * (0.78 - 0.6 * (i / 16));
      return [x + flip * Math.cos(angle) * away, y + Math.sin(angle) * away * 0.8];
    });
    // At the default width of 2.2, lobes with a radius above 26.4 get a thicker curl.
    line(ctx, curl, Math.max(width * 0.9, reach * 0.075), { color: ink, alpha: 0.85, press: fadeOut });
  }
}
