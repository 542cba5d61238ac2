import { GameNode, type Label } from '../../engine';
import { palette } from '../palette';
import { text } from '../text';
import { shape } from './picture';
import { plate } from './plate';

const HEIGHT = 62;
const TEXT_SIZE = 30;

export interface SummaryStrip {
  readonly node: GameNode;
  setFacts(...facts: string[]): void;
}

/** A strip of paper with a few figures side by side; `left` and `right` keep its ends free for other things. */
export function summaryStrip(
  parent: GameNode,
  facts: readonly string[],
  place: { x?: number; y?: number; width?: number; left?: number; right?: number } = {},
): SummaryStrip {
  const { width = 700, left = 0, right = 0 } = place;
  const node = parent.addChild(new GameNode('SummaryStrip')).setPosition(place.x ?? 0, place.y ?? 0);
  node.setSize(width, HEIGHT);
  plate(node, 'section', width, HEIGHT);
  const factWidth = (width - left - right) / facts.length;
  const labels: Label[] = facts.map((fact, index) => {
    const start = left - width / 2 + index * factWidth;
    if (index > 0) {
      shape(node, drawing => drawing.moveTo(0, -18).lineTo(0, 18).stroke(palette.gold, 2, 0.6), start);
    }
    return text(node, fact, { x: start + factWidth / 2, width: factWidth - 24, size: TEXT_SIZE, bold: true });
  });
  return {
    node,
    setFacts: (...next) => {
      for (const [index, label] of labels.entries()) label.text = next[index] ?? '';
    },
  };
}
