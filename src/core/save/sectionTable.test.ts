/*
 * Compares the two section tables with the `SaveSection` objects exported by the matching files
 * under `src`.
 */
import { expect, it } from 'vitest';
import { SaveSection } from './SaveSection';
import { OPTIONAL_SECTIONS, SECTIONS } from './sectionTable';

it('lists every declared section exactly once', () => {
  const modules = import.meta.glob<object>('../../**/*Section{,s}.ts', { eager: true });
  const declared = Object.values(modules)
    .flatMap(module => Object.values(module))
    .flatMap(value => (value instanceof SaveSection ? [value.key] : []));
  const listed = [...SECTIONS, ...OPTIONAL_SECTIONS].map(section => section.key);
  // Only `declared` loses its duplicates, so a section listed twice fails.
  expect(listed.sort()).toEqual([...new Set(declared)].sort());
});
