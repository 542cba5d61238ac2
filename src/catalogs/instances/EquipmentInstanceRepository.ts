import { readWhole } from '../../base/fields';
import { InventoryRepository } from '../items/InventoryRepository';
import { equipmentInstanceSection, normalizeWeapon, WEAPON_ID_PREFIX } from './EquipmentInstanceSection';
import {
  compareWeaponValue,
  type EquipmentInstance,
  isWeaponStored,
  parseWeaponWashAffix,
  type WeaponQuality,
} from './EquipmentInstanceTypes';
import { InstanceStore } from './InstanceStore';

export interface CreateEquipmentOptions {
  readonly quality?: WeaponQuality;
  readonly affixIds?: readonly string[];
  readonly crafterRosterIndex?: number | null;
  readonly craftedMonth?: number;
  /** Defaults to true. */
  readonly isNew?: boolean;
}

export interface EquipmentAssignment {
  readonly instanceId: string;
  readonly equippedByRosterIndex: number | null;
}

function isHolder(index: number | null): boolean {
  return index === null || readWhole(index, null) !== null;
}

const store = new InstanceStore<EquipmentInstance>({
  section: equipmentInstanceSection,
  idPrefix: WEAPON_ID_PREFIX,
  normalize: normalizeWeapon,
  copy: instance => ({ ...instance, affixIds: [...instance.affixIds] }),
  isStored: isWeaponStored,
  isTemplateLocked: productId => InventoryRepository.isLocked(productId),
  compareValue: compareWeaponValue,
});

/** The sect's weapons, one record per instance. `isWeaponStored` says which of them count as stored. */
export class EquipmentInstanceRepository {
  static onChanged(listener: () => void): () => void {
    return equipmentInstanceSection.onChanged(listener);
  }

  /** The listener is called when the set of stored weapons or a weapon's value changes. */
  static onStoredChanged(listener: () => void): () => void {
    return store.storedChanged.add(listener);
  }

  static listAll(): EquipmentInstance[] {
    return store.copies(store.all());
  }

  static listStored(): EquipmentInstance[] {
    return store.listStored();
  }

  static get(instanceId: string | null | undefined): EquipmentInstance | null {
    const instance = store.find(instanceId);
    return instance && store.copies([instance])[0];
  }

  /** Creates a stored weapon; null when the id is not a weapon. */
  static create(productId: string, options: CreateEquipmentOptions = {}): EquipmentInstance | null {
    return store.create({ isNew: true, ...options, templateId: productId });
  }

  static countStoredByTemplateId(productId: string, respectLock = false): number {
    return store.countStored(productId, respectLock);
  }

  /** The counts of all templates in one pass. */
  static countStoredByTemplate(): Map<string, number> {
    return store.countStoredByTemplate();
  }

  /** Takes the least valuable weapons, so that an order doesn't cost the sect its best or washed ones. */
  static takeStoredByTemplateId(productId: string, count: number, respectLock = false): EquipmentInstance[] {
    return store.takeStoredByTemplate(productId, count, respectLock);
  }

  static takeStoredByIds(instanceIds: readonly string[]): EquipmentInstance[] {
    return store.takeStoredByIds(instanceIds);
  }

  static restoreSnapshots(instances: readonly EquipmentInstance[]): void {
    store.restore(instances);
  }

  /** Equips a member with a weapon, or stores it. Any other weapon of that member must be unequipped first. */
  static setEquippedBy(instanceId: string, rosterIndex: number | null): boolean {
    const instance = store.find(instanceId);
    if (!instance || !isHolder(rosterIndex)) return false;
    const holder = readWhole(rosterIndex, null);
    if (instance.equippedByRosterIndex === holder) return true;
    if (holder !== null && instance.pendingAffixId) return false;
    if (holder !== null && store.all().some(other => other.equippedByRosterIndex === holder)) return false;
    instance.equippedByRosterIndex = holder;
    instance.isNew = false;
    store.commit();
    return true;
  }

  /** Changes several holders at once, so that two members can swap; all or nothing. */
  static applyAssignments(assignments: readonly EquipmentAssignment[]): boolean {
    const holders = new Map<string, number | null>();
    for (const { instanceId, equippedByRosterIndex } of assignments) {
      if (!store.find(instanceId) || !isHolder(equippedByRosterIndex)) return false;
      const holder = readWhole(equippedByRosterIndex, null);
      if (holders.has(instanceId) && holders.get(instanceId) !== holder) return false;
      holders.set(instanceId, holder);
    }
    const taken = new Set<number>();
    const moved: EquipmentInstance[] = [];
    for (const instance of store.all()) {
      const current = instance.equippedByRosterIndex;
      const assigned = holders.get(instance.instanceId);
      const holder = assigned === undefined ? current : assigned;
      if (holder !== current) moved.push(instance);
      if (holder === null) continue;
      if (taken.has(holder)) return false;
      taken.add(holder);
    }
    for (const instance of moved) {
      instance.equippedByRosterIndex = holders.get(instance.instanceId) ?? null;
      instance.isNew = false;
    }
    if (moved.length > 0) store.commit();
    return true;
  }

  static markSeen(instanceId: string): void {
    store.markSeen([instanceId]);
  }

  static markSeenMany(instanceIds: readonly string[]): void {
    store.markSeen(instanceIds);
  }

  /** Keeps the result of a paid wash with the weapon; null discards it. */
  static setPendingAffix(instanceId: string, affixId: string | null): boolean {
    const instance = store.find(instanceId);
    if (!instance) return false;
    if (affixId) instance.pendingAffixId = affixId;
    else delete instance.pendingAffixId;
    store.commit();
    return true;
  }

  /** Replaces the wash affix and keeps the other affixes. */
  static setWashAffix(instanceId: string, affixId: string): boolean {
    const instance = store.find(instanceId);
    if (!instance || !parseWeaponWashAffix(affixId)) return false;
    instance.affixIds = [...instance.affixIds.filter(id => !parseWeaponWashAffix(id)), affixId];
    delete instance.pendingAffixId;
    instance.isNew = false;
    store.commit();
    return true;
  }
}
