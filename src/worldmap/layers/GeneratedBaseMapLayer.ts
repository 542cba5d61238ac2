/*
 * Draws a plain map from the world's cells when the painted overview picture is absent. On
 * creation it builds one ground shape, asking for a colour per cell: land by terrain category,
 * water by depth. The coast pieces found by the same shape are joined into courses and stroked in
 * two coats.
 */
import { clamp } from '../../base/rounding';
import { type Color, rgb, Triangles } from '../../engine';
import { mapTint } from '../../world/cells/MapTint';
import type { WorldCell } from '../../world/cells/WorldCell';
import { MapLayer } from '../MapLayer';
import { GroundShape } from '../shapes/groundShape';
import { joinSegments, MapLines } from '../shapes/MapLines';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const PLAIN = rgb(238, 235, 217);
const LAND_COLORS: Readonly<Record<string, Color>> = {
  plain: PLAIN,
  hill: rgb(232, 228, 208),
  mountain: rgb(220, 219, 204),
  forest: rgb(222, 231, 214),
  wetland: rgb(215, 229, 221),
  desert: rgb(239, 225, 190),
  snowfield: rgb(236, 241, 242),
  glacier: rgb(220, 237, 242),
  volcano: rgb(230, 115, 85),
  canyon: rgb(229, 211, 194),
  coast: rgb(235, 232, 200),
};
const COAST_COATS = [
  { width: 5, tint: mapTint(255, 250, 235, 110) },
  { width: 1.8, tint: mapTint(66, 58, 48, 190) },
];

/** A fallback map drawn from the cells, shown while the painted one is missing. */
export class GeneratedBaseMapLayer extends MapLayer {
  constructor(map: WorldMapTilePreview) {
    super(map, 'GeneratedBaseMapLayer');
  }

  override create(): void {
    const { cells, camera, layers } = this.map;
    // Checked only here, so the tile layer has to finish loading before layers are created.
    if (layers.tiles.hasOverview) return;
    const ground = new GroundShape(cells, camera, cell => this.getGeneratedBaseMapColor(cell));
    const drawing = this.node.addComponent(Triangles);
    drawing.shape = ground.shape;
    drawing.colors.set(ground.colors);
    drawing.recolor();
    new MapLines(this.node, COAST_COATS).setCourses(joinSegments(ground.coasts));
  }

  private getGeneratedBaseMapColor(cell: WorldCell): Color {
    if (!cell.isWater) return LAND_COLORS[this.map.cells.getTerrainCategory(cell)] ?? PLAIN;
    const depth = clamp(cell.height ?? 20, 0, 100);
    // The index remainder, 0 to 15, breaks up the depth bands: at height 30, index 5 gives 35 /
    // 18, so shade 1, while index 6 gives 36 / 18, so shade 2. Sums from 108 up are held at 5.
    const shade = Math.min(5, Math.floor((depth + (Math.abs(cell.index) % 16)) / 18));
    return rgb(122 - 7 * shade, 166 - 6 * shade, 203 - 4 * shade);
  }
}
