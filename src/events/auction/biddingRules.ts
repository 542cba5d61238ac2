/*
 * Runs the bidding on a lot: opening it, letting other sects bid, and recording its sale or its
 * failure to sell. Every bid goes through placeBid at the price from getNextBid, and pickNpcBidder
 * decides who makes it. Choices hang on hashes of the event, the lot and the length of the bid
 * log, so they can be repeated from the same state. Sects pay when a lot is completed without the
 * player, not when they bid.
 */
import { formatNumber } from '../../base/formatNumber';
import { fnv1a32 } from '../../base/random';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { type AuctionEvent, type AuctionLot, SECT_BIDDER } from './AuctionEvent';
import { pickLowestHash } from './lotRules';

const MAX_BID_LOGS = 18;
const MAX_BIDS_WITHOUT_SECT = 64;

export function resolveBidderName(bidderId: string): string {
  return bidderId === SECT_BIDDER ? '本宗' : (getForceDefinition(bidderId)?.name ?? '外宗');
}

/**
 * The first bid is the start price itself. With a start of 1000 and an increment of 100, the bids
 * run 1000, 1100, 1200.
 */
export function getNextBid(lot: AuctionLot): number {
  return lot.currentBidderId ? lot.currentBid + lot.minimumIncrement : lot.startPrice;
}

export function logBid(
  event: AuctionEvent,
  lot: AuctionLot,
  bidderId: string,
  amount: number,
  text: string,
): void {
  // Only the latest entries of all lots together are kept; the oldest fall out first.
  event.bidLogs = [...event.bidLogs, { lotId: lot.id, bidderId, amount, text }].slice(-MAX_BID_LOGS);
}

/** Bids the next price. `verb` is the word for it in the log. */
export function placeBid(event: AuctionEvent, lot: AuctionLot, bidderId: string, verb: string): void {
  const price = getNextBid(lot);
  lot.currentBid = price;
  lot.currentBidderId = bidderId;
  logBid(event, lot, bidderId, price, `${resolveBidderName(bidderId)}${verb} ${formatNumber(price)}`);
}

function pickNpcBidder(event: AuctionEvent, lot: AuctionLot, leftOut: readonly string[]): string | undefined {
  const price = getNextBid(lot);
  // Other sects stop short of the buyout price, whatever their budget.
  if (price >= lot.buyoutPrice) return undefined;
  const willing = event.participants
    .filter(({ status, budgetRemaining, maxBidByLotId }) => {
      // A lot without a stored limit compares as false, so the sect doesn't bid on it.
      return status === 'bidding' && budgetRemaining >= price && maxBidByLotId[lot.id] >= price;
    })
    .map(({ forceId }) => forceId)
    .filter(id => id !== lot.currentBidderId && !leftOut.includes(id));
  return pickLowestHash(willing, id => `${event.id}:${lot.id}:${event.bidLogs.length}:${id}`);
}

/** Up to `rounds` different sects bid once each. Returns whether any did. */
function runRounds(event: AuctionEvent, lot: AuctionLot, rounds: number, verb: string): boolean {
  // Whoever has bid in this run is left out of the rest of it, and the price rises with each bid,
  // so the run can end before `rounds` is reached.
  const bidders: string[] = [];
  while (bidders.length < rounds) {
    const bidderId = pickNpcBidder(event, lot, bidders);
    if (!bidderId) break;
    placeBid(event, lot, bidderId, verb);
    bidders.push(bidderId);
  }
  return bidders.length > 0;
}

function activate(lot: AuctionLot): void {
  lot.status = 'active';
  // The start price is only shown here. Without a bidder, getNextBid still asks for the start
  // price and adds no increment.
  lot.currentBid = lot.startPrice;
  delete lot.currentBidderId;
}

/** Puts a lot up, with the first bids of the other sects. */
export function openLot(event: AuctionEvent, lot: AuctionLot): void {
  activate(lot);
  // The remainder is 0, 1 or 2, so two to four sects are asked to bid.
  runRounds(event, lot, 2 + (fnv1a32(`${event.id}:${lot.id}:opening-rounds`) % 3), '举牌');
}

/** Returns whether another sect has outbid the player. */
export function answerSectBid(event: AuctionEvent, lot: AuctionLot): boolean {
  // Two or three answers at most. The log length is part of the key, so the number can differ from
  // one bid of the player to the next.
  const rounds = 2 + (fnv1a32(`${event.id}:${lot.id}:${event.bidLogs.length}:response-rounds`) % 2);
  return runRounds(event, lot, rounds, '跟价');
}

/** Records the sale. The winner has paid already. */
export function markSold(event: AuctionEvent, lot: AuctionLot, winnerId: string, price: number): void {
  lot.status = 'sold';
  lot.currentBid = price;
  lot.soldPrice = price;
  lot.currentBidderId = winnerId;
  lot.winnerId = winnerId;
  logBid(event, lot, winnerId, price, `${lot.itemName}落槌 · 归${resolveBidderName(winnerId)}`);
}

/** The other sects finish a lot among themselves. */
export function simulateNpcLotToCompletion(event: AuctionEvent, lot: AuctionLot): void {
  for (let bids = 0; bids < MAX_BIDS_WITHOUT_SECT; bids++) {
    // One bid per run lets two sects outbid each other in turn, as the list of those left out
    // starts empty each time.
    if (!runRounds(event, lot, 1, '出价')) break;
  }
  const winner = event.participants.find(({ forceId }) => forceId === lot.currentBidderId);
  if (winner) {
    // Paid before the next lot comes up, so a sect that won here has less to bid there.
    winner.budgetRemaining -= lot.currentBid;
    markSold(event, lot, winner.forceId, lot.currentBid);
  } else {
    lot.status = 'passed';
    logBid(event, lot, event.hostForceId, 0, `${lot.itemName}流拍`);
  }
}

export function simulateAllNpcLots(event: AuctionEvent): void {
  for (const lot of event.lots) {
    if (lot.status === 'pending') activate(lot);
    // A lot that was already active keeps its bids and goes on from them.
    if (lot.status === 'active') simulateNpcLotToCompletion(event, lot);
  }
  event.activeLotIndex = event.lots.length;
}
