import type { Texture } from 'pixi.js';
import { TextLayout } from '../drawing/TextLayout';
import { ATLAS_PAGE_SIZE, AtlasPages } from './AtlasPages';

const MAX_PAGES = 14;
/** A character larger than this is drawn smaller and stretched. */
export const LARGEST_GLYPH = 400;

export interface Glyph {
  readonly texture: Texture;
  /** Texture coordinates, 0 to 1. */
  readonly u0: number;
  readonly v0: number;
  readonly u1: number;
  readonly v1: number;
  /** Pixels from the pen position on the baseline to the glyph's top left corner, y down. */
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  /** Pixels to the next character, as the layout counts them. */
  readonly advance: number;
}

/** One font in one size, and its characters drawn so far. */
export interface Face {
  /** A CSS font with its size in device pixels. */
  readonly font: string;
  readonly size: number;
  /** The outline width in device pixels; 0 for the plain glyph. */
  readonly outline: number;
  readonly blur: number;
  readonly glyphs: Map<string, Glyph>;
}

/** Caches glyphs per displayed size. They are drawn in white, so that they can be tinted in any colour. */
export class GlyphAtlas {
  private readonly pages = new AtlasPages(MAX_PAGES);
  private readonly faces = new Map<string, Face>();
  private readonly ruler = document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;

  get isFull(): boolean {
    return this.pages.isFull;
  }

  face(family: string, bold: boolean, size: number, outline = 0, blur = 0): Face {
    const key = `${family}|${bold}|${size}|${outline}|${blur}`;
    let face = this.faces.get(key);
    if (!face) {
      face = { font: `${bold ? 'bold ' : ''}${size}px ${family}`, size, outline, blur, glyphs: new Map() };
      this.faces.set(key, face);
    }
    return face;
  }

  glyph(character: string, face: Face): Glyph {
    return face.glyphs.get(character) ?? this.draw(character, face);
  }

  flush(): void {
    this.pages.flush();
  }

  /** Drops all glyphs. Needed when the pages are full or a font has loaded. */
  clear(): void {
    this.faces.clear();
    this.pages.clear();
  }

  private draw(character: string, face: Face): Glyph {
    const { ruler } = this;
    const { outline, blur } = face;
    if (ruler.font !== face.font) ruler.font = face.font;
    const box = ruler.measureText(character);
    const advance = TextLayout.measure(character, face.size);
    // A fallback font's glyph may be wider or narrower than the layout expects, so centre it.
    const shift = (advance - box.width) / 2;
    const rim = Math.ceil(outline + blur * 2) + 1;
    const left = Math.floor(shift - box.actualBoundingBoxLeft) - rim;
    const top = Math.floor(-box.actualBoundingBoxAscent) - rim;
    const width = Math.max(1, Math.ceil(shift + box.actualBoundingBoxRight) + rim - left);
    const height = Math.max(1, Math.ceil(box.actualBoundingBoxDescent) + rim - top);
    const { page, texture, x, y } = this.pages.place(width, height);
    this.paint(page.context, character, face, x - left + shift, y - top);
    const glyph = {
      texture,
      u0: x / ATLAS_PAGE_SIZE,
      v0: y / ATLAS_PAGE_SIZE,
      u1: (x + width) / ATLAS_PAGE_SIZE,
      v1: (y + height) / ATLAS_PAGE_SIZE,
      left,
      top,
      width,
      height,
      advance,
    };
    face.glyphs.set(character, glyph);
    return glyph;
  }

  private paint(
    context: CanvasRenderingContext2D,
    character: string,
    face: Face,
    x: number,
    y: number,
  ): void {
    if (context.font !== face.font) context.font = face.font;
    context.fillStyle = context.strokeStyle = '#fff';
    if (face.blur > 0) context.filter = `blur(${face.blur}px)`;
    if (face.outline > 0) {
      context.lineWidth = face.outline * 2;
      context.lineJoin = 'round';
      context.strokeText(character, x, y);
    }
    context.fillText(character, x, y);
    if (face.blur > 0) context.filter = 'none';
  }
}
