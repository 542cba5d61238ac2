import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { createInitialGameSave, type GameSave } from '../../../core/save/GameSave';
import { GameSaveService } from '../../../core/save/GameSaveService';
import { Assets, EditBox, Engine, GameNode, SceneDirector, ScrollView, Time } from '../../../engine';
import { WanderingMerchantPanelView } from '../../../events/screens/WanderingMerchantPanelView';
import { WanderingMerchantService } from '../../../events/WanderingMerchantService';
import { createTestSetup } from '../../../testing/createTestSetup';
import { readScreen, tapOn } from '../../../testing/testScreen';
import { FontManager } from '../../../ui/FontManager';
import { ArrayPlateInstanceRepository } from '../../instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../items/InventoryRepository';
import { listItemDefinitions } from '../../items/ItemCatalog';
import { WarehousePanelView } from './WarehousePanelView';

const SWORD = 'weapon_common_sword_offense';
const VISIT = { serial: 1, arrivedAtMonth: 0, leavesAtMonth: 9, remainingMonths: 5 };

let now = 0;
let restoreClock: () => void;
let save: GameSave;

beforeEach(() => {
  vi.spyOn(Assets, 'loadFrame').mockResolvedValue(null);
  vi.spyOn(Assets, 'loadSound').mockResolvedValue(null);
  vi.spyOn(FontManager, 'ensureLoaded').mockResolvedValue(null);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  restoreClock = Time.replace({ now: () => now });
  Engine.bootHeadless();
  save = createInitialGameSave(createTestSetup(), 'slot_1');
  save.warehouse = { items: {} };
  GameSaveService.replaceCurrentSave(save);
});
afterEach(() => {
  SceneDirector.clear();
  GameSaveService.replaceCurrentSave(null);
  restoreClock();
  vi.restoreAllMocks();
});

async function openPanel(): Promise<GameNode> {
  const node = SceneDirector.overlay.addChild(new GameNode('WarehousePanelView'));
  await node.addComponent(WarehousePanelView).init(900, 1600);
  return node;
}

function tap(what: string): string[] {
  tapOn(what);
  now += 1000;
  for (let frame = 0; frame < 3; frame++) Engine.step(0.2);
  return readScreen();
}

/** The plates' tab lies beyond the end of the strip. */
function tapPlatesTab(panel: GameNode): string[] {
  const strip = panel.getComponentsInChildren(ScrollView).find(({ horizontal }) => horizontal);
  strip!.scrollTo({ x: strip!.getMaxOffset().x });
  return tap('阵盘');
}

it('gathers what is alike on one card, and counts it all', async () => {
  InventoryRepository.add('iron_ore', 40);
  save.warehouse.items.gone_item = { quantity: 7, isNew: false };
  EquipmentInstanceRepository.create(SWORD, { affixIds: ['wash_speed_2', 'wash_hp_1'] });
  EquipmentInstanceRepository.create(SWORD, { affixIds: ['wash_hp_1', 'wash_speed_2'] });
  EquipmentInstanceRepository.create(SWORD, { quality: 'supreme' });
  const plates = listItemDefinitions().filter(({ kind }) => kind === 'array_plate');
  const sectPlate = plates.find(({ iconFile }) => iconFile.startsWith('sect'))!;
  const teamPlate = plates.find(({ iconFile }) => iconFile.startsWith('team'))!;
  for (const currentDurability of [80, 100, 100]) {
    ArrayPlateInstanceRepository.create(sectPlate.id, { currentDurability });
    ArrayPlateInstanceRepository.create(teamPlate.id, { currentDurability });
  }
  const node = await openPanel();
  expect(readScreen()).toEqual(expect.arrayContaining(['库存  49件', '材料  6种']));
  const weapons = tap('装备');
  expect(weapons).toEqual(expect.arrayContaining(['×2', '洗·速+0.02', '×1', '未洗炼']));
  expect(tapPlatesTab(node).join()).toContain('耐久：80/10000');
});

it('says why shelves are empty', async () => {
  await openPanel();
  expect(readScreen()).toEqual(expect.arrayContaining(['全部暂无库存', '选择一件藏品查看详情']));
  expect(tap('丹药')).toContain('丹药暂无库存');
  expect(tap('仅看新品')).toContain('没有符合条件的物品');
  expect(tap('法宝')).toContain('法宝库存尚未接入');
});

