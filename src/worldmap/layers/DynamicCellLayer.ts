/*
 * Strokes the outline of the map's cells once, in create, and builds nothing unless the
 * debugDynamicCells setting is on.
 */
import { mapTint } from '../../world/cells/MapTint';
import { MapLayer } from '../MapLayer';
import { CellPolygonBatches } from '../shapes/CellPolygonBatches';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const OUTLINE = { line: mapTint(244, 198, 92, 120) };

/** The outlines of all cells, as a development aid. */
export class DynamicCellLayer extends MapLayer {
  constructor(map: WorldMapTilePreview) {
    super(map, 'DynamicCellLayer');
  }

  override create(): void {
    const { cellBatches, camera, settings } = this.map;
    if (!settings.debugDynamicCells) return;
    // The paint has a line but no fill, so the map stays visible inside each outline.
    new CellPolygonBatches(this.node, 'CellOutline', cellBatches, camera).paint(() => OUTLINE);
  }
}
