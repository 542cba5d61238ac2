/*
 * Plays trade agreements through from talks to their end, and checks the offers that merchants
 * make. Each test starts a new game with the nearest sect as partner and 40 unlocked pills in
 * store. To avoid waiting, tests set due and arrival months by hand and run the month's processing
 * directly; where the passing of time itself matters, they pass months and reload. Records, toasts
 * and texts are checked along with the state, since they tell the player why a caravan left with
 * nothing.
 */
import { beforeEach, expect, it } from 'vitest';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { listItemDefinitions } from '../../catalogs/items/ItemCatalog';
import { getScriptureDefinition, listScriptureCatalog } from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { isUnused } from '../../catalogs/unusedGoods';
import { RecordRepository } from '../../core/log/RecordRepository';
import { RoutineDigest } from '../../core/log/RoutineDigest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { ForceSettlementDecision } from '../../expansion/conquest/ForceSettlementDecision';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { currentSave, passMonths, readToasts, reloadGame } from '../../testing';
import { receiveEnvoy } from '../../testing/events/envoys';
import { captureSeat } from '../../testing/tasks/conquests';
import { unwrap, waitForTask } from '../../testing/teams';
import { startWarGame } from '../../testing/wars';
import { listForces } from '../../world/forces/ForceCatalog';
import { AffairService } from '../affairs/AffairService';
import { processCurrentMonth } from '../envoys/diplomaticMonth';
import { getForceTravelMonths } from '../envoys/envoyTravel';
import { sendEnvoyOf } from '../envoys/sendEnvoy';
import { diplomaticAffairSection } from './DiplomaticAffairSection';
import { DiplomaticAffairService as Trade } from './DiplomaticAffairService';
import {
  buildMerchantOfferFields,
  getMerchantOfferGradeLimitCompactText,
  isUselessLine,
  upgradeMerchantOfferRequest,
} from './merchantOffers';
import { readTradeAgreement, type TradeAgreement } from './TradeAgreement';
import { findCaravan } from './tradeCaravans';
import { describeSaleableStock, getTradeUnitPrice } from './tradeGoods';

const PILL = 'pill_juqi';
const MERCHANT = 'wanbao_shanghui';

/**
 * Chosen anew before each test: the sect with the shortest journey, so its caravans fit well
 * within an agreement's term.
 */
let partner: string;

/**
 * Looks the agreement up at each call, because after a reload an object held from before may no
 * longer be the one in the state.
 */
const getAgreement = () => Trade.listTradeAgreements()[0];
const passUntil = (month: number) => passMonths(month - GameTimeService.totalMonths);

/**
 * Without a name it takes the pill proposal. The search by name serves goods such as 随机武器, which
 * stand for no single item.
 */
function establish(itemName?: string): TradeAgreement {
  const proposal = Trade.listPlayerTradeProposals(partner).find(each =>
    itemName ? each.itemName === itemName : each.itemId === PILL,
  )!;
  unwrap(Trade.establishPlayerTradeAgreement(partner, proposal, 'talks'));
  return getAgreement();
}

/** Sends the next caravan and lets it arrive, without a month passing. */
function collectNow(agreement: TradeAgreement): void {
  // Removes earlier caravans, so that findCaravan below finds the one that is sent now and not one
  // still on its way home.
  diplomaticAffairSection.state.expeditions = [];
  agreement.nextCollectionAtMonth = GameTimeService.totalMonths;
  // The first run sends the caravan, since its collection is due. The second, after its arrival is
  // moved to this month, lets it trade.
  processCurrentMonth();
  findCaravan(agreement)!.arrivalAtMonth = GameTimeService.totalMonths;
  processCurrentMonth();
}

const describeAgreement = () => AffairService.list().find(({ kind }) => kind === 'trade_agreement')!;

