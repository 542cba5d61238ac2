import { MEMBER_LOADOUT_SLOT_COUNT } from '../../DiscipleTypes';
import type { MemberSettingsState } from '../../settings/MemberSettingsSection';
import { AUTO_TALISMAN_TYPES } from '../../settings/MemberSettingsTable';
import { MemberLoadoutService } from '../MemberLoadoutService';
import { AutomaticSlotFilling } from './AutomaticSlotFilling';

/** Keeps the talisman slots of the members at home filled: by their supply plans first, then by their rule groups. */
export class MemberAutoTalismanService {
  private static readonly slots = new AutomaticSlotFilling({
    owner: 'MemberAutoTalismanService',
    isSupply: itemId => itemId.startsWith('talisman_'),
    fill: (member, { autoConfigureTalismans }) => {
      const enabled = AUTO_TALISMAN_TYPES.map(({ id }) => id).filter(type => autoConfigureTalismans?.[type]);
      return (
        MemberLoadoutService.applyDeploymentSupplies(member, 'talisman') +
        MemberLoadoutService.fillEmptyTalismanSlots(
          member,
          new Set(enabled.slice(0, MEMBER_LOADOUT_SLOT_COUNT)),
        )
      );
    },
  });

  static ensureStarted(): void {
    MemberAutoTalismanService.slots.ensureStarted();
  }

  /** Runs a pass over all members now and returns how many slots changed. */
  static applyCurrentSettings(settings?: MemberSettingsState): number {
    MemberAutoTalismanService.ensureStarted();
    return MemberAutoTalismanService.slots.fillAll(settings);
  }
}
