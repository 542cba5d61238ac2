/*
 * Draws the live bidding for one lot and passes the player's choice on to `WorldAuctionService`.
 * `listItems` compares the lot and its latest bids with what was shown before, and the difference
 * decides which parts are animated and after what delay. The drawing functions outside the class
 * hold no state; the class remembers the last view and the time of the last tap. Once a choice
 * settles the lot, its result is opened, and closing that clears the remembered view and
 * refreshes.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { type GameNode, Time } from '../../../engine';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import {
  button,
  card,
  column,
  formatNumber,
  gradeColor,
  grow,
  type Item,
  onTap,
  palette,
  pin,
  row,
  sectionHeading,
  spacer,
  text,
} from '../../../ui';
import { AUCTION_FLOOR } from '../../../ui/places/auctionFloor';
import type { AuctionBidLog, AuctionEvent, AuctionLot } from '../AuctionEvent';
import { getNextBid, resolveBidderName } from '../biddingRules';
import { getOwnedLotQuantity } from '../lotStores';
import type { BidResult } from '../sectBids';
import { WorldAuctionService } from '../WorldAuctionService';
import { auctionFloor, fadeIn, hammer, lotIcon, pulse, swing } from './auctionFloor';
import { describeHeader, describeLotKind } from './auctionTexts';
import { bidderSeats } from './bidderSeats';
import { openLotDetail, openLotResult } from './lotPopups';

/**
 * Older bids of the lot drop out of the record, and the bids to animate are sought among these as
 * well.
 */
const SHOWN_BIDS = 4;
/** New bids are called one after another. */
const SECONDS_PER_BID = 0.16;
/** The buttons are rebuilt after every bid and first appear unasked, so the spacing of taps is kept here. */
const TAP_GAP_MS = 500;
const BID_HEIGHT = 104;

function plaque(parent: GameNode, words: string, width: number, background: 'cinnabar' | 'title'): GameNode {
  return column(parent, { width, height: 58, background, justify: 'center' }, [
    slot => text(slot, words, { style: 'detail', bold: true, color: palette.parchment }),
  ]);
}

function lotTitle(parent: GameNode, lot: AuctionLot): void {
  const owned = getOwnedLotQuantity(lot);
  column(parent, { gap: 2 }, [
    slot => text(slot, lot.itemName, { style: 'title', color: gradeColor(lot.grade) }),
    slot =>
      row(slot, { gap: 28, justify: 'center' }, [
        slot =>
          text(slot, `${describeLotKind(lot)} · 商会验货无误`, { style: 'detail', color: palette.inkSoft }),
        owned > 0 && (slot => text(slot, `◆ 本宗已有 ×${owned}`, { style: 'detail', color: palette.jade })),
      ]),
  ]);
}

/** `delay` is the time until the last new bid is called; null if the price is unchanged. */
function pricePlaque(parent: GameNode, lot: AuctionLot, delay: number | null): void {
  const leader = lot.currentBidderId ? resolveBidderName(lot.currentBidderId) : '尚无人举牌';
  const node = row(parent, { width: 760, height: 124, background: 'cinnabar', padding: { x: 50 } }, [
    slot => {
      const picture = hammer(slot, 92);
      // A delay of 0 is a real one, for a single new bid, so the test must be against null.
      if (delay !== null) swing(picture, -8, 5, delay);
    },
    grow(slot =>
      column(slot, { justify: 'center' }, [
        slot =>
          text(slot, `当前价 ${formatNumber(lot.currentBid)} 灵石`, {
            style: 'title',
            color: palette.paper,
            lineHeight: 54,
          }),
        slot => text(slot, `${leader}领价`, { style: 'detail', color: palette.parchment }),
      ]),
    ),
    spacer(46),
  ]);
  if (delay !== null) pulse(node, { peak: 1.045, delay });
}

function bidRecord(
  parent: GameNode,
  bids: readonly AuctionBidLog[],
  newBids: readonly AuctionBidLog[],
): void {
  const line = (bid: AuctionBidLog) => (slot: GameNode) => {
    // Bids are compared as objects. Only the last one is marked as the current call, even if two
    // have the same text.
    const isLatest = bid === bids.at(-1);
    const { node } = text(slot, `${isLatest ? '◆' : '◇'} ${bid.text}`, {
      color: isLatest ? palette.cinnabar : palette.inkSoft,
    });
    // The position among the new bids sets the delay: the third of them fades in after 2 × 0.16 =
    // 0.32 seconds. Bids already seen stay still.
    if (newBids.includes(bid)) fadeIn(node, newBids.indexOf(bid) * SECONDS_PER_BID);
  };
  card(parent, { title: '竞 价 记 录', gap: 10, padding: { x: 34, y: 20 } }, [
    ...bids.map(line),
    bids.length === 0 &&
      (slot => text(slot, '司仪报出起拍价，竞拍席正在观望……', { style: 'detail', color: palette.inkSoft })),
  ]);
}

/** The lot under the hammer, the bidders and the sect's three choices. */
export class BiddingView {
  /** What was last shown, so that only changes are animated. */
  private shown: { lot: AuctionLot; bids: readonly AuctionBidLog[] } | null = null;
  /**
   * Starts so low that the gap is always long enough; the first lot shown replaces it at once.
   */
  private lastTapAt = -Infinity;

