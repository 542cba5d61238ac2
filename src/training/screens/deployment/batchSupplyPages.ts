/*
 * Edits the supply slots of several members of a preset together. The pages share one edit, which
 * holds the chosen members and the pending entry of each slot; a tap alters it and shows a page
 * again, and the members' plans are touched only by apply. None of the pages has a refresh, so
 * they stay as drawn while the game runs, and followPreset brings the edit in line with the preset
 * when a page is next shown. This module and autonomyPage import each other, which works because
 * neither calls the other while loading.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import type { SupplySlotKind } from '../../../members/loadout/LoadoutRules';
import { memberRow } from '../../../members/screens/memberRow';
import { type Build, button, formatNumber, grow, palette, row, type TabItem, tabs } from '../../../ui';
import type { DeploymentPresetView } from '../../deployment/DeploymentPreset';
import {
  DianjiangPlatformRepository,
  NO_MEMBER_SELECTED,
} from '../../deployment/DianjiangPlatformRepository';
import {
  applyBatchSupplies,
  type BatchSupplyEdit,
  type BatchSupplyEntry,
  countPendingSlots,
  fillBatchSlots,
  findCommonEntry,
  getSupplyPlan,
  listSharedSupplyProducts,
} from '../../deployment/supplyPlans';
import { showAutonomy } from './autonomyPage';
import type { DeploymentPopups } from './DeploymentPopups';
import { actionRow, backButton, evenRows, hint, pagedRows } from './deploymentPieces';
import {
  detailLine,
  formatSlot,
  KEEP_EMPTY,
  productRow,
  SUPPLY_KIND_NAMES,
  substituteLine,
  supplySlotRow,
} from './supplyPieces';

const PRODUCTS_PER_PAGE = 4;
const MEMBERS_PER_PAGE = 6;
/**
 * Lower than the standard page, so going from the slots to a chooser opens a new popup frame. The
 * two choosers share this height and take turns in one frame.
 */
const CHOOSER_HEIGHT = 1340;

const KIND_TABS: readonly TabItem<SupplySlotKind>[] = [
  { id: 'talisman', label: '符箓配置' },
  { id: 'pill', label: '战斗丹药' },
];

/** The three pages that set slots for several members at once. Closing them discards what wasn't applied. */
class BatchSupplyPages {
  /**
   * Decides which slots are listed, which products the picker offers and where setEntry writes. It
   * outlasts the change of pages, so the player returns to the same tab.
   */
  private kind: SupplySlotKind = 'talisman';
  /**
   * Counts when it is called, so entries set after the page was drawn are included.
   */
  private readonly leaving = { hasUnsavedChoices: () => countPendingSlots(this.edit) > 0 };

  constructor(
    private readonly popups: DeploymentPopups,
    private readonly edit: BatchSupplyEdit,
  ) {}

  showSlots(): void {
    // Has to come before the count, because it may remove members from the edit.
    const preset = this.followPreset();
    if (!preset) return;
    const { edit, popups } = this;
    const count = edit.memberIds.length;
    // With one of two members chosen this reads 已选 1 人, and with both 全队 2 人.
    const range = `${count === preset.memberIds.length ? '全队' : '已选'} ${count} 人 · 更改范围`;
    const rows = this.listSlotRows();
    const showKind = (kind: SupplySlotKind) => {
      this.kind = kind;
      this.showSlots();
    };
    // Replaces the slots of both kinds, not just those of the open tab. They are pending like
    // other choices until they are applied.
    const inheritAll = () => {
      edit.slots = fillBatchSlots(null);
      this.showSlots();
    };
    const back = () => showAutonomy(popups, preset.id);
    popups.showPage({
      ...this.leaving,
      name: 'BatchSupplies',
      back: countPendingSlots(edit) === 0 ? back : undefined,
      title: `${preset.name} · 整队补给`,
      items: [
        hint('设置一次，统一应用到所选成员。', '只修改本次设置的槽位，其余保持各自配置。'),
        actionRow([[range, () => this.showMembers()]]),
        slot => tabs(slot, KIND_TABS, this.kind, showKind),
        grow(slot => evenRows(slot, rows.length, rows)),
        detailLine(`已设置 ${countPendingSlots(edit)} 个槽位 · 应用范围 ${count} 人`),
        slot =>
          row(slot, { gap: 20 }, [
            grow(slot => button(slot, `应用到 ${count} 人`, () => this.apply(), { name: 'Apply' }), 3),
            grow(slot => button(slot, '全部继承', inheritAll, { kind: 'plain' }), 2),
          ]),
        backButton('‹ 返回职责设置', back),
      ],
    });
  }

  /** Drops the members who have left the preset, and closes the popup when the preset is gone. */
  private followPreset(): DeploymentPresetView | null {
    // The list is replaced, never changed in place, because it may be the preset's own array: 全选
    // hands that over directly.
    const { edit } = this;
    const preset = DianjiangPlatformRepository.getPreset(edit.presetId);
    if (preset) edit.memberIds = edit.memberIds.filter(id => preset.memberIds.includes(id));
    else this.popups.closePopup();
    return preset;
  }

  /**
   * An undefined entry takes the slot out of the edit again, while null is a choice of its own.
   */
  private setEntry(index: number, entry: BatchSupplyEntry): void {
    this.edit.slots[this.kind][index] = entry;
    this.showSlots();
  }

