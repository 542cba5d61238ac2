/*
 * Checks the washing of weapons from the roll of an affix to the choice between the old and the
 * new one. The first cases test the rules alone; the later ones load a save or start a game and go
 * through the service and its repository. They share the helpers that store weapons and stock the
 * sect, and each case sets up its own save before it touches stored state.
 */
import { expect, it } from 'vitest';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { listWarehouseEntries } from '../../catalogs/screens/warehouse/warehouseEntries';
import { takeStoredGoods } from '../../events/trade/tradeGoods';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { MemberLoadoutService } from '../../members/loadout/MemberLoadoutService';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { currentSave, loadNewSave, passMonths, play, readToasts, reloadGame, startGame } from '../../testing';
import { WashingService } from './WashingService';
import { rollWashAffix, WASH_COSTS, WASHING_PLATFORM_ID } from './WashRules';
import { XilianPlatformRepository } from './XilianPlatformRepository';

const SWORD = 'weapon_common_sword_offense';
const IMMORTAL_HAMMER = 'weapon_immortal_hammer_vitality';

function storeWeapon(productId = SWORD, affixIds: string[] = []): string {
  return EquipmentInstanceRepository.create(productId, { affixIds })!.instanceId;
}

/**
 * Emptying the warehouse first makes the iron ore in stock exactly what the case asks for.
 */
function loadSect(ore: number, lingShi: number): void {
  loadNewSave({ lingShi, sectLevel: 12, edit: save => (save.warehouse.items = {}) });
  InventoryRepository.add('iron_ore', ore);
}

const readStock = () => [InventoryRepository.getQuantity('iron_ore'), EconomyRepository.getLingShi()];

// The first recipe leaves only attack and speed as candidates, so 0.49 × 2 rounds down to 0 and
// 0.5 × 2 gives 1. The second has four candidates: 0.25 picks defense, whose level 3 is cut to its
// limit of 1. Rolls of -1 and 1 fall outside the range and are clamped to the first and last
// candidate.
it.each([
  [[5, 0, 0], 0.49, 0.59, 'attack', 1],
  [[5, 0, 0], 0.5, 0.6, 'speed', 2],
  [[3, 1, 2], -1, 0.9, 'attack', 3],
  [[3, 1, 2], 0.25, 0.99, 'defense', 1],
  [[3, 1, 2], 0.5, 0.99, 'hp', 2],
  [[3, 1, 2], 1, 0.99, 'speed', 3],
])('rolls a recipe of %j at %d and %d to %s %i', (amp, attributeRoll, levelRoll, attribute, level) => {
  const [attackAmp, defenseAmp, hpAmp] = amp;
  const affix = rollWashAffix({ attackAmp, defenseAmp, hpAmp }, attributeRoll, levelRoll);
  expect(affix).toEqual({ attribute, level });
});

it('charges every grade in an ore of that grade', () => {
  for (const [grade, { oreId }] of Object.entries(WASH_COSTS)) {
    expect(getItemDefinition(oreId)).toMatchObject({ kind: 'ore', grade });
  }
});

// A wash of the sword costs 3 ore and 50 stones, so the first two rows are each one unit short.
// The hammer's own price isn't covered either, yet the reason is the platform's level, which shows
// that the grade is checked before the cost.
it.each([
  [SWORD, 2, 0, '洗炼矿材不足'],
  [SWORD, 3, 49, '灵石不足'],
  [IMMORTAL_HAMMER, 3, 50, '洗炼台等级不足，无法洗炼该品阶武器'],
])('refuses %s with %i ore and %i stones, and takes nothing', (productId, ore, lingShi, reason) => {
  loadSect(ore, lingShi);
  expect(XilianPlatformRepository.startWash(storeWeapon(productId))).toEqual({ ok: false, reason });
  expect(readStock()).toEqual([ore, lingShi]);
});

it.each([true, false])('pays first and changes the weapon only when adopting is %s', adopt => {
  loadSect(3, 50);
  const id = storeWeapon(SWORD, ['wash_hp_1', 'other']);
  expect(WashingService.washSelected().ok).toBe(true);
  const affixId = WashingService.getPendingAffixId();
  // The stock is used up by now, so getting this reason and not the one for missing ore shows that
  // a pending result is checked first.
  expect(WashingService.washSelected()).toEqual({ ok: false, reason: '请先保留原属性或采用新属性' });
  expect(WashingService.resolvePendingResult(adopt).ok).toBe(true);
  // Adopting removes the old wash affix, keeps the unrelated one and appends the new one at the
  // end.
  expect(EquipmentInstanceRepository.get(id)!.affixIds).toEqual(
    adopt ? ['other', affixId] : ['wash_hp_1', 'other'],
  );
  expect([...readStock(), WashingService.getPendingAffixId()]).toEqual([0, 0, null]);
});

