/*
 * Keeps the picture and the drawing options of one node. Setters drop an equal value, so assigning
 * the same one again asks for no redraw. A changed frame or mode may first resize the node and
 * then asks for the redraw, while tint, greyscale and flip leave the size alone.
 */
import type { Frame } from '../assets/Assets';
import type { Color } from './Color';
import { Drawn } from './Drawn';

/** A picture, as large as its node. */
export class Sprite extends Drawn {
  private picture: Frame | null = null;
  private fit: 'stretch' | 'sliced' | 'original' = 'stretch';
  private shade: Color = 0xffffff;
  private grey = false;
  private mirrored = false;

  get frame(): Frame | null {
    return this.picture;
  }
  set frame(frame: Frame | null) {
    if (frame === this.picture) return;
    this.picture = frame;
    this.takeOriginalSize();
    this.redraw();
  }

  /** Stretched to the node, sliced by the frame's insets, or giving the node the picture's own size. */
  get mode(): 'stretch' | 'sliced' | 'original' {
    return this.fit;
  }
  set mode(mode: 'stretch' | 'sliced' | 'original') {
    if (mode === this.fit) return;
    this.fit = mode;
    this.takeOriginalSize();
    this.redraw();
  }

  get tint(): Color {
    return this.shade;
  }
  set tint(tint: Color) {
    if (tint === this.shade) return;
    this.shade = tint;
    this.redraw();
  }

  get greyscale(): boolean {
    return this.grey;
  }
  set greyscale(greyscale: boolean) {
    if (greyscale === this.grey) return;
    this.grey = greyscale;
    this.redraw();
  }

  get flipX(): boolean {
    return this.mirrored;
  }
  set flipX(flipX: boolean) {
    if (flipX === this.mirrored) return;
    this.mirrored = flipX;
    this.redraw();
  }

  /**
   * Runs only when the frame or the mode changes, so a size given to the node afterwards stays
   * until then. Without a frame the node keeps the size it had.
   */
  private takeOriginalSize(): void {
    if (this.fit === 'original' && this.picture) this.node.setSize(this.picture.width, this.picture.height);
  }
}
