import type { TalismanType } from '../../../catalogs/recipes/FupuCatalog';
import type { MemberSettingsState } from '../../../growth/MemberSettingsSection';
import { MEMBER_LOADOUT_SLOT_COUNT } from '../../DiscipleTypes';
import { MemberLoadoutService } from '../MemberLoadoutService';
import { AutomaticSlotFilling } from './AutomaticSlotFilling';

/** Of more enabled types than there are slots, the first ones in this order count. */
const TALISMAN_TYPE_ORDER: readonly TalismanType[] = [
  'empower',
  'attack',
  'guard',
  'seal',
  'formation_break',
  'speed',
  'blink',
  'explore',
];

/** Keeps the talisman slots of the members at home filled: by their supply plans first, then by their rule groups. */
export class MemberAutoTalismanService {
  private static slots: AutomaticSlotFilling | null = null;

  static ensureStarted(): void {
    MemberAutoTalismanService.getSlots().ensureStarted();
  }

  /** Looks at everybody now and returns how many slots changed. */
  static applyCurrentSettings(settings?: MemberSettingsState): number {
    MemberAutoTalismanService.ensureStarted();
    return MemberAutoTalismanService.getSlots().fillAll(settings);
  }

  private static getSlots(): AutomaticSlotFilling {
    MemberAutoTalismanService.slots ??= new AutomaticSlotFilling({
      owner: 'MemberAutoTalismanService',
      isSupply: itemId => itemId.startsWith('talisman_'),
      fill: (member, { autoConfigureTalismans }) => {
        const enabled = TALISMAN_TYPE_ORDER.filter(type => autoConfigureTalismans?.[type]);
        return (
          MemberLoadoutService.applyDeploymentSupplies(member, 'talisman') +
          MemberLoadoutService.fillEmptyTalismanSlots(
            member,
            new Set(enabled.slice(0, MEMBER_LOADOUT_SLOT_COUNT)),
          )
        );
      },
    });
    return MemberAutoTalismanService.slots;
  }
}
