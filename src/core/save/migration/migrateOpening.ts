import { clamp } from '../../../base/rounding';
import {
  createCompletedOpeningGuideState,
  OPENING_GUIDE_STEPS,
} from '../../../hud/services/OpeningGuideSection';
import {
  createCompletedOpeningMainQuestState,
  OPENING_MAIN_QUEST_STEPS,
  type OpeningMainQuestStep,
} from '../../../hud/services/OpeningMainQuestSection';
import { PLAYER_INITIAL_ROSTER_VERSION } from '../saveVersions';
import { listOf, type MigrationRun, type Stored, setChanged } from './MigrationRun';

const RENAMED_PURSUITS: Readonly<Record<string, string>> = {
  cultivation: 'path_formation',
  worldly_influence: 'path_talisman',
};

export function migrateOpening(run: MigrationRun): void {
  const { save } = run;
  const guide = save.openingGuide;
  if (guide?.version !== 1 || !OPENING_GUIDE_STEPS.includes(guide.step)) {
    setChanged(run, save, 'openingGuide', createCompletedOpeningGuideState());
  }
  repairQuest(run);
  skipOpeningOfRunningGame(run);
  reopenQuestForLaterChapters(run);

  if (Number.isFinite(save.initialRosterVersion)) {
    const version = Math.floor(save.initialRosterVersion);
    save.initialRosterVersion = clamp(version, 1, PLAYER_INITIAL_ROSTER_VERSION);
  } else {
    setChanged(run, save, 'initialRosterVersion', 1);
  }
  if (save.setup && Object.hasOwn(RENAMED_PURSUITS, save.setup.pursuit)) {
    save.setup.pursuit = RENAMED_PURSUITS[save.setup.pursuit];
  }
}

function repairQuest(run: MigrationRun): void {
  const { save } = run;
  const stored = save.openingMainQuest;
  if (stored?.version !== 1 || !OPENING_MAIN_QUEST_STEPS.includes(stored.step)) {
    setChanged(run, save, 'openingMainQuest', createCompletedOpeningMainQuestState());
  }
  const quest = save.openingMainQuest;
  for (const flag of ['readyToClaim', 'aidStarterMaterialsGranted', 'aidRequestCompleted']) {
    if (typeof quest[flag] !== 'boolean') setChanged(run, quest, flag, false);
  }
  for (const field of ['legacyRewardScriptureId', 'aidRequestTaskId', 'territoryCellCountAtChapterStart']) {
    if (quest[field] === undefined) setChanged(run, quest, field, null);
  }
}

/** The guide holds the clock, so a game in which months have passed without it was saved before the guide existed. */
function skipOpeningOfRunningGame(run: MigrationRun): void {
  const { save, month } = run;
  if (month === 0 || save.openingGuide.step !== 'world_intro') return;
  setChanged(run, save, 'openingGuide', createCompletedOpeningGuideState());
  if (save.openingMainQuest.step === 'locked') {
    setChanged(run, save, 'openingMainQuest', createCompletedOpeningMainQuestState());
  }
}

/**
 * Chapters were added to the main quest over time. A save that finished an older version resumes at its first new
 * chapter.
 */
function reopenQuestForLaterChapters(run: MigrationRun): void {
  const { version, save } = run;
  const quest = save.openingMainQuest;
  const hasFinishedWithTarget =
    quest.step === 'complete' && quest.targetMemberRosterIndex !== null && quest.targetPeak !== null;

  if (version < 63 && hasFinishedWithTarget) {
    reopenAt(quest, 'aid_request_dialogue');
  } else if (version === 63 && hasFinishedWithTarget) {
    reopenAt(quest, 'territory_expansion_dialogue');
    const cellIds = new Set(listOf(save.world?.playerTerritoryCellIds));
    if (save.world?.playerStartCellId) cellIds.add(save.world.playerStartCellId);
    quest.territoryCellCountAtChapterStart = cellIds.size;
  } else if (version === 64 && hasFinishedWithTarget) {
    reopenAt(quest, 'cultivation_growth_dialogue');
  } else if (
    version === 65 &&
    (quest.step === 'enable_auto_cultivation_pills' || quest.step === 'enable_auto_breakthrough')
  ) {
    reopenAt(quest, 'reach_foundation');
  }
}

function reopenAt(quest: Stored, step: OpeningMainQuestStep): void {
  quest.readyToClaim = false;
  quest.rewardClaimed = false;
  quest.step = step;
}
