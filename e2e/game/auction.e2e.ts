/*
 * Plays the end of an auction from a prepared save. The auction is set up and altered in the
 * test's own process, turned into save text and loaded into the page, after which the player bids
 * and buys on screen.
 */
import { expect, it } from 'vitest';
import { sendToAuction, waitForAuction } from '../../src/testing/events/auctions';
import { getSaveText } from '../../src/testing/saves';
import type { Player } from './Player';
import { withNewPlayer } from './withNewPlayer';

let player: Player;

withNewPlayer(each => {
  player = each;
});

it('bids at an auction, buys a lot and starts home with it', async () => {
  const { event } = await sendToAuction();
  await waitForAuction(event.id, 'bidding');
  // Cuts the list in place to its first lot, so winning that one ends the bidding.
  event.lots.length = 1;
  const [lot] = event.lots;
  // The other sects outbid the player once, and are far from the buyout price.
  Object.assign(lot, { currentBid: lot.startPrice, currentBidderId: undefined });
  for (const guest of event.participants) {
    // With a start price of 100 and an increment of 10, each guest can pay 110 and no more.
    guest.budgetRemaining = guest.maxBidByLotId[lot.id] = lot.startPrice + lot.minimumIncrement;
  }
  // The save text is taken here, so changes to the event must be made above.
  await player.bringSave(getSaveText());
  await player.tap('继续游戏');

  await player.read('尚无人举牌');
  await player.tap('详情');
  await player.read('本宗持有');
  await player.tap('CloseButton', 'RaiseButton');
  await player.read('跟价');
  await player.pauseBetweenTaps();
  await player.tap('BuyoutButton');
  await player.read('本 宗 竞 得');
  await player.tap('确认本届结果');
  await player.read('竞得 1 件');
  expect(player.problems).toEqual([]);
});
