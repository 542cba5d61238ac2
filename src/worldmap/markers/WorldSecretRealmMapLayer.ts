import { clamp } from '../../base/rounding';
import { GameTimeService } from '../../core/time/GameTimeService';
import { GameNode } from '../../engine';
import type { SecretRealm } from '../../events/secret_realms/SecretRealm';
import { WorldSecretRealmService } from '../../events/secret_realms/WorldSecretRealmService';
import { getHubScale, picture } from '../../ui';
import { addNamePlaque } from '../layers/ForceNameLabelLayer';
import { MapLayer } from '../MapLayer';
import { getBestSectMarkerMapPoint, getMaxMarkerHeightAtPoint } from '../services/markerPlacement';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const PICTURE = 'textures/world/world_secret_realm_marker_v1';
const PICTURE_SIZE = 120;
const PLAQUE = { height: 34, fontSize: 24, padding: 28, minWidth: PICTURE_SIZE, maxWidth: 180 };
const HEIGHT = 156;
const CELL_SHARE = 0.88;
/** The least scale on screen, in hub units. It makes the name nearly as large as those of the forces. */
const MIN_SCREEN_SCALE = 1.2;

/**
 * The secret realms that are announced or open, visible through fog. Their parties are travellers, who crowd the gate;
 * so the map has this layer twice, with the gates below the travellers and the names above them.
 */
export class WorldSecretRealmMapLayer extends MapLayer {
  /** By realm id. `fit` is the scale at which the marker fits into its cell. */
  private readonly markers = new Map<string, { readonly node: GameNode; readonly fit: number }>();

  constructor(
    map: WorldMapTilePreview,
    private readonly part: 'gates' | 'names',
  ) {
    super(map, part === 'gates' ? 'SecretRealmWorldMarkers' : 'SecretRealmNames');
  }

  override create(): void {
    this.watch(WorldSecretRealmService.onChanged(() => this.showVisibleRealms()));
    this.showVisibleRealms();
  }

  override follow(): void {
    const least = (MIN_SCREEN_SCALE * getHubScale()) / this.map.camera.scale;
    for (const { node, fit } of this.markers.values()) node.setScale(Math.max(fit, least));
  }

  override pick(mapX: number, mapY: number): (() => void) | null {
    const { x, y } = this.map.camera.mapPointToLocalPoint(mapX, mapY);
    const height = this.part === 'gates' ? HEIGHT : PLAQUE.height;
    const hit = [...this.markers].findLast(([, { node }]) => {
      const aboveBase = (y - node.y) / node.scaleY + HEIGHT / 2;
      return Math.abs(x - node.x) <= (node.width * node.scaleX) / 2 && aboveBase >= 0 && aboveBase <= height;
    });
    return hit ? () => this.map.panels.openSecretRealmPanel(hit[0]) : null;
  }

  private showVisibleRealms(): void {
    const now = GameTimeService.getExactMonth();
    for (const realm of WorldSecretRealmService.list()) {
      if (!WorldSecretRealmService.isVisibleOnMap(realm, now)) {
        this.markers.get(realm.id)?.node.destroy();
        this.markers.delete(realm.id);
      } else if (!this.markers.has(realm.id)) this.addMarker(realm);
    }
    this.follow();
  }

  private addMarker({ id, name, cellId }: SecretRealm): void {
    const width = clamp(PLAQUE.fontSize * name.length + PLAQUE.padding, PLAQUE.minWidth, PLAQUE.maxWidth);
    const cell = this.map.cells.getCellById(cellId);
    const point = cell && getBestSectMarkerMapPoint(cell, width / HEIGHT);
    if (!point) return;
    const { x, y } = this.map.camera.mapPointToLocalPoint(point.x, point.y);
    const node = this.node.addChild(new GameNode(id)).setPosition(x, y).setSize(width, HEIGHT);
    if (this.part === 'gates') {
      picture(node, PICTURE, { width: PICTURE_SIZE, height: PICTURE_SIZE, y: (HEIGHT - PICTURE_SIZE) / 2 });
    } else {
      const plaque = node.addChild(new GameNode('Name')).setPosition(0, (PLAQUE.height - HEIGHT) / 2);
      addNamePlaque(plaque, name, width, PLAQUE.height, PLAQUE.fontSize);
    }
    const room = getMaxMarkerHeightAtPoint(cell, [point.x, point.y], width / HEIGHT, HEIGHT);
    this.markers.set(id, { node, fit: (CELL_SHARE * room) / HEIGHT });
  }
}
