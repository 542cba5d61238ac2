/*
 * Tests the sacrifice platform through its repository, its month service and the save: manual
 * sacrifices, automatic renewal and the repair of a damaged section. The helper starts the game in
 * month 100, so a first sacrifice ends in month 112. Toasts are compared as whole lists, so an
 * extra one fails a test as well.
 */
import { describe, expect, it } from 'vitest';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { passMonths, readToasts, reloadGame, reloadSave, startGame } from '../../testing';
import { SACRIFICE_PLATFORM_ID } from './SacrificeRules';
import { TalismanSacrificePlatformRepository as Platform } from './TalismanSacrificePlatformRepository';
import { TalismanSacrificeProductionService } from './TalismanSacrificeProductionService';

const GUARD = 'talisman_common_guard';
const SPEED = 'talisman_common_speed';

/**
 * The warehouse is emptied first, so that the stock is exactly what is passed in. The answer of
 * setTalisman isn't checked: a product that it refuses leaves the slot empty, which one of the
 * refusal cases relies on.
 */
async function startPlatform(level: number, productId: string, stock: number) {
  const save = await startGame({
    sectLevel: 12,
    month: 100,
    lingShi: 1e7,
    edit: save => (save.warehouse.items = {}),
  });
  BuildingRepository.setLevel(SACRIFICE_PLATFORM_ID, level);
  InventoryRepository.add(productId, stock);
  Platform.setTalisman(productId);
  return save;
}

/**
 * The platform's own name contains 祭符 as well, so its upgrade toast passes this filter too.
 */
const readBuffToasts = () => readToasts().filter(toast => toast.includes('祭符'));

describe('a sacrifice', () => {
  it('burns three talismans, even locked ones, for exactly twelve months', async () => {
    await startPlatform(4, 'talisman_treasure_guard', 3);
    InventoryRepository.setLocked('talisman_treasure_guard', true);
    expect(Platform.startSelectedSacrifice()).toEqual({ ok: true, value: { expiresAtMonth: 112 } });
    expect(InventoryRepository.getQuantity('talisman_treasure_guard')).toBe(0);
    expect(Platform.startSelectedSacrifice()).toEqual({ ok: false, reason: '当前祭位正在生效' });
    expect(Platform.setTalisman(SPEED)).toBe(false);

    // Month 111 is the last that counts, since 112 > 111, and the reload there must keep the buff.
    // In month 112 it is gone.
    await passMonths(11);
    await reloadGame();
    expect(Platform.getCombatSignature()).toBe('0:10');
    await passMonths(1);
    expect(Platform.getCombatSignature()).toBe('0:0');
    expect(readBuffToasts()).toEqual(['宗门护身祭符已结束']);
  });

  // Each row fails at a different check. The blink talisman has no effect kind and isn't even
  // chosen; the dao one is chosen, as setTalisman ignores grades, and fails at the burning.
  it.each([
    ['talisman_common_blink', 3, '请先选择可祭祀符箓'],
    ['talisman_dao_guard', 3, '祭符台等级不足'],
    [GUARD, 2, '符箓不足，祭祀需要3张'],
  ])('of %s with %i in stock is refused and takes nothing', async (productId, stock, reason) => {
    await startPlatform(4, productId, stock);
    expect(Platform.startSelectedSacrifice()).toEqual({ ok: false, reason });
    expect(InventoryRepository.getQuantity(productId)).toBe(stock);
  });

  it('gives each kind to one slot only', async () => {
    await startPlatform(3, SPEED, 6);
    expect(Platform.selectSlot('talisman_sacrifice_slot_3')).toBe(false);
    expect(Platform.selectSlot('talisman_sacrifice_slot_2')).toBe(true);
    // Slot 1 is idle, yet its chosen speed talisman already claims movement.
    expect(Platform.setTalisman('talisman_refined_speed')).toBe(false);
    expect(Platform.setTalisman(GUARD)).toBe(true);

    // Only a damaged save can have the same kind in two slots.
    reloadSave(({ talismanSacrificePlatform: { slots } }) => {
      Object.assign(slots[0], { lockedEffectKind: 'movement', expiresAtMonth: 105 });
      slots[1].talismanProductId = SPEED;
    });
    expect(Platform.startSelectedSacrifice()).toEqual({ ok: false, reason: '同类宗门增益已经生效' });
  });
});

