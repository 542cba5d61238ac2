/*
 * Draws one auction as a popup whose body depends on the event's status: the invitation while it
 * is announced, the bidding view while a lot is under the hammer, otherwise the summary. The
 * private constructor leaves `show` as the way in; it opens the panel, records it as the shown
 * one, ties a change listener to its root and draws it. Changes reported by the service and by the
 * two views end in the same `refresh`, which rebuilds the content from the event.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import {
  column,
  type Item,
  Popup,
  palette,
  rebuildChildren,
  releaseWith,
  SinglePopup,
  text,
} from '../../../ui';
import { type AuctionEvent, getCurrentLot } from '../AuctionEvent';
import { WorldAuctionService } from '../WorldAuctionService';
import { describeHeader } from './auctionTexts';
import { BiddingView } from './BiddingView';
import { InvitationView } from './InvitationView';
import { listSummaryItems } from './summaryView';

const NAME = 'WorldAuctionPanel';

/** An auction's invitation, bidding or summary, whichever its status calls for. Time stands while it is open. */
export class WorldAuctionPanel extends Popup {
  private static readonly shown = new SinglePopup<WorldAuctionPanel>();
  /**
   * Lives as long as the panel, so what the view itself holds outlasts the rebuilds in `refresh`.
   */
  private readonly invitation = new InvitationView(() => this.refresh());
  private readonly bidding = new BiddingView(this.root, () => this.refresh());

  private constructor(private readonly event: AuctionEvent) {
    super({
      height: 1860,
      ground: 'page',
      title: describeHeader(event).title,
      pause: () => GameTimeService.acquirePause(NAME),
      // Has to stay a function: while `super()` runs, `this` can't be read yet and `invitation`
      // has no value.
      hasUnsavedChoices: () => this.invitation.hasUnsavedChoice,
    });
    this.body.name = NAME;
  }

  /** Returns the panel that is open already, if any. Nothing is shown before the invitation has arrived. */
  static show(event: AuctionEvent): { readonly isOpen: boolean } {
    const { current } = WorldAuctionPanel.shown;
    if (current) return current;
    if (event.status === 'invitation_travelling') return { isOpen: false };
    // Comes before the panel exists and listens; the `refresh` at the end draws whatever state
    // this leaves.
    if (event.status === 'announced') WorldAuctionService.acknowledgeAppearance(event.id);
    const panel = new WorldAuctionPanel(event).open();
    WorldAuctionPanel.shown.current = panel;
    releaseWith(
      panel.root,
      WorldAuctionService.onChanged(() => panel.refresh()),
    );
    panel.refresh();
    return panel;
  }

  override close(): void {
    // The test of `isCurrent` lets `refresh` close the panel of a replaced event even if that
    // event still says 'bidding'.
    if (this.isCurrent && this.event.status === 'bidding') {
      ToastCenter.show('现场竞价尚未结束，请先完成本届拍卖', true);
    } else {
      super.close();
    }
  }

  /** False once the record has been dropped or another game has been loaded. */
  private get isCurrent(): boolean {
    // Compares the objects, not the ids, since a loaded game can hold another record under the
    // same id.
    return WorldAuctionService.getById(this.event.id) === this.event;
  }

  private refresh(): void {
    if (!this.isCurrent) this.close();
    // Ends here after the `close` above, so a stale event is not drawn.
    if (!this.isOpen) return;
    const { title, venue, status } = describeHeader(this.event);
    this.setTitle(title);
    rebuildChildren(this.content, () =>
      column(this.content, { gap: 16 }, [
        slot => text(slot, venue, { style: 'label' }),
        // During the bidding the status hangs on the painting.
        this.event.status !== 'bidding' && (slot => text(slot, status, { color: palette.cinnabar })),
        ...this.listViewItems(),
      ]),
    );
  }

  private listViewItems(): Item[] {
    const { event } = this;
    if (event.status === 'announced') return this.invitation.listItems(event);
    // Bidding without a current lot falls through to the summary.
    const lot = event.status === 'bidding' && getCurrentLot(event);
    return lot ? this.bidding.listItems(event, lot) : listSummaryItems(event);
  }
}
