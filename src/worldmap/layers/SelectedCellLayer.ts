import { MapLayer } from '../MapLayer';
import { findCellInView } from '../shapes/cellEdges';
import { WorldMapInfoPanel } from '../WorldMapInfoPanel';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/** Highlights the last tapped cell and shows its info card. */
export class SelectedCellLayer extends MapLayer {
  readonly info = new WorldMapInfoPanel(this.map, this.node);

  constructor(map: WorldMapTilePreview) {
    super(map, 'SelectedCellLayer');
  }

  override create(): void {
    this.map.input.onCellTap = (x, y) => {
      const cell = this.info.isVisible ? null : findCellInView(this.map.cells, x, y);
      if (cell) this.info.show(cell);
      else this.info.hide();
    };
  }

  override follow(): void {
    this.info.layout();
  }
}
