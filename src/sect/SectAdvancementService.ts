// Not built yet: the advancement itself; until then only the strength that boards and thresholds read.
import { ListenerSet } from '../base/ListenerSet';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { calculateDiscipleCombatPower } from '../members/stats/CombatPowerService';

export class SectAdvancementService {
  private static readonly advanced = new ListenerSet<number>('SectAdvancementService');

  /** Told the new sect level. */
  static onAdvanced(listener: (level: number) => void): () => void {
    return SectAdvancementService.advanced.add(listener);
  }

  /** Of all living members, officers included. */
  static getTotalCombatPower(): number {
    return DiscipleRepository.listLiving().reduce(
      (sum, member) => sum + calculateDiscipleCombatPower(member),
      0,
    );
  }
}
