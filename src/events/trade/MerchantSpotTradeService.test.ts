/*
 * Runs the spot market in a started game: drawn stock, quotes, refusals, and reservations that are
 * delivered or rolled back; the scripture prices are checked without a game. The exact stock
 * figures depend on the fixed seed, so a change to the drawing rules shifts them.
 */
import { expect, it } from 'vitest';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { passMonths, reloadGame, startGame } from '../../testing';
import { unwrap } from '../../testing/teams';
import { listForces } from '../../world/forces/ForceCatalog';
import { MerchantSpotTradeService as Markets } from './MerchantSpotTradeService';
import { getMerchantScriptureUnitPrice, getScriptureBaseTradePrice } from './MerchantTradePricing';

const MERCHANT = 'fuling_shanzhuang';

/**
 * Takes the first match in the catalogue. If no force fits, reading `id` throws and the test fails
 * here.
 */
const findMarket = (kind: string, least = 1) =>
  listForces().find(({ id, level }) => Markets.getMarketKind(id) === kind && level >= least)!.id;
/**
 * Undefined, not 0, for a sold-out item, because `listQuotes` leaves out goods without stock.
 */
const getStock = (itemId: string) =>
  Markets.listQuotes(MERCHANT, 'buy').find(({ item }) => item.id === itemId)?.maxQuantity;
const ore = (quantity: number) => ({ itemId: 'iron_ore', quantity });

it('draws its stock from the seed, and sells products of the three grades up to the cap', async () => {
  await startGame({ seed: 20260718 });
  expect(['hemostatic_grass', 'iron_ore'].map(getStock)).toEqual([182, 441]);
  const quotes = Markets.listQuotes(findMarket('pill', 7), 'buy');
  const ranges: Record<string, number[]> = { refined: [6, 12], spirit: [4, 8], treasure: [2, 5] };
  // A `Set` keeps the order of first appearance, so this also proves that the quotes are sorted
  // from the lowest grade up.
  expect([...new Set(quotes.map(({ item }) => item.grade))]).toEqual(Object.keys(ranges));
  // Comparing the offenders with an empty list makes a failure print the quotes that are out of
  // range.
  expect(
    quotes.filter(
      ({ item: { grade }, maxQuantity }) => maxQuantity < ranges[grade][0] || maxQuantity > ranges[grade][1],
    ),
  ).toEqual([]);
  expect(Markets.listQuotes(findMarket('pill'), 'sell')).toEqual([]);
});

it('refuses an order as a whole', async () => {
  // With 1 lingShi, an order for a single ore passes the stock check and fails only at the
  // payment.
  await startGame({ seed: 20260718, lingShi: 1 });
  const held = InventoryRepository.getQuantity('iron_ore');
  // Neither 0.9 nor -1 counts as a unit, so that order is empty. The lines of 441 and 1 each fit
  // the stock, but merge to 442 and exceed it.
  const cases = [
    [findMarket('pill'), 'sell', [ore(1)], '专业势力只向本宗出售成品'],
    [findMarket('pill'), 'buy', [ore(1)], '不在对方本期经营范围内'],
    [MERCHANT, 'buy', [ore(0.9), ore(-1)], '货单中还没有物品'],
    [MERCHANT, 'buy', [ore(1), { itemId: 'unknown', quantity: 1 }], '该物品不在对方本期经营范围内'],
    [MERCHANT, 'buy', [ore(441), ore(1)], '库存不足，最多可购买441份'],
    [MERCHANT, 'buy', [ore(1)], '灵石不足，还需'],
    [MERCHANT, 'sell', [ore(held + 1)], `库存已经变化，最多可出售${held}份`],
  ] as const;
  for (const [forceId, direction, lines, reason] of cases)
    expect(Markets.reserveOrder(forceId, direction, lines)).toEqual({
      ok: false,
      reason: expect.stringContaining(reason),
    });
  expect([EconomyRepository.getLingShi(), getStock('iron_ore')]).toEqual([1, 441]);
});

it('refunds a cancelled purchase, but restores the stock only within its period', async () => {
  // Month 59 is the last of the first restock period, so one more month brings a new stock.
  await startGame({ seed: 20260718, month: 59, lingShi: 1e6 });
  const [first, second] = [10, 20].map(quantity =>
    unwrap(Markets.reserveOrder(MERCHANT, 'buy', [ore(quantity)])),
  );
  Markets.rollbackReservedOrder(MERCHANT, first);
  await reloadGame();
  // Of the 441 ores, 30 were reserved and 10 came back, which leaves 421; the reload shows that
  // this is saved.
  expect([EconomyRepository.getLingShi(), getStock('iron_ore')]).toEqual([1e6 - second.total, 421]);
  await passMonths(1);
  // Read again after the month has passed, so that the comparison isolates the rollback from
  // whatever else the month changed.
  const [wallet, stock] = [EconomyRepository.getLingShi(), getStock('iron_ore')];
  Markets.rollbackReservedOrder(MERCHANT, second);
  expect([EconomyRepository.getLingShi(), getStock('iron_ore')]).toEqual([wallet + second.total, stock]);
});

it('pays for a sale, returns the goods of a cancelled one, and delivers weapons as instances', async () => {
  await startGame({ lingShi: 1e8 });
  InventoryRepository.add('iron_ore', 30);
  const held = InventoryRepository.getQuantity('iron_ore');
  const [sold, cancelled] = [10, 20].map(quantity =>
    unwrap(Markets.reserveOrder(MERCHANT, 'sell', [ore(quantity)])),
  );
  Markets.deliverCompletedOrder(sold);
  Markets.rollbackReservedOrder(MERCHANT, cancelled);
  // Both sales took their goods at once, 30 in all, and the cancelled one returned 20. Only the
  // delivered one paid.
  expect([EconomyRepository.getLingShi(), InventoryRepository.getQuantity('iron_ore')]).toEqual([
    1e8 + sold.total,
    held - 10,
  ]);

  const smithy = findMarket('equipment');
  const [{ item, maxQuantity: quantity }] = Markets.listQuotes(smithy, 'buy');
  Markets.deliverCompletedOrder(unwrap(Markets.reserveOrder(smithy, 'buy', [{ itemId: item.id, quantity }])));
  const bought = EquipmentInstanceRepository.listStored().filter(({ templateId }) => templateId === item.id);
  // The expected array has `quantity` entries, so the number of weapons is checked as well as
  // their fields.
  expect(bought).toMatchObject(Array(quantity).fill({ quality: 'middle', isNew: true }));
});

it('prices scriptures, rounding every fraction up', () => {
  expect(getMerchantScriptureUnitPrice({ kind: 'gongfa', grade: 'common' })).toBe(3301);
  // 15,000 × 0.9 is 13,500, and 0.7 of that is 9,450.
  expect(getScriptureBaseTradePrice({ kind: 'qipu', grade: 'refined' })).toBe(9450);
});
