// Not built yet: settling a captured force as a vassal or destroying it; until then a settlement stays pending.
import { type ActionResult, refuse } from '../base/ActionResult';
import { RecordRepository } from '../core/log/RecordRepository';
import { getCurrentSave } from '../core/save/currentSave';
import { GameTimeService } from '../core/time/GameTimeService';
import { getForceDefinition } from '../world/forces/ForceCatalog';
import type { ForceRuntimeState, PendingForceSettlement } from './ForceRuntimeState';

/** What became of each force: it is independent, awaits the player's decision, is the sect's vassal or is gone. */
export class ForceSettlementService {
  /** Null for an independent force. */
  static getRuntimeState(forceId: string): ForceRuntimeState | null {
    return getCurrentSave()?.world.forceRuntimeById[forceId] ?? null;
  }

  static isIndependent(forceId: string): boolean {
    return ForceSettlementService.getRuntimeState(forceId) === null;
  }

  static isPending(forceId: string): boolean {
    return ForceSettlementService.getRuntimeState(forceId)?.status === 'pending_settlement';
  }

  static isVassal(forceId: string): boolean {
    return ForceSettlementService.getRuntimeState(forceId)?.status === 'vassal';
  }

  static isDefeated(forceId: string): boolean {
    return ForceSettlementService.getRuntimeState(forceId)?.status === 'defeated';
  }

  static getPendingSettlement(): PendingForceSettlement | null {
    return getCurrentSave()?.world.pendingForceSettlement ?? null;
  }

  /** Asks the player to decide a force's fate. Only one decision can be pending; returns whether it is this one. */
  static beginSettlement(forceId: string, headquartersCellId: string, conquestTaskId: string): boolean {
    const world = getCurrentSave()?.world;
    const force = getForceDefinition(forceId);
    if (!world || !force || !ForceSettlementService.isIndependent(forceId)) return false;
    if (world.pendingForceSettlement) return world.pendingForceSettlement.forceId === forceId;
    const capturedAtMonth = GameTimeService.totalMonths;
    world.forceRuntimeById[forceId] = { status: 'pending_settlement', headquartersCellId };
    world.pendingForceSettlement = { forceId, headquartersCellId, conquestTaskId, capturedAtMonth };
    RecordRepository.addMajor('force', 'force_headquarters_captured', [force.name]);
    return true;
  }

  /** Not built yet: makes a vassal independent again. */
  static releaseVassal(
    _forceId: string,
  ): ActionResult<{ forceName: string; favor: number; preservedTrade: boolean }> {
    return refuse('放弃附庸失败');
  }
}
