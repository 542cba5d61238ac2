import { ImageSource, Rectangle, Texture } from 'pixi.js';
import type { Frame, PictureSource } from '../assets/Frame';

/** The decoded image types that both a canvas and WebGL accept. */
export type Picture = HTMLImageElement | ImageBitmap | HTMLCanvasElement;

const nothing = document.createElement('canvas');
nothing.width = nothing.height = 1;

/** Atlases stay on the GPU: some part of them is needed all the time, and uploading one again costs a frame. */
const ATLAS_FOLDER = '/atlases/';

function makeSource(resource: Picture, isKept = false): ImageSource {
  return new ImageSource({
    resource,
    // Mipmaps keep a large picture from aliasing when it is shown small.
    autoGenerateMipmaps: true,
    // The edges of a nine-slice are scaled along one axis only; without this they blur along the other.
    maxAnisotropy: 16,
    autoGarbageCollect: !isKept,
  });
}

/** The GPU textures of the loaded pictures. */
export class PictureTextures {
  private readonly sources = new WeakMap<PictureSource, ImageSource>();
  private readonly textures = new WeakMap<Frame, Texture>();
  private readonly greys = new WeakMap<PictureSource, Map<string, Texture>>();

  of(frame: Frame): Texture {
    let texture = this.textures.get(frame);
    if (!texture) {
      const box = new Rectangle(frame.x, frame.y, frame.width, frame.height);
      texture = new Texture({ source: this.sourceOf(frame.source), frame: box });
      this.textures.set(frame, texture);
    }
    return texture;
  }

  /** Returns a cached greyscale copy. */
  greyOf(frame: Frame): Texture {
    const key = `${frame.x},${frame.y},${frame.width},${frame.height}`;
    let greys = this.greys.get(frame.source);
    if (!greys) {
      greys = new Map();
      this.greys.set(frame.source, greys);
    }
    let texture = greys.get(key);
    if (!texture) {
      texture = new Texture({ source: makeSource(greyCopy(frame)) });
      greys.set(key, texture);
    }
    return texture;
  }

  /** A sprite that wrongly still uses the picture draws nothing. */
  drop(picture: PictureSource): void {
    if (picture.image instanceof ImageBitmap) picture.image.close();
    const source = this.sources.get(picture);
    if (!source) return;
    source.unload();
    source.resource = nothing;
    this.sources.delete(picture);
    this.greys.delete(picture);
  }

  private sourceOf(picture: PictureSource): ImageSource {
    let source = this.sources.get(picture);
    if (!source) {
      source = makeSource(picture.image as Picture, picture.url.includes(ATLAS_FOLDER));
      this.sources.set(picture, source);
    }
    return source;
  }
}

function greyCopy(frame: Frame): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  const { width, height } = frame;
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d')!;
  drawGreyscale(context, () =>
    context.drawImage(frame.source.image as Picture, frame.x, frame.y, width, height, 0, 0, width, height),
  );
  return canvas;
}

/** Draws a picture without its colours, into the context's clip or else the whole canvas, which must be empty. */
export function drawGreyscale(context: CanvasRenderingContext2D, draw: () => void): void {
  draw();
  // Not every browser has canvas filters, but all support the saturation blend mode.
  context.save();
  context.resetTransform();
  context.globalCompositeOperation = 'saturation';
  context.fillStyle = '#808080';
  context.fillRect(0, 0, context.canvas.width, context.canvas.height);
  context.restore();
  context.globalCompositeOperation = 'destination-in';
  draw();
}
