/*
 * Draws the card with the facts about the selected entry and the buttons that act on it, and above
 * them a merchant's bar while a visit lasts. It keeps no state and decides nothing about stock:
 * what to show comes in as `ItemDetailState`, and taps go out through `ItemDetailActions`. Parts
 * that don't apply are passed to the layout as null or false and left out.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import type { GameNode } from '../../../engine';
import type { WanderingMerchantVisit } from '../../../events/visitors/WanderingMerchantService';
import {
  addPiece,
  button,
  card,
  column,
  divider,
  fixed,
  formatNumber,
  gradeColor,
  grow,
  palette,
  picture,
  row,
  scrollColumn,
  shape,
  text,
  tip,
} from '../../../ui';
import { WEAPON_QUALITY_NAMES } from '../../instances/EquipmentInstanceTypes';
import { getItemDefinition, type ItemKind } from '../../items/ItemCatalog';
import { itemIconView } from '../itemIconView';
import { ITEM_CARD_FRAME } from './itemCardView';
import { WAREHOUSE_CATEGORY_NAMES, type WarehouseEntry } from './warehouseEntries';

/** The same for every entry, so that the grid above doesn't change its height with the selection. */
const BODY_HEIGHT = 350;
/**
 * Both the side of the framed icon and the width of the column that holds it.
 */
const FRAME_SIZE = 190;
const BUTTON = { width: 230, size: 32 };
const BAR_BUTTON = { width: 170, size: 30, kind: 'plaque' } as const;

/**
 * Shown for entries that have no effect text. The `Record` type makes the compiler ask for a line
 * when a kind is added.
 */
const USES: Readonly<Record<ItemKind, string>> = {
  herb: '炼丹 · 疗伤 · 药道',
  ore: '炼器 · 建筑 · 阵法',
  pill: '服用 · 炼丹成品',
  talisman: '战斗 · 符箓成品',
  equipment: '装备 · 武器',
  array_plate: '固定布阵 · 队伍战阵 · 护宗大阵',
};

/**
 * The fields depend on each other: without an entry `isLocked` is null, and without a visit
 * `saleCount` is null, because the panel ends the batch sale before it draws.
 */
export interface ItemDetailState {
  readonly entry: WarehouseEntry | null;
  /** Null for kinds that can't be locked. */
  readonly isLocked: boolean | null;
  readonly visit: WanderingMerchantVisit | null;
  /** How many entries are chosen for sale; null outside a batch sale. */
  readonly saleCount: number | null;
  /**
   * Refers to the entries that pass the filter, not to the whole stock.
   */
  readonly isAllForSale: boolean;
}

/**
 * No action takes an argument, because the panel makes them anew at each drawing, bound to the
 * current selection.
 */
export interface ItemDetailActions {
  toggleLock(): void;
  sell(): void;
  toggleBatchSale(): void;
  toggleAllForSale(): void;
}

function describeEntry(entry: WarehouseEntry): {
  name: string;
  grade: string;
  stock: string;
  effect: string;
} {
  const { quality, washEffect, durabilityText, kind } = entry;
  // Joins grade and category into one word, such as "凡级装备".
  const nature = `${GRADE_NAMES[entry.grade]}${WAREHOUSE_CATEGORY_NAMES[kind]}`;
  // A missing or empty effect falls back to the general use of the kind.
  const effect = entry.effect ? `效果：  ${entry.effect}` : `用途：  ${USES[kind]}`;
  // Quality, durability and wash are added only where the entry has them. Three sect plates at 80
  // of 100 read "库存：  3", a wide space and "耐久：80/100".
  return {
    name: `名称：  ${entry.name}`,
    grade: `品阶：  ${nature}${quality ? `\u3000品相：${WEAPON_QUALITY_NAMES[quality]}` : ''}`,
    stock: `库存：  ${formatNumber(entry.quantity)}${durabilityText ? `\u3000耐久：${durabilityText}` : ''}`,
    effect: washEffect ? `${effect}\n洗炼：  ${washEffect}` : effect,
  };
}

/** The card below the grid: what the selected entry is, and what can be done with it. */
export function itemDetailView(parent: GameNode, state: ItemDetailState, actions: ItemDetailActions): void {
  const { entry, isLocked, visit } = state;
  // The merchant's bar lies outside the fixed body, so the card grows when a visit begins but not
  // when another entry is selected.
  card(parent, { name: 'ItemDetail', padding: { x: 30, y: 22 } }, [
    visit && (slot => merchantBar(slot, visit, state, actions)),
    visit && divider(),
    fixed(BODY_HEIGHT, slot =>
      column(slot, { gap: 6 }, [
        grow(slot =>
          entry
            ? entryFacts(slot, entry, isLocked)
            : text(slot, '选择一件藏品查看详情', { color: palette.inkSoft }),
        ),
        slot => actionButtons(slot, state, actions),
      ]),
    ),
  ]);
}

