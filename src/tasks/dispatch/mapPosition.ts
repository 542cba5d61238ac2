import { interpolate, type MapPoint, toMapPoint } from '../../base/MapPoint';
import { clamp } from '../../base/rounding';
import { GameTimeService } from '../../core/time/GameTimeService';
import { getCellPoint, getHeadquartersPoint } from '../../world/cells/cellLookup';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { resolveWorldTerrainProgress } from '../../world/terrain/WorldTravelRules';
import { isStandingGarrison } from '../kinds/garrisons';
import { type ActiveTaskEntry, getDepartureMonth, isRoutedEscort, isTaskRecalled } from '../TaskEntry';

/** A leg of no length is complete. */
export function getLegShare(elapsedMonths: number, legMonths: number): number {
  return legMonths > 0 ? clamp(elapsedMonths / legMonths, 0, 1) : 1;
}

/** Where a traveller is after a share of the travel time. Water is crossed more slowly than land. */
export function getPointOnRoute(from: MapPoint, to: MapPoint, timeShare: number): MapPoint {
  const cells = WorldMapCellData.shared;
  return interpolate(from, to, cells ? resolveWorldTerrainProgress(cells, from, to, timeShare) : timeShare);
}

export function isRetreatingFromEncounter({ status, routineEncounter }: ActiveTaskEntry): boolean {
  const outcome = routineEncounter?.result?.outcome;
  return status === 'returning' && outcome !== undefined && outcome !== 'victory';
}

/**
 * The position on the current leg, from 0 to 1; `resolveTaskLeg` gives its ends. An ordinary way home is the outbound
 * leg walked backwards, so there it counts down.
 */
export function getTaskMapProgress(task: ActiveTaskEntry, time = GameTimeService.getExactMonth()): number {
  const { status, outboundMonths, workMonths, returnMonths, returnStartedAtMonth } = task;
  if (status === 'claimable') return 0;
  if (task.recalledAtMonth !== undefined) {
    const recalledAt = task.recalledAtMonth + (task.recallStartedAtMonthProgress ?? 0);
    return getLegShare(time - recalledAt, task.recallReturnMonths ?? 0);
  }
  const departure = getDepartureMonth(task);
  if (status === 'fighting') return task.routineEncounter?.mapProgress ?? 1;
  if (status === 'travelling') return getLegShare(time - departure, outboundMonths);
  if (status === 'working') {
    return isRoutedEscort(task) ? getLegShare(time - departure - outboundMonths, workMonths) : 1;
  }
  const share = getLegShare(
    time - (returnStartedAtMonth ?? departure + outboundMonths + workMonths),
    returnMonths,
  );
  return isRoutedEscort(task) || isRetreatingFromEncounter(task) ? share : 1 - share;
}

/** The point that the team returns to. While a garrison stands on its cell, the headquarters may move. */
export function resolveTaskHeadquartersCenter(task: ActiveTaskEntry): MapPoint | null {
  if (isStandingGarrison(task) && !task.branchSectBuildingId) return getHeadquartersPoint();
  return toMapPoint(task.headquartersOriginMapX, task.headquartersOriginMapY) ?? getHeadquartersPoint();
}

/** The ends of the leg that the team is on. Null while the land isn't loaded. */
export function resolveTaskLeg(task: ActiveTaskEntry): [from: MapPoint, to: MapPoint] | null {
  const home = resolveTaskHeadquartersCenter(task);
  const site = getCellPoint(task.locationId);
  const target = getCellPoint(task.destinationId) ?? site;
  if (!home || !site || !target) return null;
  const recallOrigin = toMapPoint(task.recallOriginMapX, task.recallOriginMapY);
  if (isTaskRecalled(task) && recallOrigin) return [recallOrigin, home];
  const isEscort = isRoutedEscort(task);
  if (isRetreatingFromEncounter(task)) {
    return [isEscort ? interpolate(site, target, task.routineEncounter!.mapProgress) : target, home];
  }
  if (task.status === 'returning') return isEscort ? [target, home] : [home, target];
  const origin = toMapPoint(task.travelOriginMapX, task.travelOriginMapY) ?? home;
  if (!isEscort) return [origin, target];
  return task.status === 'working' || task.status === 'fighting' ? [site, target] : [origin, site];
}

export function resolveTaskMapPosition(task: ActiveTaskEntry): MapPoint | null {
  const leg = resolveTaskLeg(task);
  return leg && getPointOnRoute(...leg, getTaskMapProgress(task));
}
