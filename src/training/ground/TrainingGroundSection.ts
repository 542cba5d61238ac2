/*
 * Defines what the save keeps about the training ground and repairs whatever is loaded. Records
 * and settings are rebuilt field by field, so the rest of the code can rely on whole, bounded
 * numbers and known peaks. The same cleaning of settings runs when the player changes them.
 */
import { isIndex, isNumber, readFields, readFlag, readList, readOneOf } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { SaveSection } from '../../core/save/SaveSection';
import type { PeakId } from '../../members/peaks';

/**
 * Stored progress stays below this: the twelfth month turns into a point.
 */
export const MONTHS_PER_POINT = 12;
/** In the order in which the screens list them. */
export const TRAINING_PEAKS: readonly PeakId[] = ['main', 'dan', 'qi', 'wu', 'zhen', 'fu'];

/** Kept after the member leaves, so that progress and the lifetime gain carry over. */
export interface TrainingGroundMemberRecord {
  /** Months trained toward the next point. */
  progressMonths: number;
  /**
   * A lifetime total, compared with the level's cap. It isn't reset on leaving, so only a higher
   * cap lets a finished member go on.
   */
  gainedWudao: number;
  /** The member holds a seat. */
  active: boolean;
  /** The last seat was assigned automatically. */
  automatic: boolean;
  /**
   * The month of the last entry; training credits no months before it. If it is missing, there is
   * no such limit.
   */
  enteredAtMonth?: number;
}

export interface TrainingGroundAutomaticSettings {
  enabled: boolean;
  peaks: PeakId[];
  order: 'wudao_high' | 'wudao_low';
  /** Seated first, but still only from the chosen peaks. */
  priorityRosterIndices: number[];
  /**
   * Grows when the player takes a member out of a seat. It binds automatic training only.
   */
  excludedRosterIndices: number[];
}

export interface TrainingGroundState {
  /** By stable roster index. */
  members: Record<string, TrainingGroundMemberRecord>;
  automatic: TrainingGroundAutomaticSettings;
}

/**
 * Builds new arrays on each call, so that no two states share a list that can be changed.
 */
export function createInitialTrainingGroundAutomaticSettings(): TrainingGroundAutomaticSettings {
  return {
    enabled: false,
    peaks: ['wu'],
    order: 'wudao_high',
    priorityRosterIndices: [],
    excludedRosterIndices: [],
  };
}

export function createInitialTrainingGroundState(): TrainingGroundState {
  return { members: {}, automatic: createInitialTrainingGroundAutomaticSettings() };
}

/**
 * Drops invalid entries and repeats, keeping the first of each: 3, 2, 2, 0.5 becomes 3, 2.
 */
function readIndices(stored: unknown): number[] {
  return [...new Set(readList(stored, index => (isIndex(index) ? index : null)))];
}

/** Returns a copy. An index that is in both lists counts as excluded. */
export function normalizeAutomaticSettings(stored: unknown): TrainingGroundAutomaticSettings {
  const fields = readFields<TrainingGroundAutomaticSettings>(stored);
  // The default peaks replace only a missing list. An empty one stays empty and seats nobody.
  const defaults = createInitialTrainingGroundAutomaticSettings();
  const excluded = readIndices(fields.excludedRosterIndices);
  return {
    enabled: readFlag(fields.enabled),
    peaks: Array.isArray(fields.peaks)
      ? [...new Set(readList(fields.peaks, peak => readOneOf(peak, TRAINING_PEAKS, null)))]
      : defaults.peaks,
    order: readOneOf(fields.order, ['wudao_low'], defaults.order),
    priorityRosterIndices: readIndices(fields.priorityRosterIndices).filter(
      index => !excluded.includes(index),
    ),
    excludedRosterIndices: excluded,
  };
}

/**
 * Progress is limited to 11, so a damaged value can't yield a point at once.
 */
function normalizeRecord(stored: unknown): TrainingGroundMemberRecord {
  const fields = readFields<TrainingGroundMemberRecord>(stored);
  return {
    progressMonths: Math.min(MONTHS_PER_POINT - 1, toWholeNumber(fields.progressMonths)),
    gainedWudao: toWholeNumber(fields.gainedWudao),
    active: readFlag(fields.active),
    automatic: readFlag(fields.automatic),
    ...(isNumber(fields.enteredAtMonth) && { enteredAtMonth: toWholeNumber(fields.enteredAtMonth) }),
  };
}

function normalize(stored: unknown): TrainingGroundState {
  const fields = readFields<TrainingGroundState>(stored);
  const members: TrainingGroundState['members'] = {};
  for (const [key, record] of Object.entries(readFields(fields.members))) {
    // Only keys made of digits can be roster indices; "-1" and "2.5" are skipped.
    if (record && /^\d+$/.test(key)) members[Number(key)] = normalizeRecord(record);
  }
  return { members, automatic: normalizeAutomaticSettings(fields.automatic) };
}

/**
 * Adds the section to the type of the save, under the same key that it is registered with below.
 */
declare module '../../core/save/GameSave' {
  interface GameSave {
    trainingGround: TrainingGroundState;
  }
}

export const trainingGroundSection: SaveSection<'trainingGround', TrainingGroundState> = new SaveSection({
  key: 'trainingGround',
  create: createInitialTrainingGroundState,
  normalize,
});
