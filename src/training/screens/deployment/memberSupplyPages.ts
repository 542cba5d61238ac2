/*
 * Shows one member's supply plan and lets the player change a slot's rule through a paged product
 * picker. showMemberSupplies reads the stored plan and draws a row per slot; from there a row
 * either opens the picker or flips its substitute setting. Both ways end in save, which stores the
 * rule and opens the member page again. No state is held between pages: the popups, preset id,
 * member, kind and slot index travel along in a PlanSlot, and each drawing of the member page
 * reads the plan afresh.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import type { SupplySlotKind } from '../../../members/loadout/LoadoutRules';
import { MemberLoadoutService } from '../../../members/loadout/MemberLoadoutService';
import { type Build, formatNumber, grow, palette, type TabItem, tabs } from '../../../ui';
import type { DeploymentSupplyRule } from '../../deployment/DeploymentPreset';
import { DianjiangPlatformRepository } from '../../deployment/DianjiangPlatformRepository';
import { getSupplyPlan, saveSupplyRule } from '../../deployment/supplyPlans';
import { showAutonomy } from './autonomyPage';
import type { DeploymentPopups } from './DeploymentPopups';
import { actionRow, backButton, evenRows, hint, pagedRows } from './deploymentPieces';
import {
  detailLine,
  formatSlot,
  getProductName,
  KEEP_EMPTY,
  productRow,
  SUPPLY_KIND_NAMES,
  substituteLine,
  supplySlotRow,
} from './supplyPieces';

const PRODUCTS_PER_PAGE = 5;

const KIND_TABS: readonly TabItem<SupplySlotKind>[] = [
  { id: 'talisman', label: '符 箓' },
  { id: 'pill', label: '战斗丹药' },
];

/** One slot of one member's plan. */
interface PlanSlot {
  readonly popups: DeploymentPopups;
  readonly presetId: string;
  readonly member: DiscipleRecord;
  readonly kind: SupplySlotKind;
  readonly index: number;
}

/**
 * Here null means "inherit the sect's rule", while an intentionally empty slot is KEEP_EMPTY, a
 * real rule without a product. The member page is reopened even when saving fails, so it shows
 * what is stored and not the refused choice.
 */
function save({ popups, presetId, member, kind, index }: PlanSlot, rule: DeploymentSupplyRule | null): void {
  succeededOrToast(saveSupplyRule(presetId, member.id, kind, index, rule));
  showMemberSupplies(popups, presetId, member.id, kind);
}

/**
 * Turning a page calls this function again with the same place and another page number. Leaving
 * `page` out, as the slot row does, starts at the first page, 0.
 */
function showSupplyPicker(place: PlanSlot, page = 0): void {
  const { popups, presetId, member, kind, index } = place;
  const choose = (rule: DeploymentSupplyRule | null) => save(place, rule);
  const back = () => showMemberSupplies(popups, presetId, member.id, kind);
  popups.showPage({
    name: 'SupplyPicker',
    back,
    title: `选择${SUPPLY_KIND_NAMES[kind]} · ${formatSlot(index)}`,
    items: [
      hint('可以预设缺货物品；保存后仅在宗门驻地领取'),
      actionRow([
        ['继承宗门规则', () => choose(null)],
        ['保持空槽', () => choose(KEEP_EMPTY)],
      ]),
      ...pagedRows({
        entries: MemberLoadoutService.listDeploymentSupplyProducts(kind, member),
        perPage: PRODUCTS_PER_PAGE,
        page,
        draw: (slot, item) => productRow(slot, item, quantity => `库存 ${formatNumber(quantity)}`, choose),
        turnTo: next => showSupplyPicker(place, next),
      }),
      backButton('返 回', back),
    ],
  });
}

/**
 * Sets the rule beside what the slot holds now, since the two can differ until the member is
 * supplied. The substitute line appears only when the rule names a product; inheriting and keeping
 * empty have nothing to substitute.
 */
function planRow(place: PlanSlot, entry: DeploymentSupplyRule | null): Build {
  const carried = MemberLoadoutService.getSlotProductId(place.member, place.kind, place.index);
  const substitutes = entry?.allowSubstitute ? '同类替代：允许（不超过指定品阶）' : '同类替代：禁止';
  return supplySlotRow({
    index: place.index,
    entry,
    details: [
      detailLine(`当前：${carried ? getProductName(carried) : '空槽'}`),
      !!entry?.productId && substituteLine(substitutes, entry, rule => save(place, rule)),
    ],
    openPicker: () => showSupplyPicker(place),
  });
}

/** One member's supply plan. Every change is saved at once. */
export function showMemberSupplies(
  popups: DeploymentPopups,
  presetId: string,
  memberId: string,
  kind: SupplySlotKind = 'talisman',
): void {
  const member = DiscipleRepository.getById(memberId);
  // The page may be reopened after the team has changed, so membership is checked on each call. A
  // member who is gone, a preset that is gone and a member no longer in the team all close the
  // popup.
  if (!member || !DianjiangPlatformRepository.getPreset(presetId)?.memberIds.includes(memberId)) {
    popups.closePopup();
    return;
  }
  // The position in the plan is the slot index that save writes to, so entries must not be
  // filtered or sorted before this step.
  const rows = getSupplyPlan(memberId)[kind].map((entry, index) =>
    planRow({ popups, presetId, member, kind, index }, entry),
  );
  const shortage = MemberLoadoutService.getDeploymentSupplyShortage(member);
  const back = () => showAutonomy(popups, presetId);
  popups.showPage({
    name: 'MemberSupplies',
    back,
    title: `${member.name} · 专属补给`,
    items: [
      hint(
        '专属设置优先于宗门自动规则；返宗后自动补给',
        '指定槽位会替换原物并归还库房，未指定的槽位保持继承',
      ),
      slot => tabs(slot, KIND_TABS, kind, next => showMemberSupplies(popups, presetId, memberId, next)),
      grow(slot => evenRows(slot, rows.length, rows)),
      detailLine(shortage ?? '专属配置已齐备', shortage ? palette.cinnabar : palette.jade),
      backButton('返回编队', back),
    ],
  });
}
