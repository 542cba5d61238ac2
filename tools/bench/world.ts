import { mulberry32 } from '../../src/base/random';
import { Assets } from '../../src/engine/assets/Assets';
import type { WorldCell, WorldCellsDocument } from '../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { resolveWorldTerrainAdjustedDistance } from '../../src/world/terrain/WorldTravelRules';

const LOADS = 12;
const POINTS = 20_000;
const ROUTES = 2000;

export interface WorldBenchResult {
  cells: number;
  /** Building the world model from the parsed document: the first time, and typically after warm-up. */
  firstBuildMs: number;
  buildMs: number;
  /** One look-up of the cell under a point. */
  findCellMs: number;
  /** One uncached route between two distant cells; mean and worst. */
  routeMs: number;
  slowestRouteMs: number;
}

function measure(work: () => void): number {
  const startedAt = performance.now();
  work();
  return performance.now() - startedAt;
}

/** Measures loading the world, looking up cells and finding routes. */
export async function benchWorld(): Promise<WorldBenchResult> {
  const document = await Assets.loadJson<WorldCellsDocument>('cells/world_cells', 'world_map');
  if (!document) throw new Error('The world document is missing');
  const world = new WorldMapCellData(null, '');
  const builds = Array.from({ length: LOADS }, () => measure(() => world.build(document)));

  const random = mulberry32(1);
  const findCellMs =
    measure(() => {
      for (let i = 0; i < POINTS; i++)
        world.findCellAt(random() * world.mapWidth, random() * world.mapHeight);
    }) / POINTS;

  const cells = world.getCells();
  const pickCenter = (): NonNullable<WorldCell['center']> =>
    cells[Math.floor(random() * cells.length)]!.center!;
  const routes = Array.from({ length: ROUTES }, () => {
    const from = pickCenter();
    const to = pickCenter();
    return measure(() => resolveWorldTerrainAdjustedDistance(world, from, to));
  });
  return {
    cells: cells.length,
    firstBuildMs: builds[0]!,
    buildMs: builds.sort((a, b) => a - b)[LOADS / 2]!,
    findCellMs,
    routeMs: routes.reduce((sum, ms) => sum + ms, 0) / ROUTES,
    slowestRouteMs: Math.max(...routes),
  };
}