function merchantBar(
  parent: GameNode,
  visit: WanderingMerchantVisit,
  state: ItemDetailState,
  actions: ItemDetailActions,
): void {
  // Compared with null because a batch sale with nothing ticked has a count of 0 and is still a
  // batch sale.
  const isBatch = state.saleCount !== null;
  row(parent, { name: 'MerchantBar', gap: 12 }, [
    grow(slot =>
      text(slot, `云游商人 · 余${visit.remainingMonths}个月`, { style: 'label', color: palette.accent }),
    ),
    isBatch &&
      (slot =>
        button(slot, state.isAllForSale ? '取消全选' : '全选当前', actions.toggleAllForSale, BAR_BUTTON)),
    slot => button(slot, isBatch ? '退出多选' : '批量出售', actions.toggleBatchSale, BAR_BUTTON),
  ]);
}

function entryFacts(parent: GameNode, entry: WarehouseEntry, isLocked: boolean | null): void {
  const lines = describeEntry(entry);
  // Null would read as unlocked here, but the hint is drawn only if `isLocked` isn't null.
  const lockHint = isLocked ? '已锁定\n仅限手动' : '未锁定\n允许自动';
  const lockColor = isLocked ? palette.cinnabar : palette.inkSoft;
  // The text column gets the entry id as its reset key, so a redraw of the same entry, for
  // instance after locking it, doesn't count as a change.
  row(parent, { gap: 36, padding: { x: 10, top: 4 } }, [
    fixed(FRAME_SIZE, slot =>
      column(slot, { gap: 4 }, [
        slot => framedIcon(slot, entry),
        isLocked !== null &&
          (slot => text(slot, lockHint, { style: 'caption', lineHeight: 28, wrap: true, color: lockColor })),
      ]),
    ),
    grow(slot =>
      scrollColumn(slot, { align: 'start', gap: 2, resetOn: [entry.id] }, [
        slot => text(slot, lines.name, { style: 'heading', color: gradeColor(entry.grade) }),
        slot => text(slot, lines.grade, { style: 'detail' }),
        slot => text(slot, lines.stock, { style: 'detail' }),
        slot => text(slot, lines.effect, { style: 'detail', wrap: true }),
      ]),
    ),
  ]);
}

function framedIcon(parent: GameNode, entry: WarehouseEntry): void {
  const node = addPiece(parent, 'FramedIcon', {}, FRAME_SIZE, FRAME_SIZE);
  // Half the side, less 2 units: 190 / 2 - 2 = 93. The tinted square is 186 wide and stays just
  // inside the frame picture.
  const half = FRAME_SIZE / 2 - 2;
  shape(node, drawing =>
    drawing.roundRect(-half, -half, 2 * half, 2 * half, 12).fill(gradeColor(entry.grade), 0.14),
  );
  picture(node, ITEM_CARD_FRAME, { width: FRAME_SIZE, height: FRAME_SIZE, sliced: true });
  // Leaves 15 units on each side of the icon. The definition exists for every listed entry, since
  // `listWarehouseEntries` skips items without one.
  itemIconView(node, getItemDefinition(entry.templateId)!, FRAME_SIZE - 30);
}

function actionButtons(parent: GameNode, state: ItemDetailState, actions: ItemDetailActions): void {
  const { entry, isLocked, visit, saleCount } = state;
  // The sell button depends only on the visit, not on a selected entry; the panel answers with a
  // message if there is nothing to sell. Its number counts entries, so a group of five swords adds
  // 1.
  row(parent, { justify: 'center', gap: 24 }, [
    // Nothing can be used from here yet.
    entry &&
      (slot => button(slot, '使用', () => tip(slot, '物品由成员与作坊取用'), { ...BUTTON, enabled: false })),
    isLocked !== null &&
      (slot =>
        button(slot, isLocked ? '解锁物品' : '锁定物品', actions.toggleLock, { ...BUTTON, kind: 'plain' })),
    visit &&
      (slot => button(slot, saleCount === null ? '出售' : `出售（${saleCount}）`, actions.sell, BUTTON)),
  ]);
}
