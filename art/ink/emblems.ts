import type { SKRSContext2D } from '@napi-rs/canvas';
import { css, goldLight, ink, type Rgb } from './palette';

// Emblems for buttons, flags and badges. Each fills a 100-unit square centred on (0, 0), so translate and scale the
// canvas first.

type Ctx = SKRSContext2D;

export function disc(ctx: Ctx, color: Rgb, x: number, y: number, rx: number, ry = rx): void {
  ctx.beginPath();
  ctx.ellipse(x, y, rx, ry, 0, 0, 7);
  ctx.fillStyle = css(color);
  ctx.fill();
}

/** Paints an emblem at (x, y), scaling its 100 units to `size` pixels. */
export function at(ctx: Ctx, x: number, y: number, size: number, paint: (ctx: Ctx) => void, turn = 0): void {
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate(turn);
  ctx.scale(size / 100, size / 100);
  paint(ctx);
  ctx.restore();
}

/** The eight trigrams around the yin-yang symbol. */
export function trigrams(ctx: Ctx, color: Rgb = goldLight, dark: Rgb = ink): void {
  const signs = [7, 3, 5, 1, 0, 4, 2, 6];
  ctx.fillStyle = css(color);
  signs.forEach((sign, i) => {
    ctx.save();
    ctx.rotate((i / 8) * Math.PI * 2);
    for (let row = 0; row < 3; row++) {
      const y = -46 + row * 6;
      if (sign & (1 << row)) ctx.fillRect(-10, y, 20, 4);
      else {
        ctx.fillRect(-10, y, 8.4, 4);
        ctx.fillRect(1.6, y, 8.4, 4);
      }
    }
    ctx.restore();
  });
  yinYang(ctx, 22, color, dark);
}

export function yinYang(ctx: Ctx, radius: number, light: Rgb, dark: Rgb): void {
  disc(ctx, light, 0, 0, radius);
  ctx.beginPath();
  ctx.arc(0, 0, radius * 0.94, -Math.PI / 2, Math.PI / 2);
  ctx.arc(0, radius * 0.47, radius * 0.47, Math.PI / 2, -Math.PI / 2, true);
  ctx.arc(0, -radius * 0.47, radius * 0.47, Math.PI / 2, -Math.PI / 2);
  ctx.fillStyle = css(dark);
  ctx.fill();
  disc(ctx, dark, 0, -radius * 0.47, radius * 0.14);
  disc(ctx, light, 0, radius * 0.47, radius * 0.14);
}
