import { isBreakthroughGate, requiredPointsForAdvance } from '../../members/cultivation/CultivationMath';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getEffectiveRealmCeiling } from '../../members/stats/DiscipleEffectiveStats';
import { FULL_CULTIVATION } from './CultivationProgress';
import { isHeldAtCeiling } from './isHeldAtCeiling';

export interface GateEstimate {
  /** At the present speed. */
  readonly months: number;
  /** The realm that the breakthrough leads to. */
  readonly targetRealm: number;
}

/** When the member will be able to attempt the next breakthrough. Null if the member stands still or ends before it. */
export function estimateMonthsToGate(member: DiscipleRecord): GateEstimate | null {
  const { cultivation, cultivationSpeedPercent: speed } = member;
  const ceiling = getEffectiveRealmCeiling(member);
  let points = (-cultivation / FULL_CULTIVATION) * requiredPointsForAdvance(member.realm);
  for (let { realm } = member; ; realm++) {
    if (speed <= 0 || isHeldAtCeiling({ ...member, realm }, ceiling)) return null;
    points += requiredPointsForAdvance(realm);
    if (isBreakthroughGate(realm))
      return { months: Math.ceil((100 * points) / speed), targetRealm: realm + 1 };
  }
}
