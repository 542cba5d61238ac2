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
