/*
 * Runs the filter over the whole catalog and checks which kinds, attributes and order come
 * through. Entries at even positions are marked new, so the new-only choice has something to drop.
 * Each search starts from a fresh filter and overrides just the fields it names.
 */
import { expect, it } from 'vitest';
import { listScriptureCatalog } from '../../scriptures/ScriptureCatalog';
import { createScriptureFilter, filterScriptures, type ScriptureFilter } from './scriptureFilter';

const library = listScriptureCatalog().map((definition, index) => ({ definition, isNew: index % 2 === 0 }));

function find(filter: Partial<ScriptureFilter>) {
  return filterScriptures(library, { ...createScriptureFilter(), ...filter }).map(entry => entry.definition);
}

it('narrows by weapon only where there are weapons', () => {
  const swords = find({ weaponType: 'sword' });
  expect(new Set(swords.map(({ kind }) => kind))).toEqual(new Set(['shentong', 'qipu']));
  expect(swords.every(({ weaponType }) => weaponType === 'sword')).toBe(true);
  // This category has no weapon choice, so the sword is ignored and its 78 entries stay.
  expect(find({ category: 'danfang', weaponType: 'sword' })).toHaveLength(78);
});

it.each([
  ['universal', 'universal', null],
  ['metal', 'metal', 'metal'],
  ['wood', 'wood', null],
] as const)('finds for the attribute %s what its seekers can use', (attribute, gongfa, talisman) => {
  const found = find({ attribute });
  // Kinds without the field give undefined, which is dropped, while null stays because it stands
  // for having no attribute.
  const valuesOf = (pick: (scripture: (typeof found)[number]) => unknown) =>
    new Set(found.map(pick).filter(value => value !== undefined));
  expect(valuesOf(({ gongfaAttribute }) => gongfaAttribute)).toEqual(new Set([gongfa]));
  expect(valuesOf(({ fupuAttribute }) => fupuAttribute)).toEqual(new Set([talisman]));
  const roots = attribute === 'metal' ? ['metal', null] : [null];
  expect(valuesOf(({ shentongRootAttribute }) => shentongRootAttribute)).toEqual(new Set(roots));
  expect(found.some(({ kind }) => ['danfang', 'qipu', 'zhentu'].includes(kind))).toBe(false);
});

it('keeps the order of the catalog whatever narrows the list', () => {
  const found = find({ grade: 'dao', newOnly: true, search: '剑' });
  // Keeps the comparison below from passing on an empty or tiny result.
  expect(found.length).toBeGreaterThan(3);
  // The index counts positions in the full catalog, which repeats the rule that marked the entries
  // new.
  expect(found).toEqual(
    listScriptureCatalog().filter(
      ({ grade, name }, index) => grade === 'dao' && index % 2 === 0 && name.includes('剑'),
    ),
  );
});
