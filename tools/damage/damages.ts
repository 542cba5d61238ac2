import { fnv1a32, mulberry32, pickOne } from '../../src/base/random';
import type { Stored } from '../../src/core/save/migration/MigrationRun';
import { getEntryName, getValue, isContainer, type Path, type Place } from './places';

export interface Damage {
  readonly path: Path;
  readonly kind: Kind;
}

interface KindRow {
  fits(value: Stored): boolean;
  /** The damaged value; undefined removes the field. */
  change(value: Stored): unknown;
}

const always = () => true;
const isNumber = (value: unknown) => typeof value === 'number';
const isText = (value: unknown) => typeof value === 'string';
const isMap = (value: unknown) => isContainer(value) && !Array.isArray(value);

const KINDS = {
  missing: { fits: always, change: () => undefined },
  null: { fits: value => value !== null, change: () => null },
  text: { fits: value => !isText(value), change: () => 'text' },
  number: { fits: value => !isNumber(value), change: () => 7 },
  list: { fits: isMap, change: () => [] },
  map: { fits: value => !isMap(value), change: () => ({}) },
  negative: { fits: isNumber, change: value => -value - 3 },
  fractional: { fits: isNumber, change: value => value + 0.37 },
  huge: { fits: isNumber, change: () => 1e15 },
  'dangling index': { fits: isNumber, change: () => 9999 },
  'unknown id': { fits: isText, change: () => 'no_such_id' },
  'null item': { fits: Array.isArray, change: list => [null, ...list] },
  duplicate: { fits: value => Array.isArray(value) && value.length > 0, change: list => [...list, list[0]] },
  'unknown key': {
    fits: value => isMap(value) && Object.keys(value).length > 0,
    change: map => ({ ...map, no_such_id: Object.values(map)[0] }),
  },
} satisfies Record<string, KindRow>;

type Kind = keyof typeof KINDS;

/** A repair that drops an entry hides the other damages in it, so an entry gets only a few in one load. */
const MAX_PER_ENTRY = 3;
const MAX_PER_LOAD = 80;

export const describeDamage = ({ path, kind }: Damage) => `${path.join('.')}: ${kind}`;

export function applyDamages(record: Stored, damages: readonly Damage[]): void {
  for (const { path, kind } of damages) {
    const [owner, key] = [getValue(record, path.slice(0, -1)), path.at(-1)!];
    owner[key] = KINDS[kind].change(owner[key]);
  }
}

/**
 * A place gets one more kind of damage in each round, and a whole section gets every kind. The choice depends only on
 * the seed and the place, so a run of one section repeats its share of a full run.
 */
export function chooseDamages(record: Stored, place: Place, seed: number, rounds: number): Damage[] {
  const random = mulberry32(fnv1a32(`${seed}:${place.pattern}`));
  const kinds = (Object.keys(KINDS) as Kind[])
    .map(kind => ({ kind, order: random() }))
    .sort((a, b) => a.order - b.order);
  const damages = kinds.flatMap(({ kind }) => {
    const fitting = place.paths.filter(path => KINDS[kind].fits(getValue(record, path)));
    return fitting.length > 0 ? { kind, path: pickOne(random, fitting)! } : [];
  });
  return place.pattern === place.section ? damages : damages.slice(0, rounds);
}

/** Whether one path leads through the other. */
const overlap = (a: Path, b: Path) => a.every((key, depth) => depth >= b.length || key === b[depth]);

/** Shares the damages out among as few loads as keep them apart. */
export function packIntoLoads(damages: readonly Damage[]): Damage[][] {
  const loads: Damage[][] = [];
  for (const damage of damages) {
    const entry = getEntryName(damage.path);
    const hasRoom = (load: Damage[]) =>
      load.length < MAX_PER_LOAD &&
      !load.some(other => overlap(other.path, damage.path)) &&
      load.filter(other => getEntryName(other.path) === entry).length < MAX_PER_ENTRY;
    const load = loads.find(hasRoom);
    if (load) load.push(damage);
    else loads.push([damage]);
  }
  return loads;
}
