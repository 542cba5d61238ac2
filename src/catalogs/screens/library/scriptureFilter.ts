/*
 * Holds the choices that narrow the scripture list and applies them to its entries. An entry must
 * meet all the conditions at once, and those that pass keep their order. Weapon and attribute
 * choices count only in the categories that the two exported predicates name. A choice left over
 * from another category therefore stays in the filter without effect.
 */
import type { Grade } from '../../../base/Grade';
import { COMBAT_ATTRIBUTES } from '../../CombatAttribute';
import type { GongfaAttribute } from '../../gongfa/GongfaTypes';
import type { ScriptureDefinition, ScriptureKind } from '../../scriptures/ScriptureCatalog';
import type { ScriptureLibraryEntry } from '../../scriptures/ScriptureRepository';
import type { WeaponType } from '../../WeaponType';

export type ScriptureCategory = ScriptureKind | 'all';

export interface ScriptureFilter {
  category: ScriptureCategory;
  grade: Grade | 'all';
  weaponType: WeaponType | 'all';
  attribute: GongfaAttribute | 'all';
  newOnly: boolean;
  search: string;
}

export function createScriptureFilter(): ScriptureFilter {
  // A new object comes back from each call, so changing one filter leaves others alone.
  return { category: 'all', grade: 'all', weaponType: 'all', attribute: 'all', newOnly: false, search: '' };
}

/**
 * Under 'all' a weapon choice does apply, and it then drops the kinds that have no weapon.
 */
export function hasWeaponFilter(category: ScriptureCategory): boolean {
  return ['all', 'shentong', 'qipu'].includes(category);
}

export function hasAttributeFilter(category: ScriptureCategory): boolean {
  return ['all', 'gongfa', 'shentong', 'fupu'].includes(category);
}

/** Whether anything but the category narrows the list. */
export function isNarrowed(filter: ScriptureFilter): boolean {
  const { grade, weaponType, attribute, newOnly, search } = filter;
  return [grade, weaponType, attribute].some(choice => choice !== 'all') || newOnly || search !== '';
}

/** Combat arts and talismans without an attribute match every attribute filter. */
function suitsAttribute(scripture: ScriptureDefinition, attribute: GongfaAttribute): boolean {
  switch (scripture.kind) {
    case 'gongfa':
      return scripture.gongfaAttribute === attribute;
    case 'shentong':
      return scripture.shentongAffinityKind === 'universal' || scripture.shentongRootAttribute === attribute;
    // A talisman without an attribute passes for 'wood' or 'universal', which are not combat
    // attributes, but not for 'metal', which is one.
    case 'fupu':
      // A combat-attribute filter matches the talismans that have that attribute.
      return scripture.fupuAttribute === null
        ? !(COMBAT_ATTRIBUTES as readonly string[]).includes(attribute)
        : scripture.fupuAttribute === attribute;
    default:
      // With a particular attribute chosen under 'all', the remaining kinds disappear from the
      // list.
      return false;
  }
}

/** The entries that pass, in their order. */
export function filterScriptures<Entry extends Pick<ScriptureLibraryEntry, 'definition' | 'isNew'>>(
  entries: readonly Entry[],
  filter: ScriptureFilter,
): Entry[] {
  const { category, grade, newOnly, search } = filter;
  // The category 'danfang' with the weapon 'sword' becomes 'all' here, so the weapon test lets
  // those entries through.
  const weaponType = hasWeaponFilter(category) ? filter.weaponType : 'all';
  const attribute = hasAttributeFilter(category) ? filter.attribute : 'all';
  // The search is a case-sensitive substring match on the name alone.
  return entries.filter(
    ({ definition, isNew }) =>
      (category === 'all' || definition.kind === category) &&
      (grade === 'all' || definition.grade === grade) &&
      (weaponType === 'all' || definition.weaponType === weaponType) &&
      (attribute === 'all' || suitsAttribute(definition, attribute)) &&
      (!newOnly || isNew) &&
      definition.name.includes(search),
  );
}
