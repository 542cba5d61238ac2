/*
 * Draws brush lines along the cell edges where a force's land ends. The first drawing happens in
 * one go in create; later a change of owners only requests a redraw, which update then carries
 * forward. Both take their segments from a fresh comparison of the owners on either side of each
 * edge.
 */
import { isOwnCell } from '../../world/cells/cellLookup';
import { mapTint } from '../../world/cells/MapTint';
import { NO_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { type MapChange, MapLayer } from '../MapLayer';
import { BrushLines } from '../shapes/BrushLines';
import { type EdgeSegment, listBorderSegments } from '../shapes/cellEdges';
import { SlicedRedraw } from '../shapes/SlicedRedraw';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/** Gold over dark ink, in a band of its own colour. */
const COATS = [
  { width: 20, tint: mapTint(196, 140, 52, 66) },
  { width: 5.4, tint: mapTint(40, 32, 24, 120) },
  { width: 3, tint: mapTint(214, 170, 79, 225) },
];

/**
 * Null stands for water, unowned land, the player's own cells and the world's rim alike, so no
 * border is drawn between them.
 */
function getForce(cell: WorldCell | null): string | null {
  if (!cell || cell.isWater || cell.owner === NO_OWNER || isOwnCell(cell)) return null;
  return cell.owner;
}

/** The borders of the forces' territories. */
export class ForceBorderLayer extends MapLayer {
  private readonly lines = new BrushLines(this.node, this.map.camera, COATS);
  /** Wars move borders every month, so a redraw must not stutter. */
  private readonly redraw = new SlicedRedraw(() => this.lines.drawInSteps(this.listSegments()));

  constructor(map: WorldMapTilePreview) {
    super(map, 'ForceBorderLayer');
  }

  override create(): void {
    this.lines.draw(this.listSegments());
  }

  override follow(): void {
    this.lines.follow();
  }

  override refresh({ ownedCellIds }: MapChange): void {
    if (ownedCellIds) this.redraw.request();
  }

  override update(): void {
    this.redraw.update();
  }

  private listSegments(): EdgeSegment[] {
    // Force A beside force B or beside the sea gives a segment; two cells of A, or an own cell
    // beside unowned land, give none.
    const areApart = (cell: WorldCell, beyond: WorldCell | null) => getForce(cell) !== getForce(beyond);
    return listBorderSegments(this.map.cells.getCells(), areApart);
  }
}
