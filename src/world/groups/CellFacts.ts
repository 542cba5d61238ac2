/*
 * Lets group generation ask for a cell's name, terrain and danger without depending on the whole
 * class that knows about cells.
 */
import type { WorldCell } from '../cells/WorldCell';
import type { CellResourcePreview } from '../resources/CellResourceRules';
import type { TerrainCategory } from '../terrain/TerrainCategory';

/** The cell properties needed to generate its inhabitants. */
export interface CellFacts {
  getDisplayName(cell: WorldCell): string;
  getTerrainCategory(cell: WorldCell): TerrainCategory;
  getResourcePreview(cell: WorldCell): Pick<CellResourcePreview, 'population' | 'danger'>;
}