beforeEach(async () => {
  await startWarGame();
  // Puts the next request far beyond the months that the tests pass, so that none comes in
  // between.
  diplomaticAffairSection.state.nextRequestAtMonth = 9999;
  InventoryRepository.add(PILL, 40);
  InventoryRepository.setLocked(PILL, false);
  const sects = listForces().filter(({ type }) => type === 'sect');
  const months = sects.map(({ id }) => getForceTravelMonths(id)!);
  // With equal journeys, indexOf takes the first such sect, so the choice is the same in each run.
  partner = sects[months.indexOf(Math.min(...months))].id;
});

it('is negotiated by an envoy, survives a reload in every phase, and ends when its last caravan is home', async () => {
  // One point below the favour that the refusal names.
  ForceRelationService.setPlayerFavor(partner, 20);
  expect(Trade.getPlayerTradeNegotiationUnavailableReason(partner)).toContain('亲善（21）');
  ForceRelationService.setPlayerFavor(partner, 41);
  // Skill raises the chance, but even 500 gives no more than 90.
  expect([30, 500].map(skill => Trade.getPlayerTradeNegotiationChance(partner, skill))).toEqual([60, 90]);
  const [envoy] = TaskDispatchService.listAvailableMembers();
  const proposal = { productKind: 'pill', itemId: PILL } as const;
  const talks = unwrap(TaskDispatchService.dispatchWorldDiplomacy(partner, envoy.id, 'trade', { proposal }));
  // The lowest roll makes the talks succeed, so the test doesn't depend on chance. It has to be
  // set before the envoy gets there.
  talks.diplomacyTradeSuccessRoll = 0;
  // The agreement exists as soon as the envoy turns back, not when he is home.
  await waitForTask(talks, 'returning');
  const { startedAtMonth, intervalMonths, nextCollectionAtMonth: due } = getAgreement();
  expect(due).toBe(startedAtMonth + intervalMonths);
  expect(Trade.getPlayerTradeNegotiationUnavailableReason(partner)).toContain('已经有一份贸易协约');

  await reloadGame();
  // One month before the collection is due the caravan is already on the road, so it must have
  // left early enough to arrive in the due month itself.
  await passUntil(due - 1);
  await reloadGame();
  expect(findCaravan(getAgreement())).toMatchObject({ status: 'travelling', arrivalAtMonth: due });
  // Read just before the arrival, so that it can be compared with what the caravan takes. The
  // order is larger than the stock, and all of it is sold.
  const stock = InventoryRepository.getQuantity(PILL);
  await passMonths(1);
  await reloadGame();
  expect(getAgreement()).toMatchObject({
    totalDelivered: stock,
    totalLingShiEarned: stock * getTradeUnitPrice(PILL),
  });
  // The next collection is counted from the one just made, so a full interval lies ahead.
  expect(describeAgreement().progressText).toBe(`距下次收货约 ${intervalMonths} 月`);

  // Moves the end to the present month while the caravan is still on its way home. No further
  // visit fits, but the agreement has to last until the caravan is back.
  getAgreement().endsAtMonth = due;
  expect(describeAgreement().details[1]).toContain('期内不再到访');
  expect(describeAgreement().progressText).toBe('商队返抵驻地后协约期满');
  // Stops one month short of the caravan's return to show that the agreement still stands; the
  // next month ends it and the trade relation with it.
  await passUntil(findCaravan(getAgreement())!.returnArrivalAtMonth! - 1);
  expect(getAgreement()).toBeDefined();
  await passMonths(1);
  expect(Trade.listTradeAgreements()).toEqual([]);
  expect(ForceDiplomacyService.getDiplomacy(partner)).toBe('none');
});

it('says of an order how much is in store and whether the sect can make more', () => {
  // A talisman that isn't in store, so that the text has to give a reason why there is none.
  const unmade = listItemDefinitions().find(
    ({ id, kind }) => kind === 'talisman' && InventoryRepository.getQuantity(id) === 0,
  )!;
  const stock = InventoryRepository.getQuantity(PILL);
  expect([PILL, unmade.id].map(id => describeSaleableStock(id, '件'))).toEqual([
    `${stock}件`,
    '0件（无配方）',
  ]);
  const talismans = listScriptureCatalog().filter(({ productId }) => productId === unmade.id);
  // With the recipe known, the next obstacle comes to the fore: the peak that makes talismans
  // isn't among those unlocked below.
  ScriptureRepository.addCopies(talismans.map(({ id }) => ({ id, quantity: 1 })));
  currentSave().sect.unlockedPeaks = ['main', 'dan'];
  expect(describeSaleableStock(unmade.id, '件')).toBe('0件（符峰未开）');
});

