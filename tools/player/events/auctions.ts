/*
 * Once a month, an announced auction is acknowledged and a member is sent to it.
 */
import { rollByKey } from '../../../src/base/random';
import { WorldAuctionService } from '../../../src/events/auction/WorldAuctionService';
import { type Move, withMember } from '../Move';

const IGNORED_SHARE = 0.1;

/** The bidding itself holds the clock, so it is played in `simulation/events/auctions.ts`. */
export const AUCTION_MOVES: readonly Move[] = [
  {
    name: 'send a representative to an auction',
    timesPerYear: 12,
    play: random => {
      const event = WorldAuctionService.getCurrentEvent();
      // The roll depends on the event's id alone, so an ignored auction stays ignored on each
      // monthly try.
      if (event?.status !== 'announced' || rollByKey(event.id) < IGNORED_SHARE) return null;
      WorldAuctionService.acknowledgeAppearance(event.id);
      return withMember(random, ({ id }) => WorldAuctionService.dispatchPlayer(event.id, id).ok);
    },
  },
];
