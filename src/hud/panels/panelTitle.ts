import type { GameNode } from '../../engine';
import { text } from '../../ui';

const COLOR = 0xead5ab;

/** The middle of the frame's title band, for a frame of this height. */
export function getTitleY(frameHeight: number): number {
  return 0.463 * frameHeight;
}

export function panelTitle(parent: GameNode, title: string, y = 0): void {
  text(parent, title, { name: 'PanelBuildingTitle', y, size: 66, lineHeight: 80, bold: true, color: COLOR });
}
