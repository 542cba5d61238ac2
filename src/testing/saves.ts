import { getCurrentSave } from '../core/save/currentSave';
import { serializeSaveText } from '../core/save/files/SaveText';
import type { GameSave } from '../core/save/GameSave';
import { GameSaveService } from '../core/save/GameSaveService';
import { createInitialGameSave } from '../core/save/newGame/createInitialGameSave';
import { RuntimeSaveSync } from '../core/save/RuntimeSaveSync';
import type { StartSetupRecord } from '../core/save/StartSetupData';
import { createCompletedOpeningGuideState } from '../hud/services/OpeningGuideSection';
import { createCompletedOpeningMainQuestState } from '../hud/services/OpeningMainQuestSection';
import { createTestSetup } from './createTestSetup';

export interface SaveOptions extends Partial<StartSetupRecord> {
  /** Whole months since the founding. */
  month?: number;
  sectLevel?: number;
  lingShi?: number;
  /** Leaves the opening guide and the main quest to be played; by default both are finished. */
  opening?: boolean;
  /** Edits the record before any repository reads it. */
  edit?: (save: GameSave) => void;
}

/** Finishes the opening guide and the main quest, without their rewards. */
export function skipOpening(save: GameSave): void {
  save.openingGuide = createCompletedOpeningGuideState();
  save.openingMainQuest = createCompletedOpeningMainQuestState();
}

/** The record of a new game in slot 1, without force rosters. */
export function createTestSave(options: SaveOptions = {}): GameSave {
  const { month, sectLevel, lingShi, opening, edit, ...choices } = options;
  const save = createInitialGameSave(createTestSetup(choices), 'slot_1');
  save.time.totalMonths = month ?? save.time.totalMonths;
  save.sect.level = sectLevel ?? save.sect.level;
  save.economy.lingShi = lingShi ?? save.economy.lingShi;
  if (!opening) skipOpening(save);
  edit?.(save);
  return save;
}

/** Makes a new record the current save and starts no service: enough for tests of rules and repositories. */
export function loadNewSave(options?: SaveOptions): GameSave {
  const save = createTestSave(options);
  GameSaveService.replaceCurrentSave(save);
  return save;
}

export function currentSave(): GameSave {
  const save = getCurrentSave();
  if (!save) throw new Error('No game is loaded.');
  return save;
}

/** The text that saving would write now. */
export function getSaveText(): string {
  RuntimeSaveSync.syncToCachedSave();
  return serializeSaveText(currentSave());
}

/** Replaces the current save by a JSON copy, so that every repository binds again. Runs no migration. */
export function reloadSave(edit?: (copy: GameSave) => void): GameSave {
  RuntimeSaveSync.syncToCachedSave();
  const copy: GameSave = JSON.parse(JSON.stringify(currentSave()));
  edit?.(copy);
  GameSaveService.replaceCurrentSave(copy);
  return copy;
}
