import { readFields, readIds, readList, readObject, readRecord, readWhole } from '../../base/fields';
import type { Grade } from '../../base/Grade';
import { toWholeNumber } from '../../base/rounding';

export type RareMaterialGrade = Extract<Grade, 'dao' | 'immortal'>;

/** The cells that yield rare materials, by cell id. */
export type RareSourceGrades = Record<string, RareMaterialGrade>;

/** A span of months whose finds are still to be rolled. The optional cursors let the work resume after a reload. */
export interface RareMaterialBatch {
  startMonth: number;
  /** Exclusive. */
  endMonth: number;
  cellIds: string[];
  /** Absent while the batch waits for the cell data. */
  sourceGrades?: RareSourceGrades;
  nextCellIndex?: number;
  nextMonth?: number;
  /** The counts won so far, by item id. */
  awards?: Record<string, number>;
}

export interface TerritoryRareMaterialState {
  queuedThroughMonth: number;
  pending: RareMaterialBatch[];
  nextBatchIndex?: number;
  sourceGrades?: RareSourceGrades;
}

export function isRareMaterialGrade(value: unknown): value is RareMaterialGrade {
  return value === 'dao' || value === 'immortal';
}

const readCursor = (value: unknown) => readWhole(value, undefined);

/** Grades with a damaged entry are dropped whole, so that they are looked up again. */
function readGrades(value: unknown): RareSourceGrades | undefined {
  const isSound = readFields(value) === value && Object.values(value).every(isRareMaterialGrade);
  return isSound ? (value as RareSourceGrades) : undefined;
}

function readBatch(stored: unknown): RareMaterialBatch {
  return readObject<RareMaterialBatch>(stored, {
    startMonth: toWholeNumber,
    endMonth: toWholeNumber,
    cellIds: readIds,
    sourceGrades: readGrades,
    nextCellIndex: readCursor,
    nextMonth: readCursor,
    awards: awards => (awards ? readRecord(awards, count => readWhole(count, null, 1)) : undefined),
  });
}

export function normalizeRareMaterialState(stored: unknown): TerritoryRareMaterialState {
  return readObject<TerritoryRareMaterialState>(stored, {
    queuedThroughMonth: toWholeNumber,
    pending: batches => readList(batches, readBatch),
    nextBatchIndex: readCursor,
    sourceGrades: readGrades,
  });
}
