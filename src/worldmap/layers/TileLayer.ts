import { Assets, GameNode, Sprite, View } from '../../engine';
import { MapLayer } from '../MapLayer';
import { type TileGrid, WorldMapTileLoader } from '../WorldMapTileLoader';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/** The tiles of the finest painting, and in `far` those of a coarser one. */
interface TileManifest extends Omit<TileGrid, 'folder'> {
  readonly far: Pick<TileGrid, 'folder' | 'tileSize' | 'columns' | 'rows'>;
}

const BUNDLE = 'world_map';
const OVERVIEW_PATH = 'map_tiles/overview';
const DETAIL_FOLDER = 'map_tiles/lod256';
/** In detail and in view at the same time: four bytes each. */
const MOST_MAP_PIXELS = 20_000_000;
/** From here on the one picture of everything is too coarse. */
const FAR_TILES_SCALE = 0.11;

/** The painted land: one picture of all of it, over that coarse tiles, and from nearby the finest ones. */
export class TileLayer extends MapLayer {
  private readonly overview = this.node.addChild(new GameNode('WorldMapLowResolutionOverview'));
  private far: WorldMapTileLoader | null = null;
  private details: WorldMapTileLoader | null = null;
  private areDetailsShown = true;

  constructor(map: WorldMapTilePreview) {
    super(map, 'TileLayer');
  }

  /** Whether the painted land shows, if only as one coarse picture. */
  get hasOverview(): boolean {
    return this.overview.getComponent(Sprite) !== null;
  }

  /** Before the sheets are created. False when something is missing, which shows as it is drawn from the cells. */
  async load(): Promise<boolean> {
    if (!this.map.settings.loadTileBaseMap) return true;
    const [frame, manifest] = await Promise.all([
      Assets.loadFrame(OVERVIEW_PATH, BUNDLE),
      Assets.loadJson<TileManifest>(`${DETAIL_FOLDER}/manifest`, BUNDLE),
    ]);
    if (!this.node.isValid) return true;
    if (frame && !this.hasOverview) {
      this.overview.addComponent(Sprite).frame = frame;
      Assets.retain(frame);
      this.watch(() => Assets.release(frame));
    }
    if (manifest && !this.details) {
      this.far = this.cut('FarTiles', { ...manifest, ...manifest.far });
      this.details = this.cut('Tiles', { ...manifest, folder: DETAIL_FOLDER });
    }
    return frame !== null && manifest !== null;
  }

  private cut(name: string, grid: TileGrid): WorldMapTileLoader {
    const { camera, settings } = this.map;
    const loader = new WorldMapTileLoader(this.node.addChild(new GameNode(name)), camera, settings, grid);
    this.watch(() => loader.releaseAll());
    return loader;
  }

  override follow(): void {
    const { camera } = this.map;
    this.overview.setSize(camera.width, camera.height);
    this.far?.refresh(camera.scale >= FAR_TILES_SCALE);
    this.details?.refresh(this.wantsDetails());
  }

  /** Land that is painted over is not drawn as well: it would fill the whole screen for nothing. */
  override update(): void {
    const { far, details, overview } = this;
    if (!far || !details) return;
    far.node.active = !details.isWhole;
    overview.active = far.node.active && !far.isWhole;
  }

  async preloadAround(mapX: number, mapY: number, radius: number): Promise<void> {
    await this.far?.preloadAroundMapPoint(mapX, mapY, radius);
    await this.details?.preloadAroundMapPoint(mapX, mapY, radius);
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
