import type { MapPoint } from '../../base/MapPoint';
import type { AuctionEvent } from '../../events/auction/AuctionEvent';
import { WorldAuctionPanel } from '../../events/auction/screens/WorldAuctionPanel';
import type { BeastTideEvent } from '../../events/beast_tides/WorldBeastTideState';
import type { CaveIncident } from '../../events/caves/CaveIncident';
import type { HUDRootBottomNav } from '../HUDRootBottomNav';
import { showBeastTide } from '../notices/kinds/beastTideNotice';
import { showCave } from '../notices/kinds/caveNotices';
import { showSecretRealm } from '../notices/kinds/secretRealmNotices';

/** The ways from a panel to a world event: the same handlers that the events' notices use. */
export interface EventViews {
  onViewSecretRealm(realmId: string): void;
  onViewCave(incident: CaveIncident): void;
  /** Opens the bidding while the event's status is `bidding`. */
  onViewAuction(event: AuctionEvent): void;
  onViewKunlunJourney(point: MapPoint): void;
  onViewBeastTide(event: BeastTideEvent): void;
}

export function createEventViews(hub: HUDRootBottomNav): EventViews {
  return {
    onViewSecretRealm: realmId => void showSecretRealm(realmId, hub),
    onViewCave: incident => showCave(incident, hub),
    onViewAuction: event => void WorldAuctionPanel.show(event),
    onViewKunlunJourney: point => void hub.showOnWorldMap(point),
    onViewBeastTide: event => showBeastTide(event, hub),
  };
}
