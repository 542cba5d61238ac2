/*
 * Plans and carries out the party's trip to the venue and back. `getTravelPlan` only calculates,
 * while `depart`, `advanceTravel`, `startReturnJourney` and `endLostTrip` write milestones to the
 * edition, move the members, and then notify and save through `commit`. The outward and return
 * journeys are stored separately, and `returnStartedAtMonth` decides which one counts as current.
 * Position and remaining time are derived from that journey, so they need no updates of their own.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { interpolate, type MapPoint } from '../../base/MapPoint';
import { GameTimeService } from '../../core/time/GameTimeService';
import { getMonthsUntil, isReached } from '../../core/time/timePoints';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isFallen } from '../../members/membership';
import { bringHome, notifyMembers, sendOut } from '../../members/whereabouts';
import { TrainingGroundRepository } from '../../training/ground/TrainingGroundRepository';
import { getHeadquartersCellPoint } from '../../world/cells/cellLookup';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import {
  createWorldTravelTimeline,
  getWorldTeamTravelSpeed,
  resolveWorldTerrainAdjustedDistance,
  resolveWorldTimelineProgress,
  resolveWorldTravelMonths,
} from '../../world/terrain/WorldTravelRules';
import type { KunlunEdition, KunlunJourney } from './KunlunEdition';
import {
  getKunlunTaskId,
  hasArrived,
  hasDeparted,
  isAwaitingDeparture,
  isAway,
  isHome,
  isRegistered,
  isReturning,
} from './KunlunRules';
import { KUNLUN_HOST_FORCE_ID } from './KunlunTable';
import { findEligibleMembers, listRegistered, listTravellers, snapshotTeam } from './representatives';
import { commit, notice } from './session';

/**
 * `months` is the duration, while the journey holds the absolute arrival month. Both are counted
 * from the moment of planning, so a plan goes stale as time passes.
 */
export interface KunlunTravelPlan {
  readonly journey: KunlunJourney;
  readonly months: number;
}

const getVenuePoint = () => ForceTerritoryService.getForceHeadquartersLocation(KUNLUN_HOST_FORCE_ID);

/**
 * The speed depends on the members given, so another line-up can arrive at another time. Leaving
 * at month 120.5 with 3 months of travel gives an arrival at 123.5.
 */
function planJourney(
  land: WorldMapCellData,
  from: MapPoint,
  to: MapPoint,
  members: readonly DiscipleRecord[],
): KunlunTravelPlan {
  const distance = resolveWorldTerrainAdjustedDistance(land, from, to);
  const months = resolveWorldTravelMonths(distance, getWorldTeamTravelSpeed(members));
  const journey = {
    arrivalAtMonth: GameTimeService.getExactMonth() + months,
    fromX: from.x,
    fromY: from.y,
    toX: to.x,
    toY: to.y,
    timeline: createWorldTravelTimeline(land, from, to),
  };
  return { journey, months };
}

/**
 * All locations are set before the single notification, so listeners see the whole party in its
 * new place.
 */
function moveTravellers(state: KunlunEdition, location: string): void {
  const travellers = listTravellers(state);
  for (const member of travellers) member.location = location;
  notifyMembers(travellers);
}

/** The way to the venue for the registered members, or for others in their place, if they left now. */
export function getTravelPlan(
  state: KunlunEdition | null,
  substitutes: readonly DiscipleRecord[] = [],
): ActionResult<KunlunTravelPlan, 'too_late'> {
  const land = WorldMapCellData.shared;
  if (!state || !land) return refuse('地图尚未准备好，请稍后再出发');
  if (state.cancelledReason) return refuse(state.cancelledReason);
  const home = getHeadquartersCellPoint();
  const venue = getVenuePoint();
  if (!home || !venue) return refuse('暂时无法确定宗门或会场位置');
  const registered = listRegistered(state);
  // Substitutes count only while no registered member is found; otherwise they are ignored.
  const members = registered.length > 0 ? registered : substitutes;
  if (members.length === 0) return refuse('请先选择出战代表');
  const plan = planJourney(land, home, venue, members);
  // Must come before the deadline check: a comparison with NaN is false, so such a plan would pass
  // as being in time.
  if (!Number.isFinite(plan.months)) return refuse('暂时无法计算赴会行程');
  // Arriving exactly in the opening month is still in time. With the opening at 120 and a start at
  // 117, 3 months are accepted and 4 are refused. The code `too_late` lets `hasMissedDeparture`
  // tell this refusal from the others.
  if (plan.journey.arrivalAtMonth > state.heldAtMonth) {
    return refuse(`赴会约需${plan.months}个月，已无法在开幕前抵达`, 'too_late');
  }
  return succeed(plan);
}

