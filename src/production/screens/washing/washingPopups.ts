/*
 * Builds the dialogs of the weapon washing platform: the upgrade offer, the weapon picker and the
 * rules list. The picker reads the selection and the weapon groups from WashingService, writes a
 * choice back there and then calls the caller's callback, which gets no argument and so has to
 * read the new weapon from the service. No selection is held in this module.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import {
  describeWeaponWashAffix,
  WEAPON_QUALITY_NAMES,
} from '../../../catalogs/instances/EquipmentInstanceTypes';
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import type { BuildingUpgradeOffer } from '../../../sect/screens/buildingUpgradePopup';
import { button, column, Popup, spacer, text } from '../../../ui';
import { WashingService } from '../../washing/WashingService';
import { WASHING_PLATFORM_ID } from '../../washing/WashRules';
import { XilianPlatformRepository } from '../../washing/XilianPlatformRepository';
import { openPlatformPicker } from '../platforms/platformPicker';

const RULES = [
  '每件武器最多拥有一条洗炼属性',
  '攻击、防御、生命仅在原属性大于0时出现',
  '属性加成：+1% / +2% / +3%',
  '攻速加成：+0.01 / +0.02 / +0.03',
  '新结果生成后可保留原属性或采用新属性',
  '无论是否采用，洗炼材料均会消耗',
];

/**
 * The grade cap is worked out from the level passed in, not from the platform's present level, so
 * one row can describe any level asked for.
 */
export const WASHING_UPGRADE: BuildingUpgradeOffer = {
  buildingId: WASHING_PLATFORM_ID,
  verb: '升级',
  facts: [['可洗武器', level => `${GRADE_NAMES[XilianPlatformRepository.getGradeCapForLevel(level)]}武器`]],
  note: '升级完成后，可洗炼下一品阶的武器。',
  noteAtTop: '洗炼台已达仙级，可洗炼全部品阶武器。',
  priceName: '灵石消耗',
  priceAtTop: { name: '灵石消耗', value: '--' },
  start: () => BuildingRepository.startUpgrade(WASHING_PLATFORM_ID),
};

export function showWeaponPicker(owner: GameNode, onChosen: () => void): void {
  // A wash result that is still pending blocks the picker, so the weapon can't be switched here
  // before that result is settled; onChosen is not called either.
  if (WashingService.getPendingAffixId()) {
    ToastCenter.show('请先处理当前洗炼结果');
    return;
  }
  // May come back empty; the heading then falls back to its placeholder and no row is marked as
  // chosen.
  const selected = WashingService.ensureSelectedWeapon();
  const groups = WashingService.listWeaponGroups();
  // Counts weapons, not rows: groups of 3 and 2 give a total of 5 over two rows.
  const total = groups.reduce((sum, { quantity }) => sum + quantity, 0);
  const current = selected
    ? `${getItemDefinition(selected.templateId)!.name} · ${WEAPON_QUALITY_NAMES[selected.quality]}`
    : '尚未选择武器';
  const rows = groups.map(({ weapon, quantity }) => {
    const isChosen = weapon.instanceId === selected?.instanceId;
    const rank = `${WEAPON_QUALITY_NAMES[weapon.quality]} · ${GRADE_NAMES[weapon.grade]}`;
    return {
      productId: weapon.templateId,
      detail: `${rank}　洗炼：${describeWeaponWashAffix(weapon.affixIds)}　库存×${quantity}`,
      effect: isChosen ? '当前选择' : '可洗炼',
      isChosen,
      // The selection is stored before onChosen runs, so a caller that reads the service in its
      // callback finds the new weapon.
      choose: () => {
        WashingService.selectWeapon(weapon.instanceId);
        onChosen();
        return true;
      },
    };
  });
  openPlatformPicker(owner, {
    title: '选择洗炼武器',
    head: `当前：${current} · 库房共${total}件`,
    rowsPerPage: 5,
    paging: 'always',
    emptyText: '库房中没有当前等级可洗炼的武器',
    // Hands out the array built above, so stock counts and the chosen mark stay as they were when
    // the picker was opened.
    listRows: () => rows,
  });
}

/**
 * The numbers come from the position in RULES, so reordering that array renumbers the rules shown.
 */
export function showRulesPopup(owner: GameNode): void {
  const popup = new Popup({ owner, title: '洗炼规则', width: 820, height: 700 });
  column(popup.content, { gap: 20 }, [
    slot =>
      column(
        slot,
        { gap: 24, padding: { x: 30, top: 10 }, align: 'start' },
        RULES.map((rule, index) => slot => text(slot, `${index + 1}. ${rule}`)),
      ),
    spacer(),
    slot => button(slot, '知道了', () => popup.close(), { width: 280 }),
  ]);
  popup.open();
}
