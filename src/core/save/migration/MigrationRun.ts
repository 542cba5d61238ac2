import { isObject } from '../../../base/fields';

/** A part of a stored record before it has been checked: it may hold anything. */
// biome-ignore lint/suspicious/noExplicitAny: older and damaged records have no shape that a type could promise
export type Stored = any;

/** One pass over one record, shared by all of its steps. */
export interface MigrationRun {
  save: Stored;
  slotId: string;
  /** The schema version that the record was written with; 0 when it has none. */
  version: number;
  /** The record's current month. */
  month: number;
  /** Set by every change that should reach storage. */
  changed: boolean;
}

export function isMap(value: unknown): value is Record<string, Stored> {
  return isObject(value);
}

export function listOf(value: unknown): Stored[] {
  return Array.isArray(value) ? value : [];
}

export function setChanged(run: MigrationRun, owner: Stored, field: string, value: unknown): void {
  owner[field] = value;
  run.changed = true;
}

export function removeChanged(run: MigrationRun, owner: Stored, field: string): void {
  delete owner[field];
  run.changed = true;
}

/** Every battle fighter, group member or controller member carries the person as `disciple`. */
export function listWorldMemberRecords(world: Stored): Stored[] {
  const groups = Object.values<Stored>(isMap(world.wildNpcGroups) ? world.wildNpcGroups : {});
  const controllers = Object.values<Stored>(isMap(world.localControllers) ? world.localControllers : {});
  return [
    ...groups.flatMap(group => listOf(group?.members)),
    ...controllers.flatMap(controller => listOf(controller?.members)),
    ...controllers.flatMap(controller => listOf(controller?.fallenMembers).map(fallen => fallen?.member)),
  ]
    .map(member => member?.disciple)
    .filter(isMap);
}
