/*
 * Builds a row of two page buttons around a caption such as "1 / 5". It keeps no state: the page
 * is fixed when the row is built, so the caller builds it again after `show`.
 */
import { clamp } from '../../base/rounding';
import type { GameNode } from '../../engine';
import { fixed, row } from '../layout/stack';
import { text } from '../text';
import { button } from './button';

/** The page number between two buttons. `page` counts from 0; `show` gets a page that exists. */
export function pager(
  parent: GameNode,
  page: number,
  pageCount: number,
  show: (page: number) => void,
  [previousCaption, nextCaption] = ['上一页', '下一页'],
): GameNode {
  const turnButton = (caption: string, step: number) => {
    // On page 0 a step of -1 is clamped back to 0, which equals `page` and disables the button.
    const next = clamp(page + step, 0, pageCount - 1);
    return fixed(200, slot =>
      button(slot, caption, () => show(next), { kind: 'plain', enabled: next !== page }),
    );
  };
  return row(parent, { name: 'Pager', gap: 40, justify: 'center' }, [
    turnButton(previousCaption, -1),
    slot => text(slot, `${page + 1} / ${pageCount}`, { style: 'label' }),
    turnButton(nextCaption, 1),
  ]);
}
