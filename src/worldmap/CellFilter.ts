import type { MapTint } from '../world/MapTint';
import type { WorldCell } from '../world/WorldCell';
import type { WorldMapCellData } from '../world/WorldMapCellData';

export type CellFilterId = 'terrain' | 'faction' | 'danger' | 'population' | 'aura' | 'herb' | 'ore';

/** How one property of the land is shown as a colour on every cell. */
export interface CellFilter {
  colorOf(cell: WorldCell, cells: WorldMapCellData): MapTint | null;
  /** Whether water shows it too. */
  readonly coversWater?: boolean;
  /** Whether it can be told of a place that was only seen from afar. */
  readonly isSeenFromAfar?: boolean;
  /** Whether the colours of neighbours run into each other. */
  readonly isSoft?: boolean;
}

const abundanceFilter = (kind: 'herb' | 'ore'): CellFilter => ({
  colorOf(cell, cells) {
    const abundance = cells.getResourcePreview(cell)[kind];
    return abundance >= 1 ? cells.getResourceAbundanceColor(abundance) : null;
  },
  coversWater: kind === 'herb',
  isSoft: true,
});

export const CELL_FILTERS: Readonly<Record<CellFilterId, CellFilter>> = {
  terrain: {
    colorOf: (cell, cells) => cells.getTerrainColor(cell),
    coversWater: true,
    isSeenFromAfar: true,
    isSoft: true,
  },
  faction: { colorOf: (cell, cells) => cells.getOwnerColor(cell.owner), isSeenFromAfar: true, isSoft: true },
  danger: {
    colorOf: (cell, cells) => cells.getDangerColor(cells.getResourcePreview(cell).danger),
    coversWater: true,
    isSeenFromAfar: true,
    isSoft: true,
  },
  population: {
    colorOf: (cell, cells) => cells.getPopulationColor(cells.getResourcePreview(cell).population),
    isSeenFromAfar: true,
    isSoft: true,
  },
  aura: { colorOf: (cell, cells) => cells.getAuraColor(cells.getResourcePreview(cell).aura), isSoft: true },
  herb: abundanceFilter('herb'),
  ore: abundanceFilter('ore'),
};
