import type { GameNode } from '../GameNode';
import { GlyphAtlas } from './GlyphAtlas';
import { Palette } from './Palette';
import { PictureTextures } from './PictureTextures';
import type { DrawnPart } from './parts/DrawnPart';
import { RoundCuts } from './RoundCuts';

/** What the parts of one renderer share. */
export class RenderContext {
  readonly glyphs = new GlyphAtlas();
  readonly pictures = new PictureTextures();
  readonly cuts = new RoundCuts();
  readonly palette = new Palette();
  /** The parts rasterized for their on-screen size: text, cut portraits, thin lines. */
  readonly sized = new Set<DrawnPart>();
  /** Device pixels per design unit where nothing is scaled. */
  pixelScale = 1;
  /** Device pixels per CSS pixel. */
  pixelsPerPoint = 1;
  /** True when no scale has changed for a moment, so text may be drawn at its exact on-screen size. */
  isAtRest = false;
  /** Set when something should be redrawn once scales have settled. */
  wantsRest = false;
  /** The font family for labels that don't set one. */
  defaultFont = 'serif';
  private lastParent: GameNode | null = null;
  private lastParentScale = 1;

  /** Device pixels per local unit of a node, ignoring the sign of scales. */
  scaleOf(node: GameNode): number {
    // Siblings come in sequence when a panel is built, so the last parent's scale is cached.
    if (node.parent !== this.lastParent || !node.parent) {
      let scale = this.pixelScale;
      for (let above = node.parent; above; above = above.parent) scale *= Math.abs(above.scaleY);
      this.lastParent = node.parent;
      this.lastParentScale = scale;
    }
    return this.lastParentScale * Math.abs(node.scaleY);
  }

  /** The scale to draw a node's content for: a panel that scales up as it opens is drawn for its final size. */
  drawingScaleOf(node: GameNode): number {
    const scale = this.scaleOf(node);
    if (this.isAtRest || scale >= this.pixelScale / 2) return scale;
    this.wantsRest = true;
    return this.pixelScale;
  }

  /** Invalidates the scale cached by `scaleOf`. */
  forgetScales(): void {
    this.lastParent = null;
  }
}