it('holds a weapon until its result is settled, also over a reload, and for the rest of that month', async () => {
  await startGame();
  // Lets members pick better weapons by themselves, without which the final check that someone
  // took the sword couldn't succeed.
  for (const rules of Object.values(currentSave().memberSettings.peakGroups).flat())
    rules.autoWeaponMode = 'optimize';
  InventoryRepository.add('iron_ore', 3);
  const id = storeWeapon();
  WashingService.washSelected();
  const affixId = WashingService.getPendingAffixId();
  const [member] = DiscipleRepository.listLiving();
  expect(MemberLoadoutService.changeSlot(member.id, 'weapon', 0, id).ok).toBe(false);
  // Zero taken means that a trade can't use the weapon either, although it is still in the
  // warehouse.
  expect(takeStoredGoods(SWORD, 1)).toBe(0);
  expect(listWarehouseEntries()).toContainEqual(expect.objectContaining({ washEffect: '待取舍' }));
  await passMonths(1);
  await reloadGame();
  expect(WashingService.getPendingAffixId()).toBe(affixId);
  expect(WashingService.resolvePendingResult(true).ok).toBe(true);
  await play();
  // The result is settled, but the weapon is still selected in the warehouse after more play in
  // the same month. Only the next month lets a member take it.
  expect(WashingService.ensureSelectedWeapon()).toMatchObject({ instanceId: id, affixIds: [affixId] });
  await passMonths(1);
  // Roster index 0 is a valid owner, so the check is against null and not for a truthy value.
  expect(EquipmentInstanceRepository.get(id)!.equippedByRosterIndex).not.toBeNull();
});

it('never selects another weapon once the player has chosen', () => {
  // Enough for two washes, so the later refusal can't come from a lack of ore or stones.
  loadSect(6, 100);
  const [first, second] = [storeWeapon(), storeWeapon()];
  expect(WashingService.ensureSelectedWeapon()?.instanceId).toBe(first);
  WashingService.washSelected();
  WashingService.resolvePendingResult(true);
  EquipmentInstanceRepository.setEquippedBy(first, 0);
  expect(XilianPlatformRepository.startWash(first)).toEqual({ ok: false, reason: '该武器已不在库房中' });
  expect(WashingService.ensureSelectedWeapon()).toBeNull();
  expect(WashingService.washSelected()).toEqual({ ok: false, reason: '请先选择一件库房武器' });
  // The second sword was free and affordable the whole time; its empty affixes show that no wash
  // fell back on it.
  expect(EquipmentInstanceRepository.get(second)!.affixIds).toEqual([]);
  // Back in the warehouse, the first sword is selected again without a new choice, so the
  // selection was remembered while it was equipped.
  EquipmentInstanceRepository.setEquippedBy(first, null);
  expect(WashingService.ensureSelectedWeapon()?.instanceId).toBe(first);
});

it('groups equal weapons, highest washable grade first, and selects the oldest', () => {
  loadSect(0, 0);
  const ids = [
    storeWeapon(),
    storeWeapon(SWORD, ['wash_speed_1']),
    storeWeapon(),
    storeWeapon(IMMORTAL_HAMMER),
  ];
  const listGroups = () =>
    WashingService.listWeaponGroups().map(group => [group.weapon.instanceId, group.quantity]);
  // The plain swords form one group, shown by the older one, and the sword with an affix stands
  // apart. The hammer is absent because its grade is still above the cap.
  expect(listGroups()).toEqual([
    [ids[0], 2],
    [ids[1], 1],
  ]);
  BuildingRepository.setLevel(WASHING_PLATFORM_ID, 6);
  expect(listGroups()[0]).toEqual([ids[3], 1]);
  // The hammer now leads the list, but the selection goes by age and not by list order.
  expect(WashingService.ensureSelectedWeapon()?.instanceId).toBe(ids[0]);
});

it('raises the grade cap when its upgrade completes', async () => {
  await startGame({ sectLevel: 12, lingShi: 1e6 });
  BuildingRepository.startUpgrade(WASHING_PLATFORM_ID);
  // The upgrade takes three months, so the cap must still be the old one after two.
  await passMonths(2);
  expect(XilianPlatformRepository.getGradeCap()).toBe('common');
  await passMonths(1);
  expect(XilianPlatformRepository.getGradeCap()).toBe('refined');
  expect(readToasts()).toContain('洗炼台已升级至Lv.2');
});
