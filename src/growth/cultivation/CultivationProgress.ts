import { clamp } from '../../base/rounding';
import { isBreakthroughGate, requiredPointsForAdvance } from '../../members/cultivation/CultivationMath';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getEffectiveRealmCeiling } from '../../members/stats/DiscipleEffectiveStats';
import { refreshLifespanOnRealmChange } from './AgeingRules';
import { computeSpeed, refreshSpeed } from './CultivationSpeed';
import { isHeldAtCeiling } from './isHeldAtCeiling';
import { getBoostPercent, getBoostUntilMonth, SECT_CULTIVATION_BOOST_PERCENT } from './SectCultivationBoost';

/** A step to the next realm, or, with `reachedGate`, a bar that has just filled at a gate (both realms are equal). */
export interface CultivationAdvanceEvent {
  disciple: DiscipleRecord;
  fromRealm: number;
  toRealm: number;
  reachedGate: boolean;
}

export const FULL_CULTIVATION = 100;

/** The points earned in the `months` up to `now`. The sect's boost may have ended among them. */
function computePoints(member: DiscipleRecord, months: number, now: number): number {
  const boostedMonths = clamp((getBoostUntilMonth() ?? 0) - (now - months), 0, months);
  const earn = (span: number, boostPercent: number) => {
    if (span === 0) return 0;
    const isStored = boostPercent === getBoostPercent(now);
    return ((isStored ? member.cultivationSpeedPercent : computeSpeed(member, boostPercent)) * span) / 100;
  };
  return earn(months - boostedMonths, 0) + earn(boostedMonths, SECT_CULTIVATION_BOOST_PERCENT);
}

/** Cultivates up to the next gate or the ceiling. The member's stored speed must be up to date. */
export function cultivate(
  member: DiscipleRecord,
  months: number,
  now: number,
  announce: (event: CultivationAdvanceEvent) => void,
): void {
  const ceiling = getEffectiveRealmCeiling(member);
  if (isHeldAtCeiling(member, ceiling)) {
    member.stuckSinceMonth ??= now;
    return;
  }
  member.stuckSinceMonth = null;
  const isFull = () => member.cultivation >= FULL_CULTIVATION;
  const startRealm = member.realm;
  if (isBreakthroughGate(startRealm) && isFull()) {
    member.cultivation = FULL_CULTIVATION;
    return;
  }

  member.cultivation += (computePoints(member, months, now) / requiredPointsForAdvance(startRealm)) * 100;
  while (isFull() && member.realm < ceiling && !isBreakthroughGate(member.realm)) {
    member.cultivation -= FULL_CULTIVATION;
    member.realm++;
    announce({ disciple: member, fromRealm: member.realm - 1, toRealm: member.realm, reachedGate: false });
  }
  member.cultivation = Math.min(member.cultivation, FULL_CULTIVATION);

  const { realm } = member;
  if (isHeldAtCeiling(member, ceiling)) member.stuckSinceMonth = now;
  else if (isFull()) announce({ disciple: member, fromRealm: realm, toRealm: realm, reachedGate: true });
  if (realm === startRealm) return;
  refreshLifespanOnRealmChange(member, startRealm);
  refreshSpeed(member);
}
