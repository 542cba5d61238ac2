import type { Texture } from 'pixi.js';
import type { Frame, PictureSource } from '../assets/Frame';
import { ATLAS_PAGE_SIZE, AtlasPages } from './AtlasPages';
import { drawGreyscale, type Picture } from './PictureTextures';

const MAX_PAGES = 6;
/** Larger pictures use a real mask, which is slower, but there are never many of them. */
export const LARGEST_CUT = 512;

export interface Cut {
  readonly texture: Texture;
  readonly u0: number;
  readonly v0: number;
  readonly u1: number;
  readonly v1: number;
}

export interface CutShape {
  /** The mask's on-screen size in pixels. */
  readonly width: number;
  readonly height: number;
  /** Corner radius in pixels; half the size makes an ellipse. */
  readonly radiusX: number;
  readonly radiusY: number;
  /** Where the whole picture lies, in pixels from the mask's top left corner. */
  readonly left: number;
  readonly top: number;
  readonly pictureWidth: number;
  readonly pictureHeight: number;
  readonly flipX: boolean;
  readonly greyscale: boolean;
}

/** Caches portraits cropped round at their on-screen size, so they need no mask in every frame. */
export class RoundCuts {
  private readonly pages = new AtlasPages(MAX_PAGES);
  private cuts = new WeakMap<PictureSource, Map<string, Cut>>();

  get isFull(): boolean {
    return this.pages.isFull;
  }

  of(frame: Frame, shape: CutShape): Cut {
    const key = [frame.x, frame.y, frame.width, frame.height, ...Object.values(shape)].join();
    let cuts = this.cuts.get(frame.source);
    if (!cuts) {
      cuts = new Map();
      this.cuts.set(frame.source, cuts);
    }
    let cut = cuts.get(key);
    if (!cut) {
      cut = this.draw(frame, shape);
      cuts.set(key, cut);
    }
    return cut;
  }

  flush(): void {
    this.pages.flush();
  }

  clear(): void {
    this.cuts = new WeakMap();
    this.pages.clear();
  }

  private draw(frame: Frame, shape: CutShape): Cut {
    const { width, height, radiusX, radiusY } = shape;
    const { page, texture, x, y } = this.pages.place(width, height);
    const { context } = page;
    context.save();
    context.translate(x, y);
    context.beginPath();
    if (radiusX * 2 >= width && radiusY * 2 >= height) {
      context.ellipse(width / 2, height / 2, width / 2, height / 2, 0, 0, Math.PI * 2);
    } else {
      context.roundRect(0, 0, width, height, radiusX);
    }
    context.clip();
    context.imageSmoothingQuality = 'high';
    if (shape.flipX) {
      context.translate(shape.left * 2 + shape.pictureWidth, 0);
      context.scale(-1, 1);
    }
    const draw = () =>
      context.drawImage(
        frame.source.image as Picture,
        frame.x,
        frame.y,
        frame.width,
        frame.height,
        shape.left,
        shape.top,
        shape.pictureWidth,
        shape.pictureHeight,
      );
    if (shape.greyscale) drawGreyscale(context, draw);
    else draw();
    context.restore();
    return {
      texture,
      u0: x / ATLAS_PAGE_SIZE,
      v0: y / ATLAS_PAGE_SIZE,
      u1: (x + width) / ATLAS_PAGE_SIZE,
      v1: (y + height) / ATLAS_PAGE_SIZE,
    };
  }
}
