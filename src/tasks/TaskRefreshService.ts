import { once } from '../base/once';
import { GameTimeService } from '../core/time/GameTimeService';
import { runStepsInSettlement } from '../core/time/runStepsInSettlement';
import { finishSteps } from '../core/time/steps';
import { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { getBoardLand } from './board/BoardLand';
import { batchCombatGroupCleanup, cleanupUnreferencedTaskCombatGroups } from './board/cleanup';
import { postOpeningAidRequest } from './board/openingAid';
import { isRefillDue, refreshCurrentYearSteps } from './board/refill';
import { sanitizeActiveProhibitedItemRewards } from './board/rewardPlans';
import {
  getTaskBoardCapacity,
  removeExpiredAndInvalidBoardEntries,
  removeObsoleteBoardEntries,
  trimBoardToCapacity,
} from './board/withdrawals';
import type { BoardTaskEntry } from './TaskEntry';

/** `months` is how many months have begun since the board was last looked at, counting the present one. */
function reconcileAndRefresh(months = 1): void {
  const land = getBoardLand();
  if (land) {
    removeExpiredAndInvalidBoardEntries(land);
    trimBoardToCapacity();
  }
  cleanupUnreferencedTaskCombatGroups();
  if (!land || !isRefillDue(months)) return;
  // Generating the enemies takes several frames' worth of work.
  const refill = refreshCurrentYearSteps(land);
  if (GameTimeService.isMonthSettlementInProgress()) runStepsInSettlement(refill, 'TaskBoardRefill');
  else finishSteps(refill);
}

/** Keeps the commission board: refills it every January and withdraws the offers that no longer hold. */
export class TaskRefreshService {
  private static readonly listen = once(() => {
    GameTimeService.onMonthPassed(reconcileAndRefresh, 'TaskRefreshService');
    WorldMapCellData.onSharedReady(() => reconcileAndRefresh());
  });

  static ensureStarted(): void {
    sanitizeActiveProhibitedItemRewards();
    removeObsoleteBoardEntries();
    TaskRefreshService.listen();
    reconcileAndRefresh();
  }

  /** Call after anything that can change who publishes or whether an offer still holds: favour, owners, known land. */
  static notifyKnownSourcesChanged(): void {
    reconcileAndRefresh();
  }

  static getTaskBoardCapacity(): number {
    return getTaskBoardCapacity();
  }

  /**
   * Posts the main quest's request from the nearest publisher, or returns the one that is on the board. A delivery asks
   * for the product of `recipeId`. Null while a team is out on it, or when nobody can post it.
   */
  static createOpeningAidRequest(prototypeId: string, recipeId: string | null): BoardTaskEntry | null {
    TaskRefreshService.ensureStarted();
    return postOpeningAidRequest(prototypeId, recipeId);
  }

  static cleanupUnreferencedTaskCombatGroups(): void {
    cleanupUnreferencedTaskCombatGroups();
  }

  static batchCombatGroupCleanup<Result>(work: () => Result): Result {
    return batchCombatGroupCleanup(work);
  }
}
