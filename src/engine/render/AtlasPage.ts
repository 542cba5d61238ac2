/*
 * Packs many small pictures into one canvas that serves as a single PixiJS texture. A page fills
 * from the top in horizontal shelves, and a caller draws into the region it was given through
 * `context`. Placing also widens a dirty rectangle, which `flush` turns into a source update and
 * `upload` then sends to the GPU and resets. Drawing therefore has to happen after `place` and
 * before the next `flush`.
 */
import { ExtensionType, extensions, TextureSource } from 'pixi.js';

interface Shelf {
  y: number;
  height: number;
  used: number;
}

export interface Place {
  readonly x: number;
  readonly y: number;
}

/** Padding between entries, so that texture filtering never mixes them. */
const GAP = 1;

/** A canvas packed with small pictures. Only newly drawn regions are uploaded to the GPU. */
export class AtlasPage {
  readonly canvas: HTMLCanvasElement;
  readonly context: CanvasRenderingContext2D;
  readonly source: TextureSource;
  private readonly shelves: Shelf[] = [];
  /**
   * The y where the next shelf starts; it only grows, as shelves are never removed.
   */
  private bottom = GAP;
  private dirtyTop = 0;
  private dirtyBottom = 0;
  private dirtyLeft = 0;
  private dirtyRight = 0;

  constructor(readonly size: number) {
    this.canvas = document.createElement('canvas');
    this.canvas.width = this.canvas.height = size;
    this.context = this.canvas.getContext('2d', { willReadFrequently: true })!;
    this.source = new TextureSource({ resource: this.canvas, width: size, height: size });
    this.source.uploadMethodId = 'atlas';
    // Lets the uploader, which is handed only the source, find its page again.
    pages.set(this.source, this);
  }

  /** Allocates a region of that size. Returns null when the page is full. */
  place(width: number, height: number): Place | null {
    const needed = height + GAP;
    let best: Shelf | null = null;
    for (const shelf of this.shelves) {
      const fits = shelf.height >= needed && shelf.used + width + GAP <= this.size;
      // Takes the lowest shelf that fits, but none over 1.4 times the needed height, which would
      // waste the space below. A height of 30 needs 31 and accepts shelves from 31 to 43.
      if (fits && shelf.height <= needed * 1.4 && (!best || shelf.height < best.height)) best = shelf;
    }
    if (!best) {
      // The gaps on both sides count too, so a page of 1024 holds at most 1022 by 1022.
      if (this.bottom + needed > this.size || width + 2 * GAP > this.size) return null;
      best = { y: this.bottom, height: needed, used: GAP };
      this.shelves.push(best);
      this.bottom += needed;
    }
    const place = { x: best.used, y: best.y };
    best.used += width + GAP;
    this.markDirty(place.x, place.y, width, height);
    return place;
  }

  /** Uploads what was drawn since the last flush. */
  flush(): void {
    if (this.dirtyRight > this.dirtyLeft) this.source.update();
  }

  upload(gl: WebGL2RenderingContext, allocated: boolean): void {
    // A new GL texture takes the whole canvas, including anything drawn earlier.
    if (!allocated) {
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, this.canvas);
    } else if (this.dirtyRight > this.dirtyLeft) {
      const { dirtyLeft: x, dirtyTop: y } = this;
      const pixels = this.context.getImageData(x, y, this.dirtyRight - x, this.dirtyBottom - y);
      gl.texSubImage2D(gl.TEXTURE_2D, 0, x, y, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
    }
    // Equal left and right edges mean nothing is dirty; the stale top and bottom are overwritten
    // by the next `markDirty`.
    this.dirtyLeft = this.dirtyRight = 0;
  }

  destroy(): void {
    this.source.destroy();
    this.canvas.width = this.canvas.height = 0;
  }

  private markDirty(x: number, y: number, width: number, height: number): void {
    const clean = this.dirtyRight <= this.dirtyLeft;
    this.dirtyLeft = clean ? x : Math.min(this.dirtyLeft, x);
    this.dirtyTop = clean ? y : Math.min(this.dirtyTop, y);
    this.dirtyRight = clean ? x + width : Math.max(this.dirtyRight, x + width);
    this.dirtyBottom = clean ? y + height : Math.max(this.dirtyBottom, y + height);
  }
}

const pages = new WeakMap<TextureSource, AtlasPage>();

/** Must be called before the PixiJS renderer is created. */
export function installAtlasUploader(): void {
  extensions.add({
    extension: { type: ExtensionType.TextureUploaderWebGL, name: 'atlas' },
    id: 'atlas',
    upload(source: TextureSource, texture: { width: number; height: number }, gl: WebGL2RenderingContext) {
      const page = pages.get(source);
      if (!page) return;
      page.upload(gl, texture.width === page.size);
      // Recording the size makes the next upload a partial one.
      texture.width = texture.height = page.size;
    },
  } as never);
}