it('sells nothing that is locked, and deals an order for weapons out over the stored ones', () => {
  const pills = establish();
  InventoryRepository.setLocked(PILL, true);
  collectNow(pills);
  // The sequence starts at 1, so a visit that finds everything locked still counts as one, though
  // nothing is delivered.
  expect(pills).toMatchObject({ totalDelivered: 0, deliverySequence: 2 });
  const stock = InventoryRepository.getQuantity(PILL);
  expect(describeAgreement().details[1]).toContain(`当前可售：0枚（已锁定${stock}枚）`);
  expect(RecordRepository.list('recent')[0].text).toMatch(/商队前来采购聚气丹，因货物已锁定空手而归$/);
  const emptyReturn = expect.stringMatching(/商队前来采购聚气丹，因货物已锁定空手而归$/);
  // The first visit in vain is told by a toast and leaves the digest empty. The second, below,
  // goes into the digest.
  expect([readToasts().at(-1), RoutineDigest.takeNext()]).toEqual([emptyReturn, null]);
  collectNow(pills);
  expect(RoutineDigest.takeNext()?.text).toEqual(emptyReturn);
  // The partner may have one agreement at a time, so the pills have to make way for the weapons.
  Trade.terminateTrade(pills.id);

  const weapons = listItemDefinitions()
    .filter(({ kind }) => kind === 'equipment')
    .slice(0, 7);
  // All seven weapons are created, but just the first is kept by name, to be worn and so withheld
  // from the sale.
  const [worn] = weapons.map(({ id }) => EquipmentInstanceRepository.create(id)!);
  EquipmentInstanceRepository.setEquippedBy(worn.instanceId, 0);
  // Counted after the first weapon is put on, because this is the number the caravan should be
  // able to take.
  const stored = EquipmentInstanceRepository.listStored().length;
  const agreement = establish('随机武器');
  collectNow(agreement);
  // The order is split over the kinds of weapons as evenly as it goes: 10 over three kinds would
  // be 4, 3 and 3. The lines add up to the full order even though fewer weapons are in store.
  const ordered = findCaravan(agreement)!.deliveryLines!.map(({ quantity }) => quantity);
  expect(ordered.reduce((a, b) => a + b)).toBe(agreement.quantityMax);
  expect(Math.max(...ordered) - Math.min(...ordered)).toBeLessThanOrEqual(1);
  expect(agreement.totalDelivered).toBe(stored);
  expect(EquipmentInstanceRepository.get(worn.instanceId)).not.toBeNull();

  // The last collection emptied the store, so this sword is the one weapon for sale and the text
  // can name it.
  const sword = EquipmentInstanceRepository.create('weapon_common_sword_offense')!;
  expect(describeSaleableStock(undefined, '把')).toBe('1把（青锋剑，无配方）');
  collectNow(agreement);
  expect(EquipmentInstanceRepository.get(sword.instanceId)).toBeNull();
  expect(RecordRepository.list('recent')[0].text).toContain('完成一次青锋剑采购，本宗交付1件');
});

it('costs favour when it is ended early, and its caravan goes home empty', () => {
  const agreement = establish();
  // Makes the collection overdue, so one run of the month is enough to send the caravan.
  agreement.nextCollectionAtMonth = 0;
  processCurrentMonth();
  // Held on to here, because the agreement is gone from the list after the termination while its
  // caravan travels on.
  const caravan = findCaravan(agreement)!;
  expect(unwrap(Trade.terminateTrade(agreement.id))).toEqual({ relationDelta: -5 });
  // A second termination is refused, so the favour can't be lost twice.
  expect(Trade.terminateTrade(agreement.id).ok).toBe(false);
  const stock = InventoryRepository.getQuantity(PILL);
  // The caravan reaches the gate after the end: it turns back and the stock stays as it was.
  caravan.arrivalAtMonth = 0;
  processCurrentMonth();
  expect([caravan.status, InventoryRepository.getQuantity(PILL)]).toEqual(['returning', stock]);
});

