/*
 * Turns the contents of three repositories into one list of cards and narrows that list by a
 * filter. Stacks become one entry each, while weapons and array plates are stored piece by piece
 * and are gathered under a key made of everything that sets their cards apart. Filtering returns a
 * new array with the same entry objects, so a new mark cleared in one list is cleared in the
 * other. Items without a definition are logged and left out, so later code can count on finding
 * one.
 */
import type { Grade } from '../../../base/Grade';
import { ArrayPlateInstanceRepository } from '../../instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../instances/EquipmentInstanceRepository';
import {
  applyWeaponQualityToAmpStats,
  describeWeaponWashAffix,
  type WeaponQuality,
} from '../../instances/EquipmentInstanceTypes';
import { describeWeaponEffect } from '../../instances/WeaponAmpRules';
import { InventoryRepository } from '../../items/InventoryRepository';
import { getItemDefinition, type ItemDefinition, type ItemKind } from '../../items/ItemCatalog';
import { getArrayPlateDefinition } from '../../recipes/ArrayPlateCatalog';
import { FORMATION_CLASS_NAMES, type FormationClass } from '../../recipes/FormationTypes';
import { getWeaponQipuByProductId } from '../../recipes/WeaponQipuCatalog';

/** One card of the warehouse: a stack, or all stored pieces that are alike. */
export interface WarehouseEntry {
  /**
   * The item id for a stack, or a made-up key for a group. The panel selects and ticks by it, so
   * it has to be unique in the list.
   */
  readonly id: string;
  /**
   * Used to look up definition, lock and price. Several groups can share it.
   */
  readonly templateId: string;
  readonly name: string;
  readonly kind: ItemKind;
  readonly grade: Grade;
  /**
   * Writable because `gather` counts it up piece by piece.
   */
  quantity: number;
  /**
   * For a group, true if at least one piece is new. The panel clears it when the entry is tapped.
   */
  isNew: boolean;
  readonly effect?: string;
  readonly quality?: WeaponQuality;
  readonly washEffect?: string;
  readonly arrayPlateClass?: FormationClass;
  readonly durabilityText?: string;
  /** Set only for groups of instances. */
  readonly instanceSource?: 'equipment' | 'array_plate';
  /**
   * Only the reference is read-only; `gather` still adds ids. Its length equals `quantity`.
   */
  readonly instanceIds?: string[];
}

/**
 * The part that weapons and array plates have in common and that `gather` needs.
 */
interface Piece {
  readonly instanceId: string;
  readonly isNew: boolean;
}

/**
 * Starts at zero, so that the first gathered piece brings the quantity to 1. Stacks overwrite both
 * quantity and mark.
 */
function startEntry(id: string, { id: templateId, name, kind, grade, effect }: ItemDefinition) {
  return { id, templateId, name, kind, grade, effect, quantity: 0, isNew: false };
}

/** Adds an instance to its group, creating the group for the first one. */
function gather(entries: Map<string, WarehouseEntry>, id: string, piece: Piece, make: () => WarehouseEntry) {
  // `make` runs only for the first piece of a group, so the key has to cover every field that may
  // differ between pieces. Three pieces, of which only the second is new, end as quantity 3 and
  // `isNew` true.
  const entry = entries.get(id) ?? make();
  entries.set(id, entry);
  entry.quantity++;
  entry.isNew ||= piece.isNew;
  entry.instanceIds?.push(piece.instanceId);
}

function listStacks(): WarehouseEntry[] {
  // `flatMap` lets an item without a definition vanish by returning an empty array.
  return InventoryRepository.list().flatMap(({ id, quantity, isNew }) => {
    const item = getItemDefinition(id);
    if (!item) console.warn(`[WarehousePanelView] 库存物品缺少定义，已跳过: ${id}`);
    return item ? [{ ...startEntry(id, item), quantity, isNew }] : [];
  });
}

function gatherWeapons(entries: Map<string, WarehouseEntry>): void {
  for (const weapon of EquipmentInstanceRepository.listAll()) {
    const { templateId, quality, affixIds, pendingAffixId, equippedByRosterIndex } = weapon;
    // Weapons in use aren't in the warehouse. The check is against null because 0 is an index too.
    if (equippedByRosterIndex !== null) continue;
    const item = getItemDefinition(templateId);
    const qipu = getWeaponQipuByProductId(templateId);
    if (!item || !qipu) {
      console.warn(`[WarehousePanelView] 独立武器缺少模板定义，已跳过: ${templateId}`);
      continue;
    }
    // Sorted so that the same affixes in another order fall into one group: b, a and a, b both
    // give "a,b". The copy keeps `sort` from reordering the array of the instance. Weapons with a
    // pending affix are grouped together whatever affixes they have.
    const washed = pendingAffixId ? 'pending' : [...affixIds].sort().join(',');
    const id = `weapon_group:${templateId}|${quality}|${washed}`;
    gather(entries, id, weapon, () => ({
      ...startEntry(id, item),
      effect: describeWeaponEffect(applyWeaponQualityToAmpStats(qipu.ampStats, quality), qipu.attackSpeed),
      quality,
      washEffect: pendingAffixId ? '待取舍' : describeWeaponWashAffix(affixIds),
      instanceSource: 'equipment',
      instanceIds: [],
    }));
  }
}

