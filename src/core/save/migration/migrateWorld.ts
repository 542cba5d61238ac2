import { isObject, readFields } from '../../../base/fields';
import { normalizeWorldBeastSpeciesInSave } from '../../../world/controllers/WorldLocalControllerRules';
import { WORLD_FIELDS } from '../../../world/WorldSection';
import { type MigrationRun, removeChanged, type Stored, setChanged } from './MigrationRun';

/** A field that is undefined counts as absent. */
function isSameData(a: Stored, b: Stored): boolean {
  if (a === b) return true;
  if (!isObject(a) || !isObject(b) || Array.isArray(a) !== Array.isArray(b)) return false;
  return Object.keys({ ...a, ...b }).every(key => isSameData(readFields(a)[key], readFields(b)[key]));
}

/**
 * Lets the owner of each field repair it. Whatever refers to a dropped record then finds its target gone, as it can in a
 * sound game.
 */
export function migrateWorld(run: MigrationRun): void {
  const { save, month, version } = run;
  save.world ??= {};
  const loaded = { world: { ...save.world }, month, version };
  for (const [field, { read }] of Object.entries(WORLD_FIELDS)) {
    const value = read(save.world[field], loaded);
    // A sound field stays the stored one, since a reader may give its records another order of fields.
    if (isSameData(save.world[field], value)) continue;
    if (value === undefined) removeChanged(run, save.world, field);
    else setChanged(run, save.world, field, value);
  }
  if (normalizeWorldBeastSpeciesInSave(save)) run.changed = true;
}
