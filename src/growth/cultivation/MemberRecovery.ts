import { roundTo } from '../../base/rounding';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import {
  recoverDiscipleCurrentHp,
  resolveDiscipleCurrentHp,
  WORLD_MONTHLY_HP_RECOVERY_RATIO,
} from '../../members/DiscipleTypes';
import { endRest } from '../../members/memberRest';
import { deriveFinalCombatStats } from '../../members/stats/FinalCombatStatsService';
import { PillToxicityService } from '../pills/PillToxicityService';

/** The months by which the residence steward shortens a rest, for each month that passes. */
const STEWARD_CARE_PER_MONTH = 0.1;

/** The residence steward's care. It cannot shorten the rest after a toxicity outbreak. */
export function shortenRest(member: DiscipleRecord, months: number): void {
  if (member.status !== 'injured' || member.injuredUntilMonth === null) return;
  // Rounded, so that ten tenths add up to a whole month.
  const earlier = roundTo(member.injuredUntilMonth - STEWARD_CARE_PER_MONTH * months, 6);
  member.injuredUntilMonth = Math.max(earlier, member.pillToxicityRecoveryMonth ?? 0);
}

/**
 * Ends a rest whose time is up and returns whether it did. The stored month decides, not the status: a member who is
 * hurt on a journey stays "out".
 */
export function endRestIfDue(member: DiscipleRecord, now: number): boolean {
  const { injuredUntilMonth: until, status } = member;
  const isOver = until === null ? status === 'injured' : until <= now;
  if (isOver) endRest(member);
  if (member.injuredUntilMonth === null) PillToxicityService.completeRecoveryIfDue(member);
  return isOver;
}

/** Wounds too light for a rest heal at home as fast as they do in the field. */
export function healAtHome(member: DiscipleRecord, months: number): void {
  const { currentHp, currentTask, status } = member;
  if (currentHp === null || currentTask || status === 'out' || status === 'injured') return;
  const maxHp = deriveFinalCombatStats(member).hp;
  recoverDiscipleCurrentHp(member, maxHp, WORLD_MONTHLY_HP_RECOVERY_RATIO * months);
  if (resolveDiscipleCurrentHp(member, maxHp) >= maxHp) member.currentHp = null;
}
