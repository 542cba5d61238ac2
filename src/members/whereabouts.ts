import { ListenerSet } from '../base/ListenerSet';
import { GameTimeService } from '../core/time/GameTimeService';
import type { ActiveTaskEntry } from '../tasks/TaskEntry';
import type { DiscipleRecord } from './DiscipleRecord';
import { DiscipleRepository } from './DiscipleRepository';
import { isMemberAutonomyPaused } from './memberAutonomy';
import { isInjuredAt } from './membership';
import { TRIPS, type TripId, type TripKind } from './tripTable';

export const HOME_LOCATION = '宗门驻地';

/** How a homecoming differs from that of a commission's team. */
export interface Homecoming {
  readonly location?: string;
  /** They cultivate at once instead of waiting for work. */
  readonly cultivates?: boolean;
  /** They are given no equipment or work. */
  readonly isUnattended?: boolean;
  /** The caller reports the changed members, if anybody has to know. */
  readonly isSilent?: boolean;
}

/** One prefix can begin with another, so the longest come first. */
const TRIP_KINDS = (Object.keys(TRIPS) as TripKind[]).sort(
  (a, b) => TRIPS[b].idPrefix.length - TRIPS[a].idPrefix.length,
);

const homecomings = new ListenerSet<DiscipleRecord>('whereabouts');

/** Fires for everybody who comes home, to the sect or to another force. */
export function onHomecoming(listener: (member: DiscipleRecord) => void): () => void {
  return homecomings.add(listener);
}

/** Every member of the loaded game has one. */
export function rosterIndexOf(member: DiscipleRecord): number {
  return DiscipleRepository.getStableIndexOf(member)!;
}

export function notifyMembers(members: readonly DiscipleRecord[]): void {
  if (members.length > 0) DiscipleRepository.notifyRuntimeChangedForRosterIndices(members.map(rosterIndexOf));
}

/** On the sect's own grounds, and in none of its halls. */
export function isAtHome({ location }: Pick<DiscipleRecord, 'location'>): boolean {
  const place = (location ?? '').trim();
  return place === '宗门' || place.startsWith(HOME_LOCATION);
}

/** Null for somebody who isn't on a trip. */
export function getTripKind({ currentTask }: Pick<DiscipleRecord, 'currentTask'>): TripKind | null {
  return currentTask ? TRIP_KINDS.find(kind => currentTask.startsWith(TRIPS[kind].idPrefix))! : null;
}

/**
 * A new kind of trip needs a row in `tripTable.ts`, and an owner that sets the `location` again after a load. Somebody who
 * is hurt is also "out" until the homecoming.
 */
export function sendOut(
  member: DiscipleRecord,
  trip: ActiveTaskEntry | TripId,
  location = member.location,
): void {
  member.currentTask = typeof trip === 'string' ? trip : trip.id;
  member.status = 'out';
  member.location = location;
}

/** Ends the trips of people who have come home or joined a branch sect. */
export function bringHome(
  members: readonly DiscipleRecord[],
  { location = HOME_LOCATION, cultivates, isUnattended, isSilent }: Homecoming = {},
): void {
  for (const member of members) {
    member.currentTask = null;
    member.location = location;
    if (isInjuredAt(member, GameTimeService.totalMonths)) member.status = 'injured';
    else member.status = cultivates || isMemberAutonomyPaused(rosterIndexOf(member)) ? 'cultivating' : 'idle';
    homecomings.notify(member);
  }
  if (!isUnattended) DiscipleRepository.notifyLoadoutEligibilityChanged(members.map(({ id }) => id));
  if (!isSilent) notifyMembers(members);
}
