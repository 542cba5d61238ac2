import { Input } from '../../engine';
import { createCompletedOpeningGuideState } from '../../hud/services/OpeningGuideSection';
import {
  type OpeningMainQuestStep,
  openingMainQuestSection,
} from '../../hud/services/OpeningMainQuestSection';
import { OpeningMainQuestService } from '../../hud/services/OpeningMainQuestService';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { play } from '../engine';
import { startGame } from '../game';
import type { GameOptions } from '../headless';
import { readScreen } from '../screen';
import { revealLand } from '../tasks/board';
import { chooseNextTap } from './questPlayer';

/** Enough for the longest step, which may wait twenty years for the sect to grow. */
const MAX_TURNS_PER_STEP = 700;

/**
 * Plays on the real screens until the step is reached. Taps what the guide points at or the tracker names, and makes a
 * choice of its own only where the quest leaves it open.
 */
export async function playQuestTo(last: OpeningMainQuestStep, beforeTurn?: () => unknown): Promise<void> {
  let [step, turns] = [OpeningMainQuestService.getStep(), 0];
  while (step !== last) {
    if (++turns > MAX_TURNS_PER_STEP)
      throw new Error(`Stuck at ${step}. On screen: ${readScreen().join(' | ')}`);
    await beforeTurn?.();
    const place = chooseNextTap();
    if (place) {
      Input.press(place.x, place.y);
      Input.release(place.x, place.y);
    }
    await play();
    if (step !== OpeningMainQuestService.getStep()) [step, turns] = [OpeningMainQuestService.getStep(), 0];
  }
}

/** Starts a seated sect, without a scene, whose main quest has just begun. */
export async function startQuest(options: GameOptions = {}): Promise<void> {
  await startGame({
    land: true,
    opening: true,
    edit: save => {
      save.openingGuide = createCompletedOpeningGuideState();
    },
    ...options,
  });
  revealLand(1);
}

/** Claims and talks its way to a later step without doing what the steps ask, except for recruiting the disciple. */
export function skipQuestTo(last: OpeningMainQuestStep): void {
  while (OpeningMainQuestService.getStep() !== last) {
    const { state } = openingMainQuestSection;
    if (OpeningMainQuestService.finishActiveDialogue()) continue;
    if (state.targetCandidateId) ShanmenRepository.recruit(state.targetCandidateId);
    state.readyToClaim = true;
    OpeningMainQuestService.claimCurrentTaskReward();
  }
}
