import type { MapPoint } from '../../../base/MapPoint';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import { during, walk } from '../motion';
import type { Route, Traveller } from '../Traveller';

const GOLDEN_ANGLE = 2.399963229728653;
const SLOTS_PER_RING = 8;
/** Any nearer, and the parties would bury the site and its caption, and take its taps. */
const RING_RADIUS = { first: 158, step: 128 };

/** Where the sect stood when a trip began, so that the route stays in place when the headquarters moves. */
export function findSectPoint(map: WorldMapTilePreview, x = Number.NaN, y = Number.NaN): MapPoint {
  return Number.isFinite(x) && Number.isFinite(y) ? { x, y } : map.home;
}

/** Where the party with this index waits beside a site. The slots lie on a spiral, so that no two coincide. */
export function getArrivalSlot(site: MapPoint, index: number): MapPoint {
  const angle = GOLDEN_ANGLE * index;
  const radius = RING_RADIUS.first + RING_RADIUS.step * Math.floor(index / SLOTS_PER_RING);
  return { x: site.x + radius * Math.cos(angle), y: site.y - radius * Math.sin(angle) };
}

export function getVisitorName(forceId: string): string {
  return getForceDefinition(forceId)?.name ?? '外来势力';
}

interface RoundTrip {
  readonly startedAtMonth: number;
  readonly arrivalAtMonth: number;
  readonly returnStartedAtMonth?: number;
  readonly returnArrivalAtMonth?: number;
}

/** The motion and the route of the current leg of a trip there and back. */
export function followTrip(
  trip: RoundTrip,
  [home, goal]: readonly [home: MapPoint, goal: MapPoint],
  isReturning: boolean,
  importance = 0,
): Pick<Traveller, 'locate'> & { route: Route } {
  const [from, to] = isReturning ? [goal, home] : [home, goal];
  const start = isReturning
    ? (trip.returnStartedAtMonth ?? GameTimeService.getVisualTotalMonths())
    : trip.startedAtMonth;
  const end = isReturning ? (trip.returnArrivalAtMonth ?? start) : trip.arrivalAtMonth;
  return {
    locate: walk(from, to, during(start, end)),
    route: { points: [from, to], startedAtMonth: start, importance },
  };
}

export function isUnderWay({ status }: { readonly status: string }): boolean {
  return status === 'travelling' || status === 'returning';
}
