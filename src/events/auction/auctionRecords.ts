/*
 * Gives access to the auctions that the current save's world keeps by id, and holds the listener
 * sets through which other code hears of them. Without a save the lists are empty, but storing
 * needs one.
 */
import { isOneOf } from '../../base/fields';
import { ListenerSet } from '../../base/ListenerSet';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import type { AuctionEvent } from './AuctionEvent';

export const auctionChanges = new ListenerSet<AuctionEvent>('WorldAuctionService');
export const auctionAppearances = new ListenerSet<AuctionEvent>('WorldAuctionService');
export const biddingRequests = new ListenerSet<AuctionEvent>('WorldAuctionService');

export function listAuctions(): AuctionEvent[] {
  return Object.values(getCurrentSave()?.world.auctionEvents ?? {});
}

/** The trips of the sect's representatives. */
export function listAuctionTripIds({ world }: GameSave): string[] {
  return Object.values(world.auctionEvents ?? {}).flatMap(({ status, playerExpedition }) =>
    playerExpedition && isOneOf(status, ['travelling', 'bidding', 'returning'])
      ? playerExpedition.taskId
      : [],
  );
}

export function findAuction(eventId: string): AuctionEvent | null {
  return listAuctions().find(({ id }) => id === eventId) ?? null;
}

/**
 * Goes by the month of appearance, not by the order of storage, and sorts a copy, so the caller's
 * array stays as it is.
 */
export function findLatest(events: readonly AuctionEvent[]): AuctionEvent | null {
  return events.toSorted((a, b) => b.appearedAtMonth - a.appearedAtMonth)[0] ?? null;
}

export function findCurrentAuction(): AuctionEvent | null {
  return findLatest(listAuctions().filter(({ status }) => status !== 'resolved'));
}

/** Also drops the auctions that ended before this one began: nothing reads them again. */
export function storeAuction(event: AuctionEvent): void {
  // The limit is the month in which the new envoy set out. With 90, an auction resolved at 89 goes
  // and one resolved at 90 stays.
  const { startedAtMonth } = event.invitationExpedition;
  const kept = listAuctions().filter(
    ({ status, resolvedAtMonth = 0 }) => status !== 'resolved' || resolvedAtMonth >= startedAtMonth,
  );
  // The new event comes last, so it replaces a stored one with the same id.
  getCurrentSave()!.world.auctionEvents = Object.fromEntries([...kept, event].map(each => [each.id, each]));
}