/** Whether the registered members have stayed at home for too long. Others may still be quick enough. */
export function hasMissedDeparture(state: KunlunEdition): boolean {
  if (!isAwaitingDeparture(state)) return false;
  const plan = getTravelPlan(state);
  // Other refusals, such as a map that is not ready, do not count as a missed departure.
  return !plan.ok && plan.code === 'too_late';
}

/**
 * All refusals come before the first write, so a failed call leaves edition and members as they
 * were. A party that has already departed is a success, tested before `opened`, so a repeated call
 * does no harm even after the opening.
 */
export function depart(state: KunlunEdition | null): ActionResult {
  if (!state?.kind || !isRegistered(state)) return refuse('请先保存出战阵容');
  if (state.cancelledReason) return refuse(state.cancelledReason);
  if (hasDeparted(state)) return succeed();
  if (state.opened) return refuse('本届已经开幕，未出发的代表无法补入');
  const members = findEligibleMembers(state.rosterIndices);
  if (!members.ok) return members;
  if (members.value.length === 0) return refuse('请选择至少一名代表');
  const plan = getTravelPlan(state);
  if (!plan.ok) return plan;

  state.representatives = snapshotTeam(members.value, state.kind);
  // Notifications are held back while members and edition change together, so listeners do not
  // meet a party that is only half on the road. The flush afterwards delivers them, before the
  // tournament's own listeners are told by `commit`.
  DiscipleRepository.deferRuntimeNotifications(() => {
    for (const member of members.value) {
      TrainingGroundRepository.interruptForOtherActivity(member.id);
      sendOut(member, getKunlunTaskId(state), '前往昆仑论道会场');
    }
    // Only now, since a party without members on the road counts as lost.
    state.departedAtMonth = GameTimeService.getExactMonth();
    // Uses the journey that passed the deadline check instead of planning again, so the stored
    // arrival is the one that was accepted.
    state.journey = plan.value.journey;
    notifyMembers(members.value);
  });
  DiscipleRepository.flushDeferredRuntimeNotifications();
  commit('代表已出发，但存档未写入，请手动保存');
  notice(`本宗代表已出发，预计${plan.value.months}个月后抵达昆仑会场`);
  return succeed();
}

/**
 * The outward journey is kept after the return begins, so the choice rests on
 * `returnStartedAtMonth` and not on which journey exists.
 */
export function getCurrentJourney(state: KunlunEdition): KunlunJourney | null {
  return (state.returnStartedAtMonth === undefined ? state.journey : state.returnJourney) ?? null;
}

export function getTravelPosition(state: KunlunEdition, month: number): MapPoint | null {
  const journey = getCurrentJourney(state);
  const startMonth = state.returnStartedAtMonth ?? state.departedAtMonth;
  if (!journey || startMonth === undefined) return null;
  const { fromX, fromY, toX, toY } = journey;
  // Completion is taken from the recorded state, not from the clock, so a party that has arrived
  // stays at its destination whatever month is asked for.
  const isComplete = journey === state.returnJourney ? isHome(state) : hasArrived(state);
  const duration = journey.arrivalAtMonth - startMonth;
  // The check for a duration of 0 or less avoids dividing by zero. Starting at 100 and arriving at
  // 104, month 101 gives 0.25 of the time, which the timeline then turns into a share of the way.
  const elapsed = isComplete || duration <= 0 ? 1 : (month - startMonth) / duration;
  const share = resolveWorldTimelineProgress(journey.timeline, elapsed);
  return interpolate({ x: fromX, y: fromY }, { x: toX, y: toY }, share);
}

/**
 * Without a journey the answer is 0, so callers can ask in any phase.
 */
