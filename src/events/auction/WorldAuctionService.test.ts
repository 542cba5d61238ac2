/*
 * Drives the auctions through the public service and reads the results from the save, the toasts
 * and the affair list. Lots and prices are checked on their own, while the longer tests carry one
 * event through its statuses, mostly with the helpers that start a game, send a representative and
 * wait for a status. Events are live records, so some tests edit their dates or versions directly
 * to set up a rare case. Reloads in between check that a phase survives saving.
 */
import { describe, expect, it } from 'vitest';
import { FUPU_CATALOG } from '../../catalogs/recipes/FupuCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { finishSteps } from '../../core/time/steps';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import {
  addCultivator,
  createTestMember,
  currentSave,
  passMonths,
  readToasts,
  reloadGame,
  startGame,
} from '../../testing';
import { sendToAuction, startAuctionGame, waitForAuction } from '../../testing/events/auctions';
import { unwrap } from '../../testing/teams';
import { getWorldTeamTravelSpeed } from '../../world/terrain/WorldTravelRules';
import { AffairService } from '../affairs/AffairService';
import { type AuctionEvent, getCurrentLot } from './AuctionEvent';
import { AUCTION_AFFAIRS } from './auctionAffairs';
import { resolvePlayerTravelPlanForDistance } from './auctionTravel';
import { createLots, getAuctionGradeWeights, getLotPrices, resolveMaximumGrade } from './lotRules';
import { getOwnedLotQuantity, grantLot } from './lotStores';
import { describeHeader, describeSummary } from './screens/auctionTexts';
import { WorldAuctionService as Auctions } from './WorldAuctionService';

/**
 * The `!` only quiets the type checker: the result is still null between auctions, which the test
 * of the schedule relies on.
 */
const current = () => Auctions.getCurrentEvent()!;

/**
 * Compares with a deep copy, since the event itself may go on changing. Callers that need the
 * event afterwards should take the returned one, as a load can replace the objects held before.
 */
async function reloadUnchanged(): Promise<AuctionEvent> {
  const before = structuredClone(current());
  await reloadGame();
  expect(current()).toEqual(before);
  return current();
}

describe('lots', () => {
  it('have the grades and prices of the sect level', () => {
    expect([1, 2, 3, 6, 7].map(resolveMaximumGrade)).toEqual([
      'refined',
      'spirit',
      'treasure',
      'dao',
      'immortal',
    ]);
    // The weights are percentages in the order of the grades and add up to 100: 18.75 + 32.5 +
    // 29.75 + 19. At this level the two lowest grades no longer turn up.
    expect(getAuctionGradeWeights(12, 'immortal')).toEqual([0, 0, 18.75, 32.5, 29.75, 19]);
    // The increment is a tenth of the start price, rounded up, so 311 gives 31.1 and then 32. The
    // buyout is two and a half times the price: 777.5 becomes 778, and 2.5 becomes 3.
    const prices = [1, 10, 311].map(getLotPrices).map(lot => [lot.minimumIncrement, lot.buyoutPrice]);
    expect(prices).toEqual([
      [1, 3],
      [1, 25],
      [32, 778],
    ]);
  });

  it('never repeat, start with the best, and can all be delivered', async () => {
    await startGame();
    const kinds = new Set<string>();
    for (let level = 1; level <= 12; level++) {
      const lots = finishSteps(createLots(`auction-${level}`, level, resolveMaximumGrade(level), 'alchemy'));
      // Counts distinct items, so a lot list with many duplicates would fall below six.
      expect([6, 7, 8]).toContain(new Set(lots.map(({ itemId }) => itemId)).size);
      expect(lots[0].grade).toBe(resolveMaximumGrade(level));
      for (const lot of lots) {
        const owned = getOwnedLotQuantity(lot);
        // Array elements are evaluated from left to right, so the lot is granted before the second
        // count is taken.
        expect([grantLot(lot), getOwnedLotQuantity(lot)]).toEqual([true, owned + 1]);
        kinds.add(lot.kind);
      }
    }
    // The kinds are collected over all twelve levels; a single auction needn't offer all five.
    expect(kinds.size).toBe(5);
  });
});

it('schedules the first auction by the seed', async () => {
  const { world, setup } = await startGame({ land: true, forceRosters: true });
  setup.seed = 20260718;
  // The start of the game may have set a date already. Without one, the service has to work it out
  // again from the new seed.
  delete world.nextAuctionAtMonth;
  Auctions.ensureStarted();
  expect([world.nextAuctionAtMonth, current()]).toEqual([92, null]);
});

