/*
 * Tests the entries of the world, and the sect's tournament, against their shapes and takes out
 * those that fail. Two local helpers do all the writing: one removes a field or map entry, the
 * other puts a filtered list in place of the old one. Both mark the run as changed only if they
 * act.
 */
import { isPlainObject, readFields, readIds } from '../../../base/fields';
import { maybe, type Test } from '../../../base/shapes';
import { isUsableEdition } from '../../../events/tournament/isUsableEdition';
import { type MigrationRun, removeChanged, type Stored, setChanged } from './MigrationRun';
import {
  isUsableBeastTide,
  isUsableRosterMember,
  WORLD_MAP_ENTRIES,
  WORLD_OPTIONAL_FIELDS,
} from './worldShapes';

const ID_LISTS = [
  'revealedCellIds',
  'scoutedCellIds',
  'playerTerritoryCellIds',
  'pendingExplorationScoutOriginIds',
  'knownForceIds',
];

/**
 * Removes the wars, caves, people and other records of the world that can't be used. Whatever refers to one then finds
 * its target gone, as it can in a sound game.
 */
export function dropDamagedEntries(run: MigrationRun): void {
  const { world, sect } = run.save;
  const dropUnless = (owner: Stored, field: string, test: Test) => {
    if (!test(owner[field])) removeChanged(run, owner, field);
  };
  const replaceList = (owner: Stored, field: string, kept: unknown[]) => {
    // Filtering can only shorten a list, so an equal length means nothing was lost and the old
    // array stays.
    if (!Array.isArray(owner[field]) || kept.length < owner[field].length)
      setChanged(run, owner, field, kept);
  };

  for (const field of ID_LISTS) if (field in world) replaceList(world, field, readIds(world[field]));
  for (const [field, test] of Object.entries(WORLD_OPTIONAL_FIELDS)) dropUnless(world, field, maybe(test));
  for (const [field, test] of Object.entries({ ...WORLD_MAP_ENTRIES, forceRosters: Array.isArray })) {
    // The map itself is tested before its entries. A text would otherwise offer its characters as
    // keys.
    dropUnless(world, field, map => map === undefined || isPlainObject(map));
    for (const key of Object.keys(world[field] ?? {})) dropUnless(world[field], key, test);
  }
  for (const [forceId, roster] of Object.entries<unknown[]>(world.forceRosters ?? {})) {
    // Calling filter works here because the loop above has removed each roster that is no array.
    replaceList(world.forceRosters, forceId, roster.filter(isUsableRosterMember));
  }
  dropUnless(readFields(world.beastTide), 'activeEvent', maybe(isUsableBeastTide));
  dropUnless(sect, 'kunlunTournament', maybe(isUsableEdition));
}
