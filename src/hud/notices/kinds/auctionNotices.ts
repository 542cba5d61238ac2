/*
 * Two notices lead to the same auction panel. The invitation can be told as a toast and ends when
 * its event id is acknowledged. The bidding notice has no route, so it needs the panel, and it
 * stays pending for as long as the current event is in bidding.
 */
import type { AuctionEvent } from '../../../events/auction/AuctionEvent';
import { WorldAuctionPanel } from '../../../events/auction/screens/WorldAuctionPanel';
import { WorldAuctionService } from '../../../events/auction/WorldAuctionService';
import type { WorldNoticeKind } from '../WorldNoticeKind';

export const AUCTION_INVITATION_NOTICE: WorldNoticeKind<AuctionEvent> = {
  name: 'AuctionInvitationNotice',
  findPending: () => WorldAuctionService.getPendingAppearanceNotice(),
  onRaised: listener => WorldAuctionService.onAppearance(listener),
  route: ({ hostName, venueName }) => ({
    item: 'auction',
    toast: `${hostName}将在${venueName}举办拍卖，邀请已转入宗门事务`,
  }),
  acknowledge: ({ id }) => WorldAuctionService.acknowledgeAppearance(id),
  open: event => WorldAuctionPanel.show(event),
};

export const AUCTION_BIDDING_NOTICE: WorldNoticeKind<AuctionEvent> = {
  name: 'AuctionBiddingNotice',
  // Read from the event's status, so a panel closed during bidding is opened again by a later
  // poll.
  findPending: () => {
    const event = WorldAuctionService.getCurrentEvent();
    return event?.status === 'bidding' ? event : null;
  },
  onRaised: listener => WorldAuctionService.onBiddingRequired(listener),
  route: () => null,
  // Only the last lot ends it.
  acknowledge: () => {},
  open: event => WorldAuctionPanel.show(event),
};
