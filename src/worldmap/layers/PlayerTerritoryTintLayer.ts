import { packColor, Triangles } from '../../engine';
import { mapTint } from '../../world/cells/MapTint';
import type { MapPosition } from '../../world/cells/WorldCell';
import { type MapChange, MapLayer } from '../MapLayer';
import { getCutCorner } from '../shapes/BrushLines';
import { getMiddle, listCellEdges, listCorners } from '../shapes/cellEdges';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { isPlayerLand } from './PlayerBorderLayer';

const INNER = mapTint(42, 176, 163, 44);
/** The tint is strongest along the border, as on old maps. */
const OUTER = mapTint(42, 176, 163, 104);

/** A faint tint over the sect's own land. */
export class PlayerTerritoryTintLayer extends MapLayer {
  private readonly drawing = this.node.addComponent(Triangles);

  constructor(map: WorldMapTilePreview) {
    super(map, 'PlayerTerritoryTintLayer');
  }

  override create(): void {
    const { filter } = this.map.layers;
    // The tint would falsify a filter's colours, except for the faint ones of the terrain, the filter of every new map.
    // The border still shows what is the sect's.
    const giveWay = () => {
      this.node.active = [null, 'terrain'].includes(filter.getCurrentFilter());
    };
    this.watch(filter.onChanged(giveWay));
    giveWay();
    this.draw();
  }

  override refresh({ ownedCellIds, headquarters }: MapChange): void {
    if (ownedCellIds || headquarters) this.draw();
  }

  private draw(): void {
    const { cells, camera } = this.map;
    const rim = this.findRim();
    const positions: number[] = [];
    const indices: number[] = [];
    const colors: number[] = [];
    const inner = packColor(INNER.color, INNER.alpha);
    const outer = packColor(OUTER.color, OUTER.alpha);
    for (const cell of cells.getCells()) {
      if (!isPlayerLand(cell)) continue;
      const corners = listCorners(cell);
      const middle = colors.length;
      for (const point of [getMiddle(cell), ...corners]) {
        const beside = rim.get(String(point));
        const [mapX, mapY] = beside?.length === 2 ? getCutCorner(point, beside[0]!, beside[1]!) : point;
        const { x, y } = camera.mapPointToLocalPoint(mapX, mapY);
        positions.push(x, y);
        colors.push(beside ? outer : inner);
      }
      for (let i = 0; i < corners.length; i++) {
        indices.push(middle, middle + 1 + i, middle + 1 + ((i + 1) % corners.length));
      }
    }
    this.drawing.shape = { positions: new Float32Array(positions), indices: new Uint32Array(indices) };
    this.drawing.colors.set(colors);
    this.drawing.recolor();
  }

  /** The corners along the border, each with those before and after it. */
  private findRim(): Map<string, MapPosition[]> {
    const rim = new Map<string, MapPosition[]>();
    const note = (at: MapPosition, beside: MapPosition) => {
      const key = String(at);
      rim.set(key, [...(rim.get(key) ?? []), beside]);
    };
    for (const { from, to, cell, beyond } of listCellEdges(this.map.cells.getCells())) {
      if (isPlayerLand(cell) === isPlayerLand(beyond)) continue;
      note(from, to);
      note(to, from);
    }
    return rim;
  }
}
