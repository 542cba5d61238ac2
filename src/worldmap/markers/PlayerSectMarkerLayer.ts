import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import type { MapChange } from '../MapLayer';
import { getSafeSectMarkerSize } from '../services/markerPlacement';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { SiteLayer } from './SiteLayer';

const PICTURE = 'textures/markers/sect_marker';

/** The player's headquarters, visible through fog and at every zoom level. */
export class PlayerSectMarkerLayer extends SiteLayer {
  protected readonly minScreenSize = 116;

  constructor(map: WorldMapTilePreview) {
    super(map, 'PlayerSectMarkerLayer');
  }

  override create(): void {
    this.placePlayerSectMarker();
  }

  override refresh({ headquarters }: MapChange): void {
    if (headquarters) this.placePlayerSectMarker();
  }

  private placePlayerSectMarker(): void {
    const { seat, settings } = this.map;
    this.remove(PLAYER_OWNER);
    if (!seat.cell || !seat.mapPoint) return;
    const height = getSafeSectMarkerSize(seat.cell, seat.mapPoint, settings);
    this.put(PLAYER_OWNER, seat.cell, seat.mapPoint, height, PICTURE);
    this.follow(true);
  }
}
