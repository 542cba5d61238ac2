/*
 * Forms the parties that sects would send to a cave and times their journeys. A sect passes the
 * checks on level, standing and distance, its strongest fit members become a candidate party, and
 * the candidates are then measured against a concrete site. Candidates don't depend on the site,
 * so one set can be tested against many cells. Distances are in map pixels and times in game
 * months, with fractions.
 */
import { compareIds } from '../../../base/collation';
import { fnv1a32 } from '../../../base/random';
import { clamp } from '../../../base/rounding';
import type { Steps } from '../../../core/time/steps';
import { canBeCalledUp, listForceMembers } from '../../../diplomacy/wars/sides';
import { ForceSettlementService } from '../../../expansion/conquest/ForceSettlementService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { calculateDiscipleCombatPower } from '../../../members/stats/CombatPowerService';
import type { MapPosition } from '../../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { type ForceDefinition, listForces } from '../../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../../world/forces/ForceTerritoryService';
import {
  getWorldTeamTravelSpeed,
  resolveWorldTerrainAdjustedDistance,
  resolveWorldTravelMonths,
} from '../../../world/terrain/WorldTravelRules';
import { type CaveNpcExpedition, WORLD_CAVE_EXPEDITION_MEMBER_LIMIT } from '../CaveIncident';

/** In map pixels, in a straight line: five months at the speed of the last layer of Qi refining. */
export const REACH_DISTANCE = 1050;
export const REACH_MONTHS = 5;
const MAX_EXPEDITIONS = 5;

/** The party that a sect would send to a cave. */
export interface CandidateParty {
  readonly forceId: string;
  readonly seat: MapPosition;
  /**
   * Undefined when the seat's cell belongs to no known landmass.
   */
  readonly landmass: number | undefined;
  readonly memberIds: readonly string[];
  readonly speed: number;
  /**
   * The sum over the chosen members, not an average, so larger parties tend to weigh more.
   */
  readonly power: number;
}

export function getDistance([x1, y1]: MapPosition, [x2, y2]: MapPosition): number {
  return Math.sqrt((x2 - x1) ** 2 + (y2 - y1) ** 2);
}

/**
 * Follows the terrain between the two points, which costs more than getDistance; callers rule out
 * what they can by straight line first.
 */
export function getTravelMonths(
  cells: WorldMapCellData,
  from: MapPosition,
  to: MapPosition,
  speed: number,
): number {
  return resolveWorldTravelMonths(resolveWorldTerrainAdjustedDistance(cells, from, to), speed);
}

/** Null for a force that has no headquarters or no fit member. The absent ones stay out of it. */
export function* formParty(
  cells: WorldMapCellData,
  { id, level }: ForceDefinition,
  absentIds: readonly string[] = [],
): Steps<CandidateParty | null> {
  const seat = ForceTerritoryService.getForceHeadquartersLocation(id);
  const seatCell = cells.getCellById(seat?.cellId);
  if (!seat || !seatCell) return null;
  // The hash gives each force a fixed extra of 0 to 2. Level 1 sends 2 to 4 members, level 3 and
  // above 4 to 6, before the general member limit applies.
  const size = 2 + clamp(level - 1, 0, 2) + (fnv1a32(`${id}:cave-expedition-size`) % 3);
  const rated: { member: DiscipleRecord; power: number }[] = [];
  for (const member of listForceMembers(id)) {
    // Steps are spent only on members whose power has to be calculated.
    if (!canBeCalledUp(member) || absentIds.includes(member.id)) continue;
    yield;
    rated.push({ member, power: calculateDiscipleCombatPower(member) });
  }
  // A force with fewer fit members than its size simply sends a smaller party.
  const chosen = rated
    .sort((a, b) => b.power - a.power)
    .slice(0, Math.min(size, WORLD_CAVE_EXPEDITION_MEMBER_LIMIT));
  if (chosen.length === 0) return null;
  return {
    forceId: id,
    seat: [seat.x, seat.y],
    landmass: seatCell.feature,
    memberIds: chosen.map(({ member }) => member.id),
    speed: getWorldTeamTravelSpeed(chosen.map(({ member }) => member)),
    power: chosen.reduce((sum, { power }) => sum + power, 0),
  };
}

/** The independent sects up to the player's level whose headquarters lie within `radius` of `center`. */
export function listSectsInReach(sectLevel: number, center: MapPosition, radius: number): ForceDefinition[] {
  // Defeated sects and vassals are left out, since they no longer act on their own.
  return listForces().filter(({ id, type, level }) => {
    if (type !== 'sect' || level > sectLevel) return false;
    if (ForceSettlementService.isDefeated(id) || ForceSettlementService.isVassal(id)) return false;
    const seat = ForceTerritoryService.getForceHeadquartersLocation(id);
    return seat !== null && getDistance([seat.x, seat.y], center) <= radius;
  });
}

/** The parties that set out for a cave at `site`: those in reach, the quickest first. */
export function createNpcExpeditions(
  cells: WorldMapCellData,
  site: MapPosition,
  month: number,
  parties: readonly CandidateParty[],
): CaveNpcExpedition[] {
  // The straight-line test comes first to spare the route calculation for parties that are too far
  // anyway. Ties in travel time go to the shorter distance and then to the id, so the cut to
  // MAX_EXPEDITIONS is repeatable. A party that leaves at month 120 and needs 2.5 months arrives
  // at 122.5; one that needs none is waiting at once. With `month` 0, the arrival is the bare
  // travel time.
  return parties
    .map(party => ({ ...party, distance: getDistance(party.seat, site) }))
    .filter(({ distance }) => distance <= REACH_DISTANCE)
    .map(party => ({ ...party, months: getTravelMonths(cells, party.seat, site, party.speed) }))
    .filter(({ months }) => months <= REACH_MONTHS)
    .sort((a, b) => a.months - b.months || a.distance - b.distance || compareIds(a.forceId, b.forceId))
    .slice(0, MAX_EXPEDITIONS)
    .map(({ forceId, memberIds, power, months }) => ({
      forceId,
      memberIds: [...memberIds],
      power,
      startedAtMonth: month,
      arrivalAtMonth: month + months,
      status: months === 0 ? 'waiting' : 'travelling',
    }));
}
