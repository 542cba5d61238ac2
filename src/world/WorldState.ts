import { readIds, type Unchecked } from '../base/fields';
import type { MapPoint } from '../base/MapPoint';

/** The world's resources lie in the same places in every game. */
export const WORLD_RESOURCE_SEED = 1;
export const WORLD_RESOURCE_GENERATION_VERSION = 3;

/** The world of one game. Each feature adds its own fields: see `WorldFields`. */
export interface WorldState {
  resourceSeed: number;
  resourceGenerationVersion: number;
}

function trimmedText(value: unknown): string | null {
  return (typeof value === 'string' && value.trim()) || null;
}

/** Falls back to the start cell when the headquarters never moved. */
export function getPlayerHeadquartersCellId(world: Unchecked<WorldState> | null | undefined): string | null {
  return trimmedText(world?.playerHeadquartersCellId) ?? trimmedText(world?.playerStartCellId);
}

/** The cells of the sect's land, the headquarters included. */
export function listTerritoryCellIds(world: WorldState): string[] {
  return readIds([...world.playerTerritoryCellIds, getPlayerHeadquartersCellId(world)]);
}

export function getPlayerHeadquartersMapPoint(
  world: Partial<WorldState> | null | undefined,
): MapPoint | null {
  const point = world?.playerHeadquartersMapPoint ?? world?.playerStartMapPoint;
  return point && Number.isFinite(point.x) && Number.isFinite(point.y) ? { x: point.x, y: point.y } : null;
}
