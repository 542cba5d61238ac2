import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { RecordRepository } from '../../core/log/RecordRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import type { ForceRuntimeState, PendingForceSettlement } from './ForceRuntimeState';

const FAVOR_AFTER_RELEASE = 40;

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

  /**
   * Asks the player to decide a force's fate. Only one decision can be pending, so a later one is queued. Returns whether
   * this one has opened.
   */
  static beginSettlement(forceId: string, headquartersCellId: string, conquestTaskId: string): boolean {
    const world = getCurrentSave()?.world;
    const force = getForceDefinition(forceId);
    if (!world || !force || !ForceSettlementService.isIndependent(forceId)) return false;
    const settlement = {
      forceId,
      headquartersCellId,
      conquestTaskId,
      capturedAtMonth: GameTimeService.totalMonths,
    };
    if (world.pendingForceSettlement) {
      world.queuedForceSettlements = [...(world.queuedForceSettlements ?? []), settlement];
      return false;
    }
    world.forceRuntimeById[forceId] = { status: 'pending_settlement', headquartersCellId };
    world.pendingForceSettlement = settlement;
    RecordRepository.addMajor('force', 'force_headquarters_captured', [force.name]);
    return true;
  }

  /** Makes a vassal independent again. No cell changes hands. */
  static releaseVassal(
    forceId: string,
  ): ActionResult<{ forceName: string; favor: number; preservedTrade: boolean }> {
    const save = getCurrentSave();
    const force = getForceDefinition(forceId);
    if (!save || !force) return refuse('目标势力数据尚未就绪');
    if (!ForceSettlementService.isVassal(forceId)) return refuse('该势力已不是本宗附庸');
    const preservedTrade = save.diplomaticAffairs.tradeAgreements.some(
      agreement => agreement.forceId === forceId && agreement.endsAtMonth > GameTimeService.totalMonths,
    );
    // The state comes last, so that its listeners find an independent force on good terms and keep the agreement.
    delete save.world.forceRuntimeById[forceId];
    const favor = ForceRelationService.setPlayerFavor(forceId, FAVOR_AFTER_RELEASE);
    ForceDiplomacyService.releaseVassal(forceId, preservedTrade);
    return succeed({ forceName: force.name, favor, preservedTrade });
  }
}
