/*
 * Tests both visitors against the running game, from generated profile and waiting time to the
 * screens the player taps through. The tests shorten the wait for a visitor by editing the save
 * directly, then let months pass or reload to check what persists. The merchant tests begin with
 * an emptied warehouse, so that stock and totals are exact numbers.
 */
import { describe, expect, it, vi } from 'vitest';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { listItemDefinitions } from '../../catalogs/items/ItemCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import {
  currentSave,
  enterScene,
  findShown,
  openPanel,
  passMonths,
  play,
  readScreen,
  readToasts,
  reloadGame,
  startGame,
  tap,
  typeInto,
} from '../../testing';
import { WanderingCultivatorArrivalService as Wanderers } from './WanderingCultivatorArrivalService';
import { WanderingMerchantService as Merchant } from './WanderingMerchantService';
import { generateWandererProfile } from './wandererProfile';

describe('a wandering cultivator', () => {
  /** Repeats the yearly check until somebody comes. */
  function summon() {
    // Gives the first living member a high realm, because the sect's best realm limits who may
    // come.
    DiscipleRepository.listLiving()[0].realm = 15;
    const state = currentSave().wanderingCultivators;
    // One check may bring nobody, so the next one is made due at once until an arrival is pending.
    while (!state.pending) {
      state.nextCheckAtMonth = 0;
      Wanderers.ensureStarted();
    }
    return state.pending;
  }

  // Each pair holds the best member's realm and the highest realm a visitor may then have.
  it.each([
    [10, 9],
    [15, 10],
    [60, 29],
  ])('is a whole person below the cap when the best member has realm %i', (bestRealm, cap) => {
    for (let seed = 1; seed <= 25; seed++) {
      const context = { sectLevel: 12, bestRealm, takenNames: [] };
      const profile = generateWandererProfile(seed * 7919, context);
      expect(profile.realm).toBeGreaterThanOrEqual(1);
      // Two limits hold together, the sect's cap and the person's own ceiling, and the lower one
      // counts.
      expect(profile.realm).toBeLessThanOrEqual(Math.min(cap, profile.realmCeiling));
      expect(profile.lifespan).toBeGreaterThan(Math.max(18, profile.age));
      // The same seed and context must give an equal profile.
      expect(generateWandererProfile(seed * 7919, context)).toEqual(profile);
    }
  });

  it('waits six months, also across a reload, and the next check comes a year later', async () => {
    await startGame();
    const { id, expiresAtMonth } = summon();
    // Five months, a reload and one more month make six: the visitor is still there after the
    // fifth and gone after the sixth.
    await passMonths(5);
    await reloadGame();
    expect(Wanderers.getById(id)).not.toBeNull();
    await passMonths(1);
    expect(Wanderers.accept(id)).toEqual({ ok: false, reason: '这名散修已经离开山门' });
    // The year to the next check is counted from the month of expiry, not from the arrival.
    expect(currentSave().wanderingCultivators).toMatchObject({
      pending: null,
      nextCheckAtMonth: expiresAtMonth + 12,
    });
  });

  it('is taken in from the affairs list once there is room, and stays the same person', async () => {
    await startGame();
    const { profile } = summon();
    await openPanel('shiwu');
    await tap('查看成员');
    // With room for one and at least one member living there, the sect is full, so the first tap
    // is refused.
    const capacity = vi.spyOn(ShanmenRepository, 'getCapacity').mockReturnValue(1);
    await tap('收入门下');
    expect(readToasts()).toContain('宗门居所已满，暂不能再收入门人');
    capacity.mockRestore();
    // This second tap works only because the refusal left the panel open.
    await tap('收入门下');
    expect(findShown('WanderingCultivatorArrivalPanel')).toBeNull();
    // The reload shows that the new member was saved under the id, name, realm and talents of the
    // visitor.
    await reloadGame();
    const { name, realm, talents } = profile;
    expect(DiscipleRepository.getById(profile.id)).toMatchObject({ name, realm, talents });
  });
});

