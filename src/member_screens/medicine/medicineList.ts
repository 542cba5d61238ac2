/*
 * Draws the popup in which the player picks a pill for a member, as a table with icon, grade,
 * effect and stock. Headings and rows take their columns from one helper, and the rows are drawn
 * by index from the options as the list scrolls into view. What a choice leads to is up to the
 * caller; the table changes no stock.
 */
import { GRADE_NAMES } from '../../base/Grade';
import { clamp } from '../../base/rounding';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { itemIconView } from '../../catalogs/screens/itemIconView';
import type { GameNode } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getRealmName } from '../../members/DiscipleTypes';
import {
  buttonRow,
  divider,
  fixed,
  formatNumber,
  gradeColor,
  grow,
  type Item,
  onTap,
  PAGE_WIDTH,
  type PopupHost,
  palette,
  row,
  sinkWhilePressed,
  tag,
  text,
  wash,
  windowedList,
} from '../../ui';
import { openFittedPopup } from '../breakdowns/fittedPopup';
import { memberHeading } from '../memberHeading';
import type { MemberMedicineOption } from './medicineOptions';

/**
 * The gap counts too: a row takes up 120 + 8 = 128 in the height of the list.
 */
const ROW_HEIGHT = 120;
const ROW_GAP = 8;
/** Half a row shows that the list goes on. */
const SHOWN_ROWS = { fewest: 2, most: 7.5 };
const ICON_SIZE = 92;
/**
 * The effect column has no width of its own and takes what these three leave.
 */
const COLUMN_WIDTHS = { pill: 256, grade: 80, stock: 84 };

type Cell = (slot: GameNode) => unknown;

/**
 * Used for the headings and the rows alike, so their columns line up. That also needs the same
 * padding and gap in both, so change those together.
 */
function tableRow(pill: Cell, grade: Cell, effect: Cell, stock: Cell): Item[] {
  const widths = COLUMN_WIDTHS;
  return [fixed(widths.pill, pill), fixed(widths.grade, grade), grow(effect), fixed(widths.stock, stock)];
}

function columnHeads(parent: GameNode): void {
  const head = (word: string) => (slot: GameNode) =>
    text(slot, word, { style: 'detail', color: palette.accent, align: 'center' });
  row(
    parent,
    { padding: { x: 12 }, gap: 14 },
    tableRow(head('丹药'), head('品级'), head('效果'), head('库存')),
  );
}

/**
 * The effect text is broken after its first "；", so "修炼速度 +20%；持续 12 月" would fill two lines;
 * further ones stay as they are. The stock is read while the row is drawn.
 */
function medicineRow(parent: GameNode, { item, detail }: MemberMedicineOption, choose: () => void): void {
  const color = gradeColor(item.grade);
  const stock = `×${formatNumber(InventoryRepository.getQuantity(item.id))}`;
  const node = row(
    parent,
    { name: `Medicine_${item.id}`, padding: { x: 12 }, gap: 14, background: wash(color, 0.1) },
    tableRow(
      slot =>
        row(slot, { gap: 8 }, [
          slot => itemIconView(slot, item, ICON_SIZE),
          grow(slot => text(slot, item.name, { style: 'label' })),
        ]),
      slot => tag(slot, GRADE_NAMES[item.grade], color),
      slot =>
        text(slot, detail.replace('；', '；\n'), { style: 'detail', wrap: true, height: ROW_HEIGHT - 8 }),
      slot => text(slot, stock, { style: 'label', color: palette.accent, align: 'center' }),
    ),
  );
  onTap(node, choose);
  sinkWhilePressed(node);
}

/**
 * Generic, so that choose receives the caller's own kind of option with its extra fields, not just
 * the part that the table shows.
 */
export interface MedicineList<Option> {
  readonly options: readonly Option[];
  /** Shown under the member's name, and in place of the rows, when there are no options. */
  readonly emptyHint: string;
  readonly emptyText: string;
  choose(option: Option): void;
}

/** The table of pills from which the player chooses one for a member. */
export function openMedicineList<Option extends MemberMedicineOption>(
  screen: PopupHost,
  member: DiscipleRecord,
  { options, emptyHint, emptyText, choose }: MedicineList<Option>,
): void {
  const count = options.length;
  // One option, or none, still gets the height of two rows, which leaves room for the empty text.
  // Five get exactly five, and from eight on the list stays at 7.5 rows, or 960 high, and scrolls.
  const shownRows = clamp(count, SHOWN_ROWS.fewest, SHOWN_ROWS.most);
  openFittedPopup(
    screen,
    'MemberMedicinePopup',
    '成员用药',
    [
      slot => memberHeading(slot, member, getRealmName(member.realm)),
      slot =>
        text(slot, count > 0 ? '选择丹药后确认服用' : emptyHint, { style: 'detail', color: palette.inkSoft }),
      divider(),
      count > 0 && columnHeads,
      fixed(shownRows * (ROW_HEIGHT + ROW_GAP), slot =>
        windowedList(slot, {
          count,
          rowHeight: ROW_HEIGHT,
          gap: ROW_GAP,
          // Index and options belong together: the array must not be reordered or shortened while
          // the popup is open, or a row would choose a different pill.
          drawCell: (cell, index) => medicineRow(cell, options[index], () => choose(options[index])),
          emptyText,
        }),
      ),
      slot => buttonRow(slot, [{ label: '关 闭', kind: 'plain', run: () => screen.closePopup() }]),
    ],
    { width: PAGE_WIDTH },
  );
}
