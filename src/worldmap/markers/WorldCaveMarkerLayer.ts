/*
 * Shows a single marker for the current cave incident and opens its panel on a tap. Each change of
 * the incidents places, sizes and fades the marker anew, while camera movement only rescales it.
 * The tap test and other callers share the same box, which is null while the layer is hidden.
 */
import { clamp } from '../../base/rounding';
import type { GameNode } from '../../engine';
import { WorldCaveIncidentService } from '../../events/caves/WorldCaveIncidentService';
import { picture } from '../../ui';
import { MapLayer } from '../MapLayer';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { type Box, getSiteScale, TAP_SHARE } from './SiteLayer';

const PICTURE = 'textures/world/world_cave_marker_v1';
const CELL_SHARE = 0.58;
const MIN_SCREEN_SIZE = 46;

/** The picture of the currently open ancient cave, visible through fog. `CaveStatusLayer` adds its status. */
export class WorldCaveMarkerLayer extends MapLayer {
  /**
   * Created when a cave is first shown, then reused for later ones; hiding works through the
   * layer's node.
   */
  private marker: GameNode | null = null;

  constructor(map: WorldMapTilePreview) {
    super(map, 'WorldCaveMarkerLayer');
  }

  override create(): void {
    this.watch(WorldCaveIncidentService.onChanged(() => this.refreshCaveMarker()));
    this.refreshCaveMarker();
  }

  override follow(): void {
    // A marker 60 high at camera scale 0.5 is enlarged by 46 / 30, about 1.53; at scale 1 it keeps
    // its own size.
    this.marker?.setScale(getSiteScale(this.marker.height, MIN_SCREEN_SIZE, this.map.camera.scale));
  }

  /** The box of the picture, or null while there is none on the map. */
  getBox(): Box | null {
    if (!this.marker || !this.node.active) return null;
    const { x, y, width, height, scaleX } = this.marker;
    return { x, y, halfWidth: (width * scaleX) / 2, halfHeight: (height * scaleX) / 2 };
  }

  override pick(mapX: number, mapY: number): (() => void) | null {
    const incident = WorldCaveIncidentService.getCurrentIncident();
    const box = this.getBox();
    if (!incident || !box) return null;
    const { x, y } = this.map.camera.mapPointToLocalPoint(mapX, mapY);
    // The tap area is a square of 0.9 times the half height: a picture drawn 100 high takes taps
    // up to 45 from its centre on either axis.
    const isHit = Math.max(Math.abs(x - box.x), Math.abs(y - box.y)) <= 2 * TAP_SHARE * box.halfHeight;
    return isHit ? () => this.map.panels.openCaveIncidentPanel(incident.id) : null;
  }

  private refreshCaveMarker(): void {
    const incident = WorldCaveIncidentService.getCurrentIncident();
    const cell = this.map.cells.getCellById(incident?.cellId);
    const center = cell && this.map.cells.getCellCenter(cell);
    this.node.active = center !== null && WorldCaveIncidentService.isVisibleOnMap(incident!);
    if (!this.node.active) return;
    const { minX, minY, maxX, maxY } = cell!.bounds;
    // A shorter side of 100 gives 58, while one of 60 would give 34.8 and is raised to 42.
    const size = clamp(CELL_SHARE * Math.min(maxX - minX, maxY - minY), 42, 112);
    this.marker ??= picture(this.node, PICTURE, { width: size, height: size }).node;
    const { x, y } = this.map.camera.mapPointToLocalPoint(center![0], center![1]);
    // The size is set on reuse too, as the next cave may lie in a cell of another size; the scale
    // depends on it, so follow comes last.
    this.marker.setPosition(x, y).setSize(size, size);
    this.node.opacity = WorldCaveIncidentService.getMapMarkerOpacity(incident!);
    this.follow();
  }
}
