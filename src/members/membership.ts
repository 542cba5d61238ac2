import type { DiscipleRecord } from './DiscipleRecord';
import { isRegularDiscipleIdentity } from './DiscipleTypes';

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

export function isInjuredAt(
  { injuredUntilMonth }: Pick<DiscipleRecord, 'injuredUntilMonth'>,
  month: number,
): boolean {
  return (injuredUntilMonth ?? 0) > month;
}

export function isCombatReady(member: Pick<DiscipleRecord, 'status' | 'currentHp'>): boolean {
  return isFit(member) && (member.currentHp ?? 1) > 0;
}

/** Neither away nor hurt nor at work in one of the sect's buildings. */
export function isUnoccupied({ status }: Pick<DiscipleRecord, 'status'>): boolean {
  return status === 'idle' || status === 'cultivating';
}

export function isLiving(member: Pick<DiscipleRecord, 'status' | 'expelledAtMonth'>): boolean {
  return !isFallen(member) && !isDeparted(member);
}

/** A regular disciple who is neither a steward nor a holy son. */
export function isPlainDisciple({ identity, position }: DiscipleRecord): boolean {
  const title = position?.trim();
  return isRegularDiscipleIdentity(identity) && (!title || title.endsWith('弟子'));
}