it('ends with a war, but runs with a vassal whatever its favour', () => {
  establish();
  ForceDiplomacyService.declareWar(partner);
  expect(Trade.listTradeAgreements()).toEqual([]);
  // The war has ended the agreement. Taking the seat and settling for a vassal opens the way to a
  // new one.
  captureSeat(partner);
  unwrap(ForceSettlementDecision.resolvePending('vassal'));
  expect(Trade.getPlayerTradeNegotiationUnavailableReason(partner)).toBeNull();
  // Skill 0 is enough here, so with a vassal the talks can't fail.
  expect(Trade.getPlayerTradeNegotiationChance(partner, 0)).toBe(100);
  establish();
  // The month's step ends agreements whose trade relationship is gone, so this shows that being a
  // vassal counts as one.
  processCurrentMonth();
  expect(Trade.listTradeAgreements()).toHaveLength(1);
});

it("opens from an envoy's request, unless that names no product", () => {
  const terms = { kind: 'trade', proposedTradeItemName: '聚气丹', proposedTradeIntervalMonths: 24 } as const;
  // The request has a name for its goods but no product kind, and the name alone isn't enough. The
  // refusal leaves nothing behind, so the next request can succeed.
  expect(Trade.acceptRequest(receiveEnvoy(terms).id)).toMatchObject({
    reason: '该贸易提议缺少有效的采购商品',
  });
  unwrap(
    Trade.acceptRequest(
      receiveEnvoy({ ...terms, proposedTradeProductKind: 'pill', proposedTradeItemId: PILL }).id,
    ),
  );
  // The game begins at month 0, so the term of 120 and the interval of 24 appear unchanged as
  // months.
  expect(getAgreement()).toMatchObject({ endsAtMonth: 120, nextCollectionAtMonth: 24, quantityMax: 600 });
});

it('is refused by a force whose caravan would come only after the end', () => {
  const sects = listForces().filter(({ type }) => type === 'sect');
  // More than 60 months each way makes a round trip longer than the term of 120.
  const far = sects.find(({ id }) => getForceTravelMonths(id)! > 60)!;
  // High favour rules out bad relations as the reason for the refusal.
  ForceRelationService.setPlayerFavor(far.id, 80);
  const reason = expect.stringMatching(/^相距过远，商队往返一次需1\d年/);
  expect(Trade.getPlayerTradeNegotiationUnavailableReason(far.id)).toEqual(reason);
  const [proposal] = Trade.listPlayerTradeProposals(far.id);
  // Opening the agreement directly, without asking first, meets the same refusal and leaves
  // diplomacy untouched.
  expect(Trade.establishPlayerTradeAgreement(far.id, proposal, 'talks')).toEqual({ ok: false, reason });
  expect(ForceDiplomacyService.getDiplomacy(far.id)).toBe('none');
  // The same roll makes the near sect's envoy propose trade, while the far one comes for a visit.
  const TRADE_ROLL = 0;
  expect(
    [far, listForces().find(({ id }) => id === partner)!].map(force => {
      sendEnvoyOf(force, TRADE_ROLL);
      return diplomaticAffairSection.state.expeditions.at(-1)!.plannedRequest!.kind;
    }),
  ).toEqual(['visit', 'trade']);
});

