import { rgb } from '../engine';
import type { MapTint } from '../world/cells/MapTint';
import type { WorldCell } from '../world/cells/WorldCell';
import type { WorldMapCellData } from '../world/cells/WorldMapCellData';

export type CellFilterId = 'terrain' | 'faction' | 'danger' | 'population' | 'aura' | 'herb' | 'ore';

/** How one property of the land is shown as a colour on every cell. */
export interface CellFilter {
  colorOf(cell: WorldCell, cells: WorldMapCellData): MapTint | null;
  /** Whether water cells are coloured too. Otherwise their colour only mixes into that of the coast. */
  readonly coversWater?: boolean;
  /** Whether the property is shown for cells that are only scouted. */
  readonly isShownWhenScouted?: boolean;
  /** Whether the neighbours' colours mix into the cell's. */
  isMixed?(cell: WorldCell, cells: WorldMapCellData): boolean;
}

/** How much of a mixed colour comes from the neighbours. */
const NEIGHBOR_SHARE = 0.25;

const always = () => true;

const abundanceFilter = (kind: 'herb' | 'ore'): CellFilter => ({
  colorOf(cell, cells) {
    const abundance = cells.getResourcePreview(cell)[kind];
    return abundance >= 1 ? cells.getResourceAbundanceColor(abundance) : null;
  },
  coversWater: kind === 'herb',
  isMixed: always,
});

export const CELL_FILTERS: Readonly<Record<CellFilterId, CellFilter>> = {
  terrain: {
    colorOf: (cell, cells) => cells.getTerrainColor(cell),
    coversWater: true,
    isShownWhenScouted: true,
    // Volcanoes keep their own colour so that they stand out.
    isMixed: (cell, cells) => cells.getTerrainCategory(cell) !== 'volcano',
  },
  faction: { colorOf: (cell, cells) => cells.getOwnerColor(cell.owner), isShownWhenScouted: true },
  danger: {
    colorOf: (cell, cells) => cells.getDangerColor(cells.getResourcePreview(cell).danger),
    coversWater: true,
    isShownWhenScouted: true,
    isMixed: always,
  },
  population: {
    colorOf: (cell, cells) =>
      cell.isWater ? null : cells.getPopulationColor(cells.getResourcePreview(cell).population),
    isShownWhenScouted: true,
    isMixed: always,
  },
  aura: {
    colorOf: (cell, cells) => cells.getAuraColor(cells.getResourcePreview(cell).aura),
    isMixed: always,
  },
  herb: abundanceFilter('herb'),
  ore: abundanceFilter('ore'),
};

export type ColorOf = (cell: WorldCell) => MapTint | null;

/** Mixes the neighbours' colours into the cell's. Neighbours without one make it darker and more transparent. */
export function blendCellColor(cell: WorldCell, cells: WorldMapCellData, colorOf: ColorOf): MapTint | null {
  const own = colorOf(cell);
  const { neighbors } = cell;
  if (!own || neighbors.length === 0) return own;
  const around = neighbors.flatMap(index => {
    const neighbor = cells.getCellByIndex(index);
    return (neighbor && colorOf(neighbor)) ?? [];
  });
  const mix = (read: (tint: MapTint) => number) => {
    const sum = around.reduce((total, tint) => total + read(tint), 0);
    return (1 - NEIGHBOR_SHARE) * read(own) + (NEIGHBOR_SHARE / neighbors.length) * sum;
  };
  const mixChannel = (shift: number) => Math.round(mix(({ color }) => (color >> shift) & 255));
  return { color: rgb(mixChannel(16), mixChannel(8), mixChannel(0)), alpha: mix(({ alpha }) => alpha) };
}
