/*
 * Keeps track of where a traveller is and starts each leg of the way. A leg is an origin, a
 * destination, two months and a timeline; the position is never stored but worked out from these
 * for a given month. Starting a new leg therefore means taking the position from the old one
 * first. returnHome is the common way to turn a journey homewards, and followHome uses it again
 * when the home has moved.
 */
import { getDistance, type MapPoint } from '../../../base/MapPoint';
import { GameTimeService } from '../../../core/time/GameTimeService';
import {
  createWorldTravelTimeline,
  resolveWorldTimelineProgress,
  type TravelWorld,
} from '../../../world/terrain/WorldTravelRules';
import { describeReturn, getReturnDetails } from '../journeyTexts';
import {
  hasValidLeg,
  isMoving,
  NEVER,
  type TrainingJourney,
  type TrainingReturnReason,
} from '../TrainingJourney';
import { TrainingRepository } from '../TrainingRepository';
import type { Traveller } from './JourneyLand';

/** The activity of a traveller who stays at a place without an event. */
export const ROAMING = '当地游历';

/** In map units. */
const HOME_TOLERANCE = 1;

/**
 * The part of the leg that is done, from 0 at the origin to 1 at the destination. A leg from month
 * 10 to 14 has used 0.25 of its time in month 11, and the timeline turns that into a share of the
 * way.
 */
function getCoveredShare(journey: TrainingJourney, month: number): number {
  // suspendJourney sets the origin to the place of the halt, so a share of 0 shows the traveller
  // there.
  if (journey.suspended) return 0;
  if (!isMoving(journey)) return 1;
  // Prevents a division by zero when both months are equal.
  const span = Math.max(1, journey.arrivalMonth - journey.departureMonth);
  return resolveWorldTimelineProgress(journey.travelTimeline, (month - journey.departureMonth) / span);
}

/** Takes a fractional month and allocates nothing: map markers call it in every frame. */
export function writePosition(journey: TrainingJourney, month: number, out: MapPoint): void {
  // The caller may use the same point again and again, so it is overwritten here too and can't
  // keep an earlier traveller's position.
  if (!hasValidLeg(journey)) {
    out.x = 0;
    out.y = 0;
    return;
  }
  const { origin, destination } = journey;
  const share = getCoveredShare(journey, month);
  // From (0, 0) to (100, 40), a share of 0.25 gives (25, 10).
  out.x = origin.x * (1 - share) + destination.x * share;
  out.y = origin.y * (1 - share) + destination.y * share;
}

export function getPosition(journey: TrainingJourney, month = GameTimeService.getExactMonth()): MapPoint {
  const point = { x: 0, y: 0 };
  writePosition(journey, month, point);
  return point;
}

/**
 * Origin and destination become separate copies of the point, so the position is the same in every
 * month, whatever the old dates say. Those dates and the timeline are left in place.
 */
export function stopAt(journey: TrainingJourney, point: MapPoint, phase = journey.phase): void {
  journey.origin = { ...point };
  journey.destination = { ...point };
  journey.phase = phase;
}

/** Legs from older saves have no timeline. */
export function lacksTimeline(journey: TrainingJourney): boolean {
  return isMoving(journey) && !journey.travelTimeline && hasValidLeg(journey);
}

export function ensureTimeline(journey: TrainingJourney, world: TravelWorld): void {
  if (!lacksTimeline(journey)) return;
  journey.travelTimeline = createWorldTravelTimeline(world, journey.origin, journey.destination);
}

export function beginLeg(
  { journey, member, land }: Traveller,
  phase: 'travelling' | 'returning',
  to: MapPoint,
  month: number,
): void {
  // Has to come before the writes below, which replace the leg that this position is worked out
  // from.
  const from = getPosition(journey, month);
  journey.phase = phase;
  journey.origin = from;
  journey.destination = { ...to };
  journey.departureMonth = month;
  // Even a leg of no distance takes a month: begun in month 20, it ends in month 21 at the
  // earliest.
  journey.arrivalMonth = month + Math.max(1, land.getTravelMonths(member, from, to));
  journey.nextActionMonth = journey.arrivalMonth;
  journey.travelTimeline = createWorldTravelTimeline(land.cells, from, to);
}

/** Sets the latest month in which to leave the current leg's destination for home. */
export function reserveReturn({ journey, member, land }: Traveller): void {
  const monthsHome = Math.max(1, land.getMonthsHome(member, journey.destination));
  // With a planned end in month 60 and 4 months to get home, the traveller has to leave in month
  // 56. The time counts from the destination, so this belongs after beginLeg.
  journey.returnStartMonth = journey.plannedEndMonth - monthsHome;
}

/** Without a reason, a traveller who is already returning keeps the old one. */
export function returnHome(traveller: Traveller, newReason?: TrainingReturnReason): void {
  const { journey, member, land } = traveller;
  // Read before beginLeg sets the phase to returning, because getReturnDetails gives null for a
  // traveller who wasn't on the way home yet.
  const oldReason = getReturnDetails(journey)?.reason;
  const { reason, title, text } = describeReturn(newReason ?? oldReason ?? 'unknown');
  beginLeg(traveller, 'returning', land.home, GameTimeService.totalMonths);
  journey.nextEventMonth = NEVER;
  journey.currentActivity = '返宗途中';
  journey.returnReason = reason;
  // Kept so that describeDetour can later name the branch the member was heading for; undefined
  // when home is the headquarters.
  journey.returnBranchName = land.branchName;
  delete journey.pendingEvent;
  member.location = '历练返宗途中';
  // A detour keeps its reason, so the log doesn't repeat why the member is coming home.
  if (reason !== oldReason) TrainingRepository.log(journey, title, text);
  TrainingRepository.markChanged();
}

function describeDetour({ journey, land }: Traveller): string {
  // A present branch comes first. Without one, a branch noted at the start of the return means the
  // posting has ended, and otherwise the sect itself has moved.
  if (land.branchName) return `现已驻守${land.branchName}，改道前往。`;
  const { returnBranchName } = journey;
  return returnBranchName ? `已不再驻守${returnBranchName}，改道返宗。` : '宗门已迁往新驻地，循新址返宗。';
}

/** Turns a returning traveller whose home is no longer where the leg ends. False when it still is. */
export function followHome(traveller: Traveller): boolean {
  const { journey, land } = traveller;
  if (getDistance(land.home, journey.destination) <= HOME_TOLERANCE) return false;
  // Logged first, because returnHome overwrites the branch name that the text needs.
  TrainingRepository.log(journey, '移驻改道', describeDetour(traveller));
  returnHome(traveller);
  return true;
}
