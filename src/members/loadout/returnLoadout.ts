/*
 * Empties a member's loadout, handing the weapon back to the instance repository and the talismans
 * and pills to the inventory.
 */
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import type { DiscipleRecord } from '../DiscipleRecord';
import { createEmptyLoadoutSlots } from '../DiscipleTypes';

/** Moves everything that a member carries to the stores. Returns false, with no change, if the weapon is unknown. */
export function returnLoadout(member: DiscipleRecord): boolean {
  const instanceId = member.equippedWeaponInstanceId;
  // Comes first because it is the one step that can fail, while the member is still untouched.
  if (instanceId && !EquipmentInstanceRepository.setEquippedBy(instanceId, null)) return false;
  // Copied before the slots are replaced below, or the items would be lost.
  const carried = [...member.equippedTalismanProductIds, ...member.equippedPillProductIds];
  member.equippedWeaponProductId = null;
  member.equippedWeaponInstanceId = null;
  member.equippedActiveShentongId = null;
  member.equippedTalismanProductIds = createEmptyLoadoutSlots();
  member.equippedPillProductIds = createEmptyLoadoutSlots();
  for (const productId of carried) if (productId) InventoryRepository.add(productId, 1, false);
  return true;
}
