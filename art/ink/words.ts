import { fileURLToPath } from 'node:url';
import { GlobalFonts, type SKRSContext2D } from '@napi-rs/canvas';
import { clamp, createNoise, fbm } from './noise';
import { css, ink, lighter, type Rgb } from './palette';
import { eachPixel, layer } from './texture';

const fonts = {
  /** The game's own font, for text that must match its labels. */
  kai: '@fontsource/lxgw-wenkai/files/lxgw-wenkai-latin-500-normal.woff2',
  kaiBold: '@fontsource/lxgw-wenkai/files/lxgw-wenkai-latin-700-normal.woff2',
  /** A heavy brush script for titles and signs. */
  brush: '@fontsource/ma-shan-zheng/files/ma-shan-zheng-chinese-simplified-400-normal.woff2',
};
export type FontName = keyof typeof fonts;

const registered = new Set<FontName>();

/** Returns the CSS font string. The font file is loaded on first use. */
export function font(name: FontName, size: number): string {
  if (!registered.has(name)) {
    GlobalFonts.registerFromPath(fileURLToPath(import.meta.resolve(fonts[name])), name);
    registered.add(name);
  }
  return `${size}px ${name}`;
}

export interface WordStyle {
  size: number;
  name?: FontName;
  color?: Rgb;
  alpha?: number;
  align?: 'left' | 'center' | 'right';
  /** Writes vertically, with this character spacing in font sizes. */
  upright?: number;
  letterSpacing?: number;
}

/** Writes text centred on (x, y). */
export function write(ctx: SKRSContext2D, text: string, x: number, y: number, style: WordStyle): void {
  const { size, name = 'kai', color = ink, alpha = 1, align = 'center', upright, letterSpacing = 0 } = style;
  ctx.font = font(name, size);
  ctx.textAlign = align;
  ctx.textBaseline = 'alphabetic';
  ctx.fillStyle = css(color, alpha);
  // A Chinese character fills its square from 0.88 above the base line to 0.12 below it.
  const base = size * 0.37;
  if (upright) {
    const letters = [...text];
    letters.forEach((letter, i) => {
      ctx.fillText(letter, x, y + base + (i - (letters.length - 1) / 2) * size * upright);
    });
    return;
  }
  ctx.letterSpacing = `${letterSpacing}px`;
  ctx.fillText(text, x + (align === 'center' ? letterSpacing / 2 : 0), y + base);
  ctx.letterSpacing = '0px';
}

export interface LetteringStyle {
  x: number;
  y: number;
  size: number;
  color?: Rgb;
  name?: FontName;
  letterSpacing?: number;
  /** How much paper shows through where the brush ran dry. */
  dry?: number;
  /** Outline colour, for text on a busy background. */
  rim?: Rgb;
  rimWidth?: number;
  upright?: number;
}

/** Text with a brush effect: rough edges, dry streaks and a little ink bleed. */
export function lettering(ctx: SKRSContext2D, text: string, style: LetteringStyle): void {
  const { x, y, size, color = ink, name = 'brush', dry = 0.5, rim, rimWidth = size * 0.05 } = style;
  const { width, height } = ctx.canvas;
  const flat = layer(width, height, c => write(c, text, x, y, { ...style, name, color: [0, 0, 0] }));
  const source = flat.getContext('2d').getImageData(0, 0, width, height).data;
  const noise = createNoise(text);
  const reach = size / 95;
  const inkAt = (px: number, py: number) =>
    px < 0 || py < 0 || px >= width || py >= height ? 0 : source[((py | 0) * width + (px | 0)) * 4 + 3];
  const light = lighter(color, 0.22);
  const written = eachPixel(width, height, (px, py, out) => {
    const dx = fbm(noise, px / (size / 9), py / (size / 9), 2) * reach * 1.9;
    const dy = fbm(noise, px / (size / 9) + 50, py / (size / 9), 2) * reach * 1.9;
    // Four neighbouring samples keep the displaced edge smooth.
    const alpha =
      (inkAt(px + dx, py + dy) +
        inkAt(px + dx + 0.5, py + dy) +
        inkAt(px + dx, py + dy + 0.5) +
        inkAt(px + dx - 0.5, py + dy - 0.5)) /
      4;
    if (!alpha) {
      out[3] = 0;
      return;
    }
    const hairs = fbm(noise, (px + py * 0.5) / (size * 0.42), (py - px * 0.3) / (size * 0.03), 2);
    const pool = 0.5 + fbm(noise, px / (size * 0.4), py / (size * 0.4), 2);
    const load = clamp(1 - dry * clamp((hairs - 0.1) * 2.2) * clamp(1.35 - pool * 1.2));
    for (let k = 0; k < 3; k++) out[k] = color[k] + (light[k] - color[k]) * clamp(pool);
    out[3] = alpha * load;
  });
  if (rim) {
    const edge = layer(width, height, c => {
      for (let i = 0; i < 16; i++) {
        const angle = (i / 16) * Math.PI * 2;
        c.drawImage(written, Math.cos(angle) * rimWidth, Math.sin(angle) * rimWidth);
      }
      c.globalCompositeOperation = 'source-in';
      c.fillStyle = css(rim);
      c.fillRect(0, 0, width, height);
    });
    ctx.drawImage(edge, 0, 0);
  }
  ctx.drawImage(written, 0, 0);
}
