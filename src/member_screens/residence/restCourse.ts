import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { isResting } from '../../members/memberRest';

const SEVERE_FROM_MONTHS = 10;

export interface RestCourse {
  readonly monthsLeft: number;
  /** From 0 to 1. */
  readonly servedShare: number;
  readonly isSevere: boolean;
}

/** The months left follow the end month, because the residence steward's care moves only that. */
export function getRestCourse(member: DiscipleRecord): RestCourse {
  const now = GameTimeService.totalMonths;
  const monthsLeft = Math.max(0, Math.ceil((member.injuredUntilMonth ?? now) - now));
  const monthsServed = now - (member.injuryStartedAtMonth ?? now);
  const totalMonths = Math.max(1, member.injuryRecoveryMonths ?? monthsServed + monthsLeft);
  return {
    monthsLeft,
    servedShare: Math.max(0, 1 - monthsLeft / totalMonths),
    isSevere: totalMonths >= SEVERE_FROM_MONTHS,
  };
}

/** What keeps a member who has just gained a realm from cultivating on; null when nothing does. */
export function describeRest(member: DiscipleRecord): string | null {
  if (!isResting(member)) return null;
  const cause = member.pillToxicityRecoveryMonth === null ? '伤势未愈' : '丹毒已满';
  return `${cause}，成员需静养 ${getRestCourse(member).monthsLeft} 个月。`;
}
