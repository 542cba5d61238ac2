/*
 * Gives members cultivation speed pills and resets the fields of those that have run out. Manual
 * and automatic use share the same checks on the member and differ in how stock is counted and
 * removed. A successful use takes one pill from the inventory, writes three fields on the member,
 * adds toxicity, refreshes the speed and then informs the repository and the listeners. Whether a
 * pill is active is judged against the current game month.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { ListenerSet } from '../../base/ListenerSet';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { NO_CULTIVATION_PILL } from '../../members/clearedFields';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isResting } from '../../members/memberRest';
import { isFallen } from '../../members/membership';
import { refreshSpeed } from '../cultivation/CultivationSpeed';
import { isHeldAtCeiling } from '../cultivation/isHeldAtCeiling';
import {
  CULTIVATION_SPEED_PILLS,
  type CultivationPillDefinition,
  isCultivationPillActive,
} from './CultivationPillRules';
import { PillToxicityService } from './PillToxicityService';
import {
  canAutomaticallyUsePillGrade,
  FALLEN_REASON,
  LOCKED_REASON,
  OUT_OF_STOCK_REASON,
} from './pillUseRules';

/**
 * The first reason that applies is returned, so a resting member gets the rest message even with a
 * pill active.
 */
function getMemberBlockReason(member: DiscipleRecord): string | null {
  if (isResting(member)) return '成员受伤静养中，暂不宜服用修炼丹';
  if (isFallen(member)) return FALLEN_REASON;
  if (isHeldAtCeiling(member)) return '已达实际境界上限，服用不会获得修炼收益';
  return CultivationPillService.hasActivePill(member) ? '当前已有生效中的修炼丹' : null;
}

/** Pills that raise a member's cultivation speed for some months, one at a time. */
export class CultivationPillService {
  private static readonly applied = new ListenerSet<DiscipleRecord>('CultivationPillService');

  static hasActivePill(member: DiscipleRecord): boolean {
    return isCultivationPillActive(member, GameTimeService.totalMonths);
  }

  /** Resets the fields of a pill that has run out, and returns whether there was one. */
  static clearInactivePill(member: DiscipleRecord): boolean {
    // One leftover field is enough to count as a pill, so a partly filled record is reset too.
    const hasPill =
      member.cultivationPillProductId !== null ||
      member.cultivationPillSpeedBonus !== 0 ||
      member.cultivationPillUntilMonth !== null;
    if (!hasPill || CultivationPillService.hasActivePill(member)) return false;
    Object.assign(member, NO_CULTIVATION_PILL);
    DiscipleRepository.notifyRuntimeChanged(member);
    return true;
  }

  /**
   * Looks at the member alone; stock is left to `selectBestAvailable`.
   */
  static canReceiveAutoPill(member: DiscipleRecord): boolean {
    return getMemberBlockReason(member) === null;
  }

  static getUseBlockReason(member: DiscipleRecord, pill: CultivationPillDefinition): string | null {
    return (
      getMemberBlockReason(member) ?? (InventoryRepository.has(pill.productId) ? null : OUT_OF_STOCK_REASON)
    );
  }

  /** The strongest pill that the automation may give to the member. */
  static selectBestAvailable(member: DiscipleRecord): CultivationPillDefinition | null {
    // The table runs from weakest to strongest, so the last match is the strongest pill in stock
    // that the automation may use.
    const best = CULTIVATION_SPEED_PILLS.findLast(
      ({ productId, grade }) =>
        canAutomaticallyUsePillGrade(grade) && InventoryRepository.getAutoUsableQuantity(productId) > 0,
    );
    return best && CultivationPillService.canReceiveAutoPill(member) ? best : null;
  }

  static apply(member: DiscipleRecord, pill: CultivationPillDefinition, automatic = false): ActionResult {
    const reason = CultivationPillService.getUseBlockReason(member, pill);
    if (reason) return refuse(reason);
    // Stock was checked just above, so a failure here is reported as a lock. Nothing on the member
    // has changed yet, and a refusal leaves the record as it was.
    if (!InventoryRepository.remove(pill.productId, 1, automatic)) return refuse(LOCKED_REASON);

    member.cultivationPillProductId = pill.productId;
    member.cultivationPillSpeedBonus = pill.speedBonus;
    // The first month without the effect: month 7 plus 12 months gives 19.
    member.cultivationPillUntilMonth = GameTimeService.totalMonths + pill.durationMonths;
    PillToxicityService.addFromPill(member, pill.productId);
    // Must follow the assignments above, so that the new speed can take the new bonus into
    // account.
    refreshSpeed(member);
    DiscipleRepository.notifyRuntimeChanged(member);
    // Comes last, so listeners receive a member whose pill, toxicity and speed are already
    // updated.
    CultivationPillService.applied.notify(member);
    return succeed();
  }

  static onApplied(listener: (member: DiscipleRecord) => void): () => void {
    return CultivationPillService.applied.add(listener);
  }
}
