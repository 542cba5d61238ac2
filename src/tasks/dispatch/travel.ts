import { getDistance, type MapPoint } from '../../base/MapPoint';
import type { ArrayPlateDefinition } from '../../catalogs/recipes/ArrayPlateCatalog';
import { DAYS_PER_MONTH } from '../../core/time/calendar';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { applyTeamFormationMovementSpeed } from '../../members/stats/TeamFormationService';
import { TalismanSacrificePlatformRepository } from '../../production/sacrifice/TalismanSacrificePlatformRepository';
import { getCellPoint, resolveSectOriginCellId } from '../../world/cells/cellLookup';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import {
  getWorldTeamTravelSpeed,
  resolveWorldTerrainAdjustedDistance,
  resolveWorldTravelMonths,
} from '../../world/terrain/WorldTravelRules';
import { isRoutedEscort, type TaskEntry } from '../TaskEntry';

export interface RoundTrip {
  readonly outboundMonths: number;
  readonly returnMonths: number;
}

type Team = readonly DiscipleRecord[];
type Formation = ArrayPlateDefinition | null;

/** Map units a month: the members' mean, raised by the sect's movement sacrifice and then by a formation. */
function getTeamSpeed(members: Team, formation: Formation): number {
  const bonus = Math.max(0, TalismanSacrificePlatformRepository.getActiveEffectPercent('movement'));
  const speed = Math.max(1, getWorldTeamTravelSpeed(members) * (1 + bonus / 100));
  return applyTeamFormationMovementSpeed(speed, formation);
}

/** Water counts double. Until the land has loaded, this is the straight line. */
export function getRouteLength(from: MapPoint, to: MapPoint): number {
  const cells = WorldMapCellData.shared;
  return cells ? resolveWorldTerrainAdjustedDistance(cells, from, to) : getDistance(from, to);
}

/** Whole months. */
export function getTravelMonths(
  from: MapPoint,
  to: MapPoint,
  members: Team,
  formation: Formation = null,
): number {
  return resolveWorldTravelMonths(getRouteLength(from, to), getTeamSpeed(members, formation));
}

/** A member's walk home from a team is not rounded up to whole months. It takes at least a day. */
export function getLoneTravelMonths(from: MapPoint, to: MapPoint, member: DiscipleRecord): number {
  const [distance, speed] = [getRouteLength(from, to), getTeamSpeed([member], null)];
  return resolveWorldTravelMonths(distance, speed) === 0 ? 0 : Math.max(1 / DAYS_PER_MONTH, distance / speed);
}

function estimateTrip(
  cellIds: readonly [origin: string | null, target: string, end: string],
  members: Team,
  formation: Formation,
): RoundTrip | null {
  const [origin, target, end] = cellIds.map(getCellPoint);
  if (!origin || !target || !end || members.length === 0) return null;
  return {
    outboundMonths: getTravelMonths(origin, target, members, formation),
    returnMonths: getTravelMonths(end, origin, members, formation),
  };
}

/** From the headquarters to a cell and back. Null without members or while the land isn't loaded. */
export function estimateRoundTripMonths(
  cellId: string,
  members: Team,
  formation: Formation = null,
): RoundTrip | null {
  return estimateTrip([resolveSectOriginCellId(), cellId, cellId], members, formation);
}

export function estimateBranchRoundTripMonths(
  branchCellId: string,
  cellId: string,
  members: Team,
): RoundTrip | null {
  return estimateTrip([branchCellId, cellId, cellId], members, null);
}

/** An escort sets out for the start of its route and comes home from the end of it. */
export function estimateTaskRoundTripMonths(
  task: TaskEntry,
  members: Team,
  formation: Formation = null,
  originCellId = resolveSectOriginCellId(),
): RoundTrip | null {
  const end = task.destinationId ?? task.locationId;
  return estimateTrip([originCellId, isRoutedEscort(task) ? task.locationId : end, end], members, formation);
}
