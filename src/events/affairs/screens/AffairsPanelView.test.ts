/*
 * Plays the affairs through the real screens: an envoy or a tournament is brought in, buttons are
 * tapped by their labels, and toasts, panel texts and the state of the services are read back.
 * Every test starts from a new war game in the sect's scene with 1000 spirit stones added, which
 * the purchases draw on. The last two tests go below the screens, to the service's handling of a
 * failing source and to the timing of `SecondTap`.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { listScriptureCatalog } from '../../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { NotificationSettingsService } from '../../../core/log/NotificationSettingsService';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { Time } from '../../../engine';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { enterScene, findShown, openPanel, play, readScreen, readToasts, tap } from '../../../testing';
import { createOffer, receiveEnvoy } from '../../../testing/events/envoys';
import { reachTournamentPhase } from '../../../testing/events/tournament';
import { startWarGame } from '../../../testing/wars';
import { TOURNAMENT_AFFAIRS } from '../../tournament/tournamentAffairs';
import { DiplomaticAffairService } from '../../trade/DiplomaticAffairService';
import { AffairService } from '../AffairService';
import { SecondTap } from './SecondTap';

/**
 * Both lines hold the same item, so a choice can only be told apart by its line, not by its item
 * id.
 */
const OFFER = createOffer([
  ['inventory', 'jingsuidao'],
  ['inventory', 'jingsuidao'],
]);

beforeEach(async () => {
  await startWarGame();
  await enterScene('SectBaseScene');
  EconomyRepository.addLingShi(1000);
});

it('holds the clock with an offer, stays open after a refusal, and buys what is chosen', async () => {
  receiveEnvoy(OFFER);
  await play(1);
  expect(GameTimeService.isPauseRequested()).toBe(true);
  // With nothing chosen, the buying button changes its label but still tries to accept. The
  // request must survive that refusal, or the next taps would find no offer.
  await tap('清空选择');
  await tap('请选择货物');
  expect(readToasts()).toContain('请至少选择一件要购买的货物');
  await tap('OfferLine_1');
  await play(0.5);
  await tap('购买所选');
  expect(readToasts()).toContain('已购入 1 项货物，支出 400 灵石，关系 +3');
  // The clock is released only once the request has been answered.
  expect(GameTimeService.isPauseRequested()).toBe(false);
});

it('leaves unticked what has no use and a recipe that the sect has, even one that it gets after the offer', async () => {
  const [owned] = ScriptureRepository.listOfKind('danfang');
  const missing = listScriptureCatalog().find(
    ({ id, kind }) => kind === 'danfang' && !ScriptureRepository.has(id),
  )!;
  receiveEnvoy(
    createOffer([
      ['scripture', owned.id],
      ['scripture', missing.id],
      ['inventory', 'jingsuidao'],
      ['inventory', 'pill_dingpo'],
    ]),
  );
  await play(1);
  expect(readScreen('OfferLine_0')).toContain('本宗已有');
  expect(readScreen('OfferLine_1')).not.toContain('本宗已有');
  // The recipe arrives while the offer is open, after its line was seen without the owned mark. Of
  // four lines a single one is bought, so the line must be left out at the purchase too.
  ScriptureRepository.addCopies([{ id: missing.id, quantity: 1 }]);
  await tap('购买所选');
  expect(readToasts()).toContain('已购入 1 项货物，支出 600 灵石，关系 +3');
});

it('keeps a request that was put off or only toasted in the list, and follows the envoy once none is left', async () => {
  await NotificationSettingsService.setItemMode('gift', 'toast');
  // The sum is far beyond the sect's means, so that accepting fails later and the request stays in
  // the list.
  const { envoyName } = receiveEnvoy({ kind: 'gift', giftLingShi: 1e9 });
  expect(readToasts()).toContain(`${envoyName}携求礼请求抵达山门，已转入宗门事务`);
  receiveEnvoy();
  await play(1);
  await tap('稍后再说');
  await play(1);
  expect(findShown('AffairsPendingDot')).toBeTruthy();

  await openPanel('shiwu');
  expect(readScreen()).toContain('待处理 2');
  // The failed gift leaves its request pending, so both requests still have to be answered below.
  await tap('赠送灵石');
  expect(readToasts()).toContain('灵石不足，尚需 1,000,000,000 灵石');
  await tap('正式接见');
  await tap('拒绝请求');
  await play(0.1);
  expect(readToasts()).toContain('已经拒绝宗门求礼，关系 -3');
  expect(DiplomaticAffairService.listPendingRequests()).toEqual([]);
  // No pending entry is left, so the panel has gone over to the active tab by itself, where two
  // affairs remain.
  expect(readScreen()).toEqual(expect.arrayContaining(['进行中事务', '共 2 件']));
});

it.each([
  ['invited', '论道请帖已收下，可在事务中接见使者、选择代表'],
  ['opened', '可稍后从事务中进入会场'],
] as const)(
  'keeps a tournament that is put off when %s, with its envoy on the card',
  async (phase, toast) => {
    // The scene from `beforeEach` is already open. A new game lets the tournament reach its phase
    // before the scene is entered again.
    await startWarGame();
    await reachTournamentPhase(phase);
    await enterScene();
    await play(1);
    await tap('稍后再说');
    expect(readToasts()).toContain(toast);
    await openPanel('shiwu');
    // An opened tournament counts as active, not pending, so its card is on the other tab.
    if (phase === 'opened') await tap('进行中 1');
    expect(readScreen('Affair_kunlun_1')).toContainEqual(expect.stringMatching(/^昆仑圣地使者：.+岁/));
  },
);

it('lists the other affairs when one cannot be described', async () => {
  await reachTournamentPhase('invited');
  receiveEnvoy();
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Only the tournament's source fails. The error is caught for each entry, so the envoy's request
  // must still come through, with one error logged.
  vi.spyOn(TOURNAMENT_AFFAIRS, 'describe').mockImplementation(() => {
    throw new Error('broken');
  });
  expect(AffairService.list().map(({ kind }) => kind)).toContain('diplomacy_request');
  expect(errors).toHaveBeenCalledOnce();
});

it('confirms by a second tap that is neither a double tap nor late', () => {
  const confirmation = new SecondTap();
  const tapAt = ([ms, id]: readonly [number, string]) => {
    vi.spyOn(Time, 'now').mockReturnValue(ms);
    return confirmation.tap(id);
  };
  // The tap at 300 is under 400 ms and leaves the first one armed. At 6000 that one is over 5000
  // ms old, so `a` is armed anew; `b` then takes its place and is confirmed after 1000 ms.
  const taps = [
    [0, 'a'],
    [300, 'a'],
    [6000, 'a'],
    [7000, 'b'],
    [8000, 'b'],
  ] as const;
  expect(taps.map(tapAt)).toEqual(['armed', 'ignored', 'armed', 'armed', 'confirmed']);
});
