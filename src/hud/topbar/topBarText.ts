import type { GameNode, Label } from '../../engine';
import { text } from '../../ui';

/** Dark ink with a thin gold edge, as everything that is written on the top bar. */
const INK = 0x3b3128;
const EDGE = 0xa07430;

interface Place {
  name: string;
  x: number;
  y: number;
  width: number;
  height: number;
  size: number;
  lineHeight: number;
  edge: number;
}

export function topBarText(parent: GameNode, { edge, ...place }: Place): Label {
  return text(parent, '', {
    ...place,
    bold: true,
    color: INK,
    outline: { color: EDGE, width: edge },
  });
}
