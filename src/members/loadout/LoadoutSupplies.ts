/*
 * Changes and checks the talisman and pill slots of one member without the player's hand. One path
 * fills free slots with the best usable stock. The other applies a member's supply plan slot by
 * slot, and slots under a plan rule are left to it alone. Both paths first ask
 * canAutoConfigureLoadout and equip through fillSlot, so stock and slots change together. The
 * matching rule is shared by the plan's application, the choice of substitutes and the shortage
 * message, so these agree on what counts as supplied.
 */
import { compareNames } from '../../base/collation';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition, type ItemDefinition } from '../../catalogs/items/ItemCatalog';
import { type FupuDefinition, getFupuDefinitionByProductId } from '../../catalogs/recipes/FupuCatalog';
import type { TalismanType } from '../../catalogs/recipes/rows/TalismanEffects';
import { canAutomaticallyUsePillGrade } from '../../growth/pills/pillUseRules';
import type { DeploymentSupplyRule } from '../../training/deployment/DeploymentPreset';
import { DianjiangPlatformRepository } from '../../training/deployment/DianjiangPlatformRepository';
import type { DiscipleRecord } from '../DiscipleRecord';
import { COMBAT_PILL_CATEGORIES, getCombatPillCategory } from './CombatPillTable';
import {
  canAutoConfigureLoadout,
  findSlotItem,
  getGradeRank,
  getSupplySlots,
  isTalismanUsableBy,
  isUsableInSlot,
  listSlotProductsBestFirst,
  type SupplySlotKind,
} from './LoadoutRules';

/** Moves one unlocked item from the warehouse into the slot. */
function fillSlot(member: DiscipleRecord, kind: SupplySlotKind, index: number, productId: string): boolean {
  // Stock is taken before the slot is written, so a failed removal returns false and leaves the
  // slot as it was.
  if (!InventoryRepository.remove(productId, 1, true)) return false;
  getSupplySlots(member, kind)[index] = productId;
  return true;
}

/** The first empty slot that the member's supply plan doesn't control, or -1. */
function findFreeSlot(member: DiscipleRecord, kind: SupplySlotKind): number {
  const plan = DianjiangPlatformRepository.getMemberSupplies(member.id)?.[kind];
  // A rule with a null product still counts as control, because the test is on the rule object and
  // not on its product. Without a plan, each empty slot is free.
  return getSupplySlots(member, kind).findIndex((productId, index) => !productId && !plan?.[index]);
}

/**
 * Built on first use and then kept, so later changes to the catalog would not show here.
 */
let talismans: readonly FupuDefinition[] | null = null;

function listTalismansBestFirst(): readonly FupuDefinition[] {
  // The empty array makes flatMap drop items without a definition, while the best-first order is
  // kept.
  talismans ??= listSlotProductsBestFirst('talisman').flatMap(
    item => getFupuDefinitionByProductId(item.id) ?? [],
  );
  return talismans;
}

function getCarriedTalismanTypes(member: DiscipleRecord): Set<TalismanType | undefined> {
  return new Set(member.equippedTalismanProductIds.map(id => getFupuDefinitionByProductId(id)?.talismanType));
}

/** Puts the best talisman in store of each wanted type that the member lacks into its free slots. */
export function fillEmptyTalismanSlots(
  member: DiscipleRecord,
  enabledTypes: ReadonlySet<TalismanType>,
): number {
  if (!canAutoConfigureLoadout(member)) return 0;
  const carried = getCarriedTalismanTypes(member);
  // Types in planned slots count as carried too, so a free slot doesn't get a second talisman of
  // the same type.
  const missing = new Set([...enabledTypes].filter(type => !carried.has(type)));
  let filled = 0;
  if (missing.size === 0 || findFreeSlot(member, 'talisman') < 0) return filled;
  for (const { productId, talismanType } of listTalismansBestFirst()) {
    // The list runs best first, so the first stocked talisman of a type wins. Once the type is
    // deleted from the missing set, its lower grades are skipped here.
    if (!missing.has(talismanType) || InventoryRepository.getAutoUsableQuantity(productId) === 0) continue;
    if (!isTalismanUsableBy(member, productId)) continue;
    // Looked up again on each pass, because the previous fill has taken the last free slot found.
    const index = findFreeSlot(member, 'talisman');
    if (index < 0) break;
    // After a failed removal the type stays missing, so the next best talisman of that type still
    // gets its turn.
    if (!fillSlot(member, 'talisman', index, productId)) continue;
    missing.delete(talismanType);
    filled++;
  }
  return filled;
}

/** Puts the best pill in store of each category that the member lacks into its free slots. */
export function fillEmptyCombatPillSlots(member: DiscipleRecord): number {
  if (!canAutoConfigureLoadout(member)) return 0;
  const carried = new Set(member.equippedPillProductIds.map(getCombatPillCategory));
  let filled = 0;
  // The order of categories decides who gets a slot when few are free: earlier categories are
  // served first, and the loop ends when no slot is left.
  for (const category of COMBAT_PILL_CATEGORIES) {
    if (carried.has(category)) continue;
    const index = findFreeSlot(member, 'pill');
    if (index < 0) break;
    const pill = listSlotProductsBestFirst('pill').find(
      ({ id, grade }) =>
        getCombatPillCategory(id) === category &&
        canAutomaticallyUsePillGrade(grade) &&
        InventoryRepository.getAutoUsableQuantity(id) > 0,
    );
    if (pill && fillSlot(member, 'pill', index, pill.id)) filled++;
  }
  return filled;
}

