/*
 * Handles members who walk home alone, apart from their team. Starting a retreat stores an entry
 * and sends the member out under the entry's id, and that shared id is what later ties the two
 * together. Progress and map position are worked out from the clock and the stored start, so
 * nothing has to be updated along the way. The advancing function removes finished entries, then
 * settles the members who are still on them.
 */
import type { MapPoint } from '../../base/MapPoint';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { restUntil } from '../../members/memberRest';
import { getTalentAdjustedHealingMonths } from '../../members/talents/TalentEffectService';
import { bringHome, HOME_LOCATION, notifyMembers, rosterIndexOf, sendOut } from '../../members/whereabouts';
import { TaskRepository } from '../TaskRepository';
import type { DetachedRetreatEntry } from '../TaskSection';
import { getLegShare, getPointOnRoute } from './mapPosition';

export interface RetreatPlan extends Pick<DetachedRetreatEntry, 'id' | 'sourceTaskId' | 'returnMonths'> {
  readonly from: MapPoint;
  readonly to: MapPoint;
  readonly fromCombat?: boolean;
  /** Set for a member who was downed; the rest begins at home. */
  readonly recoveryMonths?: number;
}

export const BRANCH_SOURCE_PREFIX = 'branch_sect:';

/**
 * Subtracting fractions of months is inexact in floating point, so a share just short of 1 already
 * counts as arrived. Otherwise a member could stay on the road past the due time.
 */
const ARRIVED = 0.999999;

export function describeRetreatLocation({ sourceTaskId, kind }: DetachedRetreatEntry): string {
  // The source is checked before the kind, so a wounded member on such a retreat is described this
  // way too.
  if (sourceTaskId.startsWith(BRANCH_SOURCE_PREFIX)) return '返回总驻地';
  return kind === 'recalled' ? '单独返程' : '重伤返程';
}

/** Sends a member home alone. */
export function startRetreat(member: DiscipleRecord, plan: RetreatPlan): void {
  const { id, sourceTaskId, from, to, returnMonths, fromCombat = false, recoveryMonths = 0 } = plan;
  // Recovery months above 0 make the retreat 'defeated', and that kind is what brings on the rest
  // at arrival. The start is kept as a whole month plus a fraction, which the progress calculation
  // subtracts separately.
  const retreat: DetachedRetreatEntry = {
    id,
    sourceTaskId,
    rosterIndex: rosterIndexOf(member),
    memberName: member.name,
    kind: recoveryMonths > 0 ? 'defeated' : 'recalled',
    fromCombat,
    originMapX: from.x,
    originMapY: from.y,
    destinationMapX: to.x,
    destinationMapY: to.y,
    startedAtMonth: GameTimeService.totalMonths,
    startedAtMonthProgress: GameTimeService.getMonthProgress(),
    returnMonths,
    recoveryMonths,
  };
  TaskRepository.setDetachedRetreat(retreat);
  // The id passed here must be the entry's own: a member whose current task differs from it is
  // treated as no longer on this retreat.
  sendOut(member, id, describeRetreatLocation(retreat));
  notifyMembers([member]);
}

export function getDetachedCombatRetreatProgress(
  retreat: DetachedRetreatEntry,
  time = GameTimeService.getExactMonth(),
): number {
  // A start at month 100 with progress 0.5 and a walk of 2 months give, at 101.5, 1 month of 2, so
  // half the way.
  return getLegShare(time - retreat.startedAtMonth - retreat.startedAtMonthProgress, retreat.returnMonths);
}

export function getRetreatPosition(retreat: DetachedRetreatEntry): MapPoint {
  return getPointOnRoute(
    { x: retreat.originMapX, y: retreat.originMapY },
    { x: retreat.destinationMapX, y: retreat.destinationMapY },
    getDetachedCombatRetreatProgress(retreat),
  );
}

/** Null when the member has died on the way. */
export function findRetreatingMember({ id, rosterIndex }: DetachedRetreatEntry): DiscipleRecord | null {
  const member = DiscipleRepository.getByRosterIndex(rosterIndex);
  // A member who has since been given another task is also not found, so an old entry can't bring
  // them home.
  return member?.currentTask === id ? member : null;
}

/** A member who leaves the team of a branch sect walks back to that branch and stays stationed there. */
export function getLoneArrivalLocation(member: DiscipleRecord): string {
  const branch = WorldTerritoryBuildingService.getBranchForMemberRosterIndex(rosterIndexOf(member));
  // The branch is looked up on arrival, not at the start of the retreat. A branch with an empty
  // name gets the general word.
  return branch ? branch.branchName || '分舵' : HOME_LOCATION;
}

/** Ends the retreats of the members who have arrived or died. */
export function advanceDetachedCombatRetreats(): void {
  // Entries leave the repository before their members are settled, so each arrival is handled
  // once.
  const ended = TaskRepository.removeDetachedRetreats(
    retreat => !findRetreatingMember(retreat) || getDetachedCombatRetreatProgress(retreat) >= ARRIVED,
  );
  const now = GameTimeService.totalMonths;
  for (const retreat of ended) {
    const member = findRetreatingMember(retreat);
    // Entries that ended because the member was lost are in the list too and need nothing more.
    if (!member) continue;
    const isWounded = retreat.kind !== 'recalled';
    if (isWounded) {
      // Healing counts from the arrival, not from the fight. Arriving at month 110 with 3 adjusted
      // months gives 113.
      const healedAt = now + getTalentAdjustedHealingMonths(member, retreat.recoveryMonths);
      member.injuryStartedAtMonth = now;
      // The later date wins, so an older injury that lasts until 115 is not cut short to 113.
      restUntil(member, Math.max(member.injuredUntilMonth ?? 0, healedAt));
    }
    const location = getLoneArrivalLocation(member);
    bringHome([member], { location: isWounded ? `${location}·疗伤` : location });
  }
}
