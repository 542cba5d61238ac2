import { GameTimeService } from '../../core/time/GameTimeService';
import { isNotLater } from '../../core/time/timePoints';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import type { SecretRealmRound } from './SecretRealm';
import {
  canEnterSecretRealm,
  getSecretRealmCeiling,
  SECRET_REALM_MEMBER_LIMIT,
} from './WorldSecretRealmRules';
import { WorldSecretRealmService as Realms } from './WorldSecretRealmService';

export interface Arrival {
  readonly months: number;
  readonly isOnTime: boolean;
}

/** For a team that leaves now. Null without a team or a route. */
export function planArrival(
  { realm, opening }: SecretRealmRound,
  team: readonly DiscipleRecord[],
): Arrival | null {
  const months = TaskDispatchService.estimateRoundTripMonths(realm.cellId, team)?.outboundMonths;
  if (months === undefined) return null;
  return { months, isOnTime: isNotLater(GameTimeService.getExactMonth() + months, opening.opensAt) };
}

/**
 * The arrival of the quickest team that the sect could send, if even that one comes too late. A team travels at its
 * mean speed, so escorts that are faster than the quickest entrant may help.
 */
export function findLateArrival(round: SecretRealmRound): Arrival | null {
  const { realm, opening } = round;
  if (Realms.dispatchReason(realm)) return null;
  const ceiling = getSecretRealmCeiling(realm, opening);
  const members = TaskDispatchService.listAvailableMembers().sort((a, b) => b.realm - a.realm);
  const entrant = members.find(member => canEnterSecretRealm(member, ceiling));
  if (!entrant) return null;
  const escorts = members.filter(member => member !== entrant);
  const teams = Array.from({ length: SECRET_REALM_MEMBER_LIMIT }, (_, count) => [
    entrant,
    ...escorts.slice(0, count),
  ]);
  const arrivals = teams.flatMap(team => planArrival(round, team) ?? []);
  const [quickest] = arrivals.sort((a, b) => a.months - b.months);
  return quickest && !quickest.isOnTime ? quickest : null;
}

export function describeLateArrival({ months }: Arrival): string {
  return `眼下可派的弟子最快需${months}个月，而距开启已不足${months}个月`;
}
