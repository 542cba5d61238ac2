/*
 * Opens the two popups that belong to a single lot: its details, and the result once the hammer
 * has fallen. The details just show what the lot is and how much of it the sect owns. The result
 * takes its wording from `describeResult` and hands control back through `next`, which runs when
 * the player moves on. Neither popup changes the lot or the event.
 */
import type { GameNode } from '../../../engine';
import {
  button,
  column,
  divider,
  formatNumber,
  gradeColor,
  openColumnPopup,
  palette,
  row,
  text,
} from '../../../ui';
import { type AuctionEvent, type AuctionLot, SECT_BIDDER } from '../AuctionEvent';
import { resolveBidderName } from '../biddingRules';
import { getOwnedLotQuantity } from '../lotStores';
import { hammer, lotIcon, swing } from './auctionFloor';
import { describeLotKind, getLotEffectText } from './auctionTexts';

const WIDTH = 880;
const ICON_DIAMETER = 190;

export function openLotDetail(owner: GameNode, lot: AuctionLot): void {
  openColumnPopup(
    {
      name: 'LotDetail',
      title: '拍 品 详 情',
      width: WIDTH,
      cross: true,
      owner,
    },
    [
      slot => lotIcon(slot, lot, ICON_DIAMETER),
      slot => text(slot, lot.itemName, { style: 'title', color: gradeColor(lot.grade) }),
      slot => text(slot, describeLotKind(lot), { color: palette.inkSoft }),
      slot => text(slot, `本宗持有：${getOwnedLotQuantity(lot)}`, { style: 'label', color: palette.jade }),
      divider(),
      slot => text(slot, getLotEffectText(lot), { wrap: true, align: 'left', lineHeight: 46 }),
    ],
  );
}

/**
 * `currentBid` has to stand before `soldPrice` in the pattern, since the default of the latter
 * reads it and defaults are evaluated from left to right.
 */
function describeResult({ status, winnerId, currentBid, soldPrice = currentBid }: AuctionLot) {
  // Whatever is not sold to a known winner reads as passed, a lot still open included, so the
  // result should be shown after the lot is settled. The test also narrows `winnerId` to a string
  // for the lines below.
  if (status !== 'sold' || !winnerId) {
    return {
      verdict: '本 件 流 拍',
      price: '未 成 交',
      winner: '无人竞得',
      note: '无人达到成交条件，本宗不会扣除灵石。',
    };
  }
  const winner = resolveBidderName(winnerId);
  const price = `成交价 ${formatNumber(soldPrice)} 灵石`;
  // The price has left the treasury at the sale, in `sellToSect`, while the goods come with the
  // return; the note prepares the player for that gap.
  return winnerId === SECT_BIDDER
    ? { verdict: '本 宗 竞 得', price, winner, note: '本宗已成功拍下；代表返宗后，拍品才会正式进入库房。' }
    : { verdict: '落 槌 成 交', price, winner, note: `该拍品已由${winner}竞得，本宗不会扣除灵石。` };
}

/** The fall of the hammer. Only its button closes it. */
export function openLotResult(owner: GameNode, event: AuctionEvent, lot: AuctionLot, next: () => void): void {
  const { verdict, price, winner, note } = describeResult(lot);
  const isWon = lot.winnerId === SECT_BIDDER;
  // Shared by the button and the escape key, so that neither way out skips `next`. It may name
  // `popup` before its declaration because it runs after the assignment.
  const proceed = () => {
    // Closed first, so that this popup is gone before `next` opens or redraws something.
    popup.close();
    next();
  };
  // The label of the button depends on the event's status when the popup is built: 'bidding'
  // promises another lot, while other statuses end the auction.
  const popup = openColumnPopup(
    {
      name: 'LotResult',
      title: verdict,
      width: WIDTH,
      gap: 24,
      closesOutside: false,
      escape: proceed,
      owner,
    },
    [
      slot =>
        row(slot, { gap: 30, justify: 'center' }, [
          slot => lotIcon(slot, lot, ICON_DIAMETER),
          slot => swing(hammer(slot, 160), -22, 9, 0.2),
        ]),
      slot => text(slot, `第${event.lots.indexOf(lot) + 1}件 · ${lot.itemName}`, { style: 'heading' }),
      slot =>
        column(
          slot,
          {
            width: 640,
            height: 96,
            background: isWon ? 'jade' : 'cinnabar',
            justify: 'center',
            padding: { x: 40 },
          },
          [slot => text(slot, price, { style: 'heading', color: palette.paper })],
        ),
      slot =>
        text(slot, `最终归宿：${winner}`, {
          style: 'heading',
          color: isWon ? palette.jade : palette.cinnabar,
        }),
      slot => text(slot, note, { style: 'detail', color: palette.inkSoft, wrap: true }),
      slot =>
        button(slot, event.status === 'bidding' ? '确认结果 · 下一件' : '确认本届结果', proceed, {
          name: 'ContinueButton',
          width: 460,
        }),
    ],
  );
}
