/*
 * Puts the two travellers of the current auction on the map: the host's envoy, who brings the
 * invitation, and the sect's own representative. Both are built from the auction event whenever
 * its service reports a change, and each finder returns null while its person has no place on the
 * map. Their roads run in opposite directions between the same two ends, so the order of the
 * points matters in each.
 */
import type { MapPoint } from '../../../base/MapPoint';
import type { AuctionEvent } from '../../../events/auction/AuctionEvent';
import { WorldAuctionService } from '../../../events/auction/WorldAuctionService';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { listForcePeople } from '../../../tasks/screens/team/parties';
import { ForceTerritoryService } from '../../../world/forces/ForceTerritoryService';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import { PORTRAIT_SIZE } from '../markerStyle';
import type { Traveller, TravellerSource } from '../Traveller';
import { findSectPoint, followTrip, isUnderWay } from './places';

/** The envoy turns home as the representative sets out, on the same road and often at the same speed. */
const COMPANION_SHIFT = 1.25 * PORTRAIT_SIZE;

function findEnvoy(auction: AuctionEvent, host: MapPoint, map: WorldMapTilePreview): Traveller | null {
  const trip = auction.invitationExpedition;
  if (!isUnderWay(trip)) return null;
  const key = `auction-invitation:${auction.id}`;
  const isReturning = trip.status === 'returning';
  const sect = findSectPoint(map, trip.playerHeadquartersMapX, trip.playerHeadquartersMapY);
  const [person = null] = listForcePeople(auction.hostForceId, [trip.envoyMemberId]);
  // The points stay in outbound order, from the host to the sect, and `isReturning` tells which
  // way they are walked. The sideways shift applies only while the auction itself is in its
  // travelling stage, when the representative may share the road: 1.25 × 74 gives 92.5 marker
  // units.
  return {
    key,
    camp: 'third_party',
    shift: auction.status === 'travelling' ? COMPANION_SHIFT : 0,
    ...followTrip(trip, [host, sect], isReturning, 1),
    describe: () => ({
      person,
      headline: `送函使者 · ${trip.envoyName}`,
      status: `${auction.hostName}·${isReturning ? '返程' : '送邀请函'}`,
    }),
    open: () => map.panels.openAuctionExpeditionMemberInfo('invitation'),
  };
}

function findRepresentative(
  auction: AuctionEvent,
  host: MapPoint,
  map: WorldMapTilePreview,
): Traveller | null {
  const { playerExpedition: trip, status, hostName } = auction;
  const isBidding = status === 'bidding';
  // During the bidding nobody is under way, yet the representative keeps a marker, which then
  // stands still at the host. It is the auction's own status that counts here, not one of the
  // trip.
  if (!trip || trip.isLost || !(isBidding || isUnderWay(auction))) return null;
  const key = `auction-player:${auction.id}`;
  const isReturning = status === 'returning';
  const sect = findSectPoint(map, trip.headquartersMapX, trip.headquartersMapY);
  const person = DiscipleRepository.getById(trip.memberId);
  // The outbound order is from the sect to the host, the reverse of the envoy's. While bidding,
  // nothing of `followTrip` is used, only the fixed place.
  return {
    key,
    camp: 'player_side',
    ...(isBidding ? { locate: () => host } : followTrip(trip, [sect, host], isReturning, 2)),
    describe: () => ({
      person,
      headline: `赴会代表 · ${person?.name ?? '本宗代表'}`,
      status: isReturning ? '本宗·返程' : `${hostName}·${isBidding ? '竞拍' : '赴会'}`,
    }),
    open: () => map.panels.openAuctionExpeditionMemberInfo('player'),
  };
}

/** The envoy with the invitation to an auction, and the sect's representative. */
export const auctionTravellers: TravellerSource = {
  name: 'AuctionTravellers',
  isAlwaysDetailed: true,
  watch: relist => [WorldAuctionService.onChanged(relist)],
  list(map) {
    const auction = WorldAuctionService.getCurrentEvent();
    const host = auction && ForceTerritoryService.getForceHeadquartersLocation(auction.hostForceId);
    if (!auction || !host) return [];
    // A null from a finder becomes an empty list and drops out, so the result holds from zero to
    // two travellers, the representative first.
    return [findRepresentative, findEnvoy].flatMap(find => find(auction, host, map) ?? []);
  },
};
