import { SaveSection } from '../core/save/SaveSection';
import type { PeakId } from '../sect/SectSection';

/** Kept after the member leaves, so that progress and the lifetime gain carry over. */
export interface TrainingGroundMemberRecord {
  /** Months trained toward the next point. */
  progressMonths: number;
  gainedWudao: number;
  /** The member holds a seat. */
  active: boolean;
  /** The last seat was assigned automatically. */
  automatic?: boolean;
  enteredAtMonth?: number;
}

export interface TrainingGroundAutomaticSettings {
  enabled: boolean;
  peaks: PeakId[];
  order: 'wudao_high' | 'wudao_low';
  priorityRosterIndices: number[];
  excludedRosterIndices: number[];
}

export interface TrainingGroundState {
  /** By stable roster index. */
  members: Record<string, TrainingGroundMemberRecord>;
  automatic: TrainingGroundAutomaticSettings;
}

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

export const trainingGroundSection: SaveSection<'trainingGround', TrainingGroundState> = new SaveSection({
  key: 'trainingGround',
  create: createInitialTrainingGroundState,
});
