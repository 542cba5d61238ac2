import { SaveSection } from '../../core/save/SaveSection';
import type { SpiritRootGrade } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleCoreStat, DiscipleSkill } from '../../members/DiscipleTypes';
import type { RecruitEntry } from './RecruitEntry';

/** Holds no stats: they are regenerated from the seed, root and age. */
export interface RecruitCandidate {
  id: string;
  seed: number;
  spiritRootId: string;
  age: number;
  /** Set only for the opening guide's candidate: the skill raised to 100. */
  guidedSpecialty?: DiscipleSkill;
}

export interface ShanmenAutoRecruitSettings {
  enabled: boolean;
  keepEnabledWithoutFilters: boolean;
  /** An empty list accepts every grade. */
  spiritRootGrades: SpiritRootGrade[];
  attributeMinimums: Partial<Record<DiscipleCoreStat, number>>;
  skillMinimums: Partial<Record<DiscipleSkill, number>>;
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

export function createInitialShanmenAutoRecruitSettings(): ShanmenAutoRecruitSettings {
  return {
    enabled: false,
    keepEnabledWithoutFilters: false,
    spiritRootGrades: [],
    attributeMinimums: {},
    skillMinimums: {},
  };
}

export function createInitialShanmenState(): ShanmenState {
  return {
    batchYear: -1,
    seedCounter: 1,
    manualRefreshesRemaining: 30,
    candidates: [],
    recruits: [],
    autoRecruit: createInitialShanmenAutoRecruitSettings(),
    stewardId: null,
  };
}

export const shanmenSection: SaveSection<'shanmen', ShanmenState> = new SaveSection({
  key: 'shanmen',
  create: createInitialShanmenState,
});
