import type { MapTint } from '../world/cells/MapTint';
import type { WorldCell } from '../world/cells/WorldCell';
import type { WorldMapCellData } from '../world/cells/WorldMapCellData';

export type CellFilterId = 'terrain' | 'faction' | 'danger' | 'population' | 'aura' | 'herb' | 'ore';

/** How one property of the land is shown as a colour on every cell. */
export interface CellFilter {
  colorOf(cell: WorldCell, cells: WorldMapCellData): MapTint | null;
  /** Whether water cells are coloured too. Otherwise their colour only blends into the coast. */
  readonly coversWater?: boolean;
  /** Whether the property is shown for cells that are only scouted. */
  readonly isShownWhenScouted?: boolean;
  /** Whether the cell's colour blends with its neighbours'. */
  isSoft?(cell: WorldCell, cells: WorldMapCellData): boolean;
}

const always = () => true;

const abundanceFilter = (kind: 'herb' | 'ore'): CellFilter => ({
  colorOf(cell, cells) {
    const abundance = cells.getResourcePreview(cell)[kind];
    return abundance >= 1 ? cells.getResourceAbundanceColor(abundance) : null;
  },
  coversWater: kind === 'herb',
  isSoft: always,
});

export const CELL_FILTERS: Readonly<Record<CellFilterId, CellFilter>> = {
  terrain: {
    colorOf: (cell, cells) => cells.getTerrainColor(cell),
    coversWater: true,
    isShownWhenScouted: true,
    // Volcanoes keep hard edges so that they stand out.
    isSoft: (cell, cells) => cells.getTerrainCategory(cell) !== 'volcano',
  },
  faction: { colorOf: (cell, cells) => cells.getOwnerColor(cell.owner), isShownWhenScouted: true },
  danger: {
    colorOf: (cell, cells) => cells.getDangerColor(cells.getResourcePreview(cell).danger),
    coversWater: true,
    isShownWhenScouted: true,
    isSoft: always,
  },
  population: {
    colorOf: (cell, cells) =>
      cell.isWater ? null : cells.getPopulationColor(cells.getResourcePreview(cell).population),
    isShownWhenScouted: true,
    isSoft: always,
  },
  aura: {
    colorOf: (cell, cells) => cells.getAuraColor(cells.getResourcePreview(cell).aura),
    isSoft: always,
  },
  herb: abundanceFilter('herb'),
  ore: abundanceFilter('ore'),
};
