import type { Color, GameNode, Label } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { column, grid, grow, palette, picture, row, type TextOptions, text, wash } from '../../ui';
import { choiceButton } from '../frame/choices';
import { formatDispatchProgress, formatRareChance } from './journeyTexts';

const NOTE_ICON_SIZE = 84;

export const NOTE_ICONS = {
  growth: 'textures/common/icons/disciple_true',
  rare: 'textures/common/icons/qiyun',
  risk: 'textures/common/kunlun_theme_wu_v1',
};

/** A plain line, or one with a look of its own. */
export type NoteLine = string | readonly [line: string, style: TextOptions];

/** Lines of text on a wash of colour. `icon` is the path of a picture in front of them. */
export function noteBox(
  parent: GameNode,
  lines: readonly NoteLine[],
  { color = palette.gold, icon }: { color?: Color; icon?: string } = {},
): void {
  const items = lines.map(each => (slot: GameNode) => {
    const [line, style] = typeof each === 'string' ? [each] : each;
    text(slot, line, { style: 'detail', wrap: true, ...style });
  });
  row(parent, { name: 'NoteBox', padding: { x: 24, y: 18 }, gap: 24, background: wash(color, 0.12) }, [
    icon !== undefined && (slot => picture(slot, icon, { width: NOTE_ICON_SIZE, height: NOTE_ICON_SIZE })),
    grow(slot => column(slot, { gap: 6, align: 'start' }, items)),
  ]);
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
    [heading, { style: 'label', color: palette.jade }],
    [rules.join('\n'), { lineHeight: 39 }],
  ];
  noteBox(parent, lines, { color: palette.jade, icon: NOTE_ICONS.rare });
}

/** The progress of the batch dispatch. It is read in every frame, so that it never lags behind the closing toast. */
export function dispatchLine(parent: GameNode): Label {
  const style = { name: 'DispatchLine', style: 'detail', bold: true, color: palette.accent } as const;
  const label = text(parent, formatDispatchProgress(), style);
  label.schedule(() => {
    label.text = formatDispatchProgress();
  }, 0);
  return label;
}

/** One button for each value, of which one is chosen. */
export function valueGrid<Value>(
  parent: GameNode,
  columns: number,
  options: readonly (readonly [value: Value, label: string])[],
  chosen: Value,
  choose: (value: Value) => void,
): void {
  grid(
    parent,
    { columns, gap: 10 },
    options.map(([value, label]) =>
      choiceButton(label, value === chosen, () => choose(value), { name: `Choice_${value}` }),
    ),
  );
}
