import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import type { MapChange } from '../MapLayer';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { getSafeSectMarkerSize } from '../services/markerPlacement';
import { SiteLayer } from './SiteLayer';

const PICTURE = 'textures/markers/sect_marker';

/** The sect's own seat: no fog hides it, and it can be found from any distance. */
export class PlayerSectMarkerLayer extends SiteLayer {
  protected readonly leastOnScreen = 116;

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
