/*
 * Draws a line wherever the player's land meets anything else. The border is drawn in full on
 * creation and again when owned cells or the headquarters change; camera movement is only passed
 * on to the brush lines.
 */
import { isOwnCell } from '../../world/cells/cellLookup';
import { mapTint } from '../../world/cells/MapTint';
import type { WorldCell } from '../../world/cells/WorldCell';
import { type MapChange, MapLayer } from '../MapLayer';
import { BrushLines } from '../shapes/BrushLines';
import { listBorderSegments } from '../shapes/cellEdges';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const COATS = [
  { width: 30, tint: mapTint(42, 176, 163, 70) },
  { width: 10, tint: mapTint(8, 58, 56, 245) },
  { width: 5, tint: mapTint(136, 238, 207, 255) },
];

/**
 * Null stands for the space beyond the world and is never the player's, so land at the edge of the
 * world is closed off by a border as well.
 */
export function isPlayerLand(cell: WorldCell | null): boolean {
  return cell !== null && isOwnCell(cell);
}

/** The bright border around the sect's own land, above the fog. */
export class PlayerBorderLayer extends MapLayer {
  private readonly lines = new BrushLines(this.node, this.map.camera, COATS);

  constructor(map: WorldMapTilePreview) {
    super(map, 'PlayerBorderLayer');
  }

  override create(): void {
    this.draw();
  }

  override follow(): void {
    this.lines.follow();
  }

  override refresh({ ownedCellIds, headquarters }: MapChange): void {
    if (ownedCellIds || headquarters) this.draw();
  }

  private draw(): void {
    const areApart = (cell: WorldCell, beyond: WorldCell | null) =>
      isPlayerLand(cell) !== isPlayerLand(beyond);
    this.lines.draw(listBorderSegments(this.map.cells.getCells(), areApart));
  }
}
