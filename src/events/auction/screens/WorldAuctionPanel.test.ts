/*
 * Plays the auction panel as a player would, through taps and the texts on screen. The first test
 * covers the way from the invitation to the dispatch and closing the panel, the second the bidding
 * from the first lot to the closing summary. Both end by checking that the panel no longer holds
 * the game paused.
 */
import { expect, it } from 'vitest';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { Input } from '../../../engine';
import { addCultivator, enterScene, findShown, play, readScreen, readToasts, tap } from '../../../testing';
import { sendToAuction, startAuctionGame, waitForAuction } from '../../../testing/events/auctions';

const PANEL = 'WorldAuctionPanel';

it('opens with the invitation and sends the chosen member', async () => {
  const event = await waitForAuction((await startAuctionGame()).id, 'announced');
  addCultivator({ realm: 40 });
  const other = addCultivator({ realm: 39 });
  // Late in the same month of the year.
  event.opensAtMonth = GameTimeService.totalMonths + 60.9;
  await enterScene();
  await play(1);
  // The opening lies 60.9 months after the whole month, yet 60 is expected, since the fraction
  // must not add a month.
  expect(readScreen(PANEL)).toEqual(expect.arrayContaining(['商会拍卖邀请函', '距开场约60月']));
  expect(event.invitationExpedition.status).toBe('returning');

  await tap(`Member_${other.id}`);
  await tap('派遣赴会');
  expect(readScreen(PANEL)).toContain(`${other.name}正在赶往${event.hostName}`);
  // The choice is no longer one that could be lost.
  Input.keyDown('Escape');
  await play(1);
  expect(findShown(PANEL)).toBeNull();
  expect(GameTimeService.listPauseOwners()).not.toContain(PANEL);
}, 60_000);

it('stays open until the last lot is settled', async () => {
  const { event } = await sendToAuction();
  await waitForAuction(event.id, 'bidding');
  await enterScene();
  await play(1);
  await tap('CloseButton');
  // The close button only gives this notice while lots are open, and the loop below goes on in the
  // same panel.
  expect(readToasts()).toContain('现场竞价尚未结束，请先完成本届拍卖');

  for (const [index, lot] of event.lots.entries()) {
    // `BiddingView` ignores taps for 500 ms after a new lot appears, so without this pause the
    // next tap would be lost.
    await play(0.5);
    expect(readScreen(PANEL)).toContain(lot.itemName);
    // Buying the first lot and passing on the rest covers both outcomes, so the sect's own win
    // must show for index 0 alone.
    await tap(index === 0 ? 'BuyoutButton' : '放弃');
    expect(readScreen('LotResult').includes('本 宗 竞 得')).toBe(index === 0);
    // The button of the last result has other words, as no further lot follows.
    await tap(index < event.lots.length - 1 ? '确认结果 · 下一件' : '确认本届结果');
  }
  expect(readScreen(PANEL)).toEqual(expect.arrayContaining(['本届拍卖已经结束', '→ 【本宗】']));
  await tap('CloseButton');
  // Any owner with 'Auction' in its name is caught, so a leftover pause from a related popup named
  // that way fails the test too.
  expect(GameTimeService.listPauseOwners().filter(owner => owner.includes('Auction'))).toEqual([]);
}, 60_000);