  private listSlotRows(): Build[] {
    const plans = this.edit.memberIds.map(getSupplyPlan);
    return this.edit.slots[this.kind].map((pending, index) => {
      const isPending = pending !== undefined;
      // A pending entry hides what the members have now. Otherwise the row shows the entry they
      // share, or undefined if they differ.
      const entry = isPending ? pending : findCommonEntry(plans, this.kind, index);
      const describe = (): Build => {
        if (entry?.productId) {
          const caption = entry.allowSubstitute
            ? '✓ 允许同类替代，不超过指定品阶'
            : '○ 仅用指定物品，点击允许同类替代';
          // Changing the rule of a shared entry makes it pending for the whole range, although no
          // new product was picked.
          return substituteLine(caption, entry, rule => this.setEntry(index, rule));
        }
        if (isPending) return detailLine(`待应用到 ${plans.length} 人`, palette.jade);
        // Here undefined stands for differing plans. A shared null, which means that all inherit,
        // counts as a common configuration.
        return detailLine(entry === undefined ? '各自配置不同 · 本次不修改' : '当前统一配置 · 本次未修改');
      };
      // The range can become empty when members leave the preset, and the picker would have nobody
      // to find products for.
      const openPicker = () =>
        plans.length > 0 ? this.showPicker(index) : ToastCenter.show('请先选择应用成员');
      return supplySlotRow({ index, entry, isLit: isPending, details: [describe()], openPicker });
    });
  }

  private apply(): void {
    const result = applyBatchSupplies(this.edit);
    if (succeededOrToast(result)) {
      const { memberCount, waitingCount } = result.value;
      const state = waitingCount > 0 ? `${waitingCount} 人待返宗或补齐库存` : '补给已齐备';
      ToastCenter.show(`已统一设置 ${memberCount} 人，${state}`);
    }
    // Also after a failure: the rows are built from plans read anew, and members who have left are
    // dropped.
    this.showSlots();
  }

  private showMembers(page = 0): void {
    const preset = this.followPreset();
    if (!preset) return;
    const chosen = this.edit.memberIds;
    const choose = (memberIds: string[]) => {
      this.edit.memberIds = memberIds;
      // Stays on the current page of the list, so that several members of one page can be chosen
      // in a row.
      this.showMembers(page);
    };
    const draw = (slot: GameNode, member: DiscipleRecord) => {
      const isChosen = chosen.includes(member.id);
      // Builds a new list: a chosen member is filtered out, and another is appended at the end, so
      // the order is that of choosing.
      const onTap = () => choose(isChosen ? chosen.filter(id => id !== member.id) : [...chosen, member.id]);
      memberRow(slot, member, { isChosen, onTap });
    };
    // Serves both the button and the way back, so neither leads to the slots with an empty range.
    const finish = () => (chosen.length > 0 ? this.showSlots() : ToastCenter.show(NO_MEMBER_SELECTED));
    this.popups.showPage({
      ...this.leaving,
      name: 'BatchSupplyMembers',
      back: finish,
      title: '选择批量应用范围',
      height: CHOOSER_HEIGHT,
      items: [
        hint(`已选 ${chosen.length} / ${preset.memberIds.length} 人 · 不影响未选成员`),
        actionRow([
          ['全选', () => choose(preset.memberIds)],
          ['清空选择', () => choose([])],
        ]),
        ...pagedRows({
          entries: DianjiangPlatformRepository.getMembers(preset),
          perPage: MEMBERS_PER_PAGE,
          page,
          draw,
          turnTo: next => this.showMembers(next),
        }),
        slot => button(slot, `使用所选 ${chosen.length} 人`, finish, { name: 'UseSelection', width: 420 }),
      ],
    });
  }

  private showPicker(index: number, page = 0): void {
    if (!this.followPreset()) return;
    const members = DianjiangPlatformRepository.getMembers(this.edit);
    // The preset still exists, but none of the chosen members is left in it. The slots page shows
    // the empty range and leads to the choice of members.
    if (members.length === 0) {
      this.showSlots();
      return;
    }
    // The three actions differ in meaning: undefined leaves each member's slot as it is, null sets
    // it to inherit, and KEEP_EMPTY holds it empty. Each choice returns to the slots page.
    const choose = (entry: BatchSupplyEntry) => this.setEntry(index, entry);
    const describeStock = (quantity: number) => `库房 ${formatNumber(quantity)} · 配置 ${members.length} 人`;
    this.popups.showPage({
      ...this.leaving,
      name: 'BatchSupplyPicker',
      back: () => this.showSlots(),
      title: `${SUPPLY_KIND_NAMES[this.kind]} ${formatSlot(index)} · 批量设置`,
      height: CHOOSER_HEIGHT,
      items: [
        hint(`应用于 ${members.length} 人`, '仅列出所选成员均可使用的物品，允许预设缺货物品。'),
        actionRow([
          ['保持原样', () => choose(undefined)],
          ['继承自动', () => choose(null)],
          ['保持空槽', () => choose(KEEP_EMPTY)],
        ]),
        ...pagedRows({
          entries: listSharedSupplyProducts(this.kind, members),
          perPage: PRODUCTS_PER_PAGE,
          page,
          emptyText: '没有所有所选成员都能使用的物品。\n可以返回缩小应用范围。',
          draw: (slot, item) => productRow(slot, item, describeStock, choose),
          // The index travels along, so turning the page still sets the same slot.
          turnTo: next => this.showPicker(index, next),
        }),
        backButton('返回整队补给', () => this.showSlots()),
      ],
    });
  }
}

/**
 * Creates new pages for the given edit, starting with the talisman tab.
 */
export function showBatchSupplies(popups: DeploymentPopups, edit: BatchSupplyEdit): void {
  new BatchSupplyPages(popups, edit).showSlots();
}
