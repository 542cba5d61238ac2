import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getMajorRealmTier } from '../../members/DiscipleTypes';
import { raiseToNaturalLifespan } from '../../members/generation/DiscipleLifespan';
import { YOUNGEST_MEMBER_AGE } from '../../members/roster/RecruitedMembers';

/** Members born in the sect age on their birthday, all others at the turn of the year. */
export function computeAge(
  { age, bornAtMonth, monthsSpentDead = 0 }: Pick<DiscipleRecord, 'age' | 'bornAtMonth' | 'monthsSpentDead'>,
  now: number,
  monthsPassed: number,
): number {
  const toYears = (months: number) => Math.floor(months / MONTHS_PER_YEAR);
  if (typeof bornAtMonth !== 'number') return age + toYears(now) - toYears(now - monthsPassed);
  return Math.max(YOUNGEST_MEMBER_AGE, toYears(now - bornAtMonth - monthsSpentDead));
}

/** The lifespan is drawn once for each key: mortals, all of Qi refining, then each major realm. */
export function lifespanLadderKey(realm: number): number {
  return realm <= 0 ? -1 : getMajorRealmTier(realm);
}

/** Draws the lifespan of a newly entered major realm. It never falls, and years lost to tribulations stay lost. */
export function refreshLifespanOnRealmChange(member: DiscipleRecord, previousRealm: number): void {
  // Each layer of Qi refining raises the minimum. A load would apply it, so it must not wait for one.
  raiseToNaturalLifespan(member);
  if (lifespanLadderKey(member.realm) === lifespanLadderKey(previousRealm)) return;
  raiseToNaturalLifespan(member, Time.random);
}
