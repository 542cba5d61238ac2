import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { runStepsInSettlement } from '../../core/time/runStepsInSettlement';
import type { Steps } from '../../core/time/steps';
import { OpeningMainQuestService } from '../../hud/services/OpeningMainQuestService';
import { SectStewardService } from '../../sect/SectStewardService';
import { TaskRepository } from '../TaskRepository';
import { type Commit, type PassScope, runStewardPass } from './stewardPass';

/** Collects the requests for a pass in one game and serves them one after the other. */
export class StewardDesk {
  private readonly requests = new Set<PassScope>();
  private isServing = false;
  private isCommitting = false;

  constructor(private readonly save: GameSave | null) {}

  /** The steward's own changes ask for nothing, or it would keep waking itself. */
  request(scope: PassScope): void {
    if (this.isCommitting || !this.isOpen()) return;
    this.requests.add(scope);
    if (this.isServing) return;
    this.isServing = true;
    runStepsInSettlement(this.serve(), 'TaskAutoDispatchBatch');
  }

  private isOpen(): boolean {
    return (
      this.save === getCurrentSave() &&
      TaskRepository.isAutoDispatchEnabled() &&
      SectStewardService.hasActiveSteward('task_hall') &&
      OpeningMainQuestService.areRoutineCommissionsUnlocked()
    );
  }

  private readonly commit: Commit = (action, failureText) => {
    this.isCommitting = true;
    try {
      return action().ok;
    } catch (error) {
      console.error(`[TaskAutoDispatchService] ${failureText}`, error);
      return false;
    } finally {
      this.isCommitting = false;
    }
  };

  private *serve(): Steps<void> {
    try {
      while (this.requests.size > 0 && this.isOpen()) {
        const scope = this.requests.has('everything') ? 'everything' : 'deliveries';
        this.requests.clear();
        for (const _ of runStewardPass(scope, this.commit)) {
          yield;
          // The plans may be out of date now, so a fresh pass takes over.
          if (this.requests.has('everything') || !this.isOpen()) break;
        }
      }
    } catch (error) {
      console.warn('[TaskAutoDispatchService] 本批自动派遣中止，保留已完成任务，下次事件重试', error);
    } finally {
      this.requests.clear();
      this.isServing = false;
    }
  }
}
