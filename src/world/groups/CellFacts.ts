import type { WorldCell } from '../cells/WorldCell';
import type { CellResourcePreview } from '../resources/CellResourceRules';
import type { TerrainCategory } from '../terrain/TerrainCategory';

/** What the map must know of a cell before anyone can live there. */
export interface CellFacts {
  getDisplayName(cell: WorldCell): string;
  getTerrainCategory(cell: WorldCell): TerrainCategory;
  getResourcePreview(cell: WorldCell): Pick<CellResourcePreview, 'population' | 'danger'>;
}
