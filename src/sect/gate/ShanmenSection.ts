import { isNumber, readFields, readList, readText, readWhole } from '../../base/fields';
import { SaveSection } from '../../core/save/SaveSection';
import type { DiscipleSkill } from '../../members/DiscipleTypes';
import { normalizeAutoRecruitSettings, type ShanmenAutoRecruitSettings } from './AutoRecruitRules';
import { type RecruitEntry, repairRecruitEntry } from './RecruitEntry';

/** The manual refreshes of a new game, and of each rewarded ad. */
export const SHANMEN_REFRESH_GRANT_SIZE = 30;

/** Holds no stats: they are regenerated from the seed, root and age. */
export interface RecruitCandidate {
  id: string;
  seed: number;
  spiritRootId: string;
  age: number;
  /** Set only for the opening guide's candidate: the skill raised to 100. */
  guidedSpecialty?: DiscipleSkill;
}

export interface ShanmenState {
  /** The year of the last batch of candidates; -1 before the first. */
  batchYear: number;
  /** The seed of the next candidate. */
  seedCounter: number;
  manualRefreshesRemaining: number;
  candidates: RecruitCandidate[];
  recruits: RecruitEntry[];
  autoRecruit: ShanmenAutoRecruitSettings;
  /** Unused: the gate's steward is stored in `sect.stewardPosts`. */
  stewardId: null;
}

export function createInitialShanmenState(): ShanmenState {
  return normalizeShanmenState({});
}

function readCandidate(stored: unknown): RecruitCandidate | null {
  const { id, seed, spiritRootId, age } = readFields<RecruitCandidate>(stored);
  const isValid = readText(id, null) && isNumber(seed) && typeof spiritRootId === 'string' && isNumber(age);
  return isValid ? (stored as RecruitCandidate) : null;
}

/** 0 for children and wandering cultivators, whose seeds don't come from the gate's counter. */
function readGateSeed(stored: unknown): number {
  const { seed, offspring, wanderingCultivator } = readFields<RecruitEntry>(stored);
  return offspring || wanderingCultivator ? 0 : readWhole(seed, 0);
}

function normalizeShanmenState(stored: unknown): ShanmenState {
  const fields = readFields<ShanmenState>(stored);
  const candidates = readList(fields.candidates, readCandidate);
  // Ids are made from seeds, so the counter must stay above every seed in use.
  let seedCounter = [...candidates.map(readGateSeed), ...readList(fields.recruits, readGateSeed)].reduce(
    (next, seed) => Math.max(next, seed + 1),
    readWhole(fields.seedCounter, 1, 1),
  );
  const recruits = readList(fields.recruits, entry => repairRecruitEntry(entry, () => seedCounter++));
  return {
    batchYear: readWhole(fields.batchYear, -1, Number.NEGATIVE_INFINITY),
    seedCounter,
    manualRefreshesRemaining: readWhole(fields.manualRefreshesRemaining, SHANMEN_REFRESH_GRANT_SIZE),
    candidates,
    recruits,
    autoRecruit: normalizeAutoRecruitSettings(fields.autoRecruit),
    stewardId: null,
  };
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    shanmen: ShanmenState;
  }
}

export const shanmenSection: SaveSection<'shanmen', ShanmenState> = new SaveSection({
  key: 'shanmen',
  create: createInitialShanmenState,
  normalize: normalizeShanmenState,
});
