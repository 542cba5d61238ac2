/*
 * Drives the panels of the washing platform, the sacrifice platform and the array nexus as a
 * player would: it starts a game, opens a panel, taps by caption or node name and compares the
 * texts on screen. Most cases go through one helper that fixes the starting state. Toasts collect
 * over a test, so a comparison with the whole list also proves that nothing else was reported.
 */
import { describe, expect, it } from 'vitest';
import { EquipmentInstanceRepository } from '../../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { WEAPON_QIPU_CATALOG } from '../../../catalogs/recipes/WeaponQipuCatalog';
import type { BuildingId } from '../../../hud/BuildingTable';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import {
  enterScene,
  findShown,
  openPanel,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../../testing';
import { runGuardArray, SECT_PLATES, storePlate } from '../../../testing/production/guardArray';
import { MountainGuardArrayNexusRepository } from '../../guard_array/MountainGuardArrayNexusRepository';
import { TalismanSacrificePlatformRepository } from '../../sacrifice/TalismanSacrificePlatformRepository';

/**
 * Matches when all the given texts are on screen, in whatever order and with others around them.
 */
const showing = (...texts: string[]) => expect.arrayContaining(texts);

/**
 * The order matters: the level is set and the preparation has run before the panel opens, so its
 * first drawing already has the state under test.
 */
async function openPlatform(id: BuildingId, level: number, prepare = () => {}) {
  // The warehouse starts empty, so the stock a test sees is what its own preparation put there.
  await startGame({ sectLevel: 12, lingShi: 60_000, edit: save => (save.warehouse.items = {}) });
  BuildingRepository.setLevel(id, level);
  prepare();
  await openPanel(id);
}

describe.each([
  ['xilianPlatform', '洗炼台', '升级', '升 级 中'],
  ['talismanSacrificePlatform', '祭符台', '扩建', '扩 建 中'],
  ['mountainGuardArrayNexus', '护山阵枢', '升级', '升 级 中'],
] as const)('the upgrade of %s', (id, name, verb, runningCaption) => {
  it('is paid once and then shows the time left', async () => {
    await openPlatform(id, 1);
    expect(await tap('UpgradeRoom')).toEqual(showing(`${name}  Lv.1  →  Lv.2`, '60,000 / 50,000'));
    await tap('Confirm');
    // The header button now carries the running caption. It opens the same popup, which shows the
    // price as paid.
    expect(await tap(`${verb}中`)).toEqual(showing('剩余工期', '3个月', '50,000（已支付）'));
    await tap(runningCaption);
    // A single toast after the second tap shows that the spaced caption started no further
    // upgrade.
    expect(readToasts()).toEqual([`${name}开始${verb}，预计3个月完成`]);
  });

  it('ends at level 6', async () => {
    await openPlatform(id, 6);
    expect(await tap('UpgradeRoom')).toEqual(showing(`${name}  Lv.6`, '--', '已达最高等级'));
  });
});

describe('the washing platform', () => {
  it('keeps a paid result through a change of scene', async () => {
    await openPlatform('xilianPlatform', 1, () => {
      EquipmentInstanceRepository.create('weapon_common_sword_offense');
      InventoryRepository.add('iron_ore', 3);
    });
    await tap('开始洗炼');
    // The affix is read back from the toast, so the test holds whichever one comes out.
    const affix = readToasts()[0].replace('洗炼完成：', '');
    await enterScene('QiFengScene');
    await openPanel('xilianPlatform');
    await tap('更换武器');
    // The unsettled result must block a change of weapon, or the paid washing could be lost.
    expect(readToasts().at(-1)).toBe('请先处理当前洗炼结果');
    expect(await tap('采用新属性')).toEqual(showing(`洗炼：${affix}`, '尚未洗炼', '材料不足'));
  });

  it('pages through the weapons, selects one and tells when it has gone', async () => {
    await openPlatform('xilianPlatform', 1);
    await tap('请选择武器');
    expect(readToasts()).toEqual(['请先选择一件库房武器']);
    expect(await tap('更换武器')).toEqual(showing('库房中没有当前等级可洗炼的武器', '1 / 1'));
    await tap('返 回');
    // Eleven weapons need three pages. The one at index 10 is the eleventh, and it is the row
    // tapped on the last page.
    const recipes = WEAPON_QIPU_CATALOG.slice(0, 11);
    for (const { productId } of recipes) EquipmentInstanceRepository.create(productId);
    await tap('更换武器');
    await tap('下一页');
    expect(await tap('下一页')).toContain('3 / 3');
    expect(await tap('PickerRow')).toContain(`武器：${recipes[10].productName}`);

    // The selected weapon leaves the stock behind the panel's back; the panel has to notice this
    // by itself.
    EquipmentInstanceRepository.takeStoredByTemplateId(recipes[10].productId, 1);
    await play();
    expect(readScreen('Weapon')).toEqual(showing('所选武器已不在库房', '若已装备，可先卸下'));
  });
});

describe('the sacrifice platform', () => {
  it('offers the best stocked talisman of each grade and burns it', async () => {
    await openPlatform('talismanSacrificePlatform', 2, () => {
      InventoryRepository.add('talisman_common_attack_fire', 5);
      InventoryRepository.add('talisman_common_attack_ice', 4);
    });
    await tap('选 择');
    const offered = readScreen('PlatformPicker').filter(text => text.includes('库存'));
    // Of the two common attack talismans, the one with 5 in stock beats the one with 4. A grade
    // without stock still gets a row, with 0.
    expect(offered).toEqual(['凡级　库存 5张', '精级　库存 0张']);
    await tap('烈焰符');
    // Burning 3 of the 5 talismans leaves 2.
    expect(await tap('开始祭祀')).toEqual(showing('剩余12个月', '库存 2 / 消耗 3', '祭祀生效中'));
    await tap('Select');
    // While the sacrifice runs, the select button must not open the picker.
    expect(findShown('PlatformPicker')).toBeNull();
  });

  it('opens on the page of the selected slot and hides the kinds that other slots have', async () => {
    await openPlatform('talismanSacrificePlatform', 6, () => {
      // The talisman goes in before the selection moves to slot 4, so it lands in another slot and
      // its kind is missing from the tabs below.
      TalismanSacrificePlatformRepository.setTalisman('talisman_common_speed');
      TalismanSacrificePlatformRepository.selectSlot('talisman_sacrifice_slot_4');
    });
    expect(readScreen()).toEqual(showing('○  ●', '第4祭位'));
    await tap('选 择');
    expect(readScreen('Tabs')).toEqual(['攻伐', '护身', '探灵']);
    await tap('返 回');
    // Browsing back to the first page doesn't change the selection, so reopening the panel must
    // return to the second page.
    await tap('PreviousSlots');
    await tap('CloseButton');
    await openPanel('talismanSacrificePlatform');
    expect(readScreen()).toContain('○  ●');
    await tap('PreviousSlots');
    await tap('神行祭位');
    expect(await tap('Toggle')).toEqual(showing('●  ○', '第1祭位', '当前状态：等待材料'));
  });
});

describe('the array nexus', () => {
  it('installs a second plate, switches to it and takes the first one out', async () => {
    await openPlatform('mountainGuardArrayNexus', 2, () => {
      // At durability 5000 the array runs at half strength, hence the defence of 25 here against
      // 50 with the second plate.
      runGuardArray(SECT_PLATES.defense, 5000);
      storePlate(SECT_PLATES.attack);
    });
    expect(readScreen()).toEqual(
      showing('山河镇宗阵盘 · 当前效力50%', '阵防25 · 效果10%', '阵枢Lv.4后可解锁'),
    );
    await tap('SlotCard_2');
    // The picker opens on the defence tab, which is empty because the only defence plate is
    // already installed; the stored plate is under the attack tab.
    expect(await tap('选 择')).toContain('库房中没有该类型的护宗阵盘');
    await tap('攻伐');
    await tap('PickerRow');
    expect(await tap('切换护宗大阵')).toEqual(showing('首次启阵 已支付', '阵防50 · 阵攻240'));
    await tap('SlotCard_1');
    await tap('修 复');
    await tap('卸 下');
    // The repair fails because the warehouse is empty, yet the plate can still be taken out.
    expect(readToasts()).toEqual(['护宗阵盘已装配', '护宗大阵已切换', '修复材料不足', '阵盘已卸下']);
  });

  it("doesn't ask to close the array for the repair of a whole plate", async () => {
    // The helper calls its preparation without arguments, so the array runs with that function's
    // defaults.
    await openPlatform('mountainGuardArrayNexus', 1, runGuardArray);
    expect(await tap('不可修复')).toContain('阵盘耐久已满');
    expect(readToasts()).toEqual([]);
  });

  it.each([
    ['relaxed', 1],
    ['challenge', 0],
  ] as const)('says in %s mode %i times that nobody attacks the sect', async (mode, times) => {
    await startGame({ mode });
    await openPanel('mountainGuardArrayNexus');
    expect(readScreen().filter(text => text.includes('无人攻打山门'))).toHaveLength(times);
  });

  it('is locked while the sect is under attack', async () => {
    await openPlatform('mountainGuardArrayNexus', 1, runGuardArray);
    MountainGuardArrayNexusRepository.setUnderAttack(true);
    await play();
    await tap('Select');
    expect(await tap('宗门受袭 · 大阵锁定')).toContain('战时锁定');
    // The lock covers the controls only: the array keeps its effect during the attack.
    expect(MountainGuardArrayNexusRepository.getActiveEffect()).not.toBeNull();
  });
});
