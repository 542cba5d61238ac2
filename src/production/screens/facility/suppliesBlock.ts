import { clamp } from '../../../base/rounding';
import type { GameNode } from '../../../engine';
import { column, grow, palette, picture, row, scrollColumn, text } from '../../../ui';
import type { Line, SupplyList } from './FacilityScreen';
import type { SlotView } from './SlotView';

/** Lines with an icon share the room that the others leave. Six materials, the longest list, just fit at the minimum. */
const LINE_HEIGHT = { min: 29, max: 96 };
/** Of a line without an icon, which usually wraps. */
const NOTE_HEIGHT = 62;

function supplyLine(parent: GameNode, { text: value, color, icon }: Line, height: number): void {
  if (icon === undefined) {
    text(parent, value, { style: 'caption', color, wrap: true });
    return;
  }
  row(parent, { height, gap: 10 }, [
    slot => picture(slot, icon, { width: height - 2, height: height - 2 }),
    grow(slot => text(slot, value, { style: 'caption', color })),
  ]);
}

function supplyList(parent: GameNode, { title, headline, lines }: SupplyList, view: SlotView): void {
  const resetOn = [view.slot, view.recipe, view.worker];
  column(parent, { name: `Supplies_${title}`, gap: 4, align: 'start' }, [
    slot => text(slot, title, { style: 'detail', bold: true, color: palette.accent }),
    headline !== undefined && (slot => text(slot, headline, { style: 'label' })),
    grow(slot => {
      const count = lines.filter(({ icon }) => icon !== undefined).length;
      const room = slot.height - (lines.length - count) * NOTE_HEIGHT;
      const height = clamp(Math.floor(room / Math.max(1, count)), LINE_HEIGHT.min, LINE_HEIGHT.max);
      const items = lines.map(line => (place: GameNode) => supplyLine(place, line, height));
      scrollColumn(slot, { align: 'start', resetOn }, items);
    }),
  ]);
}

/** What goes into the batch on the left, and what comes of it on the right. */
export function suppliesBlock(parent: GameNode, view: SlotView): GameNode {
  return row(
    parent,
    { name: 'Supplies', background: 'workshopHalves', padding: { x: 26, y: 16 }, gap: 48 },
    view.screen.getSupplies(view).map(list => grow(slot => supplyList(slot, list, view))),
  );
}
