/*
 * Shows who is bidding for a lot as a grid of seats, with the leader in another colour and the
 * current bid under its name. `listSeats` decides who gets a seat, and `bidderSeats` draws them
 * and pulses those whose new bid is being called. Nothing is kept between calls; the event, the
 * lot and the delays come from the caller.
 */
import type { GameNode } from '../../../engine';
import { column, formatNumber, grid, palette, shorten, text } from '../../../ui';
import { type AuctionEvent, type AuctionLot, SECT_BIDDER } from '../AuctionEvent';
import { resolveBidderName } from '../biddingRules';
import { pulse } from './auctionFloor';

/**
 * Laid out in half as many columns, so the seats fill two rows of four at most.
 */
const SEAT_COUNT = 8;
const SEAT_HEIGHT = 84;
const LEADER_SCALE = 1.035;

interface Seat {
  readonly label: string;
  /**
   * Missing on the seat for the remaining bidders, which therefore neither leads nor pulses.
   */
  readonly bidderId?: string;
}

/** The sect comes first. The last seat stands for all who find none. */
function listSeats({ participants }: AuctionEvent): Seat[] {
  const seats = [SECT_BIDDER, ...participants.map(({ forceId }) => forceId)].map(bidderId => ({
    bidderId,
    label: shorten(resolveBidderName(bidderId), 6),
  }));
  if (seats.length <= SEAT_COUNT) return seats;
  // The collective seat takes one place itself, hence the + 1: of 10 bidders 7 are named and the
  // last seat reads 另有3家.
  return [...seats.slice(0, SEAT_COUNT - 1), { label: `另有${seats.length - SEAT_COUNT + 1}家` }];
}

/** `getBidDelay` gives the seconds until a bidder's new bid is called, or null if it has made none. */
export function bidderSeats(
  parent: GameNode,
  event: AuctionEvent,
  lot: AuctionLot,
  getBidDelay: (bidderId: string) => number | null,
): void {
  const seat = (slot: GameNode, { label, bidderId }: Seat) => {
    // The check for an id keeps the collective seat from matching a lot whose leader is undefined
    // too.
    const isLeader = !!bidderId && bidderId === lot.currentBidderId;
    const plain = bidderId === SECT_BIDDER ? 'jade' : 'title';
    const background = isLeader ? 'cinnabar' : plain;
    const node = column(slot, { name: 'Seat', background, justify: 'center', padding: { x: 18 } }, [
      slot =>
        text(slot, label, {
          style: 'detail',
          bold: true,
          color: isLeader ? palette.paper : palette.parchment,
        }),
      isLeader &&
        (slot =>
          text(slot, formatNumber(lot.currentBid), {
            style: 'caption',
            color: palette.parchment,
            lineHeight: 26,
          })),
    ]);
    const delay = bidderId ? getBidDelay(bidderId) : null;
    // Tested against null because a delay of 0 is a bid called at once.
    if (delay !== null) pulse(node, { peak: 1.09, rest: isLeader ? LEADER_SCALE : 1, delay });
  };
  grid(
    parent,
    { columns: SEAT_COUNT / 2, gap: 12, rowHeight: SEAT_HEIGHT },
    listSeats(event).map(each => slot => seat(slot, each)),
  );
}
