/*
 * Lists what a member could put into a weapon, supply or art slot, with the effect text for each
 * choice, and explains why an art can't be used. Weapons come from stored instances and are merged
 * when identical; talismans and pills come from warehouse quantities. Arts come from the library
 * and pass through the same check that produces the reasons, so the list and the explanations
 * agree. Everything is read afresh on each call and nothing is changed.
 */
import { compareNames } from '../../base/collation';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import {
  applyWeaponQualityToAmpStats,
  describeWeaponWashAffix,
  WEAPON_QUALITY_ORDER,
  type WeaponQuality,
} from '../../catalogs/instances/EquipmentInstanceTypes';
import { describeWeaponEffect } from '../../catalogs/instances/WeaponAmpRules';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition, type ItemDefinition } from '../../catalogs/items/ItemCatalog';
import { getWeaponQipuByProductId } from '../../catalogs/recipes/WeaponQipuCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import {
  formatActiveShentongEffect,
  getActiveShentongDefinition,
  type ShentongDefinition,
} from '../../catalogs/shentong/ShentongCatalog';
import { WEAPON_TYPE_NAMES } from '../../catalogs/WeaponType';
import type { DiscipleRecord } from '../DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../stats/DiscipleEffectiveStats';
import { meetsShentongWudao } from '../techniques/ShentongRules';
import {
  compareBestFirst,
  getCarriedWeaponProductId,
  getGradeRank,
  isUsableInSlot,
  type LoadoutSlotKind,
  listSlotProductsBestFirst,
} from './LoadoutRules';

export interface LoadoutChoice {
  /** The instance id for a weapon, otherwise the product id. */
  readonly selectionId: string;
  readonly item: ItemDefinition;
  readonly quantity: number;
  readonly effect: string;
  /** Set, like the wash, only for weapons. */
  readonly quality?: WeaponQuality;
  readonly washEffect?: string;
}

export interface ShentongChoice {
  readonly definition: ShentongDefinition;
  readonly effect: string;
}

/** The stored products that fit a slot, best first. Includes locked items, since locks only restrict automation. */
export function listAvailableProducts(kind: LoadoutSlotKind, member?: DiscipleRecord): ItemDefinition[] {
  // Weapons are counted as instances, not stacks, so the products are derived from the stored
  // pieces, each template once. Ids without an item definition are dropped by the empty array.
  if (kind === 'weapon') {
    const templates = new Set(EquipmentInstanceRepository.listStored().map(piece => piece.templateId));
    return [...templates].flatMap(id => getItemDefinition(id) ?? []).sort(compareBestFirst);
  }
  return listSlotProductsBestFirst(kind).filter(
    item => InventoryRepository.getQuantity(item.id) > 0 && isUsableInSlot(item.id, kind, member),
  );
}

/** Identical weapon instances are merged into one choice. */
function listWeaponChoices(): LoadoutChoice[] {
  const groups = new Map<string, LoadoutChoice & { quantity: number; quality: WeaponQuality }>();
  for (const piece of EquipmentInstanceRepository.listStored()) {
    const item = getItemDefinition(piece.templateId);
    const recipe = getWeaponQipuByProductId(piece.templateId);
    if (!item || !recipe) continue;
    // Affixes are sorted in a copy, so pieces with the same affixes in a different order share a
    // group and the instance stays untouched.
    const key = [piece.templateId, piece.quality, ...[...piece.affixIds].sort()].join('|');
    const group = groups.get(key);
    if (group) {
      // The group keeps the id of the first piece met, so selecting a stack of three picks that
      // one instance.
      group.quantity++;
      continue;
    }
    const amp = applyWeaponQualityToAmpStats(recipe.ampStats, piece.quality);
    groups.set(key, {
      selectionId: piece.instanceId,
      item,
      quantity: 1,
      quality: piece.quality,
      effect: describeWeaponEffect(amp, recipe.attackSpeed),
      washEffect: describeWeaponWashAffix(piece.affixIds),
    });
  }
  // Grade outranks quality: a poor piece of a higher grade comes before a fine one of a lower
  // grade. Names decide only when both are equal.
  return [...groups.values()].sort(
    (a, b) =>
      getGradeRank(b.item) - getGradeRank(a.item) ||
      WEAPON_QUALITY_ORDER[b.quality] - WEAPON_QUALITY_ORDER[a.quality] ||
      compareNames(a.item.name, b.item.name),
  );
}

