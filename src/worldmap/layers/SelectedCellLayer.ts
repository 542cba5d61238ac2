/*
 * Marks single places on the map in two independent ways. An outline stays around the selected
 * cell until another selection replaces it or null clears it. A ring is a temporary node that
 * blinks and then destroys itself. Following the camera also lays out the info panel again.
 */
import type { MapPoint } from '../../base/MapPoint';
import { tween } from '../../engine';
import { shape } from '../../ui';
import { mapTint } from '../../world/cells/MapTint';
import type { WorldCell } from '../../world/cells/WorldCell';
import { MapLayer } from '../MapLayer';
import { listCorners } from '../shapes/cellEdges';
import { MapLines } from '../shapes/MapLines';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const OUTLINE = [
  { width: 11, tint: mapTint(42, 34, 26, 170) },
  { width: 5, tint: mapTint(255, 226, 160, 255) },
];
const RING_NAME = 'OwnLocationHighlight';
/** In screen units. */
const RING_RADIUS = 68;
/**
 * Opacities reached one after another, 0.45 seconds apiece, so the ring lasts 2.25 seconds and has
 * faded to 0 when it is destroyed.
 */
const RING_BLINKS = [90, 255, 90, 255, 0];
const BLINK_SECONDS = 0.45;

/** Outlines the cell whose popup is open, and rings a place that the camera has flown to. */
export class SelectedCellLayer extends MapLayer {
  private readonly outline = new MapLines(this.node, OUTLINE);

  constructor(map: WorldMapTilePreview) {
    super(map, 'SelectedCellLayer');
  }

  override follow(): void {
    this.map.panels.info.layout();
  }

  select(cell: WorldCell | null): void {
    const points = cell && listCorners(cell).map(([x, y]) => this.map.camera.mapPointToLocalPoint(x, y));
    this.outline.setCourses(points ? [{ points, isClosed: true }] : []);
  }

  ring(point: MapPoint): void {
    const { camera } = this.map;
    const { x, y } = camera.mapPointToLocalPoint(point.x, point.y);
    // Dividing by the scale turns screen units into map units: at scale 0.5 the radius is 136 and
    // the stroke 6.8. The size is fixed at this moment and not recalculated on zoom.
    const radius = RING_RADIUS / camera.scale;
    const width = radius / 20;
    // An earlier ring may still be blinking, and only one should show.
    this.node.getChild(RING_NAME)?.destroy();
    const { node } = shape(
      this.node,
      drawing =>
        drawing
          .circle(0, 0, radius)
          .stroke(0xebc05b, width, 0.94)
          .circle(0, 0, 1.2 * radius)
          .stroke(0x7cc19a, width, 0.75),
      x,
      y,
      RING_NAME,
    );
    const blinking = tween(node);
    for (const opacity of RING_BLINKS) blinking.to(BLINK_SECONDS, { opacity });
    blinking.call(() => node.destroy()).start();
  }
}
