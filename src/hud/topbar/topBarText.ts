import type { GameNode, Label } from '../../engine';
import { palette, text } from '../../ui';

/** Three columns right of the flag: name, rank and date above stones, combat power and prestige. */
const COLUMNS = [-286, -14, 258] as const;
const COLUMN_WIDTH = 264;
/** Keeps a long amount apart from the next column's icon. */
const ICON_GAP = 14;

export type TopBarColumn = 0 | 1 | 2;

interface Style {
  name: string;
  column: TopBarColumn;
  /** Room for an icon before the text. */
  indent?: number;
  y: number;
  size: number;
  lineHeight?: number;
}

export function getColumnX(column: TopBarColumn): number {
  return COLUMNS[column];
}

/** A text in the top bar's style. */
export function topBarText(parent: GameNode, { column, indent = 0, ...style }: Style): Label {
  return text(parent, '', {
    ...style,
    x: COLUMNS[column] + indent,
    width: indent > 0 ? COLUMN_WIDTH - indent - ICON_GAP : COLUMN_WIDTH,
    align: 'left',
    bold: true,
    color: palette.inkDeep,
  });
}
