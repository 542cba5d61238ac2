import { clamp } from '../../base/rounding';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import type { MapChange } from '../MapLayer';
import { getSafeSectMarkerSize } from '../services/markerPlacement';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { SiteLayer } from './SiteLayer';

const PICTURE = 'textures/markers/sect_marker';
/** The least height on screen. It falls in far views, where the picture would hide all the land around it. */
const SCREEN_SIZE = { far: 64, near: 136 };
/** The camera scale from which the near size holds. */
const NEAR_SCALE = 0.45;

/** The player's headquarters, visible through fog and at every zoom level. */
export class PlayerSectMarkerLayer extends SiteLayer {
  protected get minScreenSize(): number {
    const { far, near } = SCREEN_SIZE;
    return far + (near - far) * clamp(this.map.camera.scale / NEAR_SCALE, 0, 1);
  }

  constructor(map: WorldMapTilePreview) {
    super(map, 'PlayerSectMarkerLayer');
  }

  override create(): void {
    this.placePlayerSectMarker();
  }

  override refresh({ headquarters }: MapChange): void {
    if (headquarters) this.placePlayerSectMarker();
  }

  protected override open(): void {
    this.map.panels.openHeadquartersMarker(PLAYER_OWNER);
  }

  private placePlayerSectMarker(): void {
    const { seat, settings } = this.map;
    this.remove(PLAYER_OWNER);
    if (!seat) return;
    const height = getSafeSectMarkerSize(seat.cell, seat.mapPoint, settings);
    this.put(PLAYER_OWNER, seat.cell, seat.mapPoint, height, PICTURE);
    this.follow(true);
  }
}
