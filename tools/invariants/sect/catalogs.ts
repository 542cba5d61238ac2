/*
 * Checks that what the sect owns is known to the catalogs and stored consistently: stacked goods,
 * weapons, array plates and scriptures. Weapons and plates are single instances, so both first go
 * through checkInstances and then get the rules of their own kind. Scriptures are kept as lists of
 * ids with separate copy counts, which have to match.
 */
import { getItemDefinition } from '../../../src/catalogs/items/ItemCatalog';
import { getScriptureDefinition } from '../../../src/catalogs/scriptures/ScriptureCatalog';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { type Invariant, isWhole, requireAll, requireUnique } from '../Invariant';

/**
 * Shared by weapons and array plates. The kind has to equal the one in the item catalog, so a
 * template that is unknown or belongs to another kind of item fails.
 */
function* checkInstances(
  state: { nextSerial: number; instances: Record<string, { instanceId: string; templateId: string }> },
  kind: string,
) {
  for (const [id, instance] of Object.entries(state.instances)) {
    // The serial is the run of digits at the end of the id: an id ending in 12 needs a nextSerial
    // of at least 13, or a later instance could get the same id. An id without such digits counts
    // as 0.
    yield* requireAll(instance, {
      'it is stored under its own id': instance.instanceId === id,
      'its template is in the catalog': getItemDefinition(instance.templateId)?.kind === kind,
      'its serial will not be given out again': Number(/\d+$/.exec(id)?.[0] ?? 0) < state.nextSerial,
    });
  }
}

export const CATALOG_INVARIANTS: readonly Invariant[] = [
  {
    name: 'warehouse stacks',
    *check({ warehouse }) {
      for (const [id, stack] of Object.entries(warehouse.items)) {
        yield* requireAll(
          { id, ...stack },
          {
            'the item is in the catalog': getItemDefinition(id) !== null,
            'the quantity is a whole number above 0': isWhole(stack.quantity, 1),
          },
        );
      }
    },
  },
  {
    name: 'weapons',
    *check({ equipmentInstances }) {
      yield* checkInstances(equipmentInstances, 'equipment');
      for (const weapon of Object.values(equipmentInstances.instances)) {
        // Null means that nobody carries the weapon. Roster index 0 is a real owner, so the test
        // must be for null and not for a falsy value.
        if (weapon.equippedByRosterIndex === null) continue;
        const owner = DiscipleRepository.getByRosterIndex(weapon.equippedByRosterIndex);
        // Follows the link from the weapon back through its owner. An owner who is not found gives
        // undefined here and fails too.
        yield* requireAll(weapon, {
          'its owner carries it': owner?.equippedWeaponInstanceId === weapon.instanceId,
        });
      }
    },
  },
  {
    name: 'array plates',
    *check({ arrayPlateInstances }) {
      yield* checkInstances(arrayPlateInstances, 'array_plate');
      for (const plate of Object.values(arrayPlateInstances.instances)) {
        // Kind and id must be both null or both set. A plate without a stored durability counts as
        // 0 and passes.
        yield* requireAll(plate, {
          'an assignment has both a kind and an id':
            (plate.assignmentKind === null) === (plate.assignmentId === null),
          'durability is not negative': (plate.currentDurability ?? 0) >= 0,
        });
      }
    },
  },
  {
    name: 'scripture library',
    *check({ scriptures }) {
      yield* requireUnique(scriptures.collectedIds, 'scripture', id => id);
      for (const id of scriptures.collectedIds) {
        // Without a stored count this is undefined, which fails the rule of at least one copy
        // below.
        const copies = scriptures.copyCounts?.[id];
        yield* requireAll(
          { id, copies },
          {
            'the scripture is in the catalog': getScriptureDefinition(id) !== null,
            'there is at least one copy': isWhole(copies, 1),
          },
        );
      }
      for (const id of scriptures.unseenIds) {
        yield* requireAll(id, { 'an unseen scripture is collected': scriptures.collectedIds.includes(id) });
      }
    },
  },
];
