/*
 * Checks the visits of foreign envoys on a running game: one test follows an envoy from departure
 * to the way home, the others place one at the gate with `receiveEnvoy` and answer, cancel or
 * reload the visit. Some tests change `diplomaticAffairSection.state` directly to force a
 * situation, and rules about loaded data are checked after `reloadGame`.
 */
import { beforeEach, expect, it } from 'vitest';
import { fnv1a32 } from '../../base/random';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { listItemDefinitions } from '../../catalogs/items/ItemCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { currentSave, passMonths, reloadGame } from '../../testing';
import { createOffer, receiveEnvoy } from '../../testing/events/envoys';
import { startWarGame } from '../../testing/wars';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { AffairService } from '../affairs/AffairService';
import { diplomaticAffairSection } from '../trade/DiplomaticAffairSection';
import { DiplomaticAffairService as Envoys } from '../trade/DiplomaticAffairService';

const findItem = (kind: string) => listItemDefinitions().find(item => item.kind === kind)!.id;
const listStatuses = () => Envoys.listExpeditions().map(({ status }) => status);
/**
 * Kind and priority are joined into one string, so that `toContain` checks them as a pair of the
 * same affair.
 */
const listAffairs = () => AffairService.list().map(({ kind, save }) => `${kind} ${save.priority}`);

beforeEach(async () => {
  await startWarGame();
});

it('sends the first envoy in month 12, whose visit goes on after a reload in every phase and lapses unanswered', async () => {
  await passMonths(11);
  expect(listStatuses()).toEqual([]);
  await passMonths(1);
  const [{ forceId, arrivalAtMonth }] = Envoys.listExpeditions();
  // The text must match the one `sendEnvoyIfDue` hashes: seed, month of departure and the sequence
  // number before the envoy takes a serial.
  const key = fnv1a32(`${currentSave().setup.seed}:12:1:incoming`);
  // 72 is the month of departure, 12, plus the shortest pause of 60. The remainder adds 0 to 60,
  // so the next envoy is due between months 72 and 132.
  expect(diplomaticAffairSection.state.nextRequestAtMonth).toBe(72 + (key % 61));
  expect(ForceKnowledgeService.isForceKnown(forceId)).toBe(true);
  // Due at once, so only the envoy who is under way keeps the next one at home.
  diplomaticAffairSection.state.nextRequestAtMonth = 0;

  // A request expires 24 months after the arrival, but that month still counts as waiting; one
  // month later the envoy is on the way home. The affair turns urgent at month 18.
  const phases = [
    [arrivalAtMonth - 1, 'travelling', 'diplomacy_expedition normal'],
    [arrivalAtMonth + 17, 'waiting', 'diplomacy_request normal'],
    [arrivalAtMonth + 18, 'waiting', 'diplomacy_request urgent'],
    [arrivalAtMonth + 24, 'waiting', 'diplomacy_request urgent'],
    [arrivalAtMonth + 25, 'returning', 'diplomacy_expedition normal'],
  ] as const;
  for (const [month, status, affair] of phases) {
    await passMonths(month - GameTimeService.totalMonths);
    await reloadGame();
    expect(listStatuses()).toEqual([status]);
    expect(listAffairs()).toContain(affair);
  }
  // The way out took `arrivalAtMonth - 12` months. The same time again covers the way home, and
  // the next envoy, long due, can set out.
  await passMonths(arrivalAtMonth - 12);
  expect(listStatuses()).toEqual(['travelling']);
  expect(Envoys.listExpeditions()[0].forceId).not.toBe(forceId);
});

it('changes the favour within its limits, and sends the envoy home', () => {
  // Receiving a visit adds up to 2 but stops at 60, so 59 gains 1, while 70 is already beyond the
  // limit and stays instead of falling. A gift still adds its full 5 at 70, and refusing takes
  // favour away even at 0.
  const cases = [
    ['visit', 59, 'acceptRequest', 1],
    ['visit', 70, 'acceptRequest', 0],
    ['gift', 70, 'acceptRequest', 5],
    ['visit', 0, 'declineRequest', -2],
    ['gift', 10, 'declineRequest', -3],
  ] as const;
  for (const [kind, favor, answer, relationDelta] of cases) {
    const { id, forceId } = receiveEnvoy({ kind });
    ForceRelationService.setPlayerFavor(forceId, favor);
    expect(Envoys[answer](id)).toMatchObject({ value: { relationDelta } });
    expect(ForceRelationService.getPlayerFavor(forceId)).toBe(favor + relationDelta);
    expect(Envoys[answer](id)).toEqual({ ok: false, reason: '该势力使者已经离开' });
  }
  expect(listStatuses()).toEqual(cases.map(() => 'returning'));
});

it('buys the chosen lines of an offer once, and nothing when it refuses', () => {
  const [pill, herb, weapon] = ['pill', 'herb', 'equipment'].map(findItem);
  const { id } = receiveEnvoy(
    createOffer([
      ['inventory', pill],
      ['inventory', herb],
      ['equipment', weapon],
    ]),
  );
  const countStock = () => [
    InventoryRepository.getQuantity(pill),
    InventoryRepository.getQuantity(herb),
    EquipmentInstanceRepository.countStoredByTemplateId(weapon),
  ];
  const before = countStock();
  EconomyRepository.spendLingShi(EconomyRepository.getLingShi());
  EconomyRepository.addLingShi(1000);
  expect(Envoys.acceptRequest(id, [])).toMatchObject({ reason: '请至少选择一件要购买的货物' });
  // Leaving out the indices asks for the whole offer. It costs 1200, so 200 are missing; an empty
  // list is refused as no choice instead.
  expect(Envoys.acceptRequest(id)).toMatchObject({ reason: '灵石不足，还差 200 灵石' });
  expect(Envoys.acceptRequest(id, [2, 2, 0, 5])).toMatchObject({
    value: { lingShiSpent: 800, purchasedLineCount: 2 },
  });
  expect(countStock().map((count, index) => count - before[index])).toEqual([2, 0, 2]);
  expect(EconomyRepository.getLingShi()).toBe(200);
});

it('withdraws the request of a force on which the sect declares war', () => {
  ForceDiplomacyService.declareWar(receiveEnvoy().forceId);
  expect(Envoys.listPendingRequests()).toEqual([]);
  expect(listStatuses()).toEqual(['returning']);
});

it('keeps a trade proposal whose kind of goods is unknown, without the kind', async () => {
  receiveEnvoy({ kind: 'trade', proposedTradeProductKind: 'gold' as never });
  await reloadGame();
  expect(Envoys.listPendingRequests()).toMatchObject([{ kind: 'trade' }]);
  // `toMatchObject` ignores extra fields, so the absence of the kind needs a check of its own.
  expect(Envoys.listPendingRequests()[0]).not.toHaveProperty('proposedTradeProductKind');
});

it('drops scripture trades and expeditions without a schedule from a loaded game', async () => {
  const { forceId } = receiveEnvoy({ kind: 'trade', proposedTradeProductKind: 'scripture' as never });
  const { expeditions } = diplomaticAffairSection.state;
  // The copy differs from the waiting envoy in having a month that is no number. Loading must drop
  // the copy and keep the original, who goes home because the request is gone.
  expeditions.push({
    ...expeditions[0],
    id: 'broken',
    status: 'travelling',
    arrivalAtMonth: 'soon' as never,
  });
  await reloadGame();
  expect(Envoys.listPendingRequests()).toEqual([]);
  expect(Envoys.listExpeditions()).toMatchObject([{ forceId, status: 'returning' }]);
});
