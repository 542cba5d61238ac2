import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { ListenerSet } from '../../base/ListenerSet';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Time } from '../../engine/Time';
import { isTribulationPreparationGate } from '../../members/cultivation/CultivationMath';
import { refreshDiscipleRealmCeiling } from '../../members/cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { restUntil } from '../../members/memberRest';
import { isLiving } from '../../members/membership';
import { getTalentBreakthroughExtra } from '../../members/talents/TalentEffectService';
import { PillToxicityService } from '../pills/PillToxicityService';
import { refreshLifespanOnRealmChange } from './AgeingRules';
import { getPillBreakthroughEffect } from './BreakthroughPillTable';
import {
  type BreakthroughFailurePenalty,
  type BreakthroughRateBreakdown,
  computeFailurePenalty,
  computeRateBreakdown,
  getBreakthroughBlockReason,
} from './BreakthroughRules';
import { refreshSpeed } from './CultivationSpeed';

/** An attempt that was rolled. */
export interface BreakthroughResult {
  disciple: DiscipleRecord;
  succeeded: boolean;
  /** The attempt succeeds when the roll is below the rate; both run from 0 to 100. */
  rate: number;
  roll: number;
  previousLifespan: number;
  /** Set on failure. Its `injuredMonths` is the whole remaining rest, which a toxicity outbreak may have lengthened. */
  failurePenalty?: BreakthroughFailurePenalty;
  /** Set on failure. */
  lifespanAfter?: number;
}

function applySuccess(member: DiscipleRecord, pillId: string | null): void {
  member.realm++;
  member.cultivation = getTalentBreakthroughExtra(member);
  member.stuckSinceMonth = null;
  refreshDiscipleRealmCeiling(member);
  refreshLifespanOnRealmChange(member, member.realm - 1);
  if (pillId) PillToxicityService.addFromPill(member, pillId);
}

function applyFailure(member: DiscipleRecord, pillId: string | null): BreakthroughFailurePenalty {
  const now = GameTimeService.totalMonths;
  const penalty = computeFailurePenalty(member, pillId);
  member.cultivation = penalty.keepCultivationPercent;
  if (penalty.injuredMonths > 0) {
    // A member who is hurt on a journey may still attempt a breakthrough; failing must not shorten that rest.
    restUntil(member, Math.max(now + penalty.injuredMonths, member.injuredUntilMonth ?? 0));
  }
  if (pillId) PillToxicityService.addFromPill(member, pillId);
  if (penalty.lifespanLoss > 0) {
    member.tribulationLifespanLoss = (member.tribulationLifespanLoss ?? 0) + penalty.lifespanLoss;
    member.lifespan = Math.max(0, member.lifespan - penalty.lifespanLoss);
  }
  const injuredMonths = Math.max(0, (member.injuredUntilMonth ?? now) - now);
  if (penalty.willExhaustLifespan) DiscipleRepository.markFallen(member.id, '渡劫失败，寿元耗尽');
  return { ...penalty, injuredMonths };
}

function getPillBlockReason(member: DiscipleRecord, pillId: string): string | null {
  const pill = getPillBreakthroughEffect(pillId);
  if (!pill) return '该丹药不能辅助突破';
  const fitsGate = pill.gateTargetRealm === null || pill.gateTargetRealm === member.realm + 1;
  return fitsGate ? null : '该破境丹不对应本次突破关口';
}

/** Attempts to pass the gate at the end of a major realm. From the Tribulation realm on, a failure costs lifespan. */
export class BreakthroughService {
  private static readonly results = new ListenerSet<BreakthroughResult>('BreakthroughService');

  /** Called for every attempt that was rolled; refusals are only returned. */
  static onResult(listener: (result: BreakthroughResult) => void): () => void {
    return BreakthroughService.results.add(listener);
  }

  static canBreakthrough(member: DiscipleRecord): boolean {
    return getBreakthroughBlockReason(member) === null;
  }

  static isTribulationGate(realm: number): boolean {
    return isTribulationPreparationGate(realm);
  }

  static getSuccessRateBreakdown(member: DiscipleRecord, pillId?: string | null): BreakthroughRateBreakdown {
    return computeRateBreakdown(member, pillId);
  }

  static getSuccessRate(member: DiscipleRecord, pillId?: string | null): number {
    return computeRateBreakdown(member, pillId).finalRate;
  }

  static getFailurePenalty(member: DiscipleRecord, pillId?: string | null): BreakthroughFailurePenalty {
    return computeFailurePenalty(member, pillId);
  }

  /** Only the player may risk a member's life. */
  static getAutomaticBlockReason(member: DiscipleRecord): string | null {
    return computeFailurePenalty(member).willExhaustLifespan
      ? '剩余寿元不足以承受一次渡劫失败，自动渡劫暂停；请先延寿或手动确认渡劫'
      : null;
  }

  /** `ok` means that the attempt was made; whether the member broke through is in the result. */
  static attemptBreakthrough(
    member: DiscipleRecord,
    pillId: string | null = null,
    automatic = false,
  ): ActionResult<BreakthroughResult> {
    const reason =
      getBreakthroughBlockReason(member) ??
      (automatic ? BreakthroughService.getAutomaticBlockReason(member) : null) ??
      (pillId ? getPillBlockReason(member, pillId) : null);
    if (reason) return refuse(reason);
    if (pillId && !InventoryRepository.remove(pillId, 1, automatic)) return refuse('丹药数量不足');

    const rate = BreakthroughService.getSuccessRate(member, pillId);
    const roll = 100 * Time.random();
    const succeeded = roll < rate;
    const result: BreakthroughResult = {
      disciple: member,
      succeeded,
      rate,
      roll,
      previousLifespan: member.lifespan,
    };
    if (succeeded) {
      applySuccess(member, pillId);
    } else {
      result.failurePenalty = applyFailure(member, pillId);
      result.lifespanAfter = member.lifespan;
    }
    if (isLiving(member)) refreshSpeed(member);
    DiscipleRepository.notifyRuntimeChanged(member);
    BreakthroughService.results.notify(result);
    return succeed(result);
  }
}
