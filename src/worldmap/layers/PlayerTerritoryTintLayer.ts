import { type Point, packColor, Triangles } from '../../engine';
import { mapTint } from '../../world/cells/MapTint';
import type { MapPosition } from '../../world/cells/WorldCell';
import { type MapChange, MapLayer } from '../MapLayer';
import { roundCorner } from '../shapes/BrushLines';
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
    const add = ({ x, y }: Point, color: number) => {
      positions.push(x, y);
      return colors.push(color) - 1;
    };
    for (const cell of cells.getCells()) {
      if (!isPlayerLand(cell)) continue;
      const middle = add(camera.mapPointToLocalPoint(...getMiddle(cell)), inner);
      const corners = listCorners(cell);
      for (const [i, corner] of corners.entries()) {
        const beside = rim.get(String(corner));
        const course = beside
          ? this.followBorder(corner, beside, corners.at(i - 1)!, corners[(i + 1) % corners.length]!)
          : [camera.mapPointToLocalPoint(...corner)];
        for (const point of course) add(point, beside ? outer : inner);
      }
      const last = colors.length - 1;
      for (let at = middle + 1; at <= last; at++) indices.push(middle, at, at === last ? middle + 1 : at + 1);
    }
    this.drawing.shape = { positions: new Float32Array(positions), indices: new Uint32Array(indices) };
    this.drawing.colors.set(colors);
    this.drawing.recolor();
  }

  /**
   * The outline of a cell at one corner of the border, rounded like the border itself. `beside` are the next corners
   * along the border, `before` and `after` those of the cell. Where the border goes on along a neighbour, the two
   * outlines meet in the middle of the rounding.
   */
  private followBorder(
    corner: MapPosition,
    beside: readonly MapPosition[],
    before: MapPosition,
    after: MapPosition,
  ): readonly Point[] {
    const toLocal = (position: MapPosition) => this.map.camera.mapPointToLocalPoint(...position);
    // Where two parts of the border touch, its corners are sharp.
    if (beside.length !== 2) return [toLocal(corner)];
    const isSame = (a: MapPosition, b: MapPosition) => String(a) === String(b);
    const [first, second] = beside as [MapPosition, MapPosition];
    const isReversed = isSame(first, after) || isSame(second, before);
    const [from, to] = isReversed ? [second, first] : [first, second];
    const course = roundCorner(toLocal(from), toLocal(corner), toLocal(to));
    return course.slice(isSame(from, before) ? 0 : 2, isSame(to, after) ? 5 : 3);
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
