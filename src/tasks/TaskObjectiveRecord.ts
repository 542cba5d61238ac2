/*
 * Adds a table of commission objectives to the world state and defines how it is read back, with a
 * check on each entry's texts.
 */
import { shape, texts } from '../base/shapes';
import { ifMap, readEntries, type WorldFields } from '../world/WorldFields';
import type { TaskObjectiveKind } from './TaskEntry';

/** The objective of an escort, search or guard commission. */
export interface TaskObjectiveRecord {
  id: string;
  kind: TaskObjectiveKind;
  taskCleanupVersion: number;
  /** The publisher's cell. */
  sourceLocationId: string;
  sourceLocationName: string;
  locationId: string;
  locationName: string;
  destinationId?: string;
  destinationName?: string;
  targetName: string;
  /** A key of `world.wildNpcGroups`. */
  threatGroupId: string;
  createdAtMonth: number;
}

declare module '../world/WorldState' {
  interface WorldState {
    /**
     * Optional, so code that reads it must cope with a world that has no table yet.
     */
    taskObjectives?: Record<string, TaskObjectiveRecord>;
  }
}

/**
 * These four texts alone decide whether an entry is usable; `kind` and `threatGroupId` play no
 * part.
 */
const isUsableObjective = shape<TaskObjectiveRecord>(texts('id', 'locationId', 'locationName', 'targetName'));

export const taskObjectiveFields = {
  taskObjectives: { read: ifMap(readEntries(isUsableObjective)) },
} satisfies Partial<WorldFields>;
