import type { GameNode } from '../../engine';
import { divider } from '../layout/containers';
import { grow, type Item, row, type StackStyle } from '../layout/stack';
import { text } from '../text';

/** A strip of paper with a few figures side by side, and optionally a control at its end. */
export function summaryStrip(
  parent: GameNode,
  facts: readonly string[],
  { trailing, ...style }: StackStyle & { trailing?: Item } = {},
): GameNode {
  const figures = facts.flatMap((fact, index) => [
    index > 0 && divider(),
    grow(slot => text(slot, fact, { style: 'label', align: 'center' })),
  ]);
  const strip = { name: 'SummaryStrip', background: 'section', height: 66, gap: 12 } as const;
  return row(parent, { ...strip, padding: { x: 22, y: 14 }, ...style }, [...figures, trailing]);
}
