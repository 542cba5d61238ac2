/*
 * Carries out the sect's three moves on the lot under the hammer: raising the bid, buying out and
 * passing. Each goes through `actOnCurrentLot`, which finds the event, runs the move and, if it
 * succeeds, lets the auction go on and tells the listeners. The moves check the wallet before they
 * write anything, so a refusal leaves the lot and the treasury as they were.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { formatNumber } from '../../base/formatNumber';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { type AuctionEvent, type AuctionLot, getCurrentLot, SECT_BIDDER } from './AuctionEvent';
import { continueBidding } from './auctionLifecycle';
import { auctionChanges, findAuction } from './auctionRecords';
import {
  answerSectBid,
  getNextBid,
  logBid,
  markSold,
  placeBid,
  simulateNpcLotToCompletion,
} from './biddingRules';

/** `won` tells whether the lot went to the sect. */
export type BidResult = ActionResult<{ readonly won: boolean }>;

function actOnCurrentLot(
  eventId: string,
  act: (event: AuctionEvent, lot: AuctionLot) => BidResult,
): BidResult {
  const event = findAuction(eventId);
  const lot = event?.status === 'bidding' ? getCurrentLot(event) : null;
  // Also guarantees the expedition that `sellToSect` takes for granted.
  if (!event?.playerExpedition || lot?.status !== 'active') return refuse('当前拍品已经落槌');
  const result = act(event, lot);
  if (result.ok) {
    // Comes before the notice, so listeners redraw from the state after the auction has moved on.
    continueBidding(event);
    auctionChanges.notify(event);
  }
  return result;
}

/** The caller has checked the wallet, and nothing has run since. */
function sellToSect(event: AuctionEvent, lot: AuctionLot, price: number): BidResult {
  // Present, because `actOnCurrentLot` has refused events without an expedition.
  const trip = event.playerExpedition!;
  EconomyRepository.spendLingShi(price);
  trip.totalSpent += price;
  trip.wonLotIds.push(lot.id);
  markSold(event, lot, SECT_BIDDER, price);
  return succeed({ won: true });
}

function buyOut(event: AuctionEvent, lot: AuctionLot): BidResult {
  const price = lot.buyoutPrice;
  // Holding exactly the price is enough.
  if (EconomyRepository.getLingShi() < price) return refuse(`一口价需要${formatNumber(price)}灵石`);
  logBid(event, lot, SECT_BIDDER, price, `本宗一口价拿下：${formatNumber(price)}`);
  return sellToSect(event, lot, price);
}

/** A bid that reaches the buyout price buys the lot out. */
export function raisePlayerBid(eventId: string): BidResult {
  return actOnCurrentLot(eventId, (event, lot) => {
    // Read once before the bid is placed, so the sum checked against the wallet is also the sum
    // paid.
    const price = getNextBid(lot);
    // The buyout price is charged, not the higher bid: with a next bid of 1050 and a buyout at
    // 1000 the sect pays 1000.
    if (price >= lot.buyoutPrice) return buyOut(event, lot);
    if (EconomyRepository.getLingShi() < price)
      return refuse(`灵石不足，本次出价需要${formatNumber(price)}灵石`);
    placeBid(event, lot, SECT_BIDDER, '出价');
    // Money moves if nobody answers. An answered bid succeeds as a move but costs nothing and wins
    // nothing yet.
    return answerSectBid(event, lot) ? succeed({ won: false }) : sellToSect(event, lot, price);
  });
}

export function buyoutCurrentLot(eventId: string): BidResult {
  return actOnCurrentLot(eventId, buyOut);
}

export function passCurrentLot(eventId: string): BidResult {
  return actOnCurrentLot(eventId, (event, lot) => {
    logBid(event, lot, SECT_BIDDER, 0, '本宗放弃本件拍品');
    // The other bidders settle the lot among themselves at once, so passing can't be taken back.
    simulateNpcLotToCompletion(event, lot);
    return succeed({ won: false });
  });
}
