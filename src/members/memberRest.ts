import { GameTimeService } from '../core/time/GameTimeService';
import { findWorkingFacility } from '../production/ContinuousProduction';
import { WORKER_STATUSES } from '../production/facility/stored/workerStatuses';
import type { DiscipleRecord } from './DiscipleRecord';
import { DiscipleRepository } from './DiscipleRepository';
import type { DiscipleStatus } from './DiscipleTypes';

/** A member who is away rests without the status "injured", so the stored end month counts as well. */
export function isResting(member: DiscipleRecord): boolean {
  return member.status === 'injured' || (member.injuredUntilMonth ?? 0) > GameTimeService.totalMonths;
}

/** Starts a rest or moves its end. A member who is away keeps the status "out". */
export function restUntil(member: DiscipleRecord, endMonth: number): void {
  member.injuredUntilMonth = endMonth;
  member.injuryStartedAtMonth ??= GameTimeService.totalMonths;
  member.injuryRecoveryMonths = Math.max(1, Math.ceil(endMonth - member.injuryStartedAtMonth));
  if (!member.currentTask && member.status !== 'out') member.status = 'injured';
}

/** A batch keeps running while its member is injured or fallen, so one who recovers goes back to it. */
export function getRecoveredStatus(member: DiscipleRecord): DiscipleStatus {
  const kind = findWorkingFacility(DiscipleRepository.getStableIndexOf(member));
  return kind ? WORKER_STATUSES[kind] : 'cultivating';
}

/** Ends a rest with full health. */
export function endRest(member: DiscipleRecord): void {
  member.injuredUntilMonth = null;
  member.injuryStartedAtMonth = null;
  member.injuryRecoveryMonths = null;
  member.currentHp = null;
  if (member.status === 'injured') member.status = member.currentTask ? 'out' : getRecoveredStatus(member);
}