  constructor(
    private readonly owner: GameNode,
    private readonly refresh: () => void,
  ) {}

  listItems(event: AuctionEvent, lot: AuctionLot): Item[] {
    // Logs of other lots are left out first, then the last four stay in their logged order.
    const bids = event.bidLogs.filter(({ lotId }) => lotId === lot.id).slice(-SHOWN_BIDS);
    // A bid is new if the same object wasn't in the last view. With no last view, all bids shown
    // count as new and are called in turn.
    const newBids = bids.filter(bid => !this.shown?.bids.includes(bid));
    // Has to be worked out before `shown` is replaced on the next line, or no lot would ever count
    // as new.
    const isNewLot = this.shown?.lot !== lot;
    this.shown = { lot, bids };
    // The appearance of a lot counts as a tap. A quick second tap meant for the lot before
    // therefore can't bid on this one.
    if (isNewLot) this.lastTapAt = Time.now();
    // An index of -1 means no new bid and gives null, so nothing moves. With four new bids the
    // price reacts at 3 × 0.16 = 0.48 seconds, together with the last call, and a bidder's seat at
    // that bidder's first new bid.
    const getDelay = (index: number) => (index < 0 ? null : index * SECONDS_PER_BID);
    const [start, step, buyout] = [lot.startPrice, lot.minimumIncrement, lot.buyoutPrice].map(formatNumber);
    return [
      slot => this.stage(slot, event, lot, isNewLot),
      slot => pricePlaque(slot, lot, getDelay(newBids.length - 1)),
      slot => text(slot, `起拍 ${start} · 单次至少 ${step} · 一口价 ${buyout}`, { style: 'caption' }),
      slot => sectionHeading(slot, '竞 拍 席'),
      slot => bidderSeats(slot, event, lot, id => getDelay(newBids.findIndex(bid => bid.bidderId === id))),
      grow(slot => bidRecord(slot, bids, newBids)),
      slot => text(slot, `本宗现有灵石 ${formatNumber(EconomyRepository.getLingShi())}`, { style: 'label' }),
      slot => this.buttons(slot, event, lot),
    ];
  }

  private stage(parent: GameNode, event: AuctionEvent, lot: AuctionLot, isNewLot: boolean): void {
    const node = column(parent, { name: 'Lot', gap: 10 }, [
      slot => {
        const floor = auctionFloor(slot);
        const icon = lotIcon(floor, lot, AUCTION_FLOOR.lotDiameter).setPosition(0, AUCTION_FLOOR.lotY);
        pin(plaque(floor, describeHeader(event).status, 290, 'cinnabar'), { top: 16 });
        pin(plaque(floor, '详情', 130, 'title'), { right: 20, bottom: 20 });
        // The entrance belongs to a new lot only. After an ordinary bid the stage is rebuilt
        // without it, so the icon doesn't jump each time.
        if (!isNewLot) return;
        fadeIn(icon);
        pulse(icon, { from: 0.6, peak: 1.1 });
      },
      slot => lotTitle(slot, lot),
    ]);
    // The whole stage opens the details, title included; the small plaque is just a label and has
    // no action of its own.
    onTap(node, () => openLotDetail(this.owner, lot));
  }

  private buttons(parent: GameNode, event: AuctionEvent, lot: AuctionLot): void {
    const nextBid = getNextBid(lot);
    // Only the words change here. With a buyout of 250 and a next bid of 255 the button speaks of
    // the buyout, yet it still calls `raisePlayerBid`.
    const raise = nextBid >= lot.buyoutPrice ? '按一口价拿下' : `出价 ${formatNumber(nextBid)}`;
    // The service's methods are passed on as bare functions and called without their object, so
    // they must not rely on `this`. The number is the button's share of the width, which makes the
    // pass button half as wide as the others.
    const choices = [
      ['RaiseButton', raise, 'primary', 2, WorldAuctionService.raisePlayerBid],
      [
        'BuyoutButton',
        `一口价 ${formatNumber(lot.buyoutPrice)}`,
        'danger',
        2,
        WorldAuctionService.buyoutCurrentLot,
      ],
      ['PassButton', '放弃', 'plain', 1, WorldAuctionService.passCurrentLot],
    ] as const;
    row(
      parent,
      { gap: 16 },
      choices.map(([name, label, kind, weight, act]) =>
        grow(
          slot =>
            button(slot, label, () => this.bid(event, lot, act), {
              name,
              kind,
              height: BID_HEIGHT,
              size: 30,
            }),
          weight,
        ),
      ),
    );
  }

  private bid(event: AuctionEvent, lot: AuctionLot, act: (eventId: string) => BidResult): void {
    // A tap that comes too soon is dropped without a message. An accepted tap sets the time before
    // the bid is tried, so a refused bid starts the gap as well.
    if (Time.now() - this.lastTapAt < TAP_GAP_MS) return;
    this.lastTapAt = Time.now();
    // The status is read after `act` has run, because that call may settle the lot. While the lot
    // is still active the bidding goes on and no result is opened.
    if (!succeededOrToast(act(event.id), { highlight: true }) || lot.status === 'active') return;
    openLotResult(this.owner, event, lot, () => {
      // The next lot came up behind the result, so it makes its entrance again.
      this.shown = null;
      this.refresh();
    });
  }
}