it('begins a due auction within the settlement of the month, and drops the one that ended before', async () => {
  // Ends the running auction by hand, so that the next one is free to begin.
  Object.assign(await startAuctionGame(), { status: 'resolved', resolvedAtMonth: 0 });
  // The date lies one month ahead, so it is the passing month that has to begin the auction, not a
  // direct call of `ensureStarted`.
  currentSave().world.nextAuctionAtMonth = GameTimeService.totalMonths + 1;
  await passMonths(1);
  expect(Object.keys(currentSave().world.auctionEvents!)).toEqual([current().id]);
  const { invitationExpedition, participants } = current();
  const departures = [invitationExpedition, ...participants].map(({ startedAtMonth }) => startedAtMonth);
  // The set is reduced before rounding, so a single entry means that the envoy and all
  // participants left at exactly the same moment, within the current month.
  expect([...new Set(departures)].map(Math.floor)).toEqual([GameTimeService.totalMonths]);
});

// Trips last whole months. With 20 percent more speed, 10 months become 8.33 and round up to 9,
// which is worth a talisman. One month becomes 0.83 and rounds up to 1 again, so the talisman
// stays unused.
it('uses a speed talisman only where it shortens the trip', () => {
  const talisman = FUPU_CATALOG.find(
    ({ effect }) => effect.kind === 'member_speed_percent' && effect.value === 20,
  )!;
  const member = createTestMember({ equippedTalismanProductIds: [null, talisman.productId] });
  const plan = (months: number) =>
    resolvePlayerTravelPlanForDistance(months * getWorldTeamTravelSpeed([member]), member);
  expect(plan(10)).toEqual({ baseTravelMonths: 10, travelMonths: 9, speedTalismanSlotIndex: 1 });
  expect(plan(1)).toEqual({ baseTravelMonths: 1, travelMonths: 1, speedTalismanSlotIndex: null });
});

// Follows one auction in which the sect buys the first lot outright, wins the second by bidding
// and passes on the rest.
it('runs from the invitation to the delivery, with a reload in every phase', async () => {
  const { id } = await startAuctionGame();
  await reloadUnchanged();
  expect(AUCTION_AFFAIRS.listOpen()).toMatchObject([{ category: 'guest', status: 'active' }]);
  await waitForAuction(id, 'announced');
  await reloadUnchanged();
  expect(AUCTION_AFFAIRS.listOpen()).toMatchObject([{ category: 'opportunity', status: 'pending' }]);

  const memberId = addCultivator({ realm: 30 }).id;
  unwrap(Auctions.dispatchPlayer(id, memberId));
  // A second dispatch is refused, so an auction has at most one representative.
  expect(Auctions.dispatchPlayer(id, memberId)).toMatchObject({ reason: '本届拍卖会的赴会安排已经发生变化' });
  await reloadUnchanged();
  await waitForAuction(id, 'bidding');
  const { lots } = await reloadUnchanged();
  // The clock stands during the bidding, and the pause is held again after a load.
  expect(GameTimeService.listPauseOwners()).toEqual(['WorldAuctionService']);

  const wealth = EconomyRepository.getLingShi();
  // Stock is counted before the first purchase, as the base for the checks before and after the
  // delivery.
  const owned = lots.map(getOwnedLotQuantity);
  unwrap(Auctions.buyoutCurrentLot(id));
  // A raise that doesn't win the lot has been answered by another bidder by the time it returns,
  // so the sect is never left in the lead.
  while (!unwrap(Auctions.raisePlayerBid(id)).won) expect(lots[1].currentBidderId).not.toBe('player');
  // Only the two lots won are paid for; bids that were beaten cost nothing.
  expect(wealth - EconomyRepository.getLingShi()).toBe(lots[0].buyoutPrice + lots[1].soldPrice!);
  // Empties the treasury to reach both refusals for lack of money.
  EconomyRepository.spendLingShi(EconomyRepository.getLingShi());
  expect(Auctions.raisePlayerBid(id)).toMatchObject({ reason: expect.stringContaining('灵石不足') });
  expect(Auctions.buyoutCurrentLot(id)).toMatchObject({ reason: expect.stringContaining('一口价需要') });
  // Each pass finishes a lot, and the loop ends when none is left under the hammer.
  while (getCurrentLot(current())) unwrap(Auctions.passCurrentLot(id));
  expect(Auctions.passCurrentLot(id)).toMatchObject({ reason: '当前拍品已经落槌' });
  expect(GameTimeService.isPauseRequested()).toBe(false);

  await reloadUnchanged();
  // The lots are paid for by now, but they reach the stores only with the representative's return.
  expect(lots.map(getOwnedLotQuantity)).toEqual(owned);
  const { summary } = await waitForAuction(id, 'resolved');
  expect(summary).toContain('本宗代表携2件拍品返宗');
  expect(readToasts()).toContain(summary);
  expect(lots.slice(0, 2).map(getOwnedLotQuantity)).toEqual([owned[0] + 1, owned[1] + 1]);
  expect(DiscipleRepository.getById(memberId)!.currentTask).toBeNull();
  expect(AUCTION_AFFAIRS.listOpen()).toEqual([]);
}, 60_000);