export function listAvailableChoices(kind: LoadoutSlotKind, member?: DiscipleRecord): LoadoutChoice[] {
  if (kind === 'weapon') return listWeaponChoices();
  return listAvailableProducts(kind, member).map(item => ({
    selectionId: item.id,
    item,
    quantity: InventoryRepository.getQuantity(item.id),
    effect: item.effect || '可配置至该随身槽位',
  }));
}

export function getEquippedActiveShentong(member: DiscipleRecord): ShentongDefinition | null {
  return getActiveShentongDefinition(member.equippedActiveShentongId);
}

/** Why the member cannot use the art (by default the equipped one), or null. */
export function getShentongUnavailableReason(
  member: DiscipleRecord,
  shentong: ShentongDefinition | null = getEquippedActiveShentong(member),
): string | null {
  // An id that no longer leads to a definition gets a reason, while an empty slot gets null. Null
  // therefore doesn't prove that an art is equipped.
  if (!shentong) return member.equippedActiveShentongId ? '神通定义已经失效' : null;
  // The checks run from the library to the weapon to the skill, and only the first obstacle is
  // reported. The type can be compared only once a weapon is known.
  if (!ScriptureRepository.has(shentong.id)) return '藏经阁尚未收录该神通';
  const weapon = getWeaponQipuByProductId(getCarriedWeaponProductId(member));
  if (!weapon) return '需要先装备对应类型的武器';
  if (weapon.weaponType !== shentong.weaponType) return '当前武器类型与神通不符';
  if (meetsShentongWudao(getEffectiveDiscipleSkill(member, 'wudao'), shentong)) return null;
  return `武道不足，需要达到${shentong.wudaoRequirement}`;
}

/** The arts that the sect's library holds, in its order. */
export function listCollectedShentong(): ShentongDefinition[] {
  return ScriptureRepository.listOfKind('shentong').flatMap(
    ({ id }) => getActiveShentongDefinition(id) ?? [],
  );
}

/** Why no art of the library suits the member: the one that comes closest, or the lack of any. */
export function getNoShentongReason(member: DiscipleRecord): string {
  // Call this only when no art suits. The last step reports a lack of wudao without testing for
  // it, having ruled out an empty library, a missing weapon and a wrong type.
  const collected = listCollectedShentong();
  if (collected.length === 0) return '藏经阁尚未收录任何神通';
  const weapon = getWeaponQipuByProductId(getCarriedWeaponProductId(member));
  if (!weapon) return '需要先装备武器：神通须与武器同类';
  const fitting = collected.filter(({ weaponType }) => weaponType === weapon.weaponType);
  if (fitting.length === 0) {
    const types = [...new Set(collected.map(({ weaponType }) => WEAPON_TYPE_NAMES[weaponType]))];
    return `所持武器为${WEAPON_TYPE_NAMES[weapon.weaponType]}，已收录的神通须用${types.join('、')}`;
  }
  // The easiest fitting art sets the goal: requirements of 120 and 80 give 80, and a missing one
  // counts as 0. The list can't be empty here, which would make the minimum infinite.
  const required = Math.min(...fitting.map(({ wudaoRequirement }) => wudaoRequirement ?? 0));
  // Rounded down, so that 79.6 against a requirement of 80 reads as 79 and not as a goal already
  // met.
  const wudao = Math.floor(getEffectiveDiscipleSkill(member, 'wudao'));
  return `武道不足：当前${wudao}，至少需要${required}`;
}

export function listAvailableShentongChoices(member: DiscipleRecord): ShentongChoice[] {
  // An art already equipped is listed too if it is still usable. Without a weapon the list is
  // empty, since every art then has a reason against it.
  return listCollectedShentong()
    .filter(shentong => getShentongUnavailableReason(member, shentong) === null)
    .sort(compareBestFirst)
    .map(definition => ({ definition, effect: formatActiveShentongEffect(definition) }));
}
