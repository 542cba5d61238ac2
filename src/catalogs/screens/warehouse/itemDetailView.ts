import { GameNode } from '../../../engine';
import type { WanderingMerchantVisit } from '../../../events/WanderingMerchantService';
import { type Button, button, gradeColor, palette, picture, plate, shape, text } from '../../../ui';
import { GRADE_NAMES } from '../../Grade';
import { WEAPON_QUALITY_NAMES } from '../../instances/EquipmentInstanceTypes';
import { getItemDefinition, type ItemKind } from '../../items/ItemCatalog';
import { itemIconView } from '../itemIconView';
import { ITEM_CARD_FRAME } from './itemCardView';
import { WAREHOUSE_CATEGORY_NAMES, type WarehouseEntry } from './warehouseEntries';

export const ITEM_DETAIL_HEIGHT = 450;

/** The frame of the page shows below the paper. */
const FOOT = 34;
const ICON_HEIGHT = 190;
const TEXT_SHARE = 0.58;
const EFFECT_HEIGHT = 128;
const BUTTON = { width: 230, height: 76 };
const BUTTON_Y = -140;
const BAR_Y = 182;
/** Without the merchant's bar there is room above. */
const RISE_WITHOUT_BAR = 26;

const USES: Readonly<Record<ItemKind, string>> = {
  herb: '炼丹 · 疗伤 · 药道',
  ore: '炼器 · 建筑 · 阵法',
  pill: '服用 · 炼丹成品',
  talisman: '战斗 · 符箓成品',
  equipment: '装备 · 武器',
  array_plate: '固定布阵 · 队伍战阵 · 护宗大阵',
};

export interface ItemDetailState {
  readonly entry: WarehouseEntry | null;
  /** None for kinds that can't be locked. */
  readonly isLocked: boolean | null;
  readonly visit: WanderingMerchantVisit | null;
  /** How many entries are chosen for sale; none while nothing is being chosen. */
  readonly saleCount: number | null;
  readonly isAllForSale: boolean;
}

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
  const nature = `${GRADE_NAMES[entry.grade]}${WAREHOUSE_CATEGORY_NAMES[kind]}`;
  const effect = entry.effect ? `效果：  ${entry.effect}` : `用途：  ${USES[kind]}`;
  return {
    name: `名称：  ${entry.name}`,
    grade: `品阶：  ${nature}${quality ? `\u3000品相：${WEAPON_QUALITY_NAMES[quality]}` : ''}`,
    stock: `库存：  ${entry.quantity}${durabilityText ? `\u3000耐久：${durabilityText}` : ''}`,
    effect: washEffect ? `${effect}\n洗炼：  ${washEffect}` : effect,
  };
}

/** The desk below the shelves: what the chosen thing is, and what can be done with it. */
export class ItemDetailView {
  private readonly facts: GameNode;
  private readonly bar: GameNode;
  private readonly visitText;
  private readonly use: Button;
  private readonly lock: Button;
  private readonly sell: Button;
  private readonly batch: Button;
  private readonly all: Button;

  constructor(
    parent: GameNode,
    private readonly width: number,
    y: number,
    actions: ItemDetailActions,
  ) {
    const node = parent.addChild(new GameNode('ItemDetail')).setPosition(0, y);
    node.setSize(width, ITEM_DETAIL_HEIGHT);
    plate(node, 'card', width, ITEM_DETAIL_HEIGHT - FOOT, 0, FOOT / 2);
    this.facts = node.addChild(new GameNode('Facts'));

    this.bar = node.addChild(new GameNode('MerchantBar')).setPosition(0, BAR_Y);
    this.visitText = text(this.bar, '', {
      x: 24 - width / 2,
      width: 330,
      size: 27,
      align: 'left',
      bold: true,
      color: palette.accent,
    });
    const small = { width: 180, height: 54, kind: 'plaque' } as const;
    this.all = button(this.bar, '', actions.toggleAllForSale, { ...small, x: width / 2 - 304 });
    this.batch = button(this.bar, '', actions.toggleBatchSale, { ...small, x: width / 2 - 112 });

    const wide = { ...BUTTON, y: BUTTON_Y };
    // Nothing can be used from here yet.
    this.use = button(node, '使用', () => {}, { ...wide, enabled: false });
    this.lock = button(node, '', actions.toggleLock, { ...wide, kind: 'plain' });
    this.sell = button(node, '', actions.sell, wide);
  }

  show(state: ItemDetailState): void {
    const { entry, isLocked, visit, saleCount } = state;
    this.facts.destroyChildren();
    this.facts.y = visit ? 0 : RISE_WITHOUT_BAR;
    if (entry) this.showEntry(entry, isLocked);
    else {
      text(this.facts, '选择一件藏品查看详情', { y: 30, size: 30, color: palette.inkSoft });
    }
    this.use.node.active = entry !== null;
    this.lock.node.active = entry !== null && isLocked !== null;
    this.lock.setLabel(isLocked ? '解锁物品' : '锁定物品');
    this.bar.active = visit !== null;
    this.sell.node.active = visit !== null;
    this.use.node.x = visit ? -0.31 * this.width : -135;
    this.lock.node.x = visit ? 0 : 135;
    this.sell.node.x = 0.31 * this.width;
    if (!visit) return;
    this.visitText.text = `云游商人 · 余${visit.remainingMonths}个月`;
    this.sell.setLabel(saleCount === null ? '出售' : `出售（${saleCount}）`);
    this.batch.setLabel(saleCount === null ? '批量出售' : '退出多选');
    this.all.node.active = saleCount !== null;
    this.all.setLabel(state.isAllForSale ? '取消全选' : '全选当前');
  }

  private showEntry(entry: WarehouseEntry, isLocked: boolean | null): void {
    const { facts, width } = this;
    const color = gradeColor(entry.grade);
    const textWidth = TEXT_SHARE * width;
    const left = width / 2 - 20 - textWidth;
    const iconX = (left - width / 2) / 2;
    const iconY = 60;
    shape(facts, drawing => drawing.roundRect(-100, -100, 200, 200, 12).fill(color, 0.14), iconX, iconY);
    picture(facts, ITEM_CARD_FRAME, { x: iconX, y: iconY, width: 204, height: 204, sliced: true });
    itemIconView(facts, getItemDefinition(entry.templateId)!, {
      x: iconX,
      y: iconY,
      height: ICON_HEIGHT - 20,
    });
    if (isLocked !== null) {
      const hint = isLocked ? '已锁定\n仅限手动' : '未锁定\n允许自动';
      const style = { x: iconX, y: -72, size: 22, lineHeight: 26, width: 200, height: 56, wrap: true };
      text(facts, hint, { ...style, color: isLocked ? palette.cinnabar : palette.inkSoft });
    }
    const lines = describeEntry(entry);
    const line = { x: left, width: textWidth, align: 'left' } as const;
    text(facts, lines.name, { ...line, y: 134, size: 32, bold: true, color });
    text(facts, lines.grade, { ...line, y: 94, size: 26 });
    text(facts, lines.stock, { ...line, y: 58, size: 26 });
    text(facts, lines.effect, {
      ...line,
      y: 39 - EFFECT_HEIGHT / 2,
      height: EFFECT_HEIGHT,
      size: 26,
      lineHeight: 34,
      wrap: true,
      verticalAlign: 'top',
    });
  }
}
