/*
 * Joins a stored plate with its catalog template and diagram in one object, or gives null where
 * the plate can't serve the sect. Lookup by id and direct conversion share the same checks, so
 * both accept the same plates.
 */
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import type { ArrayPlateInstance } from '../../catalogs/instances/ArrayPlateInstanceTypes';
import { type ArrayPlateDefinition, getArrayPlateDefinition } from '../../catalogs/recipes/ArrayPlateCatalog';
import type { SectFormationType } from '../../catalogs/recipes/FormationTypes';
import { getZhentuDefinition, type ZhentuDefinition } from '../../catalogs/recipes/ZhentuCatalog';

/** A snapshot of a sect-class array plate, with its catalog entries. */
export interface SectPlate {
  readonly instance: ArrayPlateInstance;
  readonly template: ArrayPlateDefinition;
  readonly diagram: ZhentuDefinition;
  readonly type: SectFormationType;
  /**
   * Copied when the snapshot is made, with 0 for an instance that stores none, so later damage
   * doesn't show here.
   */
  readonly durability: number;
  readonly durabilityMax: number;
}

/** Null for a team plate or a fixed one. */
export function toSectPlate(instance: ArrayPlateInstance | null): SectPlate | null {
  const template = getArrayPlateDefinition(instance?.templateId);
  const diagram = getZhentuDefinition(template?.zhentuId);
  // A null instance passes the lookups above as undefined and is turned away here, as is a
  // template whose maximum durability is 0 or absent.
  if (!instance || !diagram || template?.formationClass !== 'sect' || !template.durabilityMax) return null;
  return {
    instance,
    template,
    diagram,
    type: template.formationType as SectFormationType,
    durability: instance.currentDurability ?? 0,
    durabilityMax: template.durabilityMax,
  };
}

export function findSectPlate(instanceId: string | null | undefined): SectPlate | null {
  return toSectPlate(ArrayPlateInstanceRepository.get(instanceId));
}
