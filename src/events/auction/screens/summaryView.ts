/*
 * Builds the part of the auction panel that shows no invitation and no bidding. Under the painting
 * of the hall stands either a card with the representative's portrait and journey, or the closing
 * texts with a row for each lot. The wording comes from `auctionTexts`; here it is turned into
 * items that the panel lays out on each refresh.
 */
import type { GameNode } from '../../../engine';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import {
  card,
  column,
  fixed,
  gradeColor,
  grow,
  type Item,
  palette,
  row,
  sectionHeading,
  text,
  wash,
} from '../../../ui';
import { type AuctionEvent, type AuctionLot, SECT_BIDDER } from '../AuctionEvent';
import { findRepresentative } from '../representative';
import { auctionFloor } from './auctionFloor';
import { describeOutcome, describeSummary } from './auctionTexts';

function outcomeRow(parent: GameNode, lot: AuctionLot, index: number): void {
  const { price, winner } = describeOutcome(lot);
  // Decides by the id, not by the displayed name, and drives the tint, the weight and the colour
  // of the row alike.
  const isWon = lot.winnerId === SECT_BIDDER;
  const background = wash(isWon ? palette.jade : palette.gold, isWon ? 0.2 : 0.1);
  // The two fixed widths line up prices and winners from row to row; the name takes what is left.
  row(parent, { name: 'Outcome', gap: 12, padding: { x: 18 }, background }, [
    grow(slot =>
      text(slot, `${index + 1}. ${lot.itemName}`, {
        style: 'detail',
        bold: true,
        color: gradeColor(lot.grade),
      }),
    ),
    fixed(230, slot => text(slot, price, { style: 'detail', align: 'right' })),
    fixed(220, slot =>
      text(slot, winner, { style: 'detail', bold: isWon, color: isWon ? palette.jade : palette.inkSoft }),
    ),
  ]);
}

/** The representative's journey there, or afterwards the outcome of every lot. */
export function listSummaryItems(event: AuctionEvent): Item[] {
  // `describeSummary` returns at least one line on every path, so there is a headline.
  const [headline, ...lines] = describeSummary(event);
  // Lines with a `；` are broken after it. A plain string as the pattern replaces the first one
  // alone.
  const texts: Item[] = [
    slot => text(slot, headline, { style: 'heading', wrap: true }),
    ...lines.map(line => (slot: GameNode) => text(slot, line.replace('；', '；\n'), { wrap: true })),
  ];
  // Matches the travelling branch of `describeSummary`, so the portrait appears together with the
  // text of the journey.
  if (event.status === 'travelling' && event.playerExpedition) {
    const portrait: Item = slot => memberPortrait(slot, findRepresentative(event), 280);
    // `as const` keeps 'center' a literal type instead of a plain string.
    const style = { align: 'center', justify: 'center', gap: 36, padding: 60 } as const;
    return [auctionFloor, grow(slot => card(slot, style, [portrait, ...texts]))];
  }
  // Numbered by place in `event.lots`, as in the lot's result popup.
  const outcomes = event.lots.map((lot, index) => grow(slot => outcomeRow(slot, lot, index)));
  return [
    auctionFloor,
    slot => column(slot, { gap: 8, padding: { y: 12 } }, texts),
    slot => sectionHeading(slot, '本届最终成交与归宿'),
    grow(slot => column(slot, { gap: 10 }, outcomes)),
  ];
}
