import { GameNode } from '../../engine';
import { palette, plate, text } from '../../ui';

export const CONTENT_WIDTH = 850;
export const PAGE_TOP = 540;
export const PAGE_BOTTOM = -668;
const EDGE = 44;

/** One page of the settings. It holds no state of its own. */
export interface SettingsPage {
  readonly node: GameNode;
  refresh(): void;
}

export interface SettingsCard {
  readonly node: GameNode;
  readonly left: number;
  readonly right: number;
}

/** A card with a title and a description, anchored at its top edge. */
export function settingsCard(
  parent: GameNode,
  title: string,
  hint: string,
  top: number,
  height: number,
): SettingsCard {
  const node = parent.addChild(new GameNode(title)).setPosition(0, top);
  const left = -CONTENT_WIDTH / 2 + EDGE;
  plate(node, 'card', CONTENT_WIDTH, height, 0, -height / 2);
  text(node, title, { x: left, y: -52, align: 'left', style: 'heading' });
  const lines = hint.split('\n').length;
  text(node, hint, {
    x: left,
    y: -84 - lines * 18,
    align: 'left',
    style: 'detail',
    color: palette.inkSoft,
    lineHeight: 36,
  });
  return { node, left, right: -left };
}

/** The hints at the bottom of a page. */
export function pageHints(parent: GameNode): (lines: readonly string[]) => void {
  const label = text(parent, '', {
    y: PAGE_BOTTOM + 44,
    width: CONTENT_WIDTH,
    height: 88,
    style: 'caption',
    lineHeight: 40,
    color: palette.inkSoft,
    wrap: true,
    name: 'PageHints',
  });
  return lines => {
    label.text = lines.join('\n');
  };
}
