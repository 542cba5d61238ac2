import { toWholeNumber } from '../../../base/rounding';
import {
  createInitialEquipmentInstanceState,
  type EquipmentInstanceState,
} from '../../../catalogs/instances/EquipmentInstanceSection';
import type { EquipmentInstance } from '../../../catalogs/instances/EquipmentInstanceTypes';
import { getWeaponQipuByProductId } from '../../../catalogs/recipes/WeaponQipuCatalog';
import type { GameSave } from '../GameSave';
import type { Stored } from './MigrationRun';

function createInstance(
  state: EquipmentInstanceState,
  productId: string,
  holder: number | null,
  isNew: boolean,
): EquipmentInstance | null {
  const recipe = getWeaponQipuByProductId(productId);
  if (!recipe) return null;
  let serial = toWholeNumber(state.nextSerial, 1);
  while (state.instances[`weapon_instance_${serial}`]) serial++;
  const instance: EquipmentInstance = {
    instanceId: `weapon_instance_${serial}`,
    templateId: productId,
    grade: recipe.grade,
    quality: 'middle',
    affixIds: [],
    crafterRosterIndex: null,
    craftedMonth: 0,
    equippedByRosterIndex: holder,
    isNew,
  };
  state.instances[instance.instanceId] = instance;
  state.nextSerial = serial + 1;
  return instance;
}

/** Converts weapons from the item stacks of older saves to individual instances. Returns true when anything changed. */
export function migratePlayerWeaponInstances(save: GameSave): boolean {
  const state = (save.equipmentInstances ??= createInitialEquipmentInstanceState());
  const changes = [unpackWeaponStacks(save, state), bindHeldWeapons(save, state)];
  return changes.includes(true);
}

function unpackWeaponStacks(save: GameSave, state: EquipmentInstanceState): boolean {
  let changed = false;
  const items: Record<string, Stored> = save.warehouse.items ?? {};
  for (const [itemId, stack] of Object.entries(items)) {
    if (!getWeaponQipuByProductId(itemId)) continue;
    for (let left = toWholeNumber(stack.quantity); left > 0; left--) {
      createInstance(state, itemId, null, stack.isNew === true);
    }
    delete items[itemId];
    changed = true;
  }
  return changed;
}

/**
 * Members and weapons reference each other. On a conflict the member's reference wins, and the first member among
 * several.
 */
function bindHeldWeapons(save: GameSave, state: EquipmentInstanceState): boolean {
  let changed = false;
  const claimed = new Set<EquipmentInstance>();
  const set = (owner: Stored, field: string, value: unknown) => {
    if (owner[field] === value) return;
    owner[field] = value;
    changed = true;
  };

  for (const [key, entry] of Object.entries<Stored>(save.disciples)) {
    const holder = Number.isFinite(Number(key)) ? toWholeNumber(Number(key)) : null;
    const held = state.instances[entry.equippedWeaponInstanceId];
    if (held && holder !== null && !claimed.has(held) && getWeaponQipuByProductId(held.templateId)) {
      claimed.add(held);
      set(held, 'equippedByRosterIndex', holder);
      set(entry, 'equippedWeaponProductId', held.templateId);
      continue;
    }
    if (entry.equippedWeaponInstanceId) set(entry, 'equippedWeaponInstanceId', null);
    if (!entry.equippedWeaponProductId) continue;
    const created = createInstance(state, entry.equippedWeaponProductId, holder, false);
    if (!created) continue;
    claimed.add(created);
    set(entry, 'equippedWeaponInstanceId', created.instanceId);
  }
  for (const instance of Object.values(state.instances)) {
    if (!claimed.has(instance) && instance.equippedByRosterIndex !== undefined) {
      set(instance, 'equippedByRosterIndex', null);
    }
  }
  return changed;
}
