import { isOneOf, isPlainObject } from '../../../base/fields';
import { isDisciplePortraitSetIdForGender } from '../../../members/generation/DisciplePortraits';
import { OPTIONAL_SECTIONS, SECTIONS } from '../sectionTable';
import { isMap, type MigrationRun, type Stored, setChanged } from './MigrationRun';

/** The founding choices from which the members are derived. They have no default, so a wrong one refuses the load. */
const SETUP_MODELS = {
  rulerName: '',
  sectName: '',
  spiritualRoot: '',
  talent: '',
  origin: '',
  pursuit: '',
  seed: 0,
};

/** Beyond this, adding a month or a spirit stone no longer changes a number. */
function isUsableNumber(value: unknown): value is number {
  return typeof value === 'number' && Math.abs(value) <= Number.MAX_SAFE_INTEGER;
}

/** A default can't tell whether a number or a text is optional, so null passes for those. */
function isSameKind(stored: unknown, model: unknown): boolean {
  if (Array.isArray(model)) return Array.isArray(stored);
  if (isPlainObject(model)) return isPlainObject(stored);
  if (model === null || model === undefined || stored === null) return true;
  return typeof model === 'number' ? isUsableNumber(stored) : typeof stored === typeof model;
}

/** Replaces whatever is of another kind than in the model, at any depth. What the model lacks is left as it is. */
function conform(run: MigrationRun, owner: Stored, key: string, model: Stored): void {
  const stored = owner[key];
  // A missing version marks an older format, which the section's owner upgrades.
  if (stored === undefined && /version$/i.test(key)) return;
  if (stored === undefined || !isSameKind(stored, model)) {
    setChanged(run, owner, key, model);
  } else if (isPlainObject(model)) {
    for (const field of Object.keys(model)) conform(run, stored, field, model[field]);
  } else if (Array.isArray(model)) {
    // A list may have become shorter than its default, so missing items are not added.
    for (const index of model.slice(0, stored.length).keys())
      conform(run, stored, String(index), model[index]);
  }
}

function assertSoundSetup(setup: Stored): void {
  for (const [field, model] of Object.entries(SETUP_MODELS)) {
    const value = setup?.[field];
    const isSound = value === undefined || (value !== null && isSameKind(value, model));
    if (!isSound) throw new Error(`setup.${field} is damaged`);
  }
}

/** No rule reads the tags, and the ruler's portrait tells the gender. */
function repairSetup(run: MigrationRun): void {
  const { setup, disciples } = run.save;
  if (!isMap(setup)) return;
  const { initialTags } = setup;
  if (initialTags !== undefined && !Array.isArray(initialTags)) setChanged(run, setup, 'initialTags', []);
  if (isOneOf(setup.rulerGender, [undefined, 'male', 'female'])) return;
  const portraits = [setup.rulerPortraitSetId, disciples?.[0]?.portraitSetId];
  const isFemale = portraits.some(id => isDisciplePortraitSetIdForGender('female', id));
  setChanged(run, setup, 'rulerGender', isFemale ? 'female' : 'male');
}

/**
 * Makes every section safe to read, including those that no migration step knows. A section with a `normalize` repairs
 * itself; any other is compared with its default. If that throws, the load is refused.
 */
export function repairShapes(run: MigrationRun): void {
  const { save } = run;
  assertSoundSetup(save.setup);
  repairSetup(run);
  const context = { setup: save.setup ?? null, month: run.month };
  for (const section of [...SECTIONS, ...OPTIONAL_SECTIONS]) {
    const { key, normalize } = section;
    if (save[key] === undefined) continue;
    if (!normalize) conform(run, save, key, section.create(context));
    else save[key] = normalize(isPlainObject(save[key]) ? save[key] : section.create(context), save);
  }
}
