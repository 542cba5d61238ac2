import type { Color, GameNode, Label } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { button, column, grid, palette, type TextOptions, text, wash } from '../../ui';
import { formatDispatchProgress, formatRareChance } from './journeyWords';

const DISPATCH_LINE_SECONDS = 0.5;

/** A plain line, or one with a look of its own. */
export type NoteLine = string | readonly [line: string, style: TextOptions];

/** Lines of text on a wash of colour. */
export function noteBox(
  parent: GameNode,
  lines: readonly NoteLine[],
  { color = palette.gold, align = 'center' }: { color?: Color; align?: 'start' | 'center' } = {},
): void {
  column(
    parent,
    { name: 'NoteBox', padding: { x: 24, y: 16 }, gap: 6, align, background: wash(color, 0.12) },
    lines.map(each => slot => {
      const [line, style] = typeof each === 'string' ? [each] : each;
      text(slot, line, { style: 'detail', wrap: true, ...style });
    }),
  );
}

/** How rare encounters come about: for one member, or in general. */
export function rareChanceBox(parent: GameNode, member?: DiscipleRecord): void {
  const heading = member ? formatRareChance(member) : '每名弟子按自己的灵根事件计算奇遇概率';
  const rules = [
    '事件≤50：每点对应0.12个百分点',
    '超过50：每点再加0.28个百分点，最高60%',
    '每6个月尝试；需地点合适、剩余时间足够',
    '当次若有势力互动，则不抽取奇遇',
    '能否从奇遇获益，仍看对应能力',
  ];
  const lines: NoteLine[] = [
    [heading, { bold: true, color: palette.jade }],
    [rules.join('\n'), { style: 'caption' }],
  ];
  noteBox(parent, lines, { color: palette.jade });
}

/** The progress of the batch dispatch, which keeps itself up to date. */
export function dispatchLine(parent: GameNode): Label {
  const style = { name: 'DispatchLine', style: 'detail', bold: true, color: palette.accent } as const;
  const label = text(parent, formatDispatchProgress(), style);
  label.schedule(() => {
    label.text = formatDispatchProgress();
  }, DISPATCH_LINE_SECONDS);
  return label;
}

/** Buttons of which the chosen one is dark. */
export function choiceGrid<Value>(
  parent: GameNode,
  columns: number,
  options: readonly (readonly [value: Value, label: string])[],
  chosen: Value,
  choose: (value: Value) => void,
): void {
  grid(
    parent,
    { columns, gap: 10 },
    options.map(([value, label]) => slot => {
      const kind = value === chosen ? 'primary' : 'plain';
      button(slot, label, () => choose(value), { name: `Choice_${value}`, kind, height: 80, size: 30 });
    }),
  );
}
