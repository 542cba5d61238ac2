/*
 * Marks the cells that hold the herb or ore chosen in the filter layer. A change of filter starts
 * a search over all cells, spread over several frames, whose result is kept until the next change.
 * When the camera rests, icons are laid out for the cells in view; while it moves, only the
 * existing icons are rescaled.
 */
import { clamp } from '../../base/rounding';
import {
  WORLD_HERB_ICON_BASE_PATH,
  WORLD_ORE_ICON_BASE_PATH,
} from '../../catalogs/items/WorldResourceCatalog';
import { FrameSlices } from '../../core/time/FrameSlices';
import { Assets, type Frame, GameNode, Sprite } from '../../engine';
import type { WorldCell } from '../../world/cells/WorldCell';
import { MapLayer } from '../MapLayer';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { getSiteScale } from './SiteLayer';

/**
 * Counts icons in view, not cells that hold the resource.
 */
const MAX_ICONS = 600;
const SHOWN_FROM_SCALE = 0.12;
const VIEW_MARGIN = 96;
const MIN_SCREEN_SIZE = 30;
const SMALLEST = 20;
const LARGEST = 72;
const ORE_SHARE = 0.56;
const HERB_SHARE = 0.52;

/** An icon of the chosen herb or ore on every cell in view that holds it, regardless of fog. */
export class OreResourceMarkerLayer extends MapLayer {
  /**
   * A pool that only grows. Icons not needed at present are inactive.
   */
  private icons: Sprite[] = [];
  private frame: Frame | null = null;
  /** The cells that hold the resource, found once per search. */
  private cells: readonly WorldCell[] = [];

  constructor(map: WorldMapTilePreview) {
    super(map, 'OreResourceMarkerLayer');
  }

  override create(): void {
    this.watch(this.map.layers.filter.onChanged(() => void this.search()));
  }

  override follow(isAtRest: boolean): void {
    if (isAtRest) this.refreshOreResourceMarkers();
    else this.keepReadable();
  }

  private async search(): Promise<void> {
    const { filter } = this.map.layers;
    const { resource } = filter;
    this.frame = null;
    this.cells = [];
    // With the frame gone this hides the layer at once, so the old icons never stand for the new
    // choice.
    this.refreshOreResourceMarkers();
    if (!resource) return;
    const isOre = filter.getCurrentFilter() === 'ore';
    const folder = isOre ? WORLD_ORE_ICON_BASE_PATH : WORLD_HERB_ICON_BASE_PATH;
    const frame = await Assets.loadFrame(`${folder}/${resource.iconFile}`);
    // The filter may have moved on during a pause. Comparing the resource lets an outdated search
    // end without touching the newer one's result.
    const isOver = () => !this.node.isValid || filter.resource !== resource;
    const slices = new FrameSlices();
    const found: WorldCell[] = [];
    for (const cell of this.map.cells.getCells()) {
      if (slices.isSpent) await slices.rest();
      // Checked after the possible pause, before the filter is asked for amounts that might belong
      // to another resource.
      if (isOver()) return;
      // Ore on water cells is left out, while herbs there count.
      if (!(isOre && cell.isWater) && filter.getResourceAmount(cell) > 0) found.push(cell);
    }
    // Frame and cells are set together, so a layout never pairs the picture of one resource with
    // the cells of another.
    this.frame = frame;
    this.cells = found;
    this.refreshOreResourceMarkers();
  }

  private refreshOreResourceMarkers(): void {
    const { camera, cells, layers } = this.map;
    const { frame } = this;
    this.node.active = frame !== null && camera.scale >= SHOWN_FROM_SCALE;
    if (!frame || !this.node.active) return;
    const share = layers.filter.getCurrentFilter() === 'ore' ? ORE_SHARE : HERB_SHARE;
    let count = 0;
    for (const cell of this.cells) {
      if (count === MAX_ICONS) break;
      const center = cells.getCellCenter(cell);
      if (!center) continue;
      const { x, y } = camera.mapPointToLocalPoint(center[0], center[1]);
      if (!camera.isMapLocalPointVisible(x, y, VIEW_MARGIN)) continue;
      const { minX, minY, maxX, maxY } = cell.bounds;
      // The shorter side decides. An ore cell of 100 by 80 gives 44.8, while one of 30 by 30 gives
      // 16.8 and is raised to 20.
      const size = clamp(Math.min(maxX - minX, maxY - minY) * share, SMALLEST, LARGEST);
      const icon = this.getIcon(count++);
      icon.frame = frame;
      icon.node.active = true;
      icon.node.setPosition(x, y).setSize(size, size);
    }
    // Icons left over from a fuller view are hidden but kept for reuse.
    for (const { node } of this.icons.slice(count)) node.active = false;
    this.keepReadable();
  }

  private getIcon(number: number): Sprite {
    const known = this.icons[number];
    if (known) return known;
    const icon = this.node.addChild(new GameNode(`OreMarker_${number}`)).addComponent(Sprite);
    // Numbers are asked for in ascending order from 0, so the new icon lands at exactly this
    // index.
    this.icons.push(icon);
    return icon;
  }

  private keepReadable(): void {
    const { scale } = this.map.camera;
    for (const { node } of this.icons) {
      // Inactive icons are skipped; they are scaled once a layout activates them.
      if (node.active) node.setScale(getSiteScale(node.height, MIN_SCREEN_SIZE, scale));
    }
  }
}
