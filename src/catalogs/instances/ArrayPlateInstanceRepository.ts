import { clamp } from '../../base/rounding';
import { InventoryRepository } from '../items/InventoryRepository';
import { type ArrayPlateDefinition, getArrayPlateDefinition } from '../recipes/ArrayPlateCatalog';
import {
  ARRAY_PLATE_ID_PREFIX,
  arrayPlateInstanceSection,
  normalizeArrayPlate,
} from './ArrayPlateInstanceSection';
import type { ArrayPlateAssignmentKind, ArrayPlateInstance } from './ArrayPlateInstanceTypes';
import { InstanceStore } from './InstanceStore';

export interface CreateArrayPlateOptions {
  readonly currentDurability?: number | null;
  readonly activatedOnce?: boolean;
  readonly crafterRosterIndex?: number | null;
  readonly craftedMonth?: number;
  /** Defaults to true. */
  readonly isNew?: boolean;
}

const store = new InstanceStore<ArrayPlateInstance>({
  section: arrayPlateInstanceSection,
  idPrefix: ARRAY_PLATE_ID_PREFIX,
  normalize: normalizeArrayPlate,
  copy: instance => ({ ...instance }),
  isStored: instance => instance.assignmentKind === null,
  isTemplateLocked: productId => InventoryRepository.isLocked(productId),
});

/** The instance and template of a sect plate, or null for any other id. */
function findSectPlate(
  instanceId: string,
): { plate: ArrayPlateInstance; template: ArrayPlateDefinition } | null {
  const plate = store.find(instanceId);
  const template = plate && getArrayPlateDefinition(plate.templateId);
  return plate && template?.formationClass === 'sect' ? { plate, template } : null;
}

/** The sect's array plates, one record per instance. An unassigned plate counts as stored. */
export class ArrayPlateInstanceRepository {
  static onChanged(listener: () => void): () => void {
    return arrayPlateInstanceSection.onChanged(listener);
  }

  static listAll(): ArrayPlateInstance[] {
    return store.copies(store.all());
  }

  static listStored(): ArrayPlateInstance[] {
    return store.listStored();
  }

  static get(instanceId: string | null | undefined): ArrayPlateInstance | null {
    const plate = store.find(instanceId);
    return plate && { ...plate };
  }

  /** Creates a stored plate; null when the id is not a plate. */
  static create(productId: string, options: CreateArrayPlateOptions = {}): ArrayPlateInstance | null {
    return store.create({ isNew: true, ...options, templateId: productId });
  }

  static countStoredByTemplateId(productId: string, respectLock = false): number {
    return store.countStored(productId, respectLock);
  }

  /** The counts of all templates in one pass. */
  static countStoredByTemplate(): Map<string, number> {
    return store.countStoredByTemplate();
  }

  static takeStoredByTemplateId(productId: string, count: number, respectLock = false): ArrayPlateInstance[] {
    return store.takeStoredByTemplate(productId, count, respectLock);
  }

  static takeStoredByIds(instanceIds: readonly string[]): ArrayPlateInstance[] {
    return store.takeStoredByIds(instanceIds);
  }

  static restoreSnapshots(instances: readonly ArrayPlateInstance[]): void {
    store.restore(instances);
  }

  /** Assigns a plate, or stores it when kind and target are both null. Each target takes only one plate. */
  static assign(
    instanceId: string,
    kind: ArrayPlateAssignmentKind | null,
    assignmentId: string | null,
  ): boolean {
    const plate = store.find(instanceId);
    if (!plate || (kind === null) !== (assignmentId === null) || assignmentId === '') return false;
    const isTaken = (other: ArrayPlateInstance) =>
      other !== plate && other.assignmentKind === kind && other.assignmentId === assignmentId;
    if (kind !== null && store.all().some(isTaken)) return false;
    plate.assignmentKind = kind;
    plate.assignmentId = assignmentId;
    plate.isNew = false;
    store.commit();
    return true;
  }

  static setSectDurability(instanceId: string, value: number): boolean {
    const found = findSectPlate(instanceId);
    if (!found?.template.durabilityMax || Number.isNaN(value)) return false;
    found.plate.currentDurability = clamp(Math.floor(value), 0, found.template.durabilityMax);
    store.commit();
    return true;
  }

  static setActivatedOnce(instanceId: string, value = true): boolean {
    const found = findSectPlate(instanceId);
    if (!found) return false;
    found.plate.activatedOnce = value;
    store.commit();
    return true;
  }

  /** Removes a plate even while it is assigned; the service that assigned it must clear its own reference. */
  static remove(instanceId: string): ArrayPlateInstance | null {
    return store.remove(instanceId);
  }

  static markSeenMany(instanceIds: readonly string[]): void {
    store.markSeen(instanceIds);
  }
}
