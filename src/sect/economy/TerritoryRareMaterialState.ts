import type { Grade } from '../../base/Grade';

export type RareMaterialGrade = Extract<Grade, 'dao' | 'immortal'>;

/** A span of months whose finds are still to be rolled. The optional cursors let the work resume after a reload. */
export interface RareMaterialBatch {
  startMonth: number;
  endMonth: number;
  cellIds: string[];
  /** By cell id. */
  sourceGrades?: Record<string, RareMaterialGrade>;
  nextCellIndex?: number;
  nextMonth?: number;
  /** The counts won so far, by item id. */
  awards?: Record<string, number>;
}

export interface TerritoryRareMaterialState {
  queuedThroughMonth: number;
  pending: RareMaterialBatch[];
  nextBatchIndex?: number;
  /** The territory's cells that yield rare materials, by cell id. */
  sourceGrades?: Record<string, RareMaterialGrade>;
}
