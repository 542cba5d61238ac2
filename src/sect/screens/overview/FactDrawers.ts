import { type GameNode, Mask } from '../../../engine';
import {
  column,
  type Fact,
  Fold,
  factRow,
  factTable,
  fixed,
  foldArrow,
  grow,
  onTap,
  palette,
  picture,
  row,
  wash,
} from '../../../ui';

const LINE_HEIGHT = 76;
const ICON_SIZE = 62;
const ARROW_WIDTH = 28;
const SIDE_PADDING = 14;

export interface Line extends Omit<Fact, 'icon'> {
  /** A file among the common icons. */
  readonly icon: string;
}

/** A fact that lines up with the drawers' headers. With `progress` it is such a header, and has an arrow. */
export function factLine(parent: GameNode, { icon, ...fact }: Line, progress?: number): GameNode {
  const style = { name: 'FactLine', height: LINE_HEIGHT, padding: { x: SIDE_PADDING } };
  return row(parent, { ...style, background: wash(palette.gold, 0.1) }, [
    slot => picture(slot, `textures/common/icons/${icon}`, { width: ICON_SIZE, height: ICON_SIZE }),
    grow(slot => factRow(slot, fact)),
    fixed(ARROW_WIDTH, slot => progress !== undefined && foldArrow(slot, progress)),
  ]);
}

/** Facts that unfold their details when tapped. It outlives the panel's rebuilds, and asks for one at every step. */
export class FactDrawers {
  private readonly folds = new Map<string, Fold>();

  constructor(private readonly requestRefresh: () => void) {}

  /** A drawer is known by its header's name. */
  build(parent: GameNode, header: Line, details: readonly Fact[]): void {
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
  const padding = { top: 6, left: SIDE_PADDING + ICON_SIZE, right: SIDE_PADDING + ARROW_WIDTH };
  const clip = column(parent, { name: 'Details', padding }, [slot => factTable(slot, details)]);
  if (progress === 1) return;
  const hidden = clip.height * (1 - progress);
  for (const child of clip.children) child.y -= hidden / 2;
  clip.setSize(clip.width, clip.height - hidden).addComponent(Mask);
  clip.opacity = Math.round(255 * progress);
}
