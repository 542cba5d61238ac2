// Not built yet: what can be learned of a place and done there; until then a card says what it is called.
import { clamp } from '../base/rounding';
import { GameNode, tween, View } from '../engine';
import { getCeiling } from '../hud/topbar/TopBar';
import { getHubScale, palette, plate, text } from '../ui';
import { getCellCenter } from '../world/cells/cellGeometry';
import { mapTint } from '../world/cells/MapTint';
import type { WorldCell } from '../world/cells/WorldCell';
import { listCorners } from './shapes/CellBatchLayout';
import { MapLines } from './shapes/MapLines';
import type { WorldMapTilePreview } from './WorldMapTilePreview';

/**
 * In layout() both sizes are multiplied by the hub scale, while GAP is used as it is.
 */
const WIDTH = 440;
const HEIGHT = 132;
const GAP = 26;
const OUTLINE = [
  { width: 9, tint: mapTint(42, 34, 26, 150) },
  { width: 4, tint: mapTint(255, 226, 160, 255) },
];

/**
 * Marks one cell at a time with an outline and a card. `cell` and `card` are set and cleared
 * together, whereas the outline object lives as long as the panel and is merely emptied.
 */
export class WorldMapInfoPanel {
  private cell: WorldCell | null = null;
  private readonly outline: MapLines;
  private card: GameNode | null = null;

  constructor(
    private readonly map: WorldMapTilePreview,
    outlineNode: GameNode,
  ) {
    this.outline = new MapLines(outlineNode, OUTLINE);
  }

  get isVisible(): boolean {
    return this.cell !== null;
  }

  show(cell: WorldCell): void {
    // Without this, a second call would overwrite `card` and leave the previous node on the map.
    this.hide();
    const { camera, node } = this.map;
    this.cell = cell;
    // The outline takes the map's local points and is set once here, while the card is placed by
    // screen points, which layout() works out again on each call.
    const points = listCorners(cell).map(([x, y]) => camera.mapPointToLocalPoint(x, y));
    this.outline.setCourses([{ points, isClosed: true }]);
    this.card = node.addChild(new GameNode('WorldMapInfoPanel')).setSize(WIDTH, HEIGHT);
    const [title, detail] = this.describe(cell);
    plate(this.card, 'card', WIDTH, HEIGHT);
    text(this.card, title, { y: 24, width: WIDTH - 60, style: 'heading' });
    text(this.card, detail, { y: -26, width: WIDTH - 60, style: 'detail', color: palette.inkSoft });
    this.card.opacity = 0;
    tween(this.card).to(0.15, { opacity: 255 }).start();
    // Comes last because layout() returns at once unless both the cell and the card are set.
    this.layout();
  }

  /**
   * May be called with nothing shown, as show() does the first time: the course list is then just
   * emptied again and the missing card is skipped.
   */
  hide(): void {
    this.cell = null;
    this.outline.setCourses([]);
    this.card?.destroy();
    this.card = null;
  }

  /** Keeps the card above its cell while the map moves, or below it if the HUD leaves no room above. */
  layout(): void {
    if (!this.cell || !this.card) return;
    const { camera } = this.map;
    const { bounds } = this.cell;
    const scale = getHubScale();
    const halfWidth = (WIDTH / 2) * scale;
    const halfHeight = (HEIGHT / 2) * scale;
    const [x] = getCellCenter(this.cell)!;
    const top = camera.mapPointToScreenPoint(x, bounds.minY);
    const bottom = camera.mapPointToScreenPoint(x, bounds.maxY);
    const above = top.y + GAP + halfHeight;
    // The limit for the card's middle on either side of the screen's centre: with 1080 visible
    // units and a scale of 1, 540 - 220 - 26 = 294. A card for a cell at x = 400 moves in to 294.
    // At x = 700 the shift stops at half a card, 220, which leaves the card at 480.
    const side = View.visibleWidth / 2 - halfWidth - GAP;
    // The card still scrolls off screen together with its cell.
    const middle = top.x + clamp(clamp(top.x, -side, side) - top.x, -halfWidth, halfWidth);
    // At a scale of 1 the card's upper edge lies 26 + 132 = 158 units above the cell's. The
    // ceiling is looked up at the card's left edge, so the sideways shift has to be settled first.
    const hasRoom = above + halfHeight <= getCeiling(middle - halfWidth);
    this.card.setScale(scale).setPosition(middle, hasRoom ? above : bottom.y - GAP - halfHeight);
  }

  private describe(cell: WorldCell): [title: string, detail: string] {
    const { cells, fog } = this.map;
    // A cell that is neither revealed nor scouted gets a fixed text, before any of its names is
    // looked up.
    if (!fog.isCellRevealed(cell) && !fog.isCellScouted(cell)) return ['云雾深处', '尚未探明'];
    const land = `${cells.getLandmassName(cell)} · ${cells.getTerrainDisplayName(cell)}`;
    // Water is titled by its landmass name and shows no owner.
    if (cell.isWater) return [cells.getLandmassName(cell), cells.getTerrainDisplayName(cell)];
    return [cells.getDisplayName(cell), `${land} · ${cells.getOwnerDisplayName(cell.owner)}`];
  }
}
