import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { TrainingJourney } from './TrainingJourney';

export const AWAY_LOCATION = '外出历练';

export function isInjuredAt({ injuredUntilMonth }: DiscipleRecord, month: number): boolean {
  return (injuredUntilMonth ?? 0) > month;
}

/** A traveller is "out" whatever happens; an injury shows only in its months until the member is home. */
export function markAway(member: DiscipleRecord, journey: TrainingJourney, location = member.location): void {
  member.status = 'out';
  member.currentTask = journey.id;
  member.location = location;
}

export function bringHome(member: DiscipleRecord, month: number, location = '宗门'): void {
  member.status = isInjuredAt(member, month) ? 'injured' : 'cultivating';
  member.currentTask = null;
  member.location = location;
}
