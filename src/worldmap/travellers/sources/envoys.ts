/*
 * Shows the parties of diplomatic expeditions while they travel to the sect or back home. Each
 * change in the service leads to a new listing, in which every expedition becomes at most one
 * marker whose motion and route come from followTrip. Taps go back to the service by id instead of
 * relying on the listed expedition.
 */
import type { DiplomaticExpedition } from '../../../events/trade/DiplomaticAffairSection';
import { DiplomaticAffairService } from '../../../events/trade/DiplomaticAffairService';
import { listForcePeople } from '../../../tasks/screens/team/parties';
import { ForceTerritoryService } from '../../../world/forces/ForceTerritoryService';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import { PRIORITY, type Traveller, type TravellerSource } from '../Traveller';
import { findSectPoint, followTrip, getVisitorName, isUnderWay } from './places';

function describeErrand({ status, purpose }: DiplomaticExpedition): string {
  // The way home outranks the purpose, so a trade caravan reads 返程 once it has turned back.
  if (status === 'returning') return '返程';
  return purpose === 'trade_collection' ? '采购' : '来访';
}

function toTraveller(expedition: DiplomaticExpedition, map: WorldMapTilePreview): Traveller | null {
  const { id, forceId, memberIds, envoyName, status } = expedition;
  const home = ForceTerritoryService.getForceHeadquartersLocation(forceId);
  // A force without a headquarters location has no end point for the route, and an expedition that
  // is neither travelling nor returning has no leg to follow.
  if (!home || !isUnderWay(expedition)) return null;
  const sect = findSectPoint(map, expedition.playerHeadquartersMapX, expedition.playerHeadquartersMapY);
  // The first listed member is the face of the marker; an empty list gives null.
  const [person = null] = listForcePeople(forceId, memberIds);
  return {
    key: `diplomacy:${id}`,
    camp: 'third_party',
    priority: PRIORITY.low,
    ...followTrip(expedition, [home, sect], status === 'returning'),
    describe: () => ({
      person,
      headline: `使者 · ${envoyName}`,
      status: `${getVisitorName(forceId)}·${describeErrand(expedition)}`,
    }),
    open: () => {
      // The expedition may have ended since the listing, in which case the tap does nothing.
      const current = DiplomaticAffairService.getExpedition(id);
      if (current) map.panels.openDiplomaticExpeditionStatusPanel(current);
    },
  };
}

/** Envoys who bring a request, and caravans that collect traded goods. */
export const envoys: TravellerSource = {
  name: 'Envoys',
  limit: 4,
  watch: relist => [DiplomaticAffairService.onChanged(relist)],
  list: map => DiplomaticAffairService.listExpeditions().flatMap(each => toTraveller(each, map) ?? []),
};