it('repairs a stored interval, skips the collections that a late caravan missed, and gives an old agreement a product', async () => {
  const agreement = establish();
  // Fractions are cut off, anything below 1 becomes 1, and a missing interval becomes 12.
  const intervals = [0, -3, 13.9, null].map(
    intervalMonths => readTradeAgreement({ ...agreement, intervalMonths })!.intervalMonths,
  );
  expect(intervals).toEqual([1, 1, 13, 12]);

  // The collection is two intervals late at month 0. Counting on from -24 by 12 gives -12, 0 and
  // 12, and the first month after the present is kept, so missed visits aren't made up for.
  Object.assign(agreement, { intervalMonths: 12, nextCollectionAtMonth: -24 });
  processCurrentMonth();
  findCaravan(agreement)!.arrivalAtMonth = 0;
  processCurrentMonth();
  expect(agreement.nextCollectionAtMonth).toBe(12);

  const { id, forceId, endsAtMonth } = agreement;
  // Keeps just the fields that an old agreement had, so the product and the collection month have
  // to be filled in.
  diplomaticAffairSection.state.tradeAgreements = [{ id, forceId, endsAtMonth } as TradeAgreement];
  await reloadGame();
  expect(getAgreement()).toMatchObject({
    itemName: expect.any(String),
    nextCollectionAtMonth: agreement.intervalMonths,
  });
});

it("fits a merchant's offer to the sect's pursuit, level and favour", () => {
  // Sets the sect's state and leaves it that way, so what follows is judged by the latest call.
  // The fixed seed 7 makes the offers comparable.
  const offerFor = (pursuit: string, level: number, favor: number) => {
    currentSave().setup.pursuit = pursuit;
    currentSave().sect.level = level;
    ForceRelationService.setPlayerFavor(MERCHANT, favor);
    return buildMerchantOfferFields(MERCHANT, 7)!;
  };
  // A sect bent on crafting is offered recipes, and its level and favour together allow the second
  // grade.
  const recipes = offerFor('crafting', 5, 50);
  expect(recipes.merchantOfferEffectiveGradeCap).toBe('spirit');
  expect(recipes.merchantOfferLines.map(({ itemId }) => getScriptureDefinition(itemId)?.kind)).toEqual([
    'qipu',
    'qipu',
    'qipu',
  ]);
  // The level is higher than before but the favour lower, and the favour holds the goods down to
  // the common grade.
  const goods = offerFor('demon_slaying', 7, 15);
  for (const { grade, source, itemId, unitPrice } of goods.merchantOfferLines)
    expect([grade, source === 'scripture', unitPrice]).toEqual([
      'common',
      false,
      Math.ceil(1.5 * getTradeUnitPrice(itemId)),
    ]);

  // An offer of an earlier form, made under better favour. The upgrade measures it against the
  // present level 7 and favour 15, and the lower of the two limits wins.
  const old = {
    ...receiveEnvoy(),
    ...recipes,
    forceId: MERCHANT,
    kind: 'merchant_trade' as const,
    merchantOfferVersion: 4,
  };
  const gongfa = {
    ...goods.merchantOfferLines[0],
    itemId: listScriptureCatalog().find(({ kind }) => kind === 'gongfa')!.id,
  };
  // Its single line is a gongfa, which a merchant may not sell. With no line left, the request
  // turns into a plain visit.
  const forbidden = { ...old, merchantOfferLines: [gongfa] };
  [old, forbidden].forEach(upgradeMerchantOfferRequest);
  expect(getMerchantOfferGradeLimitCompactText(old)).toBe('宗门宝级 · 关系凡级 → 最高凡级');
  expect(forbidden.kind).toBe('visit');
});

it('offers what has no effect only when the sect lacks nothing else', () => {
  currentSave().setup.pursuit = 'alchemy';
  // Forty seeds are drawn, since one offer could be free of useless lines by chance.
  const listOffered = () =>
    Array.from(
      { length: 40 },
      (_, seed) => buildMerchantOfferFields(MERCHANT, seed)!.merchantOfferLines,
    ).flat();
  expect(listOffered().filter(isUselessLine)).toEqual([]);
  const useful = listScriptureCatalog().filter(({ productId }) => !isUnused(productId));
  // One copy of each useful recipe and ten of each useful item leave the sect lacking nothing but
  // things without effect.
  ScriptureRepository.addCopies(useful.map(({ id }) => ({ id, quantity: 1 })));
  for (const { id } of listItemDefinitions()) if (!isUnused(id)) InventoryRepository.add(id, 10);
  expect(listOffered().every(isUselessLine)).toBe(true);
});
