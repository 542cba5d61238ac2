/*
 * Reports whether an auction is running and which stage it has reached, and bids on the sect's
 * behalf. The running list and the states ask the service for its current event on every call, so
 * they keep no state here. The answer acts only while the status is 'bidding' and a lot is up.
 */
import { rollByKey } from '../../../src/base/random';
import { getGongfaDefinition } from '../../../src/catalogs/gongfa/GongfaCatalog';
import { ScriptureRepository } from '../../../src/catalogs/scriptures/ScriptureRepository';
import { getCurrentLot } from '../../../src/events/auction/AuctionEvent';
import { WorldAuctionService as Auctions } from '../../../src/events/auction/WorldAuctionService';
import type { EventRow } from '../EventRow';

const hasStatus = (status: string) => () => Auctions.getCurrentEvent()?.status === status;

export const AUCTION_EVENTS: EventRow = {
  name: 'auctions',
  listRunning: () => {
    const event = Auctions.getCurrentEvent();
    return event ? [event.id] : [];
  },
  states: {
    'auction-envoy': hasStatus('invitation_travelling'),
    'auction-invitation': hasStatus('announced'),
    'auction-journey': hasStatus('travelling'),
    'auction-bidding': hasStatus('bidding'),
    'auction-return': hasStatus('returning'),
  },
  answer(seed) {
    const event = Auctions.getCurrentEvent();
    const lot = event?.status === 'bidding' && getCurrentLot(event);
    if (!lot) return;
    // A technique sets the highest realm that a member can reach, and the elders find only those of the sect's grade.
    const isWanted = getGongfaDefinition(lot.itemId) !== null && !ScriptureRepository.has(lot.itemId);
    // The current bid is part of the key, so a changed price brings a new roll while an unchanged
    // one repeats the choice.
    const roll = isWanted ? 0 : rollByKey(`${seed}:${lot.id}:${lot.currentBid}`);
    const bid = roll < 0.15 ? Auctions.buyoutCurrentLot : Auctions.raisePlayerBid;
    // A roll of 0.1 buys out, 0.5 raises and 0.8 passes. A refused buyout or raise also ends in a
    // pass, without a second try.
    if (roll > 0.75 || !bid(event.id).ok) Auctions.passCurrentLot(event.id);
  },
};
