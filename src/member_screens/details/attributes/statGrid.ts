import type { Color, GameNode } from '../../../engine';
import { column, formatShort, grid, grow, palette, progressBar, row, text } from '../../../ui';
import type { StatEntry } from './statEntries';

/** Up to two decimals, and three significant digits with a unit from 10,000: 0.74, 9999, 1.23万, 123万. */
export function formatStatValue(value: number): string {
  return Math.abs(value) < 1e4 ? String(Number(value.toFixed(2))) : formatShort(value);
}

function statCell(parent: GameNode, { name, value, label, barRatio }: StatEntry, color: Color): void {
  const figure = label ? `${formatStatValue(value)} · ${label}` : formatStatValue(value);
  column(parent, { name: `Stat_${name}`, gap: 4 }, [
    slot =>
      row(slot, { gap: 12 }, [
        slot => text(slot, name),
        grow(slot => text(slot, figure, { style: 'label', align: 'right', color: palette.accent })),
      ]),
    slot => progressBar(slot, barRatio ?? value / 100, { height: 12, color }),
  ]);
}

/** Stats in two columns, each over a bar in the given colour. */
export function statGrid(parent: GameNode, entries: readonly StatEntry[], barColor: Color): void {
  grid(
    parent,
    { name: 'StatGrid', columns: 2, gap: 44, rowGap: 18, padding: { x: 6, bottom: 8 } },
    entries.map(entry => slot => statCell(slot, entry, barColor)),
  );
}
