import { isTribulationPreparationGate } from '../../members/cultivation/CultivationMath';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getEffectiveRealmCeiling } from '../../members/stats/DiscipleEffectiveStats';

/** A member at a tribulation gate keeps cultivating, because a tribulation may be attempted above the ceiling. */
export function isHeldAtCeiling(member: DiscipleRecord, ceiling = getEffectiveRealmCeiling(member)): boolean {
  return member.realm >= ceiling && !isTribulationPreparationGate(member.realm);
}
