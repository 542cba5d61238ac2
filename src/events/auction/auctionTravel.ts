/*
 * Turns distances and team speeds into travel months, and those into the start and arrival times
 * of auction trips. A player's plan keeps the time with a talisman apart from the time without
 * one, because only the way there is shortened. The preparation time before an opening is built
 * from the same plans, so a change to travel speed also moves the openings of auctions created
 * later.
 */
import type { MapPoint } from '../../base/MapPoint';
import { getFupuDefinitionByProductId } from '../../catalogs/recipes/FupuCatalog';
import { calculateTaskAcceleratedReturnMonths } from '../../combat/task/TaskCombatRules';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getRouteLength } from '../../tasks/dispatch/travel';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { getHeadquartersCellPoint } from '../../world/cells/cellLookup';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { getWorldTeamTravelSpeed, resolveWorldTravelMonths } from '../../world/terrain/WorldTravelRules';
import type { AuctionTrip } from './AuctionEvent';

/** The time that the sect has to decide, on top of its slowest candidate's trip. */
const DECISION_MONTHS = 6;

export interface TravelPlan {
  /** Without a talisman, as on the way home. */
  readonly baseTravelMonths: number;
  /**
   * Equal to baseTravelMonths when no talisman helps.
   */
  readonly travelMonths: number;
  /** The slot of the talisman that shortens the way there. */
  readonly speedTalismanSlotIndex: number | null;
}

/**
 * The duration is stored beside the two dates because turnHome falls back on it for the way back.
 */
export function startTrip(travelMonths: number): AuctionTrip {
  const now = GameTimeService.getExactMonth();
  return { startedAtMonth: now, arrivalAtMonth: now + travelMonths, travelMonths };
}

/**
 * Sets only the dates; the status is the caller's to change. A trip whose way there was shortened
 * needs its own `months`, or the way home would be just as short.
 */
export function turnHome(trip: AuctionTrip, months = trip.travelMonths): void {
  trip.returnStartedAtMonth = GameTimeService.getExactMonth();
  trip.returnArrivalAtMonth = trip.returnStartedAtMonth + months;
}

function getMonthsFor(distance: number, party: readonly DiscipleRecord[]): number {
  return resolveWorldTravelMonths(distance, getWorldTeamTravelSpeed(party));
}

export function getTravelMonths(from: MapPoint, to: MapPoint, traveller: DiscipleRecord): number {
  return getMonthsFor(getRouteLength(from, to), [traveller]);
}

/** Only the member's first speed talisman is considered. */
export function resolvePlayerTravelPlanForDistance(distance: number, member: DiscipleRecord): TravelPlan {
  const baseTravelMonths = getMonthsFor(distance, [member]);
  for (const [slot, productId] of member.equippedTalismanProductIds.entries()) {
    const effect = getFupuDefinitionByProductId(productId)?.effect;
    // Talismans of other kinds are passed over, so the speed talisman may sit in any slot.
    if (effect?.kind !== 'member_speed_percent') continue;
    const travelMonths = calculateTaskAcceleratedReturnMonths(
      baseTravelMonths,
      [getWorldTeamTravelSpeed([member])],
      [effect.value],
      effect.durationMonths,
    );
    // A talisman that saves no time is left out of the plan, which then names no slot.
    if (travelMonths < baseTravelMonths)
      return { baseTravelMonths, travelMonths, speedTalismanSlotIndex: slot };
    break;
  }
  return { baseTravelMonths, travelMonths: baseTravelMonths, speedTalismanSlotIndex: null };
}

/**
 * Null when either headquarters has no location, since there is no route to measure.
 */
export function resolvePlayerTravelPlan(hostForceId: string, member: DiscipleRecord): TravelPlan | null {
  const sect = getHeadquartersCellPoint();
  const venue = ForceTerritoryService.getForceHeadquartersLocation(hostForceId);
  return sect && venue && resolvePlayerTravelPlanForDistance(getRouteLength(sect, venue), member);
}

/** From the invitation's arrival to the opening: long enough for any member who is free now. */
export function resolvePreparationMonths(sect: MapPoint, venue: MapPoint): number {
  const distance = getRouteLength(sect, venue);
  const living = DiscipleRepository.listLiving();
  const free = living.filter(member => !TaskDispatchService.getDispatchUnavailableReason(member));
  // If nobody is free, those who are busy but not injured stand in, as they may be free by then.
  const candidates = free.length > 0 ? free : living.filter(({ status }) => status !== 'injured');
  const trips = candidates.map(member => resolvePlayerTravelPlanForDistance(distance, member).travelMonths);
  // The slowest candidate sets the time, with at least one month for the trip. Trips of 2 and 5.5
  // months give 11.5, and a single trip of 0.4 gives 7. With no candidates at all, the speed of an
  // empty party is used.
  return Math.max(1, ...(trips.length > 0 ? trips : [getMonthsFor(distance, [])])) + DECISION_MONTHS;
}
