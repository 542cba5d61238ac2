import type { GameNode } from '../../engine';
import { text } from '../../ui';

const COLOR = 0xead5ab;

/** The middle of the title band, which is equally high in frames of all heights. */
export function getTitleY(frameHeight: number): number {
  return frameHeight / 2 - 59;
}

export function panelTitle(parent: GameNode, title: string, y = 0): void {
  text(parent, title, { name: 'PanelBuildingTitle', y, size: 66, lineHeight: 80, bold: true, color: COLOR });
}