export function getRemainingTravelMonths(state: KunlunEdition): number {
  const journey = getCurrentJourney(state);
  return journey ? getMonthsUntil(journey.arrivalAtMonth) : 0;
}

/** Ends the trip of a party in which nobody is left, wherever it is. Results that it has achieved can still be viewed. */
export function endLostTrip(state: KunlunEdition): void {
  // One surviving traveller is enough to keep the trip going. Once the party is no longer away,
  // further calls do nothing.
  if (!isAway(state) || listTravellers(state).length > 0) return;
  state.isPartyLost = true;
  // The same field that a normal homecoming sets, so `isPartyLost` is what tells the two endings
  // apart.
  state.returnedAtMonth = GameTimeService.totalMonths;
  state.arrivalNoticeAcknowledged = true;
  const names = listRegistered(state)
    .filter(isFallen)
    .map(({ name }) => name);
  // A placement of 0 and a missing competition both count as absence. For a cancelled tournament
  // the notice leaves this part out.
  const outcome = state.competition?.placement ? '，本届赛果不受影响' : '，本宗缺席本届大会';
  notice(`昆仑论道代表${names.join('、')}已经陨落${state.cancelledReason ? '' : outcome}`);
  commit('代表队的结局还没有存下，请手动保存');
}

/** Settles an arrival that is due, at the venue or at home. */
export function advanceTravel(state: KunlunEdition): void {
  const journey = getCurrentJourney(state);
  // Does nothing until the arrival month is reached, so it can be called repeatedly as time
  // advances.
  if (!journey || isHome(state) || !isReached(journey.arrivalAtMonth)) return;
  if (isReturning(state)) {
    // The travellers are listed before the return is recorded, because `listTravellers` works from
    // the same state that the next line changes.
    const travellers = listTravellers(state);
    state.returnedAtMonth = GameTimeService.totalMonths;
    bringHome(travellers, { cultivates: true, isUnattended: true });
    notice('昆仑论道代表队已抵达宗门，成员可恢复修炼与宗门事务');
    commit('返宗进度尚未写入，请手动保存');
  } else if (!state.cancelledReason && !hasArrived(state)) {
    // Records the planned arrival, not the month of this call: an arrival at 123.5 that is handled
    // at 124 is still stored as 123.5.
    state.arrivedAtMonth = journey.arrivalAtMonth;
    state.arrivalNoticeAcknowledged = false;
    state.noticeRead = false;
    moveTravellers(state, '昆仑论道会场');
    notice('本宗代表已抵达昆仑会场，可在事务中查看候场与赛程');
    commit('抵达进度尚未写入，请手动保存');
  }
}

/** From the venue, or from the road if the tournament was cancelled on the way there. */
export function startReturnJourney(state: KunlunEdition): ActionResult {
  // A second request while returning or at home succeeds without planning anew, so the arrival
  // month does not move.
  if (isHome(state) || isReturning(state)) return succeed();
  if (!hasDeparted(state)) return refuse('本宗尚未赴会');
  if (!hasArrived(state) && !state.cancelledReason) return refuse('代表队尚未抵达会场');
  const land = WorldMapCellData.shared;
  if (!land) return refuse('地图尚未准备好，暂时无法安排返程');
  const now = GameTimeService.getExactMonth();
  // Has to be read before `returnStartedAtMonth` is set, since that switches the current journey
  // to the return. A party recalled halfway therefore starts from its place on the road, not from
  // the venue.
  const start = getTravelPosition(state, now) ?? getVenuePoint();
  const home = getHeadquartersCellPoint();
  if (!start || !home) return refuse('暂时无法确定会场或宗门位置，请稍后返程');

  // Only those still travelling determine the speed, so the way back can take longer or shorter
  // than the way there.
  const { journey, months } = planJourney(land, start, home, listTravellers(state));
  state.returnStartedAtMonth = now;
  state.returnJourney = journey;
  state.arrivalNoticeAcknowledged = true;
  moveTravellers(state, '昆仑论道归途');
  notice(`昆仑论道代表队已启程返宗，预计${months}个月后抵达`);
  commit('返程已开始，请手动保存进度');
  return succeed();
}
