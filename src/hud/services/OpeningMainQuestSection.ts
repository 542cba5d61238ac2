import { SaveSection } from '../../core/save/SaveSection';
import type { ProfessionalPeakId } from '../../members/peaks';

/** In the order in which they are played. */
export const OPENING_MAIN_QUEST_STEPS = [
  'locked',
  'recruit_first_disciple',
  'inspect_first_disciple',
  'assign_first_disciple',
  'enable_peak_steward',
  'renew_legacy_dialogue',
  'renew_legacy',
  'aid_request_dialogue',
  'visit_task_hall',
  'inspect_aid_request',
  'fulfill_aid_request',
  'deliver_aid_request',
  'territory_expansion_dialogue',
  'claim_adjacent_territory',
  'cultivation_growth_dialogue',
  'reach_foundation',
  'cultivation_automation_dialogue',
  'enable_auto_cultivation_pills',
  'enable_auto_breakthrough',
  'complete',
] as const;
export type OpeningMainQuestStep = (typeof OPENING_MAIN_QUEST_STEPS)[number];

/** The first piece of work that the quest asks of the sect. */
export type LegacyActivity = 'alchemy' | 'refining' | 'talisman' | 'formation' | 'training' | 'herb_garden';

export interface OpeningMainQuestState {
  version: number;
  step: OpeningMainQuestStep;
  targetCandidateId: string | null;
  /** The recruited disciple, later the first member to reach Foundation. */
  targetMemberRosterIndex: number | null;
  targetPeak: ProfessionalPeakId | null;
  readyToClaim: boolean;
  /** The scripture granted by the `renew_legacy` step; it also decides what the aid request asks for. */
  legacyRewardScriptureId: string | null;
  aidRequestTaskId: string | null;
  aidStarterMaterialsGranted: boolean;
  aidRequestCompleted: boolean;
  territoryCellCountAtChapterStart: number | null;
  /** True only once the last reward of the whole quest is claimed. */
  rewardClaimed: boolean;
  /** Fixed when its starter materials are given, because the disciple it derives from may change or leave. */
  legacyActivity?: LegacyActivity;
  /** The furthest step whose reward was paid. A step that has to be done again pays nothing. */
  lastPaidStep?: OpeningMainQuestStep;
  /** The first month in which spent materials can be replaced again. */
  nextMaterialsAtMonth?: number;
}

/** Whether `step` is `other` or comes after it. */
export function hasReached(step: OpeningMainQuestStep, other: OpeningMainQuestStep): boolean {
  return OPENING_MAIN_QUEST_STEPS.indexOf(step) >= OPENING_MAIN_QUEST_STEPS.indexOf(other);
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

export function createCompletedOpeningMainQuestState(): OpeningMainQuestState {
  return { ...createInitialOpeningMainQuestState(), step: 'complete', rewardClaimed: true };
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    openingMainQuest: OpeningMainQuestState;
  }
}

export const openingMainQuestSection: SaveSection<'openingMainQuest', OpeningMainQuestState> =
  new SaveSection({
    key: 'openingMainQuest',
    create: createInitialOpeningMainQuestState,
  });
