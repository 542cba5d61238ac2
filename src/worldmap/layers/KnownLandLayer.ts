/*
 * Sorts the edges between cells by what the player knows of both sides, and draws them as a
 * frontier, a solid grid and a dashed grid. With fog of war off, the layer stays inactive and
 * draws nothing. The sorting and drawing form one generator: creation runs it to the end, while
 * later map changes request a redraw that advances through the update calls.
 */
import { clamp } from '../../base/rounding';
import { finishSteps, type Steps } from '../../core/time/steps';
import { GameNode } from '../../engine';
import { mapTint } from '../../world/cells/MapTint';
import { type MapChange, MapLayer } from '../MapLayer';
import { BrushLines } from '../shapes/BrushLines';
import { type CellEdge, type EdgeSegment, listCellEdges } from '../shapes/cellEdges';
import { type Course, MapLines } from '../shapes/MapLines';
import { SlicedRedraw } from '../shapes/SlicedRedraw';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const FRONTIER = [
  { width: 14, tint: mapTint(255, 250, 232, 40) },
  { width: 2, tint: mapTint(255, 250, 232, 130) },
];
const EXPLORED_GRID = [{ width: 2, tint: mapTint(60, 48, 34, 52) }];
const SCOUTED_GRID = [{ width: 3, tint: mapTint(255, 250, 232, 170) }];
/** The length of a dash and of the gap after it, in map pixels. */
const DASH = 11;
/** The cell edges fade in between these scales; farther out they would only be noise. */
const GRID_SCALES = { from: 0.3, to: 0.6 };

/** Shows how far the sect's knowledge reaches: a faint line around explored land, and dashes around what can be explored. */
export class KnownLandLayer extends MapLayer {
  private readonly grid = this.node.addChild(new GameNode('Grid'));
  private readonly exploredGrid = new MapLines(this.grid, EXPLORED_GRID);
  private readonly scoutedGrid = new MapLines(this.grid, SCOUTED_GRID);
  private readonly frontier = new BrushLines(this.node, this.map.camera, FRONTIER);
  private readonly redraw = new SlicedRedraw(() => this.draw());

  constructor(map: WorldMapTilePreview) {
    super(map, 'KnownLandLayer');
  }

  override create(): void {
    this.node.active = this.map.settings.enableFogOfWar;
    if (this.node.active) finishSteps(this.draw());
  }

  override follow(): void {
    const { from, to } = GRID_SCALES;
    // Opacity rises linearly from 0 at scale 0.3 to 255 at 0.6, so scale 0.45 gives about half. At
    // 0.3 and below the grid is switched off altogether.
    this.grid.opacity = 255 * clamp((this.map.camera.scale - from) / (to - from), 0, 1);
    this.grid.active = this.grid.opacity > 0;
    this.frontier.follow();
  }

  override refresh({ exploredCellIds, headquarters }: MapChange): void {
    if (this.node.active && (exploredCellIds || headquarters)) this.redraw.request();
  }

  override update(): void {
    this.redraw.update();
  }

  private *draw(): Steps<void> {
    const { cells, fog } = this.map;
    const frontier: EdgeSegment[] = [];
    const explored: CellEdge[] = [];
    const scouted: CellEdge[] = [];
    for (const edge of listCellEdges(cells.getCells())) {
      const { cell, beyond, from, to } = edge;
      const isExplored = fog.isCellRevealed(cell);
      // A missing neighbour counts as unrevealed, so explored land at the edge of the world gets a
      // frontier too. Past this test both sides are equally known, which is why the branches below
      // need to look at `isExplored` for one side only.
      if (isExplored !== (beyond !== null && fog.isCellRevealed(beyond))) frontier.push([...from, ...to]);
      else if (!beyond) continue;
      // The painted shore is line enough.
      else if (cell.isWater !== beyond.isWater) continue;
      else if (isExplored) explored.push(edge);
      else if (fog.isCellScouted(cell) || fog.isCellScouted(beyond)) scouted.push(edge);
    }
    yield;
    // The layer may have been destroyed while the generator was paused, so the node is checked
    // again before its lines are touched.
    if (!this.node.isValid) return;
    this.exploredGrid.setCourses(explored.map(edge => this.cut(edge, 0, 1)));
    yield;
    if (!this.node.isValid) return;
    this.scoutedGrid.setCourses(scouted.flatMap(edge => this.dash(edge)));
    yield* this.frontier.drawInSteps(frontier);
  }

  private dash(edge: CellEdge): Course[] {
    const { from, to } = edge;
    // Dash and gap together take about 22 map pixels, stretched to fit a whole number. An edge of
    // 100 gets 5 dashes of 10, the first from 0.05 to 0.15 of its length. The half gaps left at
    // both ends add up to a full one where two edges meet. An edge too short for two still gets
    // one dash over its middle half.
    const count = Math.max(1, Math.round(Math.hypot(to[0] - from[0], to[1] - from[1]) / (2 * DASH)));
    return Array.from({ length: count }, (_, i) => this.cut(edge, (i + 0.25) / count, (i + 0.75) / count));
  }

  /** The piece of an edge between two fractions of its length. */
  private cut({ from, to }: CellEdge, start: number, end: number): Course {
    const at = (share: number) =>
      this.map.camera.mapPointToLocalPoint(
        from[0] + (to[0] - from[0]) * share,
        from[1] + (to[1] - from[1]) * share,
      );
    return { points: [at(start), at(end)], isClosed: false };
  }
}
