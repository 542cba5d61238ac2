import type { GameNode } from '../../../../../engine';
import {
  type Build,
  buttonRow,
  column,
  fixed,
  grow,
  type Item,
  openColumnPopup,
  type Popup,
  pager,
  type RowButton,
  spacer,
  tabs,
} from '../../../../../ui';
import { KUNLUN_THEMES } from '../../../KunlunTable';
import type { Venue } from '../Venue';

const ROWS_PER_PAGE = 6;
const ROW = { height: 104, gap: 10 };

/** The same for every tab, so that a dialog keeps its size. */
const TAB_HEIGHT = 830;

export function describeEdition({ edition, theme }: Venue): string {
  return `第${edition.edition}届 · ${KUNLUN_THEMES[theme].name}`;
}

/** Replaces the open dialog by one that is as high as its items, above the button that closes it. */
export function openDialog(
  { edition, dialogs }: Venue,
  { title, width, extraButton }: { title: string; width?: number; extraButton?: RowButton },
  items: readonly Item[],
): Popup {
  const back = edition.competition?.cursor.finished ? '返回结果' : '返回会场';
  return openColumnPopup(
    { title, width },
    [
      ...items,
      slot => buttonRow(slot, [extraButton ?? false, { label: back, run: () => dialogs.closePopup() }]),
    ],
    style => dialogs.openPopup('VenueModal', style),
  );
}

/** Fills `parent` with one page of rows and the buttons that turn it. */
export function pagedRows(parent: GameNode, rows: readonly Build[], page = 0): void {
  parent.destroyChildren();
  const shown = rows.slice(page * ROWS_PER_PAGE, (page + 1) * ROWS_PER_PAGE);
  const pageCount = Math.max(1, Math.ceil(rows.length / ROWS_PER_PAGE));
  column(parent, { gap: ROW.gap }, [
    ...shown.map(build => fixed(ROW.height, build)),
    spacer(),
    slot => pager(slot, page, pageCount, next => next !== page && pagedRows(parent, rows, next)),
  ]);
}

export interface DialogTab {
  readonly label: string;
  /** The line above the tab's content. */
  readonly status: Build;
  readonly build: Build;
}

/** Tabs that exchange their content in place. */
export function tabbedContent(parent: GameNode, pages: readonly DialogTab[]): void {
  let content: GameNode;
  const show = (label: string) => {
    const { status, build } = pages.find(page => page.label === label)!;
    content.destroyChildren();
    column(content, { gap: 14 }, [status, grow(build)]);
  };
  const items = pages.map(({ label }) => ({ id: label, label }));
  column(parent, { gap: 14 }, [
    slot => tabs(slot, items, items[0].id, show),
    fixed(TAB_HEIGHT, slot => {
      content = slot;
      show(items[0].id);
    }),
  ]);
}
