/*
 * Shows a popup with a list of products, from which the player chooses one for a platform. The
 * caller supplies the texts, the rows of a tab and the action of each row; the code here keeps the
 * current tab and page as arguments of a rebuild. Each change of tab or page clears the content
 * and draws it anew from freshly listed rows. A row closes the popup only when its action reports
 * success.
 */
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { itemIconView } from '../../../catalogs/screens/itemIconView';
import type { GameNode } from '../../../engine';
import {
  BUTTON_HEIGHT,
  button,
  column,
  emptyNote,
  fixed,
  getPopupSizeFor,
  gradeColor,
  grow,
  onTap,
  Popup,
  pager,
  palette,
  pickerRowGround,
  rebuildChildren,
  row,
  sinkWhilePressed,
  type TabItem,
  tabs,
  text,
} from '../../../ui';

const WIDTH = 900;
/**
 * The popup's height is computed from these sizes as well, so the list keeps fitting when they
 * change.
 */
const ROW_HEIGHT = 112;
const ROW_GAP = 10;
const GAP = 20;

export interface PickerRow {
  /** Gives the row its icon and its name. */
  readonly productId: string;
  readonly detail: string;
  /** At the right end. */
  readonly effect: string;
  readonly isChosen?: boolean;
  /** The picker closes when this returns true. */
  choose(): boolean;
}

export interface PlatformPicker<Tab extends string> {
  readonly title: string;
  /** Above the rows: filter tabs, or a line of text. */
  readonly head: readonly TabItem<Tab>[] | string;
  /** The picker has room for this many rows. */
  readonly rowsPerPage: number;
  /** When the page buttons show. Without them, all rows must fit on one page. */
  readonly paging?: 'always' | 'whenNeeded';
  readonly emptyText?: string;
  /**
   * Gets null when the head is a line of text, and otherwise the id of the open tab. It runs again
   * at every rebuild, so it must be cheap and free of side effects.
   */
  listRows(tab: Tab | null): readonly PickerRow[];
}

function pickerRow(parent: GameNode, entry: PickerRow, close: () => void): void {
  // The product must be in the item catalog: the grade and the name are read without a check.
  const item = getItemDefinition(entry.productId)!;
  const background = pickerRowGround(entry.isChosen ?? false, false, gradeColor(item.grade));
  const node = row(
    parent,
    { name: 'PickerRow', height: ROW_HEIGHT, padding: { x: 20 }, gap: 16, background },
    [
      slot => itemIconView(slot, item, 88),
      grow(slot =>
        column(slot, { height: 0, gap: 4, align: 'start' }, [
          slot => text(slot, item.name, { style: 'label', color: gradeColor(item.grade) }),
          slot => text(slot, entry.detail, { style: 'caption' }),
        ]),
      ),
      slot => text(slot, entry.effect, { style: 'detail', color: palette.jade }),
    ],
  );
  onTap(node, () => entry.choose() && close());
  sinkWhilePressed(node);
}

/** Lets the player choose the talisman, weapon or plate that goes on a platform. */
export function openPlatformPicker<Tab extends string>(owner: GameNode, picker: PlatformPicker<Tab>): void {
  const { title, head, rowsPerPage, paging, emptyText = '' } = picker;
  // There is one gap fewer than there are rows: 5 rows take 5 × 122 − 10 = 600.
  const listHeight = rowsPerPage * (ROW_HEIGHT + ROW_GAP) - ROW_GAP;
  // Room for the pager is kept whenever paging is set, even if the open tab needs none, so the
  // popup doesn't change its size between tabs.
  const height = BUTTON_HEIGHT + listHeight + BUTTON_HEIGHT + 2 * GAP + (paging ? BUTTON_HEIGHT + GAP : 0);
  const popup = new Popup({ owner, title, width: WIDTH, ...getPopupSizeFor(height) });
  popup.body.name = 'PlatformPicker';
  const close = () => popup.close();

  const build = (tab: Tab | null, page: number) => {
    const entries = picker.listRows(tab);
    // An empty list still counts as one page, so the pager reads 1 / 1. With 5 rows per page, 11
    // entries make 3 pages, and page index 2 holds just the last entry.
    const pageCount = Math.max(1, Math.ceil(entries.length / rowsPerPage));
    const shown = entries.slice(page * rowsPerPage, (page + 1) * rowsPerPage);
    column(popup.content, { gap: GAP }, [
      fixed(BUTTON_HEIGHT, slot =>
        typeof head === 'string'
          ? text(slot, head, { style: 'detail' })
          : tabs(slot, head, tab!, next => show(next, 0)),
      ),
      grow(slot =>
        shown.length === 0
          ? emptyNote(slot, emptyText)
          : column(
              slot,
              { gap: ROW_GAP },
              shown.map(entry => slot => pickerRow(slot, entry, close)),
            ),
      ),
      (paging === 'always' || pageCount > 1) &&
        (slot => pager(slot, page, pageCount, next => show(tab, next))),
      slot => button(slot, '返 回', close, { name: 'Cancel', kind: 'plain', width: 280 }),
    ]);
  };
  // The tabs and the pager drawn by the build call this again. A new tab starts at page 0, since
  // it may have fewer pages than the last one.
  const show = (tab: Tab | null, page: number) => rebuildChildren(popup.content, () => build(tab, page));
  // A list of tabs must not be empty, because its first tab is the one shown at the start.
  show(typeof head === 'string' ? null : head[0].id, 0);
  popup.open();
}
