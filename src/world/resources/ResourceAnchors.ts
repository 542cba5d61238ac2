/*
 * Picks a cell for each herb or ore in which it is guaranteed to occur. Cells are first grouped by
 * terrain and natural abundance. Then each definition, in table order, takes the best scoring cell
 * that still has room. The searches share one map of placed anchors, so earlier definitions
 * influence where later ones go.
 */
import { clamp } from '../../base/rounding';
import type { WorldCell } from '../cells/WorldCell';
import type { TerrainCategory } from '../terrain/TerrainCategory';
import { type CellRoll, MAXIMUM_ABUNDANCE, rollNaturalAbundance } from './CellResourceRules';
import { WORLD_RESOURCES, type WorldResourceDefinition, type WorldResourceKind } from './WorldResourceTable';

/** The herbs or ores guaranteed in certain cells, by cell index. */
export type ResourceAnchors = Map<number, readonly WorldResourceDefinition[]>;

/**
 * The step of 97 for each position doesn't divide the 1000 between these two numbers, so no herb
 * ever shares a salt with an ore. The herb at position 3 gets 5101 + 291 = 5392.
 */
const ANCHOR_SALTS: Readonly<Record<WorldResourceKind, number>> = { herb: 5101, ore: 6101 };
const MAXIMUM_ANCHORS = 3;

/** The cells of each terrain, in one list for each abundance from 0 up. */
type Sites = ReadonlyMap<TerrainCategory, readonly (readonly WorldCell[])[]>;

function groupSites(
  cells: readonly WorldCell[],
  terrain: ReadonlyMap<number, TerrainCategory>,
  kind: WorldResourceKind,
  roll: CellRoll,
): Sites {
  const sites = new Map<TerrainCategory, WorldCell[][]>();
  for (const cell of cells) {
    const category = terrain.get(cell.index);
    if (!category) continue;
    let groups = sites.get(category);
    if (!groups) sites.set(category, (groups = Array.from({ length: MAXIMUM_ABUNDANCE + 1 }, () => [])));
    groups[rollNaturalAbundance(roll, cell, category, kind)]!.push(cell);
  }
  return sites;
}

function findBestSite(
  sites: Sites,
  { weights }: WorldResourceDefinition,
  placed: ResourceAnchors,
  roll: (cell: WorldCell) => number,
): WorldCell | null {
  let best: WorldCell | null = null;
  let bestScore = Number.NEGATIVE_INFINITY;
  for (const [category, weight] of Object.entries(weights) as [TerrainCategory, number][]) {
    const groups = sites.get(category) ?? [];
    for (let abundance = groups.length - 1; abundance >= 0; abundance--) {
      // Weight 0.04 with abundance 1 gives 100 + 0.4 + 1 = 101.4, but weight 1.3 with abundance 0
      // gives only 13, so a barren cell is a last resort.
      const merit = (abundance > 0 ? 100 : 0) + 10 * weight + abundance;
      // A roll adds less than 1, so no poorer cell can win.
      if (merit + 1 <= bestScore) break;
      // A barren cell still has room for one anchor.
      const room = clamp(abundance, 1, MAXIMUM_ANCHORS);
      for (const cell of groups[abundance]!) {
        const anchors = placed.get(cell.index)?.length ?? 0;
        if (anchors >= room) continue;
        // Each anchor already in the cell costs as much as 1.2 of weight, which spreads the
        // resources out.
        const score = merit - 12 * anchors + roll(cell);
        if (score > bestScore) [best, bestScore] = [cell, score];
      }
    }
  }
  return best;
}

/** Gives every herb or ore at least one cell in which it is guaranteed to occur. */
export function placeResourceAnchors(
  cells: readonly WorldCell[],
  terrain: ReadonlyMap<number, TerrainCategory>,
  kind: WorldResourceKind,
  roll: CellRoll,
): ResourceAnchors {
  const sites = groupSites(cells, terrain, kind, roll);
  const placed: ResourceAnchors = new Map();
  WORLD_RESOURCES[kind].forEach((definition, position) => {
    const salt = ANCHOR_SALTS[kind] + 97 * position;
    const best = findBestSite(sites, definition, placed, cell => roll(cell, salt));
    if (best) placed.set(best.index, [...(placed.get(best.index) ?? []), definition]);
    else console.warn(`[WorldMapCellData] 材料缺少合法地势锚点: ${definition.name}`);
  });
  return placed;
}
