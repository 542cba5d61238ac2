import { Assets, GameNode, Sprite, View } from '../../engine';
import { MapLayer } from '../MapLayer';
import { WorldMapTileLoader } from '../WorldMapTileLoader';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const BUNDLE = 'world_map';
const OVERVIEW_PATH = 'map_tiles/overview';
/** In detail and in view at the same time: four bytes each. */
const MOST_MAP_PIXELS = 20_000_000;

/** The painted land: one picture of all of it, and over that the detailed tiles of what is in view from nearby. */
export class TileLayer extends MapLayer {
  private readonly overview = this.node.addChild(new GameNode('WorldMapLowResolutionOverview'));
  private readonly loader = new WorldMapTileLoader(
    this.node.addChild(new GameNode('Tiles')),
    this.map.camera,
    this.map.settings,
  );
  private areDetailsShown = true;
  hasOverview = false;

  constructor(map: WorldMapTilePreview) {
    super(map, 'TileLayer');
  }

  /** Before the sheets are created; what is missing is drawn from the cells. */
  async load(): Promise<void> {
    if (!this.map.settings.loadTileBaseMap) return;
    const [frame] = await Promise.all([Assets.loadFrame(OVERVIEW_PATH, BUNDLE), this.loader.init()]);
    if (!frame || !this.node.isValid) return;
    this.overview.addComponent(Sprite).frame = frame;
    Assets.retain(frame);
    this.watch(() => Assets.release(frame));
    this.hasOverview = true;
  }

  override create(): void {
    this.overview.setSize(this.map.camera.width, this.map.camera.height);
  }

  override follow(): void {
    // What the opening flight passes over would only be in the way of what it lands on.
    if (!this.map.opening.isActive) this.loader.refresh(this.wantsDetails());
  }

  preloadAround(mapX: number, mapY: number, radius: number): Promise<void> {
    return this.loader.preloadAroundMapPoint(mapX, mapY, radius);
  }

  override destroy(): void {
    this.loader.releaseAll();
    super.destroy();
  }

  /** Between the two scales the tiles stay as they are. A wide window holds many more of them, so it comes closer first. */
  private wantsDetails(): boolean {
    const { detailTilesEnterScale, detailTilesExitScale } = this.map.settings;
    const crowded =
      Math.sqrt((View.visibleWidth * View.visibleHeight) / MOST_MAP_PIXELS) / detailTilesEnterScale;
    const scale = this.map.camera.scale / Math.max(1, crowded);
    if (scale >= detailTilesEnterScale) this.areDetailsShown = true;
    else if (scale <= detailTilesExitScale) this.areDetailsShown = false;
    return this.areDetailsShown;
  }
}
