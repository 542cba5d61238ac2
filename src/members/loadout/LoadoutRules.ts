import { compareNames } from '../../base/collation';
import { GRADES, type Grade } from '../../base/Grade';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import {
  getItemDefinition,
  type ItemDefinition,
  listItemDefinitions,
} from '../../catalogs/items/ItemCatalog';
import { getFupuDefinitionByProductId } from '../../catalogs/recipes/FupuCatalog';
import { getWeaponQipuByProductId } from '../../catalogs/recipes/WeaponQipuCatalog';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import { isGongfaAttributeCompatibleWithSpiritRoot } from '../cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { MEMBER_LOADOUT_SLOT_COUNT } from '../DiscipleTypes';
import { isFallen } from '../membership';
import { isAtHome } from '../whereabouts';
import { getCombatPillCategory } from './CombatPillTable';

/** The slot kinds that are filled from warehouse stacks. */
export type SupplySlotKind = 'talisman' | 'pill';
export type LoadoutSlotKind = 'weapon' | SupplySlotKind;

export function isLoadoutSlot(kind: LoadoutSlotKind, index: number): boolean {
  const count = kind === 'weapon' ? 1 : MEMBER_LOADOUT_SLOT_COUNT;
  return Number.isInteger(index) && index >= 0 && index < count;
}

/** Returns the member's live slot array, not a copy. */
export function getSupplySlots(member: DiscipleRecord, kind: SupplySlotKind): (string | null)[] {
  return kind === 'talisman' ? member.equippedTalismanProductIds : member.equippedPillProductIds;
}

export function getCarriedWeaponProductId(member: DiscipleRecord): string | null {
  const piece = EquipmentInstanceRepository.get(member.equippedWeaponInstanceId);
  return piece?.templateId ?? member.equippedWeaponProductId ?? null;
}

export function getSlotProductId(
  member: DiscipleRecord,
  kind: LoadoutSlotKind,
  index: number,
): string | null {
  if (!isLoadoutSlot(kind, index)) return null;
  return kind === 'weapon'
    ? getCarriedWeaponProductId(member)
    : (getSupplySlots(member, kind)[index] ?? null);
}

/** The id by which the member screen identifies a slot's content: the instance id for a weapon, else the product id. */
export function getSlotSelectionId(
  member: DiscipleRecord,
  kind: LoadoutSlotKind,
  index: number,
): string | null {
  if (kind !== 'weapon') return getSlotProductId(member, kind, index);
  return isLoadoutSlot(kind, index) ? (member.equippedWeaponInstanceId ?? null) : null;
}

export function fitsLoadoutSlot(item: ItemDefinition, kind: LoadoutSlotKind): boolean {
  if (kind === 'weapon') return item.kind === 'equipment' && getWeaponQipuByProductId(item.id) !== null;
  return item.kind === kind && (kind !== 'pill' || getCombatPillCategory(item.id) !== null);
}

/** A talisman bound to an attribute does nothing for a root that lacks it. */
export function isTalismanUsableBy(member: DiscipleRecord, productId: string): boolean {
  const recipe = getFupuDefinitionByProductId(productId);
  if (!recipe) return false;
  const { attribute } = recipe;
  return !attribute || isGongfaAttributeCompatibleWithSpiritRoot(member.spiritRootId, attribute);
}

export function isUsableInSlot(itemId: string, kind: LoadoutSlotKind, member?: DiscipleRecord): boolean {
  return kind !== 'talisman' || !member || isTalismanUsableBy(member, itemId);
}

/** The item, if it exists, fits the slot and is usable by the member. */
export function findSlotItem(
  productId: string | null | undefined,
  kind: LoadoutSlotKind,
  member: DiscipleRecord,
): ItemDefinition | null {
  const item = getItemDefinition(productId);
  return item && fitsLoadoutSlot(item, kind) && isUsableInSlot(item.id, kind, member) ? item : null;
}

interface Graded {
  readonly grade: Grade;
  readonly name: string;
}

export function getGradeRank(item: Pick<Graded, 'grade'>): number {
  return GRADES.indexOf(item.grade);
}

/** The sort order of all choices: highest grade first, then by name. */
export function compareBestFirst(a: Graded, b: Graded): number {
  return getGradeRank(b) - getGradeRank(a) || compareNames(a.name, b.name);
}

const productsByKind = new Map<SupplySlotKind, readonly ItemDefinition[]>();

/** Every product that fits the slots, best first. Sorted once, since one pass reads it for hundreds of members. */
export function listSlotProductsBestFirst(kind: SupplySlotKind): readonly ItemDefinition[] {
  let products = productsByKind.get(kind);
  if (!products) {
    products = listItemDefinitions()
      .filter(item => fitsLoadoutSlot(item, kind))
      .sort(compareBestFirst);
    productsByKind.set(kind, products);
  }
  return products;
}

/** Automation may change a loadout only while the member is alive, at home and without a task. */
export function canAutoConfigureLoadout(member: DiscipleRecord): boolean {
  if (isFallen(member) || member.status === 'out' || member.currentTask !== null) return false;
  // A load puts everybody at home until the land has loaded, so the location doesn't show who lives at a branch sect.
  const rosterIndex = DiscipleRepository.getStableIndexOf(member);
  return isAtHome(member) && !WorldTerritoryBuildingService.getBranchForMemberRosterIndex(rosterIndex);
}
