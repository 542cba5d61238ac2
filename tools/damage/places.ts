import type { Stored } from '../../src/core/save/migration/MigrationRun';

export type Path = readonly string[];

/** A field of the record's type, such as `world.npcWars.*.status`, and where one record holds it. */
export interface Place {
  readonly pattern: string;
  readonly section: string;
  readonly paths: Path[];
}

/** Fields are in camel case; any other key is an id or an index. */
const FIELD_NAME = /^[a-z][a-zA-Z]*$/;
/** Enough to spread the damages of one load over several entries. */
const MAX_PATHS = 40;

export const isContainer = (value: unknown): value is Record<string, Stored> =>
  typeof value === 'object' && value !== null;

export function getValue(record: Stored, path: Path): Stored {
  return path.reduce((owner, key) => owner[key], record);
}

/** Every place of these sections, with the sections themselves. */
export function listPlaces(record: Stored, sections: readonly string[]): Place[] {
  const places = new Map<string, Place>();
  const visit = (value: Stored, path: Path, pattern: string): void => {
    const place = places.get(pattern) ?? { pattern, section: path[0], paths: [] };
    places.set(pattern, place);
    if (place.paths.length < MAX_PATHS) place.paths.push(path);
    for (const key of isContainer(value) ? Object.keys(value) : []) {
      visit(value[key], [...path, key], `${pattern}.${FIELD_NAME.test(key) ? key : '*'}`);
    }
  };
  for (const section of sections) if (section in record) visit(record[section], [section], section);
  return [...places.values()];
}

/** The path up to the first entry of a list or map, or up to a section's field: what a repair may drop as a whole. */
export function getEntryName(path: Path): string {
  const entry = path.findIndex(key => !FIELD_NAME.test(key));
  return path.slice(0, entry < 0 ? 2 : entry + 1).join('.');
}
