/*
 * Builds plain cells and cell facts for tests that need no generated world. Callers name just the
 * values they care about; the rest comes from defaults.
 */
import type { WorldCell } from '../../world/cells/WorldCell';
import type { CellFacts } from '../../world/groups/CellFacts';
import type { DangerLevel } from '../../world/terrain/DangerLevel';
import type { TerrainCategory } from '../../world/terrain/TerrainCategory';

export function createTestCell(fields: Partial<WorldCell> = {}): WorldCell {
  const bounds = { minX: 0, minY: 0, maxX: 1, maxY: 1 };
  // The overrides come last and replace whole fields: passing bounds drops the default square
  // instead of merging with it.
  return {
    id: 'cell_1',
    index: 1,
    owner: 'none',
    isWater: false,
    polygon: [],
    neighbors: [],
    bounds,
    ...fields,
  };
}

interface TestGround {
  name?: string;
  terrain?: TerrainCategory;
  population?: number;
  danger?: DangerLevel;
}

/** A world whose cells are all alike. */
export function createTestGround({
  name = '青岚镇',
  terrain = 'forest',
  population = 30,
  danger = '低',
}: TestGround = {}): CellFacts {
  return {
    getDisplayName: () => name,
    getTerrainCategory: () => terrain,
    getResourcePreview: () => ({ population, danger }),
  };
}
