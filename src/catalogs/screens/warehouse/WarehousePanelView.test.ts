/*
 * Drives the warehouse panel as a player would: a case stocks the repositories, opens the panel,
 * taps labels and compares the texts on the screen. The repositories and the save are shared by
 * all cases, so each begins with a fresh game and an emptied inventory. Stock usually goes in
 * before the panel opens; the case about hidden panels changes it afterwards on purpose. Merchant
 * visits come from a spy, so no case waits for a real one.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { EditBox, type GameNode, ScrollView } from '../../../engine';
import { WanderingMerchantService } from '../../../events/visitors/WanderingMerchantService';
import {
  currentSave,
  findNode,
  openPanel,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
  typeInto,
} from '../../../testing';
import { ArrayPlateInstanceRepository } from '../../instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../items/InventoryRepository';
import { listItemDefinitions } from '../../items/ItemCatalog';

const SWORD = 'weapon_common_sword_offense';
/**
 * The 5 remaining months are what the panel's merchant line must show.
 */
const VISIT = { serial: 1, arrivedAtMonth: 0, leavesAtMonth: 9, remainingMonths: 5 };

beforeEach(async () => {
  await startGame();
  // Clears what a started game may already hold, so that the cases can count exactly.
  for (const { id, quantity } of InventoryRepository.list()) InventoryRepository.remove(id, quantity);
});

async function open(): Promise<GameNode> {
  await openPanel('kufang');
  return findNode('WarehousePanelView')!;
}

it('gathers what is alike on one card, and counts it all', async () => {
  InventoryRepository.add('iron_ore', 40);
  // This id is written straight into the save and has no item definition. Its 7 pieces stay out of
  // the total: 40 ore, 3 swords and 6 plates make 49.
  currentSave().warehouse.items.gone_item = { quantity: 7, isNew: false };
  EquipmentInstanceRepository.create(SWORD, { affixIds: ['wash_speed_2', 'wash_hp_1'] });
  // The same affixes in another order must land on the same card as the sword above, which gives
  // ×2. The supreme sword stands apart as ×1.
  EquipmentInstanceRepository.create(SWORD, { affixIds: ['wash_hp_1', 'wash_speed_2'] });
  EquipmentInstanceRepository.create(SWORD, { quality: 'supreme' });
  const plates = listItemDefinitions().filter(({ kind }) => kind === 'array_plate');
  const sectPlate = plates.find(({ iconFile }) => iconFile.startsWith('sect'))!;
  const teamPlate = plates.find(({ iconFile }) => iconFile.startsWith('team'))!;
  for (const currentDurability of [80, 100, 100]) {
    ArrayPlateInstanceRepository.create(sectPlate.id, { currentDurability });
    ArrayPlateInstanceRepository.create(teamPlate.id, { currentDurability });
  }
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await open();
  expect(readScreen()).toEqual(expect.arrayContaining(['库存  49件', '材料  6种']));
  const weapons = await tap('装备');
  expect(weapons).toEqual(expect.arrayContaining(['×2', '洗·速+0.02', '×1', '未洗炼']));
  expect((await tap('阵盘')).join()).toContain('耐久：80/10000');
});

// Four texts are told apart: nothing in stock at all, nothing under a tab, nothing that passes the
// filter, and a tab not yet connected to any stock.
it('says why shelves are empty', async () => {
  await open();
  expect(readScreen()).toEqual(expect.arrayContaining(['全部暂无库存', '选择一件藏品查看详情']));
  expect(await tap('丹药')).toContain('丹药暂无库存');
  expect(await tap('仅看新品')).toContain('没有符合条件的物品');
  expect(await tap('法宝')).toContain('法宝库存尚未接入');
});

it('keeps the chosen thing on the desk while the shelves are searched', async () => {
  InventoryRepository.addMany([
    { id: 'iron_ore', count: 4 },
    { id: 'copper_ore', count: 5 },
  ]);
  const node = await open();
  expect(await tap('铜矿')).toContain('名称：  铜矿');
  // The tap has cleared the new mark. The fallback also accepts a save that has no such entry or
  // flag.
  expect(currentSave().warehouse.items.copper_ore?.isNew ?? false).toBe(false);
  await typeInto('搜索物品名称', '铁');
  expect(readScreen()).toEqual(expect.arrayContaining(['铁矿', '名称：  铜矿']));
  // The search takes copper off the shelves, while the line above shows that the desk still
  // describes it.
  expect(readScreen()).not.toContain('铜矿');
  await tap('阵盘');
  // Going through another tab empties the search box and selects the iron ore, so both ores are
  // listed again.
  expect(await tap('矿石')).toEqual(expect.arrayContaining(['铁矿', '铜矿', '名称：  铁矿']));
  expect(node.getComponentsInChildren(EditBox)[0]!.text).toBe('');
});

