import type { MapPoint } from '../../base/MapPoint';
import { getFupuDefinitionByProductId } from '../../catalogs/recipes/FupuCatalog';
import { calculateTaskAcceleratedReturnMonths } from '../../combat/task/TaskCombatRules';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getCellPoint } from '../../tasks/dispatch/travel';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import {
  getWorldTeamTravelSpeed,
  resolveWorldTerrainAdjustedDistance,
  resolveWorldTravelMonths,
} from '../../world/terrain/WorldTravelRules';
import { getPlayerHeadquartersCellId } from '../../world/WorldSection';
import type { AuctionTrip } from './AuctionEvent';

/** The time that the sect has to decide, on top of its slowest candidate's trip. */
const DECISION_MONTHS = 6;

export interface TravelPlan {
  /** Without a talisman, as on the way home. */
  readonly baseTravelMonths: number;
  readonly travelMonths: number;
  /** The slot of the talisman that shortens the way there. */
  readonly speedTalismanSlotIndex: number | null;
}

export function startTrip(travelMonths: number): AuctionTrip {
  const now = GameTimeService.getExactMonth();
  return { startedAtMonth: now, arrivalAtMonth: now + travelMonths, travelMonths };
}

export function turnHome(trip: AuctionTrip, months = trip.travelMonths): void {
  trip.returnStartedAtMonth = GameTimeService.getExactMonth();
  trip.returnArrivalAtMonth = trip.returnStartedAtMonth + months;
}

/** The centre of the headquarters' cell. Null until the land has loaded. */
export function findSectPosition(): MapPoint | null {
  return getCellPoint(getPlayerHeadquartersCellId(getCurrentSave()?.world));
}

function getDistance(from: MapPoint, to: MapPoint): number {
  return resolveWorldTerrainAdjustedDistance(WorldMapCellData.shared!, from, to);
}

function getMonthsFor(distance: number, party: readonly DiscipleRecord[]): number {
  return resolveWorldTravelMonths(distance, getWorldTeamTravelSpeed(party));
}

export function getTravelMonths(from: MapPoint, to: MapPoint, traveller: DiscipleRecord): number {
  return getMonthsFor(getDistance(from, to), [traveller]);
}

/** Only the member's first speed talisman is considered. */
export function resolvePlayerTravelPlanForDistance(distance: number, member: DiscipleRecord): TravelPlan {
  const baseTravelMonths = getMonthsFor(distance, [member]);
  for (const [slot, productId] of member.equippedTalismanProductIds.entries()) {
    const effect = getFupuDefinitionByProductId(productId)?.effect;
    if (effect?.kind !== 'member_speed_percent') continue;
    const travelMonths = calculateTaskAcceleratedReturnMonths(
      baseTravelMonths,
      [getWorldTeamTravelSpeed([member])],
      [effect.value],
      effect.durationMonths,
    );
    if (travelMonths < baseTravelMonths)
      return { baseTravelMonths, travelMonths, speedTalismanSlotIndex: slot };
    break;
  }
  return { baseTravelMonths, travelMonths: baseTravelMonths, speedTalismanSlotIndex: null };
}

export function resolvePlayerTravelPlan(hostForceId: string, member: DiscipleRecord): TravelPlan | null {
  const sect = findSectPosition();
  const venue = ForceTerritoryService.getForceHeadquartersLocation(hostForceId);
  return sect && venue && resolvePlayerTravelPlanForDistance(getDistance(sect, venue), member);
}

/** From the invitation's arrival to the opening: long enough for any member who is free now. */
export function resolvePreparationMonths(sect: MapPoint, venue: MapPoint): number {
  const distance = getDistance(sect, venue);
  const living = DiscipleRepository.listLiving();
  const free = living.filter(member => !TaskDispatchService.getDispatchUnavailableReason(member));
  const candidates = free.length > 0 ? free : living.filter(({ status }) => status !== 'injured');
  const trips = candidates.map(member => resolvePlayerTravelPlanForDistance(distance, member).travelMonths);
  return Math.max(1, ...(trips.length > 0 ? trips : [getMonthsFor(distance, [])])) + DECISION_MONTHS;
}
