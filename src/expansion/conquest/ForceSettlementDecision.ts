import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { ListenerSet } from '../../base/ListenerSet';
import { getCurrentSave } from '../../core/save/currentSave';
import { TaskRefreshService } from '../../tasks/TaskRefreshService';
import { isOwnCell } from '../../world/cells/cellLookup';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { WorldState } from '../../world/WorldState';
import { ForceSettlementService } from './ForceSettlementService';
import {
  type ForceSettlementChoice,
  type ForceSettlementPreview,
  type ForceSettlementResult,
  previewSettlement,
  settleForce,
} from './settleForce';

const settled = new ListenerSet<ForceSettlementResult>('ForceSettlementService');

/** Skips a headquarters that the sect has lost again meanwhile. */
function beginQueuedSettlement(world: WorldState): void {
  const queue = world.queuedForceSettlements ?? [];
  delete world.queuedForceSettlements;
  // The first one opens, and the others queue up behind it again.
  for (const { forceId, headquartersCellId, conquestTaskId } of queue) {
    if (!isOwnCell(headquartersCellId)) continue;
    ForceSettlementService.beginSettlement(forceId, headquartersCellId, conquestTaskId);
  }
}

/** The player's decision on a force whose headquarters the sect has captured. */
export class ForceSettlementDecision {
  /**
   * Called with every new land. A headquarters that the land doesn't know can't be settled and would hold back all later
   * decisions, so its force becomes independent again.
   */
  static ensureStarted(land: WorldMapCellData): void {
    const world = getCurrentSave()?.world;
    const pending = world?.pendingForceSettlement;
    if (!pending || land.getCellById(pending.headquartersCellId)) return;
    delete world.pendingForceSettlement;
    delete world.forceRuntimeById[pending.forceId];
    beginQueuedSettlement(world);
  }

  static onSettled(listener: (result: ForceSettlementResult) => void): () => void {
    return settled.add(listener);
  }

  /** Null when nothing is pending, and while the land isn't loaded. */
  static getPendingPreview(): ForceSettlementPreview | null {
    const pending = ForceSettlementService.getPendingSettlement();
    return pending && previewSettlement(pending);
  }

  /** Makes the captured force a vassal or destroys it, and recalls the teams that this leaves without a target. */
  static resolvePending(choice: ForceSettlementChoice): ActionResult<ForceSettlementResult> {
    const world = getCurrentSave()?.world;
    const pending = world?.pendingForceSettlement;
    const result = pending && settleForce(pending, choice);
    if (!result) return refuse('征服结算失败，请重新选择');
    beginQueuedSettlement(world);
    TaskRefreshService.notifyKnownSourcesChanged();
    settled.notify(result);
    return succeed(result);
  }
}
