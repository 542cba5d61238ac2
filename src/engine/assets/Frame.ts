/** The decoded file behind one or more frames. Its content is opaque except to the reader and the renderer. */
export interface PictureSource {
  readonly url: string;
  readonly width: number;
  readonly height: number;
  /** Decoded pixels in a browser, nothing under Node. */
  readonly image: unknown;
  isValid: boolean;
}

export type Insets = readonly [left: number, top: number, right: number, bottom: number];

/** A picture, or a rectangle of one, ready to be shown. */
export class Frame {
  constructor(
    readonly path: string,
    readonly source: PictureSource,
    /** The position within the source, in pixels from the top left. */
    readonly x: number,
    readonly y: number,
    readonly width: number,
    readonly height: number,
    readonly insets: Insets | null = null,
  ) {}

  get isValid(): boolean {
    return this.source.isValid;
  }

  /** Returns a sub-frame, measured from this frame's top left and clamped to its bounds. */
  cut(x: number, y: number, width: number, height: number, insets?: [number, number, number, number]): Frame {
    const left = Math.min(Math.max(0, x), this.width);
    const top = Math.min(Math.max(0, y), this.height);
    const right = Math.min(Math.max(left, x + width), this.width);
    const bottom = Math.min(Math.max(top, y + height), this.height);
    return new Frame(
      this.path,
      this.source,
      this.x + left,
      this.y + top,
      right - left,
      bottom - top,
      insets ?? null,
    );
  }
}
