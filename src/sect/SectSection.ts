/*
 * Describes the sect's part of the save and builds it for a new game. `createInitialSect` puts the
 * state together from the small factories above it, each of which returns a new object, so two
 * games never share a nested record. The section object at the end ties that factory to its key,
 * and the module declaration gives the same key its type in `GameSave`.
 */
import { SaveSection } from '../core/save/SaveSection';
import type { KunlunEdition } from '../events/tournament/KunlunEdition';
import type { CraftingPeakId, PeakId, ProfessionalPeakId } from '../members/peaks';
import { createInitialUnlockedPeaks } from './peaks/PeakUnlockRules';
import { DEFAULT_SECT_POLICY_ID } from './SectPolicyTable';

/**
 * Ten years. A new sect also takes this number as the month of its first review.
 */
export const DISCIPLE_IDENTITY_REVIEW_INTERVAL_MONTHS = 120;

export type PeakAutoCraftPriority = 'random' | 'high_grade' | 'low_stock';
/**
 * These names are keys of `stewardPosts` in stored games, so a renamed post would no longer find
 * its holder there.
 */
export type SectStewardPost = 'residence' | 'farmland' | 'shanmen' | 'task_hall';

/** Members are named by their stable roster index throughout. */
export interface SectState {
  level: number;
  unlockedPeaks: PeakId[];
  /**
   * Not typed as `SectPolicyId`, because a stored id may be unknown; `getSectPolicyDefinition`
   * then gives the default.
   */
  policyId: string;
  /**
   * In total months of game time. Null means never changed, and so no cooldown.
   */
  policyChangedAtMonth: number | null;
  sectMasterChangedAtMonth: number | null;
  /** Null while the office is vacant, as for the peak masters. */
  sectMasterRosterIndex: number | null;
  /**
   * A peak may have no entry at all, which is how a new sect starts; readers must treat that like
   * null.
   */
  peakMasterRosterIndexByPeak: Partial<Record<PeakId, number | null>>;
  peakStewardAuto: Record<ProfessionalPeakId, boolean>;
  nextDiscipleIdentityReviewAtMonth: number;
  discipleIdentityAutoMigrationVersion: number;
  peakAutoCraft: Record<CraftingPeakId, boolean>;
  peakAutoCraftPriority: Record<CraftingPeakId, PeakAutoCraftPriority>;
  /**
   * Roster indices, not member ids. Index 0 is valid, so an empty post must be recognised by null
   * and not by a falsy value.
   */
  stewardPosts: Record<SectStewardPost, number | null>;
  /** The members whose automatic work the player has paused. */
  memberAutonomyPaused?: Record<string, true>;
  /** The month in which the sect-wide cultivation boost ends. */
  cultivationBoostUntilMonth?: number;
  kunlunTournament?: KunlunEdition;
}

export function createInitialPeakStewardState(): SectState['peakStewardAuto'] {
  return { dan: false, wu: false, qi: false, fu: false, zhen: false };
}

export function createEnabledPeakStewardState(): SectState['peakStewardAuto'] {
  return { dan: true, wu: true, qi: true, fu: true, zhen: true };
}

/**
 * There is no `wu` here, as it isn't one of the crafting peaks.
 */
export function createInitialPeakAutoCraftState(): SectState['peakAutoCraft'] {
  return { dan: false, qi: false, fu: false, zhen: false };
}

export function createInitialPeakAutoCraftPriorityState(): SectState['peakAutoCraftPriority'] {
  return { dan: 'random', qi: 'random', fu: 'random', zhen: 'random' };
}

export function createInitialSectStewardState(): SectState['stewardPosts'] {
  return { residence: null, farmland: null, shanmen: null, task_hall: null };
}

/**
 * The office of sect master goes to roster index 0, so the first member on the roster must be the
 * one meant to lead. The pursuit affects nothing but the unlocked peaks.
 */
export function createInitialSect(pursuit: string | undefined): SectState {
  return {
    level: 1,
    unlockedPeaks: createInitialUnlockedPeaks(pursuit),
    policyId: DEFAULT_SECT_POLICY_ID,
    policyChangedAtMonth: null,
    sectMasterChangedAtMonth: null,
    sectMasterRosterIndex: 0,
    peakMasterRosterIndexByPeak: {},
    peakStewardAuto: createInitialPeakStewardState(),
    nextDiscipleIdentityReviewAtMonth: DISCIPLE_IDENTITY_REVIEW_INTERVAL_MONTHS,
    discipleIdentityAutoMigrationVersion: 1,
    peakAutoCraft: createInitialPeakAutoCraftState(),
    peakAutoCraftPriority: createInitialPeakAutoCraftPriorityState(),
    stewardPosts: createInitialSectStewardState(),
  };
}

declare module '../core/save/GameSave' {
  // Interface merging adds the property to the save's type only; the value comes from the section
  // below, so the two names must agree.
  interface GameSave {
    sect: SectState;
  }
}

/** Many services read this section straight from the record, so `migrateSect` repairs it while the game loads. */
export const sectSection: SaveSection<'sect', SectState> = new SaveSection({
  key: 'sect',
  create: ({ setup }) => createInitialSect(setup?.pursuit),
});
