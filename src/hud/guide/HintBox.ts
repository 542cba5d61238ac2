import { GameNode, TextLayout, View } from '../../engine';
import { breakAtPauses } from '../../shell/story/breakAtPauses';
import { getHubScale, palette, plate, text } from '../../ui';
import { getBarPlace } from '../barPlace';
import type { HUDRootBottomNav } from '../HUDRootBottomNav';
import { WORLD_SCENE } from '../PeakTable';

const TOP_BAR_GAP = 12;
/** On the world map two buttons hang below the top bar. */
const MAP_BUTTONS_HEIGHT = 190;
const FONT_SIZE = 36;
const LINE_HEIGHT = 52;
const WIDEST_LINE = 24 * FONT_SIZE;
const PADDING = { x: 44, y: 26 };

/** A slip of paper with one instruction, as large as its text. It takes no input. */
export class HintBox {
  readonly node: GameNode;
  private hint: string | null = null;

  constructor(parent: GameNode, name: string) {
    this.node = parent.addChild(new GameNode(name));
  }

  /** Returns the size that the box has on the screen. */
  show(hint: string): { width: number; height: number } {
    const { node } = this;
    if (hint !== this.hint) this.write(hint);
    node.setScale(Math.min(getHubScale(), View.visibleWidth / node.width));
    return node.worldBounds();
  }

  /** For a hint that points at nothing. */
  showBelowTopBar(hint: string, { topBar, sceneName, scale }: HUDRootBottomNav): void {
    const mapButtons = sceneName === WORLD_SCENE ? MAP_BUTTONS_HEIGHT * scale : 0;
    this.showAtDepth(hint, topBar.depth + TOP_BAR_GAP + mapButtons);
  }

  /** In line with the top bar, which in a wide window is beside the panels. `depth` counts from the upper edge. */
  showAtDepth(hint: string, depth: number): void {
    const { height } = this.show(hint);
    this.node.setPosition(getBarPlace().x, (View.visibleHeight - height) / 2 - depth);
  }

  private write(hint: string): void {
    this.hint = hint;
    this.node.destroyChildren();
    const lines = breakAtPauses(hint, FONT_SIZE, WIDEST_LINE);
    const longest = Math.max(...lines.split('\n').map(line => TextLayout.measure(line, FONT_SIZE)));
    const label = text(this.node, lines, {
      name: 'HintLabel',
      size: FONT_SIZE,
      lineHeight: LINE_HEIGHT,
      color: palette.inkDeep,
      bold: true,
      width: Math.min(WIDEST_LINE, longest) + FONT_SIZE / 2,
      wrap: true,
    }).node;
    this.node.setSize(label.width + 2 * PADDING.x, label.height + 2 * PADDING.y);
    plate(this.node, 'dialogue', this.node.width, this.node.height).node.setSiblingIndex(0);
  }
}
