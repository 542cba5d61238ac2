/*
 * Checks the world's auctions against the clock and the living members, and yields a violation for
 * each rule that fails. The rules cover the set of events first, then each event by itself, with
 * payments recomputed from the lots won. The last loop goes the other way: a living member marked
 * as away at an auction must be the representative of the running event.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { type AuctionEvent, SECT_BIDDER } from '../../../src/events/auction/AuctionEvent';
import { findRepresentative } from '../../../src/events/auction/representative';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { getTripKind } from '../../../src/members/whereabouts';
import { findUnstorableValues, type Invariant, requireAll } from '../Invariant';

/** A moment with a fraction is noticed in the month after it, once at the opening and once at the return. */
const GRACE_MONTHS = 3;

/**
 * Lots won by others add 0. A won lot whose price is undefined turns the sum into NaN, which
 * equals no amount, so the payment rules report it.
 */
function getSpent({ lots }: AuctionEvent, bidderId: string): number {
  return lots.reduce((sum, lot) => sum + (lot.winnerId === bidderId ? lot.soldPrice! : 0), 0);
}

/**
 * The slowest way home sets the deadline. Opening in month 10 with returns of 2, 4 and 3 months
 * gives 10 + 4 + 3 = 17.
 */
function getEndMonth({ opensAtMonth, participants, playerExpedition }: AuctionEvent): number {
  const returns = participants.map(({ travelMonths }) => travelMonths);
  return opensAtMonth + Math.max(playerExpedition?.returnTravelMonths ?? 0, ...returns) + GRACE_MONTHS;
}

export const AUCTION_INVARIANTS: readonly Invariant[] = [
  {
    name: 'auctions',
    *check({ world }) {
      const events = Object.values(world.auctionEvents ?? {});
      const running = events.filter(({ status }) => status !== 'resolved');
      yield* requireAll(events, {
        'one auction runs at a time': running.length <= 1,
        'old auctions are dropped': events.length <= 2,
      });
      for (const event of events) {
        const { status, lots, participants, playerExpedition: trip } = event;
        // The sect's own trip counts as over in npc_returning, so its winnings must be granted
        // from then on and not a phase earlier.
        const isHome = status === 'npc_returning' || status === 'resolved';
        const isOnRoad = status === 'travelling' || status === 'returning';
        yield* findUnstorableValues(event, event.id);
        yield* requireAll(event, {
          'it ends in time': status === 'resolved' || GameTimeService.totalMonths <= getEndMonth(event),
          'every guest has paid for its lots': participants.every(
            guest =>
              guest.budgetRemaining >= 0 &&
              guest.budgetTotal - guest.budgetRemaining === getSpent(event, guest.forceId),
          ),
          'the sect has paid for its lots': (trip?.totalSpent ?? 0) === getSpent(event, SECT_BIDDER),
          'a fallen representative is given up': !isOnRoad || !!trip?.isLost || !!findRepresentative(event),
          'winnings arrive with the representative': lots.every(
            lot => !!lot.rewardGranted === (isHome && lot.winnerId === SECT_BIDDER),
          ),
        });
      }
      // With no such event this is undefined, so every member still marked for an auction is
      // reported.
      const away = running.find(({ status }) => status !== 'npc_returning')?.playerExpedition;
      for (const member of DiscipleRepository.listLiving()) {
        if (getTripKind(member) !== 'auction') continue;
        yield* requireAll(member, {
          'only the representative is away': member.id === away?.memberId && member.status === 'out',
        });
      }
    },
  },
];
