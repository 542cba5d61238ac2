import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import type { Facility } from './Facility';
import type { WorkSlot } from './WorkSlot';

const NAMES_SHOWN = 4;

/** The names of the materials for want of which the slot waits. Empty when it waits for something else. */
function listMissingMaterials(facility: Facility, slot: WorkSlot): string[] {
  const recipe = facility.getRecipe(slot);
  if (!recipe || slot.continuousWaitReason !== facility.description.start.refusals.materials(recipe))
    return [];
  return recipe.materials
    .filter(({ itemId, count }) => !InventoryRepository.has(itemId, count))
    .map(({ itemId }) => getItemDefinition(itemId)!.name);
}

/** One line for all the slots, which names the materials that are missing. */
export function describeCauses(facility: Facility, slots: readonly WorkSlot[]): string {
  const names = new Set<string>();
  const reasons = new Set<string>();
  for (const slot of slots) {
    const missing = listMissingMaterials(facility, slot);
    for (const name of missing) names.add(name);
    if (missing.length === 0) reasons.add(slot.continuousWaitReason!);
  }
  const shown = [...names].slice(0, NAMES_SHOWN).join('、') + (names.size > NAMES_SHOWN ? '等' : '');
  return [...(shown ? [`${shown}不足`] : []), ...reasons].join('；');
}
