import { Assets, GameNode, Sprite, View } from '../../engine';
import { MapLayer } from '../MapLayer';
import { type TileGrid, WorldMapTileLoader } from '../WorldMapTileLoader';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/** Describes the detail tiles, and in `far` the low-resolution ones. */
interface TileManifest extends Omit<TileGrid, 'folder'> {
  readonly far: Pick<TileGrid, 'folder' | 'tileSize' | 'columns' | 'rows'>;
}

const BUNDLE = 'world_map';
const OVERVIEW_PATH = 'map_tiles/overview';
const DETAIL_FOLDER = 'map_tiles/lod256';
/** The limit on detail pixels in view at once, at four bytes each. */
const MAX_DETAIL_PIXELS = 20_000_000;
/** Above this scale the overview picture is too coarse. */
const FAR_TILES_SCALE = 0.11;

/** The painted map in three levels of detail: an overview picture, coarse tiles and detail tiles. */
export class TileLayer extends MapLayer {
  private readonly overview = this.node.addChild(new GameNode('WorldMapLowResolutionOverview'));
  private far: WorldMapTileLoader | null = null;
  private details: WorldMapTileLoader | null = null;
  private areDetailsShown = true;

  constructor(map: WorldMapTilePreview) {
    super(map, 'TileLayer');
  }

  /** Whether the painted map is shown, if only as the overview picture. */
  get hasOverview(): boolean {
    return this.overview.getComponent(Sprite) !== null;
  }

  /**
   * Call before the layers are created. Returns false if something is missing; the map drawn from cells shows instead.
   */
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

  /** Hides whatever is fully covered, to avoid a full screen of overdraw. */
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

  /** Uses hysteresis between the two scales. A wide window holds many more tiles, so it must zoom in further first. */
  private wantsDetails(): boolean {
    const { detailTilesEnterScale, detailTilesExitScale } = this.map.settings;
    const crowded =
      Math.sqrt((View.visibleWidth * View.visibleHeight) / MAX_DETAIL_PIXELS) / detailTilesEnterScale;
    const scale = this.map.camera.scale / Math.max(1, crowded);
    if (scale >= detailTilesEnterScale) this.areDetailsShown = true;
    else if (scale <= detailTilesExitScale) this.areDetailsShown = false;
    return this.areDetailsShown;
  }
}
