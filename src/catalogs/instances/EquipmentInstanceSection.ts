/*
 * Defines the save section for weapons: how a new game fills it and how loaded records are
 * repaired. Starting weapons are built as complete records, while loaded entries pass through
 * `normalizeWeapon`, which the repository's store also uses to make a new weapon from partial
 * fields. The grade comes from the catalog template, so a stored grade is ignored.
 */
import { readIds, readOneOf, readText, readWhole, type Unchecked } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { SaveSection } from '../../core/save/SaveSection';
import { collectStartingGrants } from '../../sect/StarterContent';
import { getWeaponQipuByProductId, type WeaponQipuDefinition } from '../recipes/WeaponQipuCatalog';
import { type EquipmentInstance, parseWeaponWashAffix, WEAPON_QUALITIES } from './EquipmentInstanceTypes';
import { type InstanceState, normalizeInstances } from './InstanceStore';

export type EquipmentInstanceState = InstanceState<EquipmentInstance>;

export const WEAPON_ID_PREFIX = 'weapon_instance_';

export function createInitialEquipmentInstanceState(): EquipmentInstanceState {
  return { nextSerial: 1, instances: {} };
}

function createStartingWeapons(weapons: readonly WeaponQipuDefinition[]): EquipmentInstanceState {
  const state = createInitialEquipmentInstanceState();
  for (const weapon of weapons) {
    // The serial is used, then advanced: two weapons get 1 and 2 and leave `nextSerial` at 3.
    const instanceId = WEAPON_ID_PREFIX + state.nextSerial++;
    state.instances[instanceId] = {
      instanceId,
      templateId: weapon.productId,
      grade: weapon.grade,
      quality: 'middle',
      affixIds: [],
      crafterRosterIndex: null,
      craftedMonth: 0,
      equippedByRosterIndex: null,
      isNew: false,
    };
  }
  return state;
}

export function normalizeWeapon(
  stored: Unchecked<EquipmentInstance>,
  instanceId: string,
): EquipmentInstance | null {
  const template = typeof stored.templateId === 'string' && getWeaponQipuByProductId(stored.templateId);
  if (!template) return null;
  const equippedByRosterIndex = readWhole(stored.equippedByRosterIndex, null);
  const pendingAffixId = readText(stored.pendingAffixId, undefined);
  // A waiting wash result survives only on a weapon without a holder, and only if its id parses.
  // `isWeaponStored` merely checks that a pending affix is present, so an unreadable one would
  // keep the weapon from being equipped or taken.
  const isPending = equippedByRosterIndex === null && !!parseWeaponWashAffix(pendingAffixId);
  return {
    instanceId,
    templateId: template.productId,
    grade: template.grade,
    quality: readOneOf(stored.quality, WEAPON_QUALITIES, 'middle'),
    affixIds: readIds(stored.affixIds),
    crafterRosterIndex: readWhole(stored.crafterRosterIndex, null),
    craftedMonth: toWholeNumber(stored.craftedMonth),
    equippedByRosterIndex,
    ...(isPending && { pendingAffixId }),
    isNew: !!stored.isNew,
  };
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    equipmentInstances: EquipmentInstanceState;
  }
}

export const equipmentInstanceSection: SaveSection<'equipmentInstances', EquipmentInstanceState> =
  new SaveSection({
    key: 'equipmentInstances',
    // Without a setup the section starts with no weapons and serial 1.
    create: ({ setup }) => createStartingWeapons(setup ? collectStartingGrants(setup).weapons : []),
    normalize: stored => normalizeInstances(stored, WEAPON_ID_PREFIX, normalizeWeapon),
  });
