import { GameTimeService } from '../../core/time/GameTimeService';
import { isBreakthroughGate, requiredPointsForAdvance } from '../../members/cultivation/CultivationMath';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getEffectiveRealmCeiling } from '../../members/stats/DiscipleEffectiveStats';
import { FULL_CULTIVATION } from './CultivationProgress';
import { forecastSpeeds } from './CultivationSpeed';
import { isHeldAtCeiling } from './isHeldAtCeiling';

export interface GateEstimate {
  /** With any rest before. */
  readonly months: number;
  /** The realm that the breakthrough leads to. */
  readonly targetRealm: number;
}

/** When the member will be able to attempt the next breakthrough. Null if the member's ceiling lies before it. */
export function estimateMonthsToGate(member: DiscipleRecord): GateEstimate | null {
  const ceiling = getEffectiveRealmCeiling(member);
  const getSpeed = forecastSpeeds(member);
  const restMonths = Math.max(0, (member.injuredUntilMonth ?? 0) - GameTimeService.totalMonths);
  let months = restMonths + member.gongfaSwitchMonthsLeft;
  let share = 1 - member.cultivation / FULL_CULTIVATION;
  for (let { realm } = member; !isHeldAtCeiling({ ...member, realm }, ceiling); realm++) {
    months += (share * requiredPointsForAdvance(realm) * 100) / getSpeed(realm);
    if (isBreakthroughGate(realm)) return { months: Math.ceil(months), targetRealm: realm + 1 };
    share = 1;
  }
  return null;
}
