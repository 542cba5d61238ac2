/*
 * Reads the sect's policy from the save, turns its percentages into usable values and changes it
 * under a cooldown. The save holds just the policy's id and the month of the last change; name and
 * bonuses come from the table at each read. `setPolicy` either refuses before it writes anything,
 * or writes id and month together and then notifies.
 */
import { type ActionResult, refuse, succeed } from '../base/ActionResult';
import { isNumber, readNumber } from '../base/fields';
import { ListenerSet } from '../base/ListenerSet';
import { getCurrentSave } from '../core/save/currentSave';
import { GameTimeService } from '../core/time/GameTimeService';
import {
  getSectPolicyDefinition,
  SECT_POLICY_CHANGE_COOLDOWN_MONTHS,
  type SectPolicyDefinition,
  type SectPolicyId,
} from './SectPolicyTable';

/** The sect's policy, which can be changed once in twelve months. */
export class SectPolicyRepository {
  private static readonly changed = new ListenerSet('SectPolicyRepository');

  static onChanged(listener: () => void): () => void {
    return SectPolicyRepository.changed.add(listener);
  }

  static getCurrentId(): SectPolicyId {
    return SectPolicyRepository.getCurrentDefinition().id;
  }

  static getCurrentDefinition(): SectPolicyDefinition {
    // Without a save the id is undefined, which gives the default policy.
    return getSectPolicyDefinition(getCurrentSave()?.sect.policyId);
  }

  static getRemainingCooldownMonths(): number {
    const changedAtMonth = getCurrentSave()?.sect.policyChangedAtMonth;
    // A new sect has null here, so its first change needs no wait.
    if (!isNumber(changedAtMonth)) return 0;
    const monthsSince = GameTimeService.totalMonths - Math.floor(changedAtMonth);
    // Changed in month 30 and asked in month 41, this gives 12 - 11 = 1. From month 42 on it stays
    // at 0.
    return Math.max(0, SECT_POLICY_CHANGE_COOLDOWN_MONTHS - monthsSince);
  }

  static getCultivationSpeedBonusPercent(): number {
    return SectPolicyRepository.getCurrentDefinition().cultivationSpeedBonusPercent;
  }

  static getLoyaltyRecoveryMultiplier(): number {
    return 1 + SectPolicyRepository.getCurrentDefinition().loyaltyRecoveryRateBonusPercent / 100;
  }

  static applyLoyaltyRecoveryRate(rate: number): number {
    // A negative rate becomes 0 before the bonus is applied.
    return Math.max(0, readNumber(rate, 0)) * SectPolicyRepository.getLoyaltyRecoveryMultiplier();
  }

  static setPolicy(id: SectPolicyId): ActionResult<{ policy: SectPolicyDefinition }> {
    const save = getCurrentSave();
    if (!save) return refuse('当前没有可用存档');
    const policy = getSectPolicyDefinition(id);
    // Tested before the cooldown, so choosing the current policy again gets this reason at any
    // time and never restarts the wait.
    if (policy.id === SectPolicyRepository.getCurrentId()) return refuse(`当前门风已是${policy.name}`);
    const remainingMonths = SectPolicyRepository.getRemainingCooldownMonths();
    if (remainingMonths > 0) return refuse(`门风尚需${remainingMonths}个月方可改换`);
    save.sect.policyId = policy.id;
    save.sect.policyChangedAtMonth = GameTimeService.totalMonths;
    SectPolicyRepository.changed.notify();
    return succeed({ policy });
  }
}
