import type { GameNode } from '../GameNode';
import { GlyphAtlas } from './GlyphAtlas';
import { Palette } from './Palette';
import { PictureTextures } from './PictureTextures';
import { RoundCuts } from './RoundCuts';
import { SizedParts } from './SizedParts';

/** What the parts of one renderer share. */
export class RenderContext {
  readonly glyphs = new GlyphAtlas();
  readonly pictures = new PictureTextures();
  readonly cuts = new RoundCuts();
  readonly palette = new Palette();
  /** What was drawn for the size it is seen at: text, cut portraits, thin lines. */
  readonly sized = new SizedParts();
  /** Device pixels per design unit where nothing is scaled. */
  pixelScale = 1;
  /** Device pixels per pixel of the page. */
  pixelsPerPoint = 1;
  /** Nothing has grown or shrunk for a moment: text may be drawn for exactly the size it is seen at. */
  isAtRest = false;
  /** Something was drawn that should be drawn again at rest. */
  wantsRest = false;
  /** The font family of labels that name none. */
  defaultFont = 'serif';
  private lastParent: GameNode | null = null;
  private lastParentScale = 1;

  /** Device pixels per unit inside a node; negative scales count as their size. */
  scaleOf(node: GameNode): number {
    // Siblings follow each other when a panel is built, so the way to the root is walked once for all.
    if (node.parent !== this.lastParent || !node.parent) {
      let scale = this.pixelScale;
      for (let above = node.parent; above; above = above.parent) scale *= Math.abs(above.scaleY);
      this.lastParent = node.parent;
      this.lastParentScale = scale;
    }
    return this.lastParentScale * Math.abs(node.scaleY);
  }

  /** Scales may have changed since the last question. */
  forgetScales(): void {
    this.lastParent = null;
  }
}
