import type { ActionResult, Refusal } from '../../base/ActionResult';
import { once } from '../../base/once';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { runStepsInSettlement } from '../../core/time/runStepsInSettlement';
import { finishSteps, type Steps } from '../../core/time/steps';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { type AuctionEvent, isInvitationOpen } from './AuctionEvent';
import { ensureSchedule } from './auctionCalendar';
import { cancelInvitation, startInvitationReturn, updateLifecycle } from './auctionLifecycle';
import {
  auctionAppearances,
  auctionChanges,
  biddingRequests,
  findAuction,
  findCurrentAuction,
  storeAuction,
} from './auctionRecords';
import { createAuction } from './createAuction';
import { migrateAuctionHostSelection, migrateLegacyInvitation } from './legacyAuctions';
import {
  checkPlayerDispatch,
  dispatchPlayer,
  getPlayerTravelMonths,
  type TripObstacle,
} from './representative';
import { type BidResult, buyoutCurrentLot, passCurrentLot, raisePlayerBid } from './sectBids';

const LABEL = 'WorldAuctionService';

type AuctionListener = (event: AuctionEvent) => void;

/** The current auction under today's rules. An invitation lapses with its host, and the next is due at once. */
function reviewCurrentAuction(save: GameSave): AuctionEvent | null {
  const stored = findCurrentAuction();
  if (!stored) return null;
  const event = migrateAuctionHostSelection(save, stored);
  migrateLegacyInvitation(save, event);
  if (!isInvitationOpen(event) || !ForceSettlementService.isDefeated(event.hostForceId)) return event;
  cancelInvitation(event, `${event.hostName}已经覆灭，本届邀请作废；商会距离将重新计算。`);
  save.world.nextAuctionAtMonth = GameTimeService.getExactMonth();
  auctionChanges.notify(event);
  return null;
}

function* beginAuctionIfDue(save: GameSave): Steps<AuctionEvent | null> {
  const event = yield* createAuction(save, save.world.nextAuctionAtMonth!);
  // A call of `ensureStarted` between two steps has begun the auction already.
  if (!event || findCurrentAuction()) return null;
  storeAuction(event);
  auctionChanges.notify(event);
  return event;
}

function* advance(): Steps<void> {
  const save = getCurrentSave();
  if (!save) return;
  save.world.auctionEvents ??= {};
  ensureSchedule(save);
  const event = reviewCurrentAuction(save) ?? (yield* beginAuctionIfDue(save));
  if (event) updateLifecycle(event);
}

const subscribe = once(() =>
  GameTimeService.onMonthPassed(() => runStepsInSettlement(advance(), LABEL), LABEL),
);

/** The auctions that the nearest merchant force holds every five to ten years. One is under way at a time. */
export class WorldAuctionService {
  /** Called again whenever the land is loaded. */
  static ensureStarted(): void {
    subscribe();
    finishSteps(advance());
  }

  static onChanged(listener: AuctionListener): () => void {
    return auctionChanges.add(listener);
  }

  /** Called when an invitation reaches the sect. */
  static onAppearance(listener: AuctionListener): () => void {
    return auctionAppearances.add(listener);
  }

  /** Called when the bidding opens with the sect's representative present. The clock then stands until its end. */
  static onBiddingRequired(listener: AuctionListener): () => void {
    return biddingRequests.add(listener);
  }

  static getCurrentEvent(): AuctionEvent | null {
    return findCurrentAuction();
  }

  static getById(eventId: string): AuctionEvent | null {
    return findAuction(eventId);
  }

  // The invitation

  static getPendingAppearanceNotice(): AuctionEvent | null {
    const event = findCurrentAuction();
    return event?.status === 'announced' && isInvitationOpen(event) && !event.appearanceNoticeAcknowledged
      ? event
      : null;
  }

  /** Also sends the host's envoy home. */
  static acknowledgeAppearance(eventId: string): void {
    const event = findAuction(eventId);
    if (!event || event.appearanceNoticeAcknowledged) return;
    event.appearanceNoticeAcknowledged = true;
    startInvitationReturn(event);
    auctionChanges.notify(event);
  }

  /** Why the member can't be sent to the auction, or null. */
  static checkPlayerDispatch(eventId: string, memberId: string): Refusal<TripObstacle> | null {
    return checkPlayerDispatch(eventId, memberId);
  }

  static getPlayerDispatchUnavailableReason(eventId: string, memberId: string): string | null {
    return checkPlayerDispatch(eventId, memberId)?.reason ?? null;
  }

  static getPlayerTravelMonths(eventId: string, memberId: string): number | null {
    return getPlayerTravelMonths(eventId, memberId);
  }

  static dispatchPlayer(eventId: string, memberId: string): ActionResult {
    return dispatchPlayer(eventId, memberId);
  }

  // The bidding

  static raisePlayerBid(eventId: string): BidResult {
    return raisePlayerBid(eventId);
  }

  static buyoutCurrentLot(eventId: string): BidResult {
    return buyoutCurrentLot(eventId);
  }

  static passCurrentLot(eventId: string): BidResult {
    return passCurrentLot(eventId);
  }
}