it('ends the trip of a representative who falls on the way, and tells so once', async () => {
  const { event: sent, member } = await sendToAuction();
  // The representative falls while still travelling, so the loss has to be noticed by the
  // settlement of the next month.
  DiscipleRepository.markFallen(member.id);
  await passMonths(1);
  const news = `赴会代表${member.name}已经陨落，本宗无人出席${sent.hostName}拍卖会`;
  expect(readToasts()).toContain(news);
  expect(AUCTION_AFFAIRS.listOpen()).toEqual([]);
  await reloadUnchanged();
  const event = await waitForAuction(sent.id, 'npc_returning');
  // Looks through all the toasts after a reload and the whole bidding, so a repeated message would
  // show up here.
  expect(readToasts().filter(text => text.includes('已经陨落'))).toEqual([news]);
  expect(describeHeader(event).status).toBe('拍卖结束 · 各方势力返程中');
  expect(describeSummary(event)[0]).toBe('本宗未能参加本届拍卖');
  // The others hold the auction without the sect: every lot ends as sold or passed, and the clock
  // isn't stopped for it.
  expect(event.lots.filter(({ status }) => status !== 'sold' && status !== 'passed')).toEqual([]);
  expect(GameTimeService.isPauseRequested()).toBe(false);
  await reloadUnchanged();
  await waitForAuction(event.id, 'resolved');
}, 60_000);

// No month passes between the death and the reload, so the news can come only from loading the
// game. The name must still be found then.
it('names a founder who fell before the game was stored', async () => {
  const { id } = await startAuctionGame();
  await waitForAuction(id, 'announced');
  const [founder] = DiscipleRepository.listLiving();
  unwrap(Auctions.dispatchPlayer(id, founder.id));
  DiscipleRepository.markFallen(founder.id);
  await reloadGame();
  expect(readToasts()).toContain(`赴会代表${founder.name}已经陨落，本宗无人出席${current().hostName}拍卖会`);
});

// The numbers are lots won. With one, the affair stays open until the merchants deliver it; with
// none, it closes within the month.
it.each([1, 0])(
  'delivers the %i lots of a representative who falls on the way home',
  async won => {
    const { event, member } = await sendToAuction();
    await waitForAuction(event.id, 'bidding');
    if (won > 0) unwrap(Auctions.buyoutCurrentLot(event.id));
    while (getCurrentLot(event)) unwrap(Auctions.passCurrentLot(event.id));
    // The bidding is over here, so the death concerns the way home and not the attendance.
    DiscipleRepository.markFallen(member.id);
    await passMonths(1);
    expect(AUCTION_AFFAIRS.listOpen()).toHaveLength(won);
    if (won > 0) {
      expect(readToasts().at(-1)).toBe(`赴会代表${member.name}已经陨落，竞得的1件拍品由商会代为送来`);
      expect(AffairService.list()).toContainEqual(expect.objectContaining({ stageText: '商会代送拍品' }));
      await reloadUnchanged();
      await waitForAuction(event.id, 'npc_returning');
    }
    expect(current().lots.filter(({ rewardGranted }) => rewardGranted)).toHaveLength(won);
    expect(readToasts().at(-1)).toMatch(won > 0 ? /^商会送来本宗竞得的1件拍品/ : /^本宗代表陨落于归途/);
  },
  60_000,
);

it('seats no sect that was destroyed on the way, and lets a representative come home with nothing', async () => {
  const { event, member } = await sendToAuction();
  const [{ forceId: fallen }, ...others] = event.participants;
  const { forceRuntimeById } = currentSave().world;
  // The force falls after the participants have set out, so it has to be removed when the bidding
  // opens.
  forceRuntimeById[fallen] = { status: 'defeated' } as (typeof forceRuntimeById)[string];
  await waitForAuction(event.id, 'bidding');
  expect(event.participants).toEqual(others);
  while (getCurrentLot(event)) unwrap(Auctions.passCurrentLot(event.id));
  const [affair] = AffairService.list().filter(({ kind }) => kind === 'world_auction');
  const texts = [describeHeader(event).status, ...describeSummary(event), affair.stageText, member.location];
  expect(texts.join()).toContain('代表正在返回宗门');
  // A representative who bought nothing must not be described as bringing lots or filling the
  // stores.
  expect(texts.join()).not.toMatch(/拍品|入库/);
}, 60_000);

