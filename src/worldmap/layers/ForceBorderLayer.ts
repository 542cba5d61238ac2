import { mapTint } from '../../world/MapTint';
import { NO_OWNER, PLAYER_OWNER, type WorldCell } from '../../world/WorldCell';
import { BrushLines } from '../BrushLines';
import { listBorderSegments } from '../cellEdges';
import { type MapChange, MapLayer } from '../MapLayer';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/** Gold over dark ink. */
const COATS = [
  { width: 5.4, tint: mapTint(40, 32, 24, 120) },
  { width: 3, tint: mapTint(214, 170, 79, 225) },
];

function getForce(cell: WorldCell | null): string | null {
  const owner = cell && !cell.isWater ? cell.owner : NO_OWNER;
  return owner === NO_OWNER || owner === PLAYER_OWNER ? null : owner;
}

/** Where the land of one force ends. */
export class ForceBorderLayer extends MapLayer {
  private readonly lines = new BrushLines(this.node, this.map.camera, COATS);
  private isStale = true;

  constructor(map: WorldMapTilePreview) {
    super(map, 'ForceBorderLayer');
  }

  override create(): void {
    this.draw();
  }

  override refresh({ ownedCellIds }: MapChange): void {
    if (ownedCellIds) this.isStale = true;
  }

  /** In a frame of its own: other layers have work enough when land changes hands. */
  override update(): void {
    if (this.isStale) this.draw();
  }

  private draw(): void {
    this.isStale = false;
    const areApart = (cell: WorldCell, beyond: WorldCell | null) => getForce(cell) !== getForce(beyond);
    this.lines.draw(listBorderSegments(this.map.cells.getCells(), areApart));
  }
}
