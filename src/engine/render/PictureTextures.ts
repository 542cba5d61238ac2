import { ImageSource, Rectangle, Texture } from 'pixi.js';
import type { Frame, PictureSource } from '../assets/Frame';

/** Decoded pixels in the forms a canvas and the graphics card take. */
export type Picture = HTMLImageElement | ImageBitmap | HTMLCanvasElement;

const nothing = document.createElement('canvas');
nothing.width = nothing.height = 1;

/** Pictures of many pictures: some of them is wanted again all the time, and bringing one back costs a frame. */
const ATLAS_FOLDER = '/atlases/';

function makeSource(resource: Picture, isKept = false): ImageSource {
  return new ImageSource({
    resource,
    // Smaller copies keep a large picture clean when it is shown small.
    autoGenerateMipmaps: true,
    // The sides of a sliced plate are squeezed one way only; without this their lines are smeared the other way.
    maxAnisotropy: 16,
    autoGarbageCollect: !isKept,
  });
}

/** What the graphics card holds of the loaded pictures. */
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

  /** The same picture without its colours, drawn once. */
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

  /** Whoever still shows the picture, against the rules, sees nothing in its place. */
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
  const draw = () =>
    context.drawImage(frame.source.image as Picture, frame.x, frame.y, width, height, 0, 0, width, height);
  draw();
  // Not every browser has canvas filters; every one blends by saturation.
  context.globalCompositeOperation = 'saturation';
  context.fillStyle = '#808080';
  context.fillRect(0, 0, width, height);
  context.globalCompositeOperation = 'destination-in';
  draw();
  return canvas;
}