it('keeps the chosen thing on the desk while the shelves are searched', async () => {
  InventoryRepository.addMany([
    { id: 'iron_ore', count: 4 },
    { id: 'copper_ore', count: 5 },
  ]);
  const node = await openPanel();
  expect(tap('铜矿')).toContain('名称：  铜矿');
  expect(save.warehouse.items.copper_ore?.isNew ?? false).toBe(false);
  const [box] = node.getComponentsInChildren(EditBox);
  box!.type('铁');
  expect(readScreen()).toEqual(expect.arrayContaining(['铁矿', '名称：  铜矿']));
  expect(readScreen()).not.toContain('铜矿');
  tapPlatesTab(node);
  expect(box!.text).toBe('');
  expect(tap('矿石')).toEqual(expect.arrayContaining(['铁矿', '铜矿', '名称：  铁矿']));
});

it('locks products against automatic use, in place', async () => {
  EquipmentInstanceRepository.create(SWORD);
  await openPanel();
  tap('装备');
  expect(tap('锁定物品')).toEqual(expect.arrayContaining(['解锁物品', '已锁定\n仅限手动']));
  expect(InventoryRepository.isLocked(SWORD)).toBe(true);
  expect(tap('解锁物品')).toContain('锁定物品');
});

it('follows the stock, but only once a frame and not while hidden', async () => {
  InventoryRepository.addMany([
    { id: 'iron_ore', count: 4 },
    { id: 'copper_ore', count: 5 },
  ]);
  const node = await openPanel();
  tap('铁矿');
  node.active = false;
  const list = vi.spyOn(InventoryRepository, 'list');
  InventoryRepository.remove('iron_ore', 4);
  InventoryRepository.add('copper_ore', 5);
  Engine.step();
  expect(list).not.toHaveBeenCalled();
  node.active = true;
  Engine.step();
  expect(list).toHaveBeenCalledTimes(1);
  expect(readScreen()).toEqual(expect.arrayContaining(['库存  10件', '名称：  铜矿']));
});

it('sells to the merchant while he is there', async () => {
  const getVisit = vi.spyOn(WanderingMerchantService, 'getVisit').mockReturnValue(VISIT);
  const openSale = vi.spyOn(WanderingMerchantPanelView, 'openSale');
  const toast = vi.spyOn(ToastCenter, 'show');
  InventoryRepository.addMany([
    { id: 'iron_ore', count: 4 },
    { id: 'copper_ore', count: 5 },
  ]);
  EquipmentInstanceRepository.create(SWORD, { affixIds: ['wash_hp_1'] });
  const node = await openPanel();
  expect(readScreen()).toContain('云游商人 · 余5个月');
  tap('批量出售');
  tap('出售（0）');
  expect(toast).toHaveBeenLastCalledWith('请先选择要出售的物品');
  expect(tap('全选当前')).toEqual(expect.arrayContaining(['出售（3）', '取消全选']));
  tap('铁矿');
  tap('出售（2）');
  const [entries, onSold] = openSale.mock.lastCall!.slice(3) as [
    { id: string; detail?: string }[],
    () => void,
  ];
  expect(entries.map(({ detail }) => detail)).toEqual([undefined, '中品 · 生命 +1%']);
  onSold();
  expect(readScreen()).toContain('出售');

  tap('批量出售');
  node.active = false;
  getVisit.mockReturnValue(null);
  node.active = true;
  expect(readScreen().join()).not.toMatch(/云游商人|出售/);
});

it('makes only the cards in view of a full warehouse', async () => {
  for (const { id, kind } of listItemDefinitions()) {
    if (kind === 'equipment') EquipmentInstanceRepository.create(id);
    else if (kind === 'array_plate') ArrayPlateInstanceRepository.create(id);
    else InventoryRepository.add(id, 1);
  }
  const node = await openPanel();
  const grid = node.getChild('Scroller')!;
  grid.getComponent(ScrollView)!.scrollToBottom();
  expect(readScreen()).toContain(listItemDefinitions().at(-1)!.name);
  expect(grid.getChild('Content')!.children.length).toBeLessThanOrEqual(24);
});
