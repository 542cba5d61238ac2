/*
 * Lets a member take the enlightenment pill, which adds 5 to one skill and moves the realm up one
 * step. `use` runs the checks, removes the pill, records the old values, changes the member and
 * then announces the result. Callers get the same result object as the listeners.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { ListenerSet } from '../../base/ListenerSet';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { isBreakthroughGate } from '../../members/cultivation/CultivationMath';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { type DiscipleSkill, MAX_REALM_INDEX } from '../../members/DiscipleTypes';
import { isFallen } from '../../members/membership';
import {
  getEffectiveRealmCeiling,
  getPrimaryEffectiveDiscipleSkill,
} from '../../members/stats/DiscipleEffectiveStats';
import { CultivationService } from '../cultivation/CultivationService';
import { PillToxicityService } from './PillToxicityService';
import { FALLEN_REASON } from './pillUseRules';

export const ENLIGHTENMENT_PILL_ID = 'pill_wudao';
export const ENLIGHTENMENT_PILL_MAX_USES = 3;
const SKILL_GAIN = 5;
const OUT_OF_STOCK_REASON = '悟道丹库存不足';

export interface EnlightenmentPillResult {
  disciple: DiscipleRecord;
  /** The skill that was raised. */
  skill: DiscipleSkill;
  /**
   * Has to be copied before the change, because `disciple` is the live record and shows the new
   * values afterwards.
   */
  previousSkillValue: number;
  previousRealm: number;
}

/** The enlightenment pill raises a member's strongest skill and the realm by one step, but never across a gate. */
export class EnlightenmentPillService {
  private static readonly enlightened = new ListenerSet<EnlightenmentPillResult>('EnlightenmentPillService');

  /**
   * Stops at 0 even if the record holds more uses than the limit, so the comparison with 0 in
   * `getUseBlockReason` still holds.
   */
  static getRemainingUses(member: DiscipleRecord): number {
    return Math.max(0, ENLIGHTENMENT_PILL_MAX_USES - member.enlightenmentPillUses);
  }

  static getHighestSkill(member: DiscipleRecord): DiscipleSkill {
    return getPrimaryEffectiveDiscipleSkill(member);
  }

  static getUseBlockReason(member: DiscipleRecord): string | null {
    if (isFallen(member)) return FALLEN_REASON;
    if (EnlightenmentPillService.getRemainingUses(member) === 0) return '该成员一生最多服用三粒悟道丹';
    if (!InventoryRepository.has(ENLIGHTENMENT_PILL_ID)) return OUT_OF_STOCK_REASON;
    // The lower of the two ceilings counts. The test comes before the gate check, so a member at a
    // ceiling that is also a gate gets the ceiling message.
    if (member.realm >= Math.min(MAX_REALM_INDEX, getEffectiveRealmCeiling(member))) {
      return '已达实际境界上限，无法继续提升';
    }
    return isBreakthroughGate(member.realm) ? '当前处于大境界关口，悟道丹不能跨越关口' : null;
  }

  static use(member: DiscipleRecord): ActionResult<EnlightenmentPillResult> {
    const reason = EnlightenmentPillService.getUseBlockReason(member);
    if (reason) return refuse(reason);
    if (!InventoryRepository.remove(ENLIGHTENMENT_PILL_ID, 1)) return refuse(OUT_OF_STOCK_REASON);

    // The skill is chosen by effective values, but the gain goes to the member's own value in
    // `skills`. With an own value of 80 the result records 80 and the member ends at 85.
    const skill = EnlightenmentPillService.getHighestSkill(member);
    const result = {
      disciple: member,
      skill,
      previousSkillValue: member.skills[skill],
      previousRealm: member.realm,
    };
    member.skills[skill] += SKILL_GAIN;
    member.enlightenmentPillUses++;
    member.realm++;
    // Progress made in the old realm is dropped, not carried over into the new one.
    member.cultivation = 0;
    member.stuckSinceMonth = null;
    // Needs the old realm for comparison, so it runs after the realm has been raised and is given
    // the saved value.
    CultivationService.refreshLifespanOnRealmChange(member, result.previousRealm);
    PillToxicityService.addFromPill(member, ENLIGHTENMENT_PILL_ID);
    DiscipleRepository.notifyRuntimeChanged();
    // Listeners run after the record is complete and the repository has been notified.
    EnlightenmentPillService.enlightened.notify(result);
    return succeed(result);
  }

  static onResult(listener: (result: EnlightenmentPillResult) => void): () => void {
    return EnlightenmentPillService.enlightened.add(listener);
  }
}
