import { isPlainObject, readRecord, readWhole, type Unchecked } from '../base/fields';
import { dropUnsoundFields, type Rule } from '../base/shapes';
import type { WorldState } from './WorldState';

/** The record that is being loaded. */
export interface LoadedWorld {
  /** As it was stored: any field may be missing or damaged. */
  readonly world: Unchecked<WorldState>;
  readonly month: number;
  /** The schema version that the record was written with. */
  readonly version: number;
}

type WorldField<Value> = {
  /**
   * Reads the field when a game is loaded. It repairs what it can, drops only what it can't, and leaves a sound value
   * unchanged. Here `undefined` is a field that the record lacks.
   */
  readonly read: (stored: unknown, loaded: LoadedWorld) => Value;
} & (undefined extends Value
  ? { readonly start?: never }
  : {
      /** The value in a new game, which gets a copy of it. An optional field is added later, by its owner. */
      readonly start: Value;
    });

/**
 * The fields of `save.world`. Each feature declares its own beside their types, where it also adds them to the
 * interface `WorldState`, and lists them in `WorldSection.ts`. `ForceDefenseDeployment.ts` is a short example.
 */
export type WorldFields = { readonly [Key in keyof WorldState]-?: WorldField<WorldState[Key]> };

/** Reads a map of records: drops the unusable ones, and of the others the optional fields that fail their rule. */
export function readEntries<Entry extends object>(
  isUsable: (entry: unknown) => entry is Entry,
  ...optionalFields: Rule<NoInfer<keyof Entry & string>>[]
) {
  return (stored: unknown): Record<string, Entry> =>
    readRecord(stored, entry =>
      isUsable(entry) ? dropUnsoundFields<Entry>({ ...entry }, ...optionalFields) : null,
    );
}

/** For an optional map: one that is absent stays so. */
export function ifMap<Value>(read: (stored: unknown) => Value) {
  return (stored: unknown): Value | undefined => (isPlainObject(stored) ? read(stored) : undefined);
}

/** For an optional value that its owner sets again when it is absent. */
export function ifSound<Value>(isSound: (stored: unknown) => stored is Value) {
  return (stored: unknown): Value | undefined => (isSound(stored) ? stored : undefined);
}

/** Reads the number of the next record, counted from 1. */
export function readSequence(stored: unknown): number {
  return readWhole(stored, 1, 1);
}
