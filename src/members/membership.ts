import type { DiscipleRecord } from './DiscipleRecord';

/** Expelled or defected: still in the roster, so that nobody's index shifts, but no longer one of the sect. */
export function isDeparted(member: Pick<DiscipleRecord, 'expelledAtMonth'>): boolean {
  return Number.isFinite(member.expelledAtMonth);
}

export function isFallen(member: Pick<DiscipleRecord, 'status'>): boolean {
  return member.status === 'fallen';
}

export function isLiving(member: Pick<DiscipleRecord, 'status' | 'expelledAtMonth'>): boolean {
  return !isFallen(member) && !isDeparted(member);
}