function isSameSupplyType(planned: ItemDefinition, carried: ItemDefinition, kind: SupplySlotKind): boolean {
  if (kind === 'pill') return getCombatPillCategory(planned.id) === getCombatPillCategory(carried.id);
  const typeOf = (item: ItemDefinition) => getFupuDefinitionByProductId(item.id)?.talismanType;
  return typeOf(planned) === typeOf(carried);
}

/** Whether a slot holds what the plan asks for. A substitute must be of the same type and of no higher grade. */
export function matchesDeploymentSupply(
  productId: string | null,
  rule: DeploymentSupplyRule,
  kind: SupplySlotKind,
  member: DiscipleRecord,
): boolean {
  // A rule without a product asks for an empty slot, so anything carried there is a mismatch.
  if (!rule.productId) return !productId;
  const planned = findSlotItem(rule.productId, kind, member);
  const carried = findSlotItem(productId, kind, member);
  if (!planned || !carried) return false;
  if (planned.id === carried.id) return true;
  return (
    rule.allowSubstitute &&
    getGradeRank(carried) <= getGradeRank(planned) &&
    isSameSupplyType(planned, carried, kind)
  );
}

/** The product in stock that the member should carry under this rule. */
function findSupply(rule: DeploymentSupplyRule, kind: SupplySlotKind, member: DiscipleRecord): string | null {
  const planned = findSlotItem(rule.productId, kind, member);
  if (!planned) return null;
  const isInStore = ({ id }: ItemDefinition) => InventoryRepository.getAutoUsableQuantity(id) > 0;
  // The planned product goes first; substitutes are tried only when it is out of stock and the
  // rule allows them.
  if (isInStore(planned)) return planned.id;
  if (!rule.allowSubstitute) return null;
  const substitute = listSlotProductsBestFirst(kind).find(
    item => isInStore(item) && matchesDeploymentSupply(item.id, rule, kind, member),
  );
  return substitute?.id ?? null;
}

/** Applies the supply plan: first returns mismatched items to the warehouse, then equips the planned ones. */
export function applyDeploymentSupplies(member: DiscipleRecord, kind: SupplySlotKind): number {
  if (!canAutoConfigureLoadout(member)) return 0;
  const plan = DianjiangPlatformRepository.getMemberSupplies(member.id)?.[kind];
  if (!plan) return 0;
  const slots = getSupplySlots(member, kind);
  let changes = 0;
  // All mismatches go back before anything is equipped. If slot 0 holds what slot 1 should have,
  // the first pass returns it and the second can put it into slot 1.
  for (const [index, rule] of plan.entries()) {
    const carried = slots[index];
    if (!rule || !carried) continue;
    const isPlannedInStore =
      !!rule.productId && InventoryRepository.getAutoUsableQuantity(rule.productId) > 0;
    // A substitute gives way only when the planned product is in store; otherwise it may stay if
    // it matches. For a rule that wants an empty slot this is true, but the match below fails and
    // the item goes back.
    const stays = carried === rule.productId || !isPlannedInStore;
    if (stays && matchesDeploymentSupply(carried, rule, kind, member)) continue;
    slots[index] = null;
    InventoryRepository.add(carried, 1, false);
    // Returning and equipping count separately, so replacing a substitute with the planned item
    // adds 2.
    changes++;
  }
  for (const [index, rule] of plan.entries()) {
    if (!rule || slots[index]) continue;
    const productId = findSupply(rule, kind, member);
    if (productId && fillSlot(member, kind, index, productId)) changes++;
  }
  return changes;
}

/** A message about the first slot that doesn't match the member's supply plan, or null. */
export function getDeploymentSupplyShortage(member: DiscipleRecord): string | null {
  const supplies = DianjiangPlatformRepository.getMemberSupplies(member.id);
  if (!supplies) return null;
  for (const kind of ['talisman', 'pill'] as const) {
    const slots = getSupplySlots(member, kind);
    // Slots without a rule can't cause a shortage. Talismans are checked before pills, and the
    // first mismatch ends the search.
    for (const [index, rule] of (supplies[kind] ?? []).entries()) {
      if (!rule || matchesDeploymentSupply(slots[index] ?? null, rule, kind, member)) continue;
      if (!rule.productId) return `${member.name}的指定空槽待调整`;
      return `${member.name}缺少${getItemDefinition(rule.productId)?.name ?? '指定物品'}`;
    }
  }
  return null;
}

/** Every product that a plan may name for the member, in stock or not, lowest grade first. */
export function listDeploymentSupplyProducts(kind: SupplySlotKind, member: DiscipleRecord): ItemDefinition[] {
  // The filter makes a new array, so sorting it doesn't reorder the best-first list.
  return listSlotProductsBestFirst(kind)
    .filter(item => isUsableInSlot(item.id, kind, member))
    .sort((a, b) => getGradeRank(a) - getGradeRank(b) || compareNames(a.name, b.name));
}
