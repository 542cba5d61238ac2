import type { GameNode, Label } from '../../engine';
import { palette, text } from '../../ui';

/** Sect, standing and date stand over stones, strength and prestige: right of the flag, in three columns. */
const COLUMNS = [-286, -14, 258] as const;
const COLUMN_WIDTH = 264;

export type TopBarColumn = 0 | 1 | 2;

interface Style {
  name: string;
  column: TopBarColumn;
  /** Room for something before the words. */
  indent?: number;
  y: number;
  size: number;
  lineHeight?: number;
}

export function getColumnX(column: TopBarColumn): number {
  return COLUMNS[column];
}

/** Plain ink on the paper of the top bar. */
export function topBarText(parent: GameNode, { column, indent = 0, ...style }: Style): Label {
  return text(parent, '', {
    ...style,
    x: COLUMNS[column] + indent,
    width: COLUMN_WIDTH - indent,
    align: 'left',
    bold: true,
    color: palette.inkDeep,
  });
}
