import { type Build, column, type Item, pager, spacer } from '../../../../ui';
import type { ConstructionScreen } from './ConstructionScreen';

/** The current page of the rows, with a pager at the foot of the page when there are more. */
export function pagedList({ view }: ConstructionScreen, rows: readonly Build[], pageSize: number): Item[] {
  const pageCount = Math.max(1, Math.ceil(rows.length / pageSize));
  const page = Math.min(view.listPage, pageCount - 1);
  return [
    slot => column(slot, { gap: 14 }, rows.slice(page * pageSize, (page + 1) * pageSize)),
    spacer(),
    pageCount > 1 && (slot => pager(slot, page, pageCount, listPage => view.set({ listPage }))),
  ];
}
