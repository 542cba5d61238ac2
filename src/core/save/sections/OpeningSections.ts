/*
 * Holds the saved progress of the opening guide and the opening main quest, each with one factory
 * for a fresh start and one for a finished state. Progress is kept as the name of a step.
 */
import type { PeakId } from './SectSection';

/** How far the guide of the first months has come. */
export interface OpeningGuideState {
  version: number;
  step: string;
}

export interface OpeningMainQuestState {
  version: number;
  step: string;
  targetCandidateId: string | null;
  targetMemberRosterIndex: number | null;
  targetPeak: PeakId | null;
  readyToClaim: boolean;
  legacyRewardScriptureId: string | null;
  aidRequestTaskId: string | null;
  aidStarterMaterialsGranted: boolean;
  aidRequestCompleted: boolean;
  territoryCellCountAtChapterStart: number | null;
  rewardClaimed: boolean;
}

export function createInitialOpeningGuideState(): OpeningGuideState {
  return { version: 1, step: 'world_intro' };
}

export function createCompletedOpeningGuideState(): OpeningGuideState {
  return { version: 1, step: 'complete' };
}

export function createInitialOpeningMainQuestState(): OpeningMainQuestState {
  return {
    version: 1,
    step: 'locked',
    targetCandidateId: null,
    targetMemberRosterIndex: null,
    targetPeak: null,
    readyToClaim: false,
    legacyRewardScriptureId: null,
    aidRequestTaskId: null,
    aidStarterMaterialsGranted: false,
    aidRequestCompleted: false,
    territoryCellCountAtChapterStart: null,
    rewardClaimed: false,
  };
}

/**
 * The spread must come first, or it would put step back to 'locked' and rewardClaimed to false.
 * The other fields keep their starting values, so readyToClaim and aidRequestCompleted stay false
 * in a completed quest.
 */
export function createCompletedOpeningMainQuestState(): OpeningMainQuestState {
  return { ...createInitialOpeningMainQuestState(), step: 'complete', rewardClaimed: true };
}