it('locks products against automatic use', async () => {
  EquipmentInstanceRepository.create(SWORD);
  await open();
  await tap('装备');
  expect(await tap('锁定物品')).toEqual(expect.arrayContaining(['解锁物品', '已锁定\n仅限手动']));
  // The lock is looked up by the item's id and not by the id of this one sword.
  expect(InventoryRepository.isLocked(SWORD)).toBe(true);
  expect(await tap('解锁物品')).toContain('锁定物品');
});

it('follows the stock, but only once a frame and not while hidden', async () => {
  InventoryRepository.addMany([
    { id: 'iron_ore', count: 4 },
    { id: 'copper_ore', count: 5 },
  ]);
  const node = await open();
  await tap('铁矿');
  node.active = false;
  // The spy is set after the panel has opened, so it counts just the reads that follow.
  const list = vi.spyOn(InventoryRepository, 'list');
  InventoryRepository.remove('iron_ore', 4);
  InventoryRepository.add('copper_ore', 5);
  await play();
  expect(list).not.toHaveBeenCalled();
  node.active = true;
  await play();
  // Two changes while hidden lead to one read after the panel is shown again. The iron is gone, so
  // the selection moves to copper, whose 5 + 5 pieces make the total of 10.
  expect(list).toHaveBeenCalledTimes(1);
  expect(readScreen()).toEqual(expect.arrayContaining(['库存  10件', '名称：  铜矿']));
});

it('sells to the merchant while he is there', async () => {
  const getVisit = vi.spyOn(WanderingMerchantService, 'getVisit').mockReturnValue(VISIT);
  InventoryRepository.addMany([
    { id: 'iron_ore', count: 4 },
    { id: 'copper_ore', count: 5 },
  ]);
  EquipmentInstanceRepository.create(SWORD, { affixIds: ['wash_hp_1'] });
  await open();
  expect(readScreen()).toContain('云游商人 · 余5个月');
  await tap('批量出售');
  await tap('出售（0）');
  expect(readToasts().at(-1)).toBe('请先选择要出售的物品');
  // The number counts chosen entries and not pieces: two ores and a sword make 3, though the ores
  // alone are 9 pieces. Tapping the iron then takes it out of the choice.
  expect(await tap('全选当前')).toEqual(expect.arrayContaining(['出售（3）', '取消全选']));
  await tap('铁矿');
  expect(await tap('出售（2）')).toContain('中品 · 生命 +1%');
  await tap('确认出售');
  // Iron was left out and keeps its 4, while copper goes from 5 to 3.
  expect(['iron_ore', 'copper_ore'].map(InventoryRepository.getQuantity)).toEqual([4, 3]);
  expect(readScreen()).toContain('出售');

  // Leaves the panel in the middle of a bulk sale and reopens it without a merchant, so nothing of
  // the selling mode may remain.
  await tap('批量出售');
  await openPanel('jilu');
  getVisit.mockReturnValue(null);
  await open();
  expect(readScreen().join()).not.toMatch(/云游商人|出售/);
});

it('makes only the cards in view of a full warehouse', async () => {
  // Stocks one of each defined item, using the repository that fits its kind.
  for (const { id, kind } of listItemDefinitions()) {
    if (kind === 'equipment') EquipmentInstanceRepository.create(id);
    else if (kind === 'array_plate') ArrayPlateInstanceRepository.create(id);
    else InventoryRepository.add(id, 1);
  }
  const node = await open();
  const grid = findNode('Scroller', node)!;
  grid.getComponent(ScrollView)!.scrollToBottom();
  expect(readScreen()).toContain(listItemDefinitions().at(-1)!.name);
  // The last item is on the screen, yet the grid holds at most 24 children, so cards out of view
  // must not have nodes of their own.
  expect(grid.getChild('Content')!.children.length).toBeLessThanOrEqual(24);
});

it('keeps new entries listed as new after they are tapped', async () => {
  InventoryRepository.add('iron_ore', 4);
  EquipmentInstanceRepository.create(SWORD);
  const [sword] = EquipmentInstanceRepository.listStored();
  await open();
  await tap('仅看新品');
  expect(await tap('铁矿')).toEqual(expect.arrayContaining(['铁矿', '名称：  铁矿']));
  expect(await tap('青锋剑')).toEqual(expect.arrayContaining(['铁矿', '青锋剑', '名称：  青锋剑']));
  // Both entries have lost their dots and the sword its new flag, yet the new-only list above
  // still shows them. Without this a tapped card would vanish under the player's finger.
  expect(findNode('NewDot')).toBeNull();
  expect(EquipmentInstanceRepository.get(sword!.instanceId)!.isNew).toBe(false);
});

it('lets a tap take the new mark off the entry that its tab has selected', async () => {
  InventoryRepository.add('iron_ore', 4);
  await open();
  expect(await tap('矿石')).toContain('名称：  铁矿');
  // The tab selected the iron ore by itself, which leaves the mark in place. It takes a tap on the
  // card to clear it, even though the card is already selected.
  expect(findNode('NewDot')).not.toBeNull();
  await tap('铁矿');
  expect(findNode('NewDot')).toBeNull();
  expect(currentSave().warehouse.items.iron_ore!.isNew).toBe(false);
});
