import type { CellResourcePreview } from '../CellResourceRules';
import type { TerrainCategory } from '../TerrainCategory';
import type { WorldCell } from '../WorldCell';

/** What the map must know of a cell before anyone can live there. */
export interface CellFacts {
  getDisplayName(cell: WorldCell): string;
  getTerrainCategory(cell: WorldCell): TerrainCategory;
  getResourcePreview(cell: WorldCell): Pick<CellResourcePreview, 'population' | 'danger'>;
}
