import type { MemberSettingsState } from '../../settings/MemberSettingsSection';
import { getCombatPillCategory } from '../CombatPillTable';
import { MemberLoadoutService } from '../MemberLoadoutService';
import { AutomaticSlotFilling } from './AutomaticSlotFilling';

/** Keeps the pill slots of the members at home filled: by their supply plans first, then by their rule groups. */
export class MemberAutoCombatPillService {
  private static readonly slots = new AutomaticSlotFilling({
    owner: 'MemberAutoCombatPillService',
    isSupply: itemId => getCombatPillCategory(itemId) !== null,
    fill: (member, { autoConfigureCombatPills }) =>
      MemberLoadoutService.applyDeploymentSupplies(member, 'pill') +
      (autoConfigureCombatPills ? MemberLoadoutService.fillEmptyCombatPillSlots(member) : 0),
  });

  static ensureStarted(): void {
    MemberAutoCombatPillService.slots.ensureStarted();
  }

  /** Runs a pass over all members now. */
  static applyCurrentSettings(settings?: MemberSettingsState): void {
    MemberAutoCombatPillService.ensureStarted();
    MemberAutoCombatPillService.slots.fillAll(settings);
  }
}
