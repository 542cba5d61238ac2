/*
 * Defines the save section for array plates and repairs the records in it. Loaded data goes
 * through `normalizeInstances`, which hands entries to `normalizeArrayPlate`; the repository's
 * store uses the same function for a new plate, so fields left out at creation get their defaults
 * here. Grade and maximum durability come from the catalog template, not from the record.
 */
import { readNumber, readOneOf, readText, readWhole, type Unchecked } from '../../base/fields';
import { clamp, toWholeNumber } from '../../base/rounding';
import { SaveSection } from '../../core/save/SaveSection';
import { getArrayPlateDefinition } from '../recipes/ArrayPlateCatalog';
import type { ArrayPlateAssignmentKind, ArrayPlateInstance } from './ArrayPlateInstanceTypes';
import { type InstanceState, normalizeInstances } from './InstanceStore';

export type ArrayPlateInstanceState = InstanceState<ArrayPlateInstance>;

export const ARRAY_PLATE_ID_PREFIX = 'array_plate_instance_';

export function createInitialArrayPlateInstanceState(): ArrayPlateInstanceState {
  return { nextSerial: 1, instances: {} };
}

export const ASSIGNMENT_KINDS: readonly ArrayPlateAssignmentKind[] = ['team', 'sect', 'fixed_deploy'];

/**
 * A value that can't be read counts as full durability, so a new plate starts unworn. With a
 * maximum of 10, 7.9 becomes 7 and -2 becomes 0.
 */
export function toDurability(value: unknown, maximum: number): number {
  return clamp(Math.floor(readNumber(value, maximum)), 0, maximum);
}

export function normalizeArrayPlate(
  stored: Unchecked<ArrayPlateInstance>,
  instanceId: string,
): ArrayPlateInstance | null {
  const template = typeof stored.templateId === 'string' && getArrayPlateDefinition(stored.templateId);
  if (!template) return null;
  const kind = readOneOf(stored.assignmentKind, ASSIGNMENT_KINDS, null);
  const target = readText(stored.assignmentId, null);
  // Kind and target are kept only as a pair. The store tells a stored plate by `assignmentKind`
  // alone, so a kind without a target would leave the plate in use nowhere.
  const isAssigned = kind !== null && target !== null;
  const maximum = template.formationClass === 'sect' ? template.durabilityMax : null;
  return {
    instanceId,
    templateId: template.productId,
    grade: template.grade,
    currentDurability: maximum === null ? null : toDurability(stored.currentDurability, maximum),
    activatedOnce: template.formationClass === 'sect' && !!stored.activatedOnce,
    crafterRosterIndex: readWhole(stored.crafterRosterIndex, null),
    craftedMonth: toWholeNumber(stored.craftedMonth),
    assignmentKind: isAssigned ? kind : null,
    assignmentId: isAssigned ? target : null,
    isNew: !!stored.isNew,
  };
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    arrayPlateInstances: ArrayPlateInstanceState;
  }
}

export const arrayPlateInstanceSection: SaveSection<'arrayPlateInstances', ArrayPlateInstanceState> =
  new SaveSection({
    key: 'arrayPlateInstances',
    create: createInitialArrayPlateInstanceState,
    normalize: stored => normalizeInstances(stored, ARRAY_PLATE_ID_PREFIX, normalizeArrayPlate),
  });
