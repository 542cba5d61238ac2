import { BufferImageSource, Texture } from 'pixi.js';
import { clamp } from '../../base/rounding';

const SIDE = 64;

/**
 * A texture with one pixel per shape colour. Vertices select their colour by texture coordinate, so a drawing with any
 * number of colours is a single element.
 */
export class Palette {
  private readonly pixels = new Uint8Array(SIDE * SIDE * 4);
  private readonly source = new BufferImageSource({
    resource: this.pixels,
    width: SIDE,
    height: SIDE,
    scaleMode: 'nearest',
    alphaMode: 'premultiplied-alpha',
  });
  readonly texture = new Texture({ source: this.source });
  private readonly places = new Map<number, number>();
  private dirty = false;

  get isFull(): boolean {
    return this.places.size >= SIDE * SIDE;
  }

  /** Returns the colour's index, to pass to `u` and `v`. */
  place(color: number, alpha: number): number {
    const opacity = Math.round(clamp(alpha, 0, 1) * 255);
    const key = color * 256 + opacity;
    const known = this.places.get(key);
    if (known !== undefined) return known;
    const place = Math.min(this.places.size, SIDE * SIDE - 1);
    this.places.set(key, place);
    const share = opacity / 255;
    this.pixels[place * 4] = ((color >> 16) & 255) * share;
    this.pixels[place * 4 + 1] = ((color >> 8) & 255) * share;
    this.pixels[place * 4 + 2] = (color & 255) * share;
    this.pixels[place * 4 + 3] = opacity;
    this.dirty = true;
    return place;
  }

  u(place: number): number {
    return ((place % SIDE) + 0.5) / SIDE;
  }

  v(place: number): number {
    return (Math.floor(place / SIDE) + 0.5) / SIDE;
  }

  clear(): void {
    this.places.clear();
  }

  flush(): void {
    if (this.dirty) this.source.update();
    this.dirty = false;
  }
}
