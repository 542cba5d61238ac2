import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import type { OpeningMainQuestStep } from './OpeningMainQuestSection';
import { OpeningMainQuestService } from './OpeningMainQuestService';
import { replenishMaterials } from './quest/questMaterials';

/** Whether the player is being led, tap by tap, through the main quest's current step. It outlives scene changes. */
export class MainQuestGuide {
  /** Raised by every start and stop, so that readers can tell one run from the next. */
  static revision = 0;
  private static run: { step: OpeningMainQuestStep; save: GameSave | null } | null = null;

  /** Does nothing unless the quest has an open objective. */
  static start(): void {
    const view = OpeningMainQuestService.getView();
    if (!view || OpeningMainQuestService.isReadyToClaim()) return;
    replenishMaterials();
    this.run = { step: view.step, save: getCurrentSave() };
    this.revision++;
  }

  static stop(): void {
    this.run = null;
    this.revision++;
  }

  /** Ends the run when its objective is met, the step has changed or another game is loaded. */
  static isActive(): boolean {
    if (!this.run) return false;
    const { step, save } = this.run;
    const isOpen = step === OpeningMainQuestService.getStep() && !OpeningMainQuestService.isReadyToClaim();
    if (isOpen && save === getCurrentSave()) return true;
    this.stop();
    return false;
  }
}