it('tells that the representative has arrived long before the opening', async () => {
  const { event, member } = await sendToAuction();
  const getStage = () => AffairService.list().find(({ kind }) => kind === 'world_auction')!.stageText;
  expect([describeSummary(event)[0], getStage()]).toEqual([
    `${member.name}正在赶往${event.hostName}`,
    '代表正在赶赴商会驻地',
  ]);
  await passMonths(event.playerExpedition!.travelMonths);
  expect([describeSummary(event)[0], getStage()]).toEqual([
    `${member.name}已抵达${event.hostName}`,
    '代表已抵达，等待开场',
  ]);
});

// Opening and arrivals are squeezed into the first twentieth of a month: arrival at 0.04, opening
// at 0.05. Both must be settled in that same month, and the arrivals first, or guests would miss
// the bidding.
it('opens in the month of its date, with everybody who arrives early in it', async () => {
  const { event } = await sendToAuction();
  const month = Math.floor(event.opensAtMonth);
  event.opensAtMonth = month + 0.05;
  const trips = [event.playerExpedition!, ...event.participants];
  for (const trip of trips) Object.assign(trip, { status: 'travelling', arrivalAtMonth: month + 0.04 });
  await waitForAuction(event.id, 'bidding');
  expect(GameTimeService.totalMonths).toBe(month);
  expect(new Set(event.participants.map(({ status }) => status))).toEqual(new Set(['bidding']));
}, 60_000);

it('frees a representative whose stored trip ends after the opening', async () => {
  const { event, member } = await sendToAuction();
  // Dispatching refuses such a trip, so the late arrival is written into the record directly.
  event.playerExpedition!.arrivalAtMonth = event.opensAtMonth + 1;
  await waitForAuction(event.id, 'npc_returning');
  expect(member).toMatchObject({ currentTask: null, location: '宗门驻地' });
  expect(member.status).not.toBe('out');
  expect(describeSummary(event)[0]).toBe('本宗未能参加本届拍卖');
}, 60_000);

// The stored trip refers to the member by id. If a load gives the founder another id, the trip has
// to follow, or the member would no longer be tied to it.
it('finds a founding member again after a load, which may give it a new id', async () => {
  const { id, hostName } = await waitForAuction((await startAuctionGame()).id, 'announced');
  unwrap(Auctions.dispatchPlayer(id, DiscipleRepository.getSectMaster()!.id));
  await reloadGame();
  expect(DiscipleRepository.getSectMaster()).toMatchObject({
    id: current().playerExpedition!.memberId,
    status: 'out',
    location: `前往${hostName}拍卖会`,
  });
}, 60_000);

it('refuses a member who would come too late', async () => {
  const event = await waitForAuction((await startAuctionGame()).id, 'announced');
  const { id, name } = addCultivator({ realm: 1 });
  const months = Auctions.getPlayerTravelMonths(event.id, id)!;
  // Puts the opening half a month before the earliest possible arrival.
  event.opensAtMonth = GameTimeService.getExactMonth() + months - 0.5;
  expect(Auctions.dispatchPlayer(event.id, id)).toMatchObject({
    reason: `${name}需${months}个月，无法在开场前赶到，无法赴会`,
  });
});

it("moves to the next merchant when the host falls, and replaces an old save's distant host", async () => {
  const first = await startAuctionGame();
  const { forceRuntimeById } = currentSave().world;
  forceRuntimeById[first.hostForceId] = { status: 'defeated' } as (typeof forceRuntimeById)[string];
  // One call both cancels the fallen host's invitation and begins the next auction, because the
  // cancellation makes it due at once.
  Auctions.ensureStarted();
  const second = current();
  expect(first).toMatchObject({ status: 'resolved', summary: expect.stringContaining('已经覆灭') });
  expect(readToasts()).toContain(first.summary);
  expect(second.hostForceId).not.toBe(first.hostForceId);

  // Brings the first host back, so that it is again the one to choose. The old rule version then
  // makes the service replace the second host.
  delete forceRuntimeById[first.hostForceId];
  second.hostSelectionRuleVersion = 0;
  Auctions.ensureStarted();
  expect(second.summary).toContain('旧邀请已经撤销');
  expect(current().hostForceId).toBe(first.hostForceId);
});

it('drops damaged records, and sends an envoy for an old invitation that had none', async () => {
  const event = await startAuctionGame();
  Object.assign(event, {
    status: 'announced',
    ruleVersion: 1,
    invitationExpedition: undefined,
    bidLogs: null,
  });
  // One record is null and the other has a status but nothing else. Both must be gone after the
  // load, while the repairable one is kept and upgraded.
  Object.assign(currentSave().world.auctionEvents!, { empty: null, odd: { status: 'bidding' } });
  await reloadGame();
  expect(Object.values(currentSave().world.auctionEvents!)).toMatchObject([
    {
      status: 'invitation_travelling',
      ruleVersion: 4,
      bidLogs: [],
      invitationExpedition: { status: 'travelling' },
    },
  ]);
});
