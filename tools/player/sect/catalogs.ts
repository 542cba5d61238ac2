/*
 * Handles stored things without using them up: toggles the lock on an item, or looks at an item,
 * weapon or scripture still marked as new. The three looking moves share one builder and differ
 * only in their list and in the id they pass on.
 */
import { EquipmentInstanceRepository } from '../../../src/catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../../src/catalogs/items/InventoryRepository';
import { ScriptureRepository } from '../../../src/catalogs/scriptures/ScriptureRepository';
import { type Move, withOneOf } from '../Move';

/** Opens something that is marked as new, which removes the mark. */
function lookAtNew<Entry extends { isNew: boolean }>(
  name: string,
  list: () => Entry[],
  markSeen: (entry: Entry) => void,
): Move {
  // A function, because the list is needed twice: before the mark is removed and after.
  const listNew = () => list().filter(({ isNew }) => isNew);
  return {
    name,
    timesPerYear: 3,
    play: random => {
      const entries = listNew();
      return withOneOf(random, entries, entry => {
        // `markSeen` returns nothing to judge by, so success is read from the list: with 5 new
        // entries before, fewer than 5 must remain.
        markSeen(entry);
        return listNew().length < entries.length;
      });
    },
  };
}

export const CATALOG_MOVES: readonly Move[] = [
  {
    name: 'lock or unlock an item',
    timesPerYear: 2,
    play: random =>
      withOneOf(random, InventoryRepository.list(), ({ id }) =>
        InventoryRepository.setLocked(id, !InventoryRepository.isLocked(id)),
      ),
  },
  lookAtNew(
    'look at a new item',
    () => InventoryRepository.list(),
    ({ id }) => InventoryRepository.markSeen(id),
  ),
  lookAtNew(
    'look at a new weapon',
    () => EquipmentInstanceRepository.listStored(),
    ({ instanceId }) => EquipmentInstanceRepository.markSeen(instanceId),
  ),
  lookAtNew(
    'read a new scripture',
    () => ScriptureRepository.list(),
    ({ id }) => ScriptureRepository.markSeen(id),
  ),
];
