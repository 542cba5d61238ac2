/*
 * Chooses, for one kind of resource at a time, the cells that are promised to hold it. The cells
 * are first grouped by terrain, each with its natural abundance and an empty anchor list. The
 * definitions then take turns in table order: each scores the sites on terrains it has a weight
 * for and joins the list of the best one. Earlier choices fill those lists, so they influence
 * later ones.
 */
import { type CellRoll, rollNaturalAbundance } from './CellResourceRules';
import type { TerrainCategory } from './TerrainCategory';
import type { WorldCell } from './WorldCell';
import { WORLD_RESOURCES, type WorldResourceDefinition, type WorldResourceKind } from './WorldResourceTable';

/** Herbs or ores that are promised to certain cells, by cell index. */
export type ResourceAnchors = Map<number, WorldResourceDefinition[]>;

const ANCHOR_SALTS: Readonly<Record<WorldResourceKind, number>> = { herb: 5101, ore: 6101 };
const MAXIMUM_ANCHORS = 3;

interface Site {
  readonly cell: WorldCell;
  readonly abundance: number;
  readonly anchors: WorldResourceDefinition[];
}

function groupSites(
  cells: readonly WorldCell[],
  terrain: ReadonlyMap<number, TerrainCategory>,
  kind: WorldResourceKind,
  roll: CellRoll,
): Map<TerrainCategory, Site[]> {
  const sites = new Map<TerrainCategory, Site[]>();
  for (const cell of cells) {
    const category = terrain.get(cell.index);
    if (!category) continue;
    const site = { cell, abundance: rollNaturalAbundance(roll, cell, category, kind), anchors: [] };
    const group = sites.get(category);
    if (group) group.push(site);
    else sites.set(category, [site]);
  }
  return sites;
}

/** Gives every herb or ore of the world at least one cell in which it surely occurs. */
export function placeResourceAnchors(
  cells: readonly WorldCell[],
  terrain: ReadonlyMap<number, TerrainCategory>,
  kind: WorldResourceKind,
  roll: CellRoll,
): ResourceAnchors {
  const sites = groupSites(cells, terrain, kind, roll);
  const placed: ResourceAnchors = new Map();
  WORLD_RESOURCES[kind].forEach((definition, position) => {
    // Each definition rolls with its own salt, the second herb with 5101 + 97 = 5198. Inserting an
    // entry into the table shifts the salts after it and can move those anchors.
    const salt = ANCHOR_SALTS[kind] + 97 * position;
    let best: Site | null = null;
    let bestScore = Number.NEGATIVE_INFINITY;
    for (const [category, weight] of Object.entries(definition.weights) as [TerrainCategory, number][]) {
      if (weight <= 0 || (kind === 'ore' && category === 'water')) continue;
      for (const site of sites.get(category) ?? []) {
        const { cell, abundance, anchors } = site;
        // Room grows with abundance, between one and three: 0 still admits one anchor, 2 admits
        // two, 5 only three.
        if (anchors.length >= Math.min(MAXIMUM_ANCHORS, Math.max(1, abundance))) continue;
        const natural = abundance > 0 ? 100 : 0;
        // With abundance 2, weight 3 and one anchor already there, this gives 100 + 30 + 2 - 12 =
        // 120 plus the roll.
        const score = natural + 10 * weight + abundance - 12 * anchors.length + roll(cell, salt);
        if (score > bestScore) [best, bestScore] = [site, score];
      }
    }
    if (best) {
      best.anchors.push(definition);
      placed.set(best.cell.index, best.anchors);
    } else {
      console.warn(`[WorldMapCellData] 材料缺少合法地势锚点: ${definition.name}`);
    }
  });
  return placed;
}