describe('continuous sacrifice', () => {
  it('starts at once, renews, waits for talismans and resumes silently', async () => {
    // The stock pays for two sacrifices, in months 100 and 112. In month 124 the renewal fails,
    // and the talismans added then are burned in month 125. Neither the first start nor that late
    // one shows a toast.
    await startPlatform(1, GUARD, 6);
    Platform.setContinuousSacrifice(true);
    await passMonths(24);
    expect(Platform.getSelectedSlot().continuousWaitReason).toBe('符箓不足，祭祀需要3张');
    InventoryRepository.add(GUARD, 3);
    await passMonths(1);
    expect(Platform.getSelectedSlot()).toMatchObject({ startedAtMonth: 125, lockedEffectPercent: 3 });
    expect(Platform.getSelectedSlot()).not.toHaveProperty('continuousWaitReason');
    expect(readBuffToasts()).toEqual([
      '宗门护身祭符已续祭12个月',
      '宗门护身祭符已结束，符箓不足，祭祀需要3张',
    ]);
  });

  it('leaves locked talismans alone', async () => {
    await startPlatform(1, GUARD, 6);
    Platform.setContinuousSacrifice(true);
    InventoryRepository.setLocked(GUARD, true);
    // The retry in month 113 fails too, but only the end in month 112 is announced.
    await passMonths(13);
    expect(InventoryRepository.getQuantity(GUARD)).toBe(3);
    expect(readBuffToasts()).toEqual(['宗门护身祭符已结束，符箓已锁定，仅可手动祭祀']);
  });

  it('renews a long expired buff once, from the current month', async () => {
    const save = await startPlatform(1, GUARD, 12);
    Platform.setContinuousSacrifice(true);
    // Counted on from month 70, three terms would have begun by month 100 (70, 82 and 94). Just
    // one is burned, so 12 - 3 - 3 leaves 6.
    save.talismanSacrificePlatform.slots[0].expiresAtMonth = 70;
    expect(Platform.getActiveEffectPercent('defense')).toBe(0);
    TalismanSacrificeProductionService.ensureStarted();
    expect([Platform.getSelectedSlot().expiresAtMonth, InventoryRepository.getQuantity(GUARD)]).toEqual([
      112, 6,
    ]);
  });

  it('can be settled for a month that has not come yet', async () => {
    await startPlatform(1, GUARD, 9);
    Platform.setContinuousSacrifice(true);
    expect(Platform.resolveExpired(111)).toEqual([]);
    expect(Platform.resolveExpired(115)).toMatchObject([{ effectKind: 'defense', continued: true }]);
    expect(Platform.getSelectedSlot()).toMatchObject({ startedAtMonth: 115, expiresAtMonth: 127 });
  });

  it('uses the grade cap of an upgrade in the month that completes it', async () => {
    await startPlatform(2, 'talisman_spirit_explore', 3);
    Platform.setContinuousSacrifice(true);
    Platform.startUpgrade();
    // The settlement resolves the upgrade before it resumes waiting slots, so one month is enough
    // for both.
    await passMonths(6);
    expect(Platform.getActiveEffectPercent('explore')).toBe(12);
    expect(readBuffToasts()).toEqual(['祭符台已升级至Lv.3']);
  });
});

it('repairs a damaged section at the load', async () => {
  await startPlatform(2, GUARD, 0);
  reloadSave(save => {
    // Slot ids come from the position, ends are rounded down and a negative percent becomes 0. The
    // unknown kind costs the second slot its whole buff, while its truthy 1 still counts as
    // switched on.
    Object.assign(save.talismanSacrificePlatform, {
      selectedSlotId: 'talisman_sacrifice_slot_3',
      slots: [
        { id: 'other', expiresAtMonth: 120.7, lockedEffectKind: 'attack', lockedEffectPercent: -4 },
        { expiresAtMonth: 120, lockedEffectKind: 'fire', lockedEffectPercent: 5, continuousSacrifice: 1 },
      ],
    });
  });
  expect(Platform.getState()).toMatchObject({
    selectedSlotId: 'talisman_sacrifice_slot_1',
    slots: [
      { id: 'talisman_sacrifice_slot_1', expiresAtMonth: 120, lockedEffectPercent: 0 },
      { expiresAtMonth: null, lockedEffectPercent: null, continuousSacrifice: true },
      { talismanProductId: null },
      { id: 'talisman_sacrifice_slot_4' },
    ],
  });
});
