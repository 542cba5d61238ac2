/*
 * Runs the diplomacy service on a game begun by startGame and checks return values, listener calls
 * and the world object side by side. The tests also write to that world directly, to set up
 * truces, damaged states and captured forces that the service then has to respect. Many arrays
 * hold several calls evaluated from left to right, so an expected value often depends on the calls
 * before it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { GameTimeService } from '../core/time/GameTimeService';
import { EconomyRepository } from '../sect/economy/EconomyRepository';
import { SectAdvancementService } from '../sect/SectAdvancementService';
import { startGame } from '../testing';
import { ForceDiplomacyService as Diplomacy } from './ForceDiplomacyService';
import { ForceRelationService as Relations } from './ForceRelationService';
import { getPeaceLingShiRate, getPowerRatio } from './relations/PeaceOfferRules';

const KUNLUN = 'kunlun_shengdi';
const TAIXU = 'taixu_xianmen';

function listen() {
  const listener = vi.fn();
  // onChanged returns its own unsubscribe function. The listener set outlives a test, so without
  // this a listener would go on hearing later ones.
  onTestFinished(Diplomacy.onChanged(listener));
  return listener;
}

// The loss is 40, with -21 as the highest result: 30 - 40 = -10 is lowered to -21, -10 gives -50,
// and -70 - 40 = -110 is clamped to -100.
test.each([
  [30, -21],
  [-10, -50],
  [-70, -100],
])('a declaration of war takes favour %i to %i, once', async (before, after) => {
  const { world } = await startGame();
  Relations.setPlayerFavor(KUNLUN, before);
  const listener = listen();
  const seenAtWar: boolean[] = [];
  // Records the state as a favour listener sees it in the middle of the declaration; false here
  // would mean that favour fell before the war was stored.
  onTestFinished(Relations.onChanged(() => seenAtWar.push(Diplomacy.isAtWar(KUNLUN))));
  // The second call returns true because the war already exists, and it takes no more favour and
  // announces nothing.
  expect([Diplomacy.declareWar(KUNLUN), Diplomacy.declareWar(KUNLUN)]).toEqual([true, true]);
  expect(Relations.getPlayerFavor(KUNLUN)).toBe(after);
  expect(seenAtWar).toEqual([true]);
  expect(listener.mock.calls).toEqual([[KUNLUN, 'war']]);
  expect(world.knownForceIds).toContain(KUNLUN);
});

test('peace brings 20 favour and a truce of 60 months, or keeps a longer one', async () => {
  const { world } = await startGame({ month: 100 });
  for (const id of [KUNLUN, TAIXU]) Diplomacy.declareWar(id);
  // Written after the declarations, since a running truce would have blocked the one on this
  // force. Month 200 lies beyond 100 + 60, so peace must leave it alone.
  world.npcWarTruceUntilMonthByPair['player::taixu_xianmen'] = 200;
  expect([KUNLUN, TAIXU, KUNLUN].map(Diplomacy.makePeace)).toEqual([true, true, false]);
  expect(world.npcWarTruceUntilMonthByPair).toEqual({
    'kunlun_shengdi::player': 160,
    'player::taixu_xianmen': 200,
  });
  // The default 24 drops to -21 on declaration, as 24 - 40 = -16 is still above that cap, and
  // peace adds 20.
  expect(Relations.getPlayerFavor(KUNLUN)).toBe(-1);
  // The truce ends at month 160: at 159 one month remains and war is refused, at 160 none remains.
  GameTimeService.initFromSave({ totalMonths: 159 });
  expect([Diplomacy.getPlayerTruceRemainingMonths(KUNLUN), Diplomacy.declareWar(KUNLUN)]).toEqual([1, false]);
  GameTimeService.initFromSave({ totalMonths: 160 });
  expect(Diplomacy.declareWar(KUNLUN)).toBe(true);
});

test.each([
  [0, 0, 0],
  [10, 5, 0],
  [10, 15, 0.025],
  [10, 30, 0.1167],
  [10, 75, 0.375],
  [10, 110, 0.5],
  [0, 1, 0.5],
])('at power %i against %i peace costs the share %f', (player, opponent, rate) => {
  // Four digits of precision let 0.1167 match a repeating fraction.
  expect(getPeaceLingShiRate(getPowerRatio(player, opponent))).toBeCloseTo(rate, 4);
});

test('an offer keeps its price, and a refused one costs nothing', async () => {
  const { world } = await startGame({ lingShi: 1000, forceRosters: true });
  expect(Diplomacy.createPlayerPeaceOffer(KUNLUN)).toBeNull();
  Diplomacy.declareWar(KUNLUN);
  const { opponentPower } = Diplomacy.createPlayerPeaceOffer(KUNLUN)!;
  // A third of the opponent's power gives the same proportion as the 10 against 30 case above, so
  // the share is about 0.1167 and 1000 stones cost 116.7, rounded up to 117.
  vi.spyOn(SectAdvancementService, 'getTotalCombatPower').mockReturnValue(opponentPower / 3);
  const offer = Diplomacy.createPlayerPeaceOffer(KUNLUN)!;
  expect(offer).toMatchObject({ currentLingShi: 1000, lingShiAmount: 117, truceMonths: 60 });
  // Reuses the one offer throughout, so the price stays 117 although the balance changes between
  // calls.
  const accept = () => [Diplomacy.acceptPlayerPeaceOffer(offer), EconomyRepository.getLingShi()];

  EconomyRepository.spendLingShi(900);
  expect(accept()).toEqual([{ ok: false, reason: '当前灵石不足，无法接受停战条件' }, 100]);
  EconomyRepository.addLingShi(100);
  // The stored state is still war, but a runtime record means the force is no longer independent.
  // That is checked before payment, so all 200 stones remain.
  world.forceRuntimeById[KUNLUN] = { status: 'pending_settlement', headquartersCellId: 'cell' };
  expect(accept()).toEqual([{ ok: false, reason: '议和条件已经变化' }, 200]);
  delete world.forceRuntimeById[KUNLUN];
  expect(accept()).toEqual([{ ok: true }, 83]);
  expect(accept()).toEqual([{ ok: false, reason: '双方已经不处于战争状态' }, 83]);
});

test('trade begins only from no relation, and a damaged state reads as none', async () => {
  const { world } = await startGame();
  Object.assign(world.forceDiplomacyById, { [KUNLUN]: 'rubbish', [TAIXU]: 'alliance' });
  const listener = listen();
  // The unreadable state counts as none and becomes trade, the repeat only confirms it, an
  // alliance is not replaced, and an id outside the catalog is refused.
  const opened = [KUNLUN, KUNLUN, TAIXU, 'nobody'].map(Diplomacy.establishTrade);
  expect(opened).toEqual([true, true, false, false]);
  expect([KUNLUN, KUNLUN, TAIXU].map(Diplomacy.endTrade)).toEqual([true, false, false]);
  expect(listener.mock.calls.map(([, state]) => state)).toEqual(['trade', 'none']);
});

test('a captured force allows no war or trade until it is released', async () => {
  const { world } = await startGame();
  // setVassal writes only the diplomatic state. This record is what makes declareWar refuse.
  world.forceRuntimeById[KUNLUN] = { status: 'vassal', headquartersCellId: 'cell' };
  Diplomacy.setVassal(KUNLUN);
  expect([Diplomacy.declareWar(KUNLUN), Diplomacy.establishTrade(KUNLUN)]).toEqual([false, false]);
  expect(Diplomacy.getDiplomacy(KUNLUN)).toBe('vassal');
  delete world.forceRuntimeById[KUNLUN];
  Diplomacy.releaseVassal(KUNLUN, true);
  expect(Diplomacy.getDiplomacy(KUNLUN)).toBe('trade');
});

test('only in challenge mode has the sect an overlord, until it declares war or captures it', async () => {
  await startGame({ mode: 'relaxed' });
  expect(Diplomacy.establishPlayerVassalage(KUNLUN)).toBe(false);

  const { world } = await startGame({ mode: 'challenge' });
  Diplomacy.declareWar(KUNLUN);
  // The second call replaces the first overlord and also sets the state to none, which ends the
  // war declared above.
  for (const id of [TAIXU, KUNLUN]) Diplomacy.establishPlayerVassalage(id);
  expect([TAIXU, KUNLUN].map(Diplomacy.isPlayerOverlord)).toEqual([false, true]);
  expect(Diplomacy.declareWar(KUNLUN, { initiatedBy: 'npc' })).toBe(false);
  expect(Diplomacy.isAtWar(KUNLUN)).toBe(false);

  // Breaking with an overlord deletes the truce entry itself, so the map ends up empty.
  world.npcWarTruceUntilMonthByPair['kunlun_shengdi::player'] = 50;
  expect(Diplomacy.declareWar(KUNLUN)).toBe(true);
  expect([world.playerVassalage, world.npcWarTruceUntilMonthByPair]).toEqual([undefined, {}]);

  Diplomacy.establishPlayerVassalage(TAIXU);
  Diplomacy.markDefeated(TAIXU);
  expect(world.playerVassalage).toBeUndefined();
});