describe('the wandering merchant', () => {
  async function startVisit(): Promise<void> {
    await startGame();
    // The first visit is set for month 600 or later, so the next line moves it to month 1 instead
    // of playing until then.
    expect(currentSave().wanderingMerchant!.nextArrivalMonth).toBeGreaterThanOrEqual(600);
    currentSave().wanderingMerchant!.nextArrivalMonth = 1;
    await passMonths(1);
    InventoryRepository.removeMany(
      InventoryRepository.list().map(({ id, quantity }) => ({ id, count: quantity })),
    );
  }

  it('stays twelve months, also across a reload, and buys nothing afterwards', async () => {
    await startVisit();
    InventoryRepository.add('iron_ore', 4);
    // Eleven of the twelve months, so one must remain after the reload.
    await passMonths(11);
    await reloadGame();
    expect(Merchant.getVisit()).toMatchObject({ serial: 1, remainingMonths: 1 });
    await passMonths(1);
    const item = { id: 'ore', templateId: 'iron_ore', name: '铁矿', quantity: 4 };
    // The ore is in stock and the serial is right, so the refusal comes from the visit being over.
    expect(Merchant.sell([{ item, quantity: 1 }], 1, currentSave()).ok).toBe(false);
    expect(currentSave().wanderingMerchant!.nextArrivalMonth).toBeGreaterThanOrEqual(601);
  });

  it('buys all of a list or nothing', async () => {
    await startVisit();
    const templateId = listItemDefinitions().find(({ kind }) => kind === 'equipment')!.id;
    const { instanceId } = EquipmentInstanceRepository.create(templateId)!;
    InventoryRepository.add('iron_ore', 4);
    const sword = {
      id: 's',
      templateId,
      name: '剑',
      quantity: 1,
      instanceSource: 'equipment',
      instanceIds: [instanceId],
    } as const;
    const ore = { id: 'o', templateId: 'iron_ore', name: '铁矿', quantity: 4 };
    const sell = (...lines: [typeof sword | typeof ore, number][]) =>
      Merchant.sell(
        lines.map(([item, quantity]) => ({ item, quantity })),
        1,
        currentSave(),
      );
    const before = EconomyRepository.getLingShi();
    // One refusal for each rule: nothing to sell, a negative quantity, the same sword twice, and
    // two ore lines that fit singly but make 5 against a stock of 4.
    expect([
      sell([ore, 0]),
      sell([ore, -1]),
      sell([sword, 1], [sword, 1]),
      sell([sword, 1], [ore, 3], [ore, 2]),
    ]).toEqual(
      [
        '请先填写要出售的数量',
        '货单有误，请重新选择出售物品',
        '货单中有重复物品，请重新选择',
        '铁矿库存已变化，请重新确认数量',
      ].map(reason => ({ ok: false, reason })),
    );
    // Makes the stack removal fail once, after the sword has been taken, to reach the path that
    // puts instances back.
    vi.spyOn(InventoryRepository, 'removeMany').mockReturnValueOnce(false);
    expect(sell([sword, 1], [ore, 1]).ok).toBe(false);
    // The sword is in stock again and no payment was made.
    expect([Merchant.getStock(sword), EconomyRepository.getLingShi()]).toEqual([1, before]);

    const total = Merchant.getUnitPrice(templateId)! + 3 * Merchant.getUnitPrice('iron_ore')!;
    expect(sell([sword, 1], [ore, 3])).toEqual({ ok: true, value: total });
    expect([sword, ore].map(Merchant.getStock)).toEqual([0, 1]);
    expect(EconomyRepository.getLingShi()).toBe(before + total);
  });

  it('leads from its notice to a sheet that never offers more than the stock', async () => {
    await startVisit();
    InventoryRepository.add('iron_ore', 7);
    await enterScene('SectBaseScene');
    await play(1);
    await tap('前往库存');
    await play(1);
    await tap('铁矿');
    // Half of 7, rounded down, is the suggested 3.
    expect(await tap('出售')).toContain('共1种 · 3件');
    expect(await typeInto('QuantityInput', '12')).toContain('共1种 · 7件');
    // The step up from the full stock of 7 has no effect.
    expect(await tap('+')).toContain('共1种 · 7件');
    InventoryRepository.remove('iron_ore', 2);
    // Lets the frame run in which the sheet refreshes, since the removal only queues it. The 7
    // chosen pieces are then cut to the 5 left.
    await play();
    expect(readScreen()).toEqual(expect.arrayContaining(['共1种 · 5件', '库存有所变化，请确认各项出售数量']));
    await tap('确认出售');
    expect(InventoryRepository.getQuantity('iron_ore')).toBe(0);
    // Closing the sheet after the sale must also release the pause it held.
    expect(GameTimeService.listPauseOwners()).not.toContain('WanderingMerchantSale');
  });
});
