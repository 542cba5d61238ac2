import type { GameSave } from '../../core/save/GameSave';
import { SaveSection } from '../../core/save/SaveSection';
import type { TrainingYears } from './DiscipleTrainingCatalog';
import { repairTrainingState } from './saving/repairTrainingState';
import type {
  TrainingDirection,
  TrainingGains,
  TrainingJourney,
  TrainingJourneyReport,
} from './TrainingJourney';

/** One member's totals over all journeys. */
export interface TrainingProgress {
  rosterIndex?: number;
  gained: TrainingGains;
  rareGained: TrainingGains;
  fractions: Record<string, number>;
  repetitions: Record<string, number>;
  /** Until then the member's bottleneck slowdown is halved. */
  insightUntilMonth: number;
  report?: TrainingJourneyReport;
}

export interface TrainingDispatchReport {
  total: number;
  started: number;
  skipped: number;
  cancelled: number;
  /** How many members were skipped, by the text of the reason. */
  reasons: Record<string, number>;
}

/** A batch of journeys that is still being planned. */
export interface TrainingDispatchQueue extends TrainingDispatchReport {
  memberIds: string[];
  /** Parallel to `memberIds`, to find the members again after a reload. */
  rosterIndices: (number | null)[];
  cursor: number;
  direction: TrainingDirection;
  years: TrainingYears;
  /** The journey number reserved for the member at `cursor`, so that planning again gives the same journey. */
  planningSequence?: number;
}

export interface TrainingState {
  /** By member id. */
  active: Record<string, TrainingJourney>;
  /** Journeys whose member was not found after a load, by journey id. They are kept but never advanced. */
  unresolvedActive?: Record<string, TrainingJourney>;
  /** By member id. */
  members: Record<string, TrainingProgress>;
  unresolvedMembers?: Record<string, TrainingProgress>;
  /** The month of the last encounter, by "memberId:forceId" and by force id alone. */
  relationCooldowns: Record<string, number>;
  sequence: number;
  dispatchQueue?: TrainingDispatchQueue;
  lastDispatchReport?: TrainingDispatchReport;
}

export function createTrainingSave(): TrainingState {
  return { active: {}, members: {}, relationCooldowns: {}, sequence: 1 };
}

/** Those without a member included: it may be found again. */
export function listJourneyIds({ training }: GameSave): string[] {
  const journeys = { ...training?.active, ...training?.unresolvedActive };
  return Object.values(journeys).map(({ id }) => id);
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    training?: TrainingState;
  }
}

/** Member ids in it may be those of an earlier load: read it through `TrainingRepository`, which corrects them. */
export const trainingSection: SaveSection<'training', TrainingState> = new SaveSection({
  key: 'training',
  create: createTrainingSave,
  normalize: stored => repairTrainingState(stored),
});
