/*
 * Builds the rows and lines from which supply pages are put together: a slot with its rule, a line
 * that flips the use of substitutes, and a product to choose. The pieces store nothing themselves;
 * they hand a rule, or the wish to open a picker, to callbacks given by the page. Much rests on
 * three kinds of entry: undefined leaves members' own settings alone, null inherits the sect's
 * rule, and an object is a rule of its own.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { getItemDefinition, type ItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { itemIconView } from '../../../catalogs/screens/itemIconView';
import type { Color, GameNode } from '../../../engine';
import type { SupplySlotKind } from '../../../members/loadout/LoadoutRules';
import {
  type Build,
  column,
  gradeColor,
  grow,
  type Item,
  onTap,
  palette,
  row,
  text,
  wash,
} from '../../../ui';
import type { DeploymentSupplyRule } from '../../deployment/DeploymentPreset';
import type { BatchSupplyEntry } from '../../deployment/supplyPlans';
import { lines, rowButton, rowGround } from './deploymentPieces';

export const SUPPLY_KIND_NAMES: Readonly<Record<SupplySlotKind, string>> = {
  talisman: '符箓',
  pill: '战斗丹',
};
/**
 * An object and not null, because null already means inheriting. This rule says that the slot
 * shall stay empty.
 */
export const KEEP_EMPTY: DeploymentSupplyRule = { productId: null, allowSubstitute: false };

const ICON_SIZE = 96;

/**
 * Describes a row without tying it to one member or to a stored plan: the page supplies the lines
 * below the title and decides what opening the picker does.
 */
export interface SupplySlotRow {
  /** From 0. */
  readonly index: number;
  readonly entry: BatchSupplyEntry;
  readonly isLit?: boolean;
  /** The lines under the title. */
  readonly details: readonly Item[];
  openPicker(): void;
}

/**
 * Slots count from 0 in the data and from 1 on screen, so index 0 reads "1号槽".
 */
export function formatSlot(index: number): string {
  return `${index + 1}号槽`;
}

/**
 * A plan may name a product that the catalogue does not know; the general name keeps the row
 * readable.
 */
export function getProductName(productId: string): string {
  return getItemDefinition(productId)?.name ?? '未知物品';
}

/**
 * Undefined and null must be told apart with strict comparison, since a loose one would merge
 * "leave as it is" with "inherit".
 */
function describeSupplyRule(entry: BatchSupplyEntry): string {
  if (entry === undefined) return '保持各自现有配置';
  if (entry === null) return '继承宗门自动规则';
  return entry.productId ? getProductName(entry.productId) : '保持空槽';
}

/**
 * Fills the icon's place when the entry leads to no item, with one character for each kind of
 * entry.
 */
function getSlotMark(entry: BatchSupplyEntry): string {
  if (entry === undefined) return '异';
  return entry === null ? '承' : '空';
}

/**
 * The frame is 96 + 12 = 108 wide and high, leaving 6 on each side of an icon.
 */
function showcase(content: Build): Build {
  const style = { width: ICON_SIZE + 12, height: ICON_SIZE + 12, background: wash(palette.gold, 0.16, 14) };
  return slot => column(slot, { ...style, justify: 'center' }, [content]);
}

export function detailLine(value: string, color: Color = palette.inkSoft): Build {
  return slot => text(slot, value, { style: 'detail', color });
}

/** A line that allows or forbids substitutes when it is tapped. */
export function substituteLine(
  caption: string,
  rule: DeploymentSupplyRule,
  save: (rule: DeploymentSupplyRule) => void,
): Build {
  // The colour shows the present setting, not the one a tap would bring.
  const color = rule.allowSubstitute ? palette.jade : palette.accent;
  return parent => {
    const node = row(
      parent,
      { name: 'Substitute', width: 0, padding: { x: 14, y: 8 }, background: wash(color) },
      [slot => text(slot, caption, { style: 'caption', color })],
    );
    // Passes on a copy with the flag turned over and leaves the given rule untouched, so a failed
    // save does not leave a changed rule on the page.
    onTap(node, () => save({ ...rule, allowSubstitute: !rule.allowSubstitute }));
  };
}

export function supplySlotRow({ index, entry, isLit = false, details, openPicker }: SupplySlotRow): Build {
  // Undefined, null and a rule without a product all end up without an item here, so the row draws
  // a mark in place of the icon.
  const item = getItemDefinition(entry?.productId);
  const title = `${formatSlot(index)} · ${describeSupplyRule(entry)}`;
  return parent =>
    row(parent, { name: `SupplySlot_${index}`, padding: { x: 18 }, gap: 18, background: rowGround(isLit) }, [
      showcase(slot =>
        item
          ? itemIconView(slot, item, ICON_SIZE)
          : text(slot, getSlotMark(entry), { style: 'title', color: palette.inkFaint }),
      ),
      lines(slot => text(slot, title, { style: 'label' }), ...details),
      rowButton('设置', `Set_${index}`, openPicker),
    ]);
}

/** A product in a picker. `describeStock` words the quantity in the warehouse. */
export function productRow(
  parent: GameNode,
  item: ItemDefinition,
  describeStock: (quantity: number) => string,
  choose: (rule: DeploymentSupplyRule) => void,
): void {
  // The stock affects only the wording and its colour. A product with quantity 0 is shown in
  // cinnabar but can still be chosen, as a plan may name goods that are yet to be had.
  const quantity = InventoryRepository.getQuantity(item.id);
  const title = `${item.name} · ${GRADE_NAMES[item.grade]}`;
  // Choosing creates a new rule with substitutes forbidden, even if the slot's former rule allowed
  // them; they have to be allowed again on the slot's row.
  row(parent, { name: 'ProductRow', padding: { x: 18 }, gap: 18, background: rowGround(false) }, [
    showcase(slot => itemIconView(slot, item, ICON_SIZE)),
    grow(slot =>
      column(slot, { height: 0, gap: 2, align: 'start' }, [
        slot => text(slot, title, { style: 'label', color: gradeColor(item.grade) }),
        detailLine(describeStock(quantity), quantity > 0 ? palette.jade : palette.cinnabar),
        slot => text(slot, item.effect ?? '', { style: 'caption', wrap: true }),
      ]),
    ),
    rowButton('选用', `Choose_${item.id}`, () => choose({ productId: item.id, allowSubstitute: false })),
  ]);
}
