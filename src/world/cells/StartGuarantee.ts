import type { ResourceAnchors } from '../resources/ResourceAnchors';
import { WORLD_RESOURCES, type WorldResourceKind } from '../resources/WorldResourceTable';
import type { DangerLevel } from '../terrain/DangerLevel';
import type { TerrainCategory } from '../terrain/TerrainCategory';
import type { CellNet } from './CellNet';
import type { WorldCell } from './WorldCell';

/** What is guaranteed around a new sect's start cell, regardless of the world's rolls. Keyed by cell index. */
export interface StartGuarantee {
  readonly herbs: ResourceAnchors;
  readonly ores: ResourceAnchors;
  readonly populations: Map<number, number>;
}

/** A fixed danger level, or a list from which one is picked per cell. */
export type StartDangerRule = DangerLevel | readonly DangerLevel[];

const GENTLE_DANGERS = ['低', '偏低', '中'] as const;

/** Indexed by the number of steps from the start cell. */
export const START_DANGER_RULES: readonly StartDangerRule[] = [
  '低',
  GENTLE_DANGERS,
  GENTLE_DANGERS,
  GENTLE_DANGERS,
];

const SEAT_POPULATION = 40;
const SETTLED_CELLS = 5;
const MAXIMUM_RESOURCES_PER_CELL = 3;
const DEFAULT_RADIUS = 2;

/** The resources that a new sect needs near its start cell. */
export interface PursuitNeeds {
  readonly radius?: number;
  readonly herbs?: readonly string[];
  readonly ores?: readonly string[];
  readonly settlers?: boolean;
}

const FORGE_ORES = ['iron_ore', 'copper_ore', 'tin_ore', 'lead_ore', 'zinc_ore'];

export const PURSUIT_NEEDS: Readonly<Record<string, PursuitNeeds>> = {
  alchemy: {
    herbs: [
      'hemostatic_grass',
      'clear_heart_grass',
      'detox_grass',
      'tranquil_flower',
      'mountain_ginseng',
    ].flatMap(id => [id, id]),
  },
  crafting: { radius: 3, ores: FORGE_ORES },
  path_talisman: { herbs: ['clear_heart_grass', 'tranquil_flower'], ores: ['quartz_ore'] },
  path_formation: { radius: 4, ores: [...FORGE_ORES, 'quartz_ore'] },
  recruitment: { settlers: true },
};

/** Each resource goes to the first cell with suitable terrain and room for it. One that fits nowhere is skipped. */
function placeNearby(
  ids: readonly string[],
  kind: WorldResourceKind,
  candidates: readonly WorldCell[],
  getTerrain: (cell: WorldCell) => TerrainCategory,
): ResourceAnchors {
  const placed: ResourceAnchors = new Map();
  for (const id of ids) {
    const definition = WORLD_RESOURCES[kind].find(entry => entry.id === id)!;
    const home = candidates.find(
      cell =>
        (definition.weights[getTerrain(cell)] ?? 0) > 0 &&
        (placed.get(cell.index)?.length ?? 0) < MAXIMUM_RESOURCES_PER_CELL,
    );
    if (home) placed.set(home.index, [...(placed.get(home.index) ?? []), definition]);
  }
  return placed;
}

/**
 * Returns null if there is no suitable land. `isFree` must report ownership at world generation, so that later
 * conquests don't move the guaranteed resources.
 */
export function planStartGuarantee(
  net: CellNet,
  start: WorldCell,
  pursuit: string,
  getTerrain: (cell: WorldCell) => TerrainCategory,
  isFree: (cell: WorldCell) => boolean,
  isSeatSafe: boolean,
): StartGuarantee | null {
  const needs = (Object.hasOwn(PURSUIT_NEEDS, pursuit) && PURSUIT_NEEDS[pursuit]) || {};
  const nearby = net.walkFrom([start], () => true, needs.radius ?? DEFAULT_RADIUS);
  const around = [...nearby.keys()].filter(cell => cell !== start && !cell.isWater && isFree(cell));
  const candidates = isSeatSafe ? [start, ...around] : around;
  if (candidates.length === 0) return null;

  const populations = new Map<number, number>();
  if (isSeatSafe) populations.set(start.index, SEAT_POPULATION);
  if (needs.settlers) {
    for (const { index } of candidates.slice(0, SETTLED_CELLS)) {
      populations.set(index, 50 + ((7 * index) % 21));
    }
  }
  return {
    herbs: placeNearby(needs.herbs ?? [], 'herb', candidates, getTerrain),
    ores: placeNearby(needs.ores ?? [], 'ore', candidates, getTerrain),
    populations,
  };
}

/** Plans the danger of all land near the start cell, regardless of owner. */
export function planStartDangers(
  net: CellNet,
  start: WorldCell,
  rules: readonly StartDangerRule[],
): Map<number, DangerLevel> {
  const dangers = new Map<number, DangerLevel>();
  for (const [cell, distance] of net.walkFrom([start], () => true, rules.length - 1)) {
    if (cell.isWater) continue;
    const rule = rules[distance]!;
    dangers.set(cell.index, typeof rule === 'string' ? rule : rule[(31 * cell.index) % rule.length]!);
  }
  return dangers;
}
