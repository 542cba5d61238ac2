/*
 * Brings auctions from older saves up to the present rules, each function guarded by its own
 * version number on the event. The number is raised only once the step is done or isn't needed;
 * where a step fails, the event keeps its old number and the next call tries again. Changed events
 * are announced through auctionChanges.
 */
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { finishSteps } from '../../core/time/steps';
import { getHeadquartersCellPoint } from '../../world/cells/cellLookup';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { type AuctionEvent, isInvitationOpen } from './AuctionEvent';
import { cancelInvitation } from './auctionLifecycle';
import { auctionChanges, storeAuction } from './auctionRecords';
import { resolvePreparationMonths } from './auctionTravel';
import {
  AUCTION_RULE_VERSION,
  createAuction,
  createInvitation,
  HOST_SELECTION_RULE_VERSION,
  resolveNearestAuctionHost,
  selectParticipants,
  setOut,
} from './createAuction';

/** Replaces an open invitation whose host isn't the nearest merchant. Returns the auction that is current afterwards. */
export function migrateAuctionHostSelection(save: GameSave, event: AuctionEvent): AuctionEvent {
  if (event.hostSelectionRuleVersion >= HOST_SELECTION_RULE_VERSION) return event;
  let replacement: AuctionEvent | null = null;
  // Once the invitation is no longer open, the host stays and only the version is raised.
  if (isInvitationOpen(event)) {
    const sect = getHeadquartersCellPoint();
    const host = sect && resolveNearestAuctionHost(sect);
    if (!host) return event;
    if (host.force.id !== event.hostForceId) {
      // The present month as due month lets the envoy leave at once, since no arrival can lie
      // before it.
      replacement = finishSteps(createAuction(save, GameTimeService.getExactMonth()));
      if (!replacement) return event;
      // Comes after the replacement is known to exist, so a failure leaves the old invitation
      // standing. Being resolved no earlier than the new envoy set out, it also survives
      // storeAuction.
      cancelInvitation(event, `${event.hostName}并非距离本宗最近的存活商会，旧邀请已经撤销。`);
      storeAuction(replacement);
      // Points at the replacement's own arrival until deliverInvitation schedules the one after
      // it.
      save.world.nextAuctionAtMonth = replacement.appearedAtMonth;
    }
  }
  event.hostSelectionRuleVersion = HOST_SELECTION_RULE_VERSION;
  auctionChanges.notify(event);
  if (replacement) auctionChanges.notify(replacement);
  return replacement ?? event;
}

/** Versions 2 and 3 left the sect too little time to get there. */
function postponeOpening(event: AuctionEvent): void {
  const sect = getHeadquartersCellPoint();
  const venue = ForceTerritoryService.getForceHeadquartersLocation(event.hostForceId);
  if (!sect || !venue || !isInvitationOpen(event)) return;
  // An announced invitation is already here, so the time counts from now; one on its way counts
  // from its arrival.
  const from = event.status === 'announced' ? GameTimeService.getExactMonth() : event.appearedAtMonth;
  // Only ever moves the opening back. At month 100 with 8 months of preparation, an opening at 103
  // becomes 108 and one at 112 stays.
  event.opensAtMonth = Math.max(event.opensAtMonth, from + resolvePreparationMonths(sect, venue));
}

/** Before version 2 no envoy brought the invitation. Returns false when none can be sent now. */
function sendInvitationAnew({ world }: GameSave, event: AuctionEvent): boolean {
  const sect = getHeadquartersCellPoint();
  const venue = ForceTerritoryService.getForceHeadquartersLocation(event.hostForceId);
  const invitation = sect && venue && createInvitation(event.id, event.hostForceId, venue, sect);
  // Nothing on the event has been changed yet, so it can be tried again later.
  if (!invitation) return false;
  const preparationMonths = resolvePreparationMonths(sect, venue);
  event.invitationExpedition = invitation;
  event.status = invitation.travelMonths > 0 ? 'invitation_travelling' : 'announced';
  event.appearanceNoticeAcknowledged = false;
  event.appearedAtMonth = invitation.arrivalAtMonth;
  event.opensAtMonth = event.appearedAtMonth + preparationMonths;
  // The stored guests are chosen again by the new preparation time and set out from now. Their old
  // return dates are removed so that they don't linger on the new trip.
  event.participants = selectParticipants(event.participants, preparationMonths).map(
    ({ returnStartedAtMonth, returnArrivalAtMonth, ...guest }) => ({
      ...guest,
      ...setOut(guest.travelMonths),
    }),
  );
  world.nextAuctionAtMonth = event.appearedAtMonth;
  return true;
}

export function migrateLegacyInvitation(save: GameSave, event: AuctionEvent): void {
  if (event.ruleVersion >= AUCTION_RULE_VERSION) return;
  // Below version 2, only an announced auction without a trip of the player gets a new envoy. One
  // that is further along just takes the new version number.
  if (event.ruleVersion >= 2) postponeOpening(event);
  else if (event.status === 'announced' && !event.playerExpedition && !sendInvitationAnew(save, event))
    return;
  event.ruleVersion = AUCTION_RULE_VERSION;
  auctionChanges.notify(event);
}
