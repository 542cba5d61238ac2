// Not built yet: the talisman sacrifice platform; until then only the buffs that a loaded save already has.
import { GameSaveService } from '../../core/save/GameSaveService';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { SacrificeEffectKind } from './TalismanSacrificePlatformSection';

export class TalismanSacrificePlatformRepository {
  /** The sum of what the running buffs of one kind give the sect. */
  static getActiveEffectPercent(kind: SacrificeEffectKind): number {
    const slots = GameSaveService.getCachedCurrentSave()?.talismanSacrificePlatform?.slots ?? [];
    return slots
      .filter(
        slot => slot.lockedEffectKind === kind && (slot.expiresAtMonth ?? 0) > GameTimeService.totalMonths,
      )
      .reduce((sum, slot) => sum + (slot.lockedEffectPercent ?? 0), 0);
  }

  /** Changes whenever a buff that counts in battle changes. */
  static getCombatSignature(): string {
    const { getActiveEffectPercent } = TalismanSacrificePlatformRepository;
    return `${getActiveEffectPercent('attack')}:${getActiveEffectPercent('defense')}`;
  }
}
