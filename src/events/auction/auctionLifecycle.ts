import { formatNumber } from '../../base/formatNumber';
import { ToastCenter } from '../../core/log/ToastCenter';
import { getCurrentSave } from '../../core/save/currentSave';
import { createPauseSwitch } from '../../core/time/createPauseSwitch';
import { GameTimeService } from '../../core/time/GameTimeService';
import { getCalendarMonthsUntil, isNotLater, isReached } from '../../core/time/timePoints';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import {
  type AuctionEvent,
  type AuctionInvitationExpedition,
  type AuctionParticipant,
  getCurrentLot,
} from './AuctionEvent';
import { scheduleNextAuction } from './auctionCalendar';
import { auctionAppearances, auctionChanges, biddingRequests } from './auctionRecords';
import { turnHome } from './auctionTravel';
import { openLot, simulateAllNpcLots } from './biddingRules';
import { grantLot } from './lotStores';
import { findRepresentative, noticeLoss, releaseRepresentative, syncRepresentative } from './representative';

type Traveller = AuctionParticipant | AuctionInvitationExpedition;

const setBiddingPause = createPauseSwitch('WorldAuctionService');

function resolveAuction(event: AuctionEvent, summary: string): void {
  event.status = 'resolved';
  event.resolvedAtMonth = GameTimeService.getExactMonth();
  event.summary = summary;
}

/** Nothing on the screen leads to an auction that has ended, so the reason is told in a toast. */
export function cancelInvitation(event: AuctionEvent, reason: string): void {
  resolveAuction(event, reason);
  ToastCenter.show(reason, true, { setting: 'auction' });
}

/** Returns whether the traveller has just come home. */
function finishReturn(traveller: Traveller): boolean {
  if (traveller.status !== 'returning' || !isReached(traveller.returnArrivalAtMonth ?? 0)) return false;
  traveller.status = 'returned';
  return true;
}

function sendHome(traveller: Traveller): void {
  turnHome(traveller);
  traveller.status = 'returning';
  finishReturn(traveller);
}

export function startInvitationReturn({ invitationExpedition: envoy }: AuctionEvent): void {
  if (envoy.status === 'waiting') sendHome(envoy);
}

/** Returns whether every guest is home, which ends the auction. */
function endIfAllAreHome(event: AuctionEvent): boolean {
  if (event.participants.some(({ status }) => status !== 'returned')) return false;
  resolveAuction(event, event.summary ?? '本宗未能参加，本届拍卖会已经结束。');
  return true;
}

function awaitGuests(event: AuctionEvent, summary: string): void {
  event.status = 'npc_returning';
  event.summary = summary;
  endIfAllAreHome(event);
}

function dismissGuests({ participants }: AuctionEvent): void {
  for (const guest of participants) if (guest.status !== 'returned') sendHome(guest);
}

function describeReturn({ playerExpedition }: AuctionEvent): string {
  const { wonLotIds = [], totalSpent = 0, isLost } = playerExpedition ?? {};
  const count = wonLotIds.length;
  if (count === 0) return `本宗代表${isLost ? '陨落于归途' : '已经返宗'}，本届拍卖未购得物品。`;
  const delivery = isLost ? `商会送来本宗竞得的${count}件拍品` : `本宗代表携${count}件拍品返宗`;
  return `${delivery}，共支出${formatNumber(totalSpent)}灵石。`;
}

/** The winnings arrive even if the representative has fallen on the way home. */
function finishPlayerReturn(event: AuctionEvent): void {
  const wonLotIds = event.playerExpedition?.wonLotIds ?? [];
  for (const lot of event.lots) if (wonLotIds.includes(lot.id)) lot.rewardGranted ||= grantLot(lot);
  releaseRepresentative(event);
  const summary = describeReturn(event);
  ToastCenter.show(summary, true);
  awaitGuests(event, summary);
}

function isRepresentativeDue({ status, playerExpedition }: AuctionEvent): boolean {
  return status === 'returning' && isReached(playerExpedition?.returnArrivalAtMonth ?? 0);
}

/** Keeps a lot under the hammer and the clock still. After the last lot everybody starts home. */
export function continueBidding(event: AuctionEvent): void {
  const trip = event.playerExpedition;
  const index = event.lots.findIndex(({ status }) => status === 'pending' || status === 'active');
  event.activeLotIndex = trip && index >= 0 ? index : event.lots.length;
  const lot = getCurrentLot(event);
  setBiddingPause(lot !== null);
  if (lot?.status === 'pending') openLot(event, lot);
  if (lot) return;
  dismissGuests(event);
  event.status = 'returning';
  if (trip) turnHome(trip, trip.returnTravelMonths);
  syncRepresentative(event);
  if (isRepresentativeDue(event)) finishPlayerReturn(event);
}

function deliverInvitation(event: AuctionEvent): boolean {
  const envoy = event.invitationExpedition;
  if (event.status !== 'invitation_travelling' || !isReached(envoy.arrivalAtMonth)) return false;
  envoy.status = 'waiting';
  event.status = 'announced';
  event.appearedAtMonth = GameTimeService.getExactMonth();
  scheduleNextAuction(getCurrentSave()!.world, event);
  auctionAppearances.notify(event);
  return true;
}

function moveTravellers({ invitationExpedition, participants }: AuctionEvent): boolean {
  const arrivals = participants.filter(
    guest => guest.status === 'travelling' && isReached(guest.arrivalAtMonth),
  );
  for (const guest of arrivals) guest.status = 'waiting';
  const returns = [invitationExpedition, ...participants].filter(finishReturn);
  return arrivals.length + returns.length > 0;
}

/**
 * Begins with the month that the invitation names. The opening often lies a little into it, and whoever arrives by then
 * takes part, but the next look at the auction is a month away.
 */
function openAuction(event: AuctionEvent): boolean {
  const { status, opensAtMonth, playerExpedition: trip } = event;
  const isDue = getCalendarMonthsUntil(opensAtMonth) === 0;
  if ((status !== 'announced' && status !== 'travelling') || !isDue) return false;
  startInvitationReturn(event);
  // Sects may have been destroyed since their envoys set out.
  event.participants = event.participants.filter(
    ({ forceId }) => !ForceSettlementService.isDefeated(forceId),
  );
  for (const guest of event.participants) {
    if (isNotLater(guest.arrivalAtMonth, opensAtMonth)) guest.status = 'bidding';
  }
  if (trip && findRepresentative(event) && isNotLater(trip.arrivalAtMonth, opensAtMonth)) {
    event.status = 'bidding';
    continueBidding(event);
    biddingRequests.notify(event);
  } else {
    // Nothing else would free a member who came too late.
    releaseRepresentative(event);
    simulateAllNpcLots(event);
    dismissGuests(event);
    awaitGuests(event, '本宗未能及时赴会，各方竞得拍品后正在返回驻地。');
  }
  return true;
}

function finishJourneys(event: AuctionEvent): boolean {
  if (!isRepresentativeDue(event)) return event.status === 'npc_returning' && endIfAllAreHome(event);
  finishPlayerReturn(event);
  return true;
}

/** Advances an auction to the present. */
export function updateLifecycle(event: AuctionEvent): void {
  const changes = [noticeLoss, deliverInvitation, moveTravellers, openAuction, finishJourneys].map(step =>
    step(event),
  );
  // After a load, this takes the pause again.
  if (event.status === 'bidding') continueBidding(event);
  syncRepresentative(event);
  if (changes.includes(true)) auctionChanges.notify(event);
}