function gatherArrayPlates(entries: Map<string, WarehouseEntry>): void {
  for (const instance of ArrayPlateInstanceRepository.listStored()) {
    const { templateId } = instance;
    const item = getItemDefinition(templateId);
    const plate = getArrayPlateDefinition(templateId);
    if (!item || !plate) {
      console.warn(`[WarehousePanelView] 阵盘实例缺少模板定义，已跳过: ${templateId}`);
      continue;
    }
    const { formationClass, durabilityMax } = plate;
    // An instance without a durability of its own counts as full, and 0 is used if the plate has
    // no maximum either. Fractions are cut off, so 79.6 and 79.2 both count as 79.
    const durability = Math.floor(instance.currentDurability ?? durabilityMax ?? 0);
    const wears = formationClass === 'sect';
    // Only sect plates are split by durability: two at 80 and one at 79 make two cards. Plates of
    // the other classes share one card per template.
    const id = `array_plate_group:${templateId}|${wears ? durability : 'full'}`;
    gather(entries, id, instance, () => ({
      ...startEntry(id, item),
      effect: `${FORMATION_CLASS_NAMES[formationClass]} · ${item.effect}`,
      arrayPlateClass: formationClass,
      durabilityText: wears && durabilityMax ? `${durability}/${durabilityMax}` : undefined,
      instanceSource: 'array_plate',
      instanceIds: [],
    }));
  }
}

/** Everything that lies in the warehouse: stacks, then weapons, then array plates. */
export function listWarehouseEntries(): WarehouseEntry[] {
  // A map keeps the order of insertion, so groups appear in the order of their first pieces. The
  // key prefixes keep weapons and plates apart in the one map.
  const groups = new Map<string, WarehouseEntry>();
  gatherWeapons(groups);
  gatherArrayPlates(groups);
  return [...listStacks(), ...groups.values()];
}

/** No item belongs to `artifact` yet, but the tab exists. */
export type WarehouseCategory = 'all' | 'artifact' | ItemKind;

export interface WarehouseFilter {
  category: WarehouseCategory;
  /** Applies only to array plates. */
  plateClass: FormationClass | 'all';
  grade: Grade | 'all';
  newOnly: boolean;
  search: string;
}

/**
 * The starting values let every entry pass. Each call makes a new object.
 */
export function createWarehouseFilter(): WarehouseFilter {
  return { category: 'all', plateClass: 'all', grade: 'all', newOnly: false, search: '' };
}

export function filterWarehouseEntries(
  entries: readonly WarehouseEntry[],
  { category, plateClass, grade, newOnly, search }: WarehouseFilter,
): WarehouseEntry[] {
  // The chosen plate class stays in the filter when the tab changes, so it has to be ignored on
  // other tabs or it would hide everything without a class.
  const wantedClass = category === 'array_plate' ? plateClass : 'all';
  // An entry has to meet all conditions. An empty search matches every name; otherwise the text
  // must occur in the name exactly as typed.
  return entries.filter(
    entry =>
      (category === 'all' || entry.kind === category) &&
      (wantedClass === 'all' || entry.arrayPlateClass === wantedClass) &&
      (grade === 'all' || entry.grade === grade) &&
      (!newOnly || entry.isNew) &&
      entry.name.includes(search),
  );
}

export const WAREHOUSE_CATEGORY_NAMES: Readonly<Record<WarehouseCategory, string>> = Object.freeze({
  all: '全部',
  equipment: '装备',
  artifact: '法宝',
  pill: '丹药',
  talisman: '符箓',
  array_plate: '阵盘',
  herb: '药材',
  ore: '矿石',
});

/** The text of an empty list. */
export function describeEmptyWarehouse(filter: WarehouseFilter): string {
  const { category, plateClass, grade, newOnly, search } = filter;
  const name = WAREHOUSE_CATEGORY_NAMES[category];
  // Comes first, because changing the other filters can't bring up anything on this tab.
  if (category === 'artifact') return `${name}库存尚未接入`;
  // Has to match the conditions of `filterWarehouseEntries`. A plate class left over on the herb
  // tab doesn't count, so an empty herb list reads "药材暂无库存".
  const isNarrowed =
    grade !== 'all' || newOnly || search !== '' || (category === 'array_plate' && plateClass !== 'all');
  return isNarrowed ? '没有符合条件的物品' : `${name}暂无库存`;
}
