import { type GameNode, Mask, stopTweens, tween } from '../../../engine';
import { column, type Fact, factRow, factTable, fixed, grow, onTap, palette, row, shape } from '../../../ui';

const LINE_HEIGHT = 76;
const ARROW_WIDTH = 28;
const INDENT = 28;
const FOLD_SECONDS = 0.18;

/** `progress` runs from 0 (closed) to 1 (open). */
class Fold {
  isOpen = false;
  private current = 0;

  constructor(private readonly onMoved: () => void) {}

  get progress(): number {
    return this.current;
  }

  set progress(next: number) {
    this.current = next;
    this.onMoved();
  }

  toggle(): void {
    this.isOpen = !this.isOpen;
    stopTweens(this);
    tween<Fold>(this)
      .to(FOLD_SECONDS, { progress: this.isOpen ? 1 : 0 }, 'quadOut')
      .start();
  }
}

function arrow(parent: GameNode, progress: number): void {
  const { node } = shape(parent, drawing => drawing.polygon([-7, 11, -7, -11, 10, 0]).fill(palette.accent));
  node.angle = 90 * progress;
}

/** A fact that lines up with the drawers' headers. With `progress` it is such a header, and has an arrow. */
export function factLine(parent: GameNode, fact: Fact, progress?: number): GameNode {
  return row(parent, { name: 'FactLine', height: LINE_HEIGHT }, [
    grow(slot => factRow(slot, fact)),
    fixed(ARROW_WIDTH, slot => progress !== undefined && arrow(slot, progress)),
  ]);
}

/** Facts that unfold their details when tapped. It outlives the panel's rebuilds, and asks for one at every step. */
export class FactDrawers {
  private readonly folds = new Map<string, Fold>();

  constructor(private readonly requestRefresh: () => void) {}

  /** A drawer is known by its header's name. */
  build(parent: GameNode, header: Fact, details: readonly Fact[]): void {
    const fold = this.folds.get(header.name) ?? new Fold(this.requestRefresh);
    this.folds.set(header.name, fold);
    const { progress } = fold;
    column(parent, { name: 'Drawer' }, [
      slot => onTap(factLine(slot, header, progress), () => fold.toggle()),
      progress > 0 && details.length > 0 && (slot => unfolded(slot, details, progress)),
    ]);
  }
}

function unfolded(parent: GameNode, details: readonly Fact[], progress: number): void {
  const padding = { left: INDENT, right: ARROW_WIDTH };
  const clip = column(parent, { name: 'Details', padding }, [slot => factTable(slot, details)]);
  if (progress === 1) return;
  const hidden = clip.height * (1 - progress);
  for (const child of clip.children) child.y -= hidden / 2;
  clip.setSize(clip.width, clip.height - hidden).addComponent(Mask);
  clip.opacity = Math.round(255 * progress);
}
