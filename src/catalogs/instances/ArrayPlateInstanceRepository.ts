import { toWholeNumber } from '../../base/rounding';
import { GameSaveService } from '../../core/save/GameSaveService';
import { InventoryRepository } from '../items/InventoryRepository';
import { type ArrayPlateDefinition, getArrayPlateDefinition } from '../recipes/ArrayPlateCatalog';
import type {
  ArrayPlateAssignmentKind,
  ArrayPlateInstance,
  ArrayPlateInstanceState,
} from './ArrayPlateInstanceTypes';
import { InstanceStore, type StoredFields, toIndexOrNull } from './InstanceStore';

export interface CreateArrayPlateOptions {
  readonly currentDurability?: number | null;
  readonly activatedOnce?: boolean;
  readonly crafterRosterIndex?: number | null;
  readonly craftedMonth?: number;
  /** True unless said otherwise. */
  readonly isNew?: boolean;
}

const ASSIGNMENT_KINDS: readonly unknown[] = ['team', 'sect', 'fixed_deploy'];

function toDurability(value: unknown, maximum: number): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) return maximum;
  return Math.min(maximum, Math.max(0, Math.floor(value)));
}

function normalize(stored: StoredFields<ArrayPlateInstance>, instanceId: string): ArrayPlateInstance | null {
  const template = typeof stored.templateId === 'string' && getArrayPlateDefinition(stored.templateId);
  if (!template) return null;
  const { assignmentKind: kind, assignmentId: target } = stored;
  const isAssigned = ASSIGNMENT_KINDS.includes(kind) && typeof target === 'string' && target !== '';
  const maximum = template.formationClass === 'sect' ? template.durabilityMax : null;
  return {
    instanceId,
    templateId: template.productId,
    grade: template.grade,
    currentDurability: maximum === null ? null : toDurability(stored.currentDurability, maximum),
    activatedOnce: template.formationClass === 'sect' && !!stored.activatedOnce,
    crafterRosterIndex: toIndexOrNull(stored.crafterRosterIndex),
    craftedMonth: toWholeNumber(stored.craftedMonth),
    assignmentKind: isAssigned ? (kind as ArrayPlateAssignmentKind) : null,
    assignmentId: isAssigned ? target : null,
    isNew: !!stored.isNew,
  };
}

const store = new InstanceStore<ArrayPlateInstance>({
  owner: 'ArrayPlateInstanceRepository',
  section: 'arrayPlateInstances',
  idPrefix: 'array_plate_instance_',
  getSave: () => GameSaveService.getCachedCurrentSave(),
  normalize,
  copy: instance => ({ ...instance }),
  isStored: instance => instance.assignmentKind === null,
  isTemplateLocked: productId => InventoryRepository.isLocked(productId),
});

/** The record and the template of a plate that can guard the sect, or none. */
function findSectPlate(
  instanceId: string,
): { plate: ArrayPlateInstance; template: ArrayPlateDefinition } | null {
  const plate = store.find(instanceId);
  const template = plate && getArrayPlateDefinition(plate.templateId);
  return plate && template?.formationClass === 'sect' ? { plate, template } : null;
}

/** Every array plate of the sect, one record a piece. A plate in use nowhere is stored. */
export class ArrayPlateInstanceRepository {
  static ensureInitialized(): void {
    store.bind();
  }

  static onChanged(listener: () => void): () => void {
    return store.changed.add(listener);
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

  /** A new stored plate, or none when the id names no plate. */
  static create(productId: string, options: CreateArrayPlateOptions = {}): ArrayPlateInstance | null {
    const { currentDurability, activatedOnce, crafterRosterIndex, craftedMonth, isNew } = options;
    return store.create({
      templateId: productId,
      currentDurability,
      activatedOnce,
      crafterRosterIndex,
      craftedMonth,
      isNew: isNew !== false,
    });
  }

  static countStoredByTemplateId(productId: string, respectLock = false): number {
    return store.countStored(productId, respectLock);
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

  /** Puts a plate to use, or stores it when both are none. A place takes one plate only. */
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
    found.plate.currentDurability = Math.min(found.template.durabilityMax, Math.max(0, Math.floor(value)));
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

  /** Removes a plate whatever it is used for; who assigned it clears its own reference. */
  static remove(instanceId: string): ArrayPlateInstance | null {
    return store.remove(instanceId);
  }

  static markSeenMany(instanceIds: readonly string[]): void {
    store.markSeen(instanceIds);
  }

  static toSaveStateIfBound(): ArrayPlateInstanceState | null {
    return store.toSaveStateIfBound();
  }
}
