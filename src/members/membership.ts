import type { DiscipleRecord } from './DiscipleRecord';

/** Expelled or defected. Such members stay in the roster, so that indexes don't shift. */
export function isDeparted(member: Pick<DiscipleRecord, 'expelledAtMonth'>): boolean {
  return Number.isFinite(member.expelledAtMonth);
}

export function isFallen(member: Pick<DiscipleRecord, 'status'>): boolean {
  return member.status === 'fallen';
}

/** Neither dead nor injured. */
export function isFit({ status }: Pick<DiscipleRecord, 'status'>): boolean {
  return status !== 'fallen' && status !== 'injured';
}

/** Neither away nor hurt nor at work in one of the sect's buildings. */
export function isUnoccupied({ status }: Pick<DiscipleRecord, 'status'>): boolean {
  return status === 'idle' || status === 'cultivating';
}

/** On the sect's own grounds, and in none of its halls. */
export function isAtHome({ location }: Pick<DiscipleRecord, 'location'>): boolean {
  const place = (location ?? '').trim();
  return place === '宗门' || place.startsWith('宗门驻地');
}

export function isLiving(member: Pick<DiscipleRecord, 'status' | 'expelledAtMonth'>): boolean {
  return !isFallen(member) && !isDeparted(member);
}
