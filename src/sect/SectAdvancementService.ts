// Not built yet: the advancement itself; until then only the strength that boards and thresholds read.
import { calculateDiscipleCombatPower } from '../members/CombatPowerService';
import { DiscipleRepository } from '../members/DiscipleRepository';

export class SectAdvancementService {
  /** Of all living members, officers included. */
  static getTotalCombatPower(): number {
    return DiscipleRepository.listLiving().reduce(
      (sum, member) => sum + calculateDiscipleCombatPower(member),
      0,
    );
  }
}
