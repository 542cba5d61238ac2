/*
 * Joins the event rows into one list, which the simulator goes through in this order to count
 * events and to answer those that hold the clock.
 */
import type { EventRow } from './EventRow';
import { AUCTION_EVENTS } from './events/auctions';
import { BEAST_TIDE_EVENTS } from './events/beastTides';
import { CAVE_EVENTS } from './events/caves';
import { ENVOY_EVENTS } from './events/envoys';
import { INVASION_EVENTS } from './events/invasions';
import { SECRET_REALM_EVENTS } from './events/secretRealms';
import { TOURNAMENT_EVENTS } from './events/tournament';
import { TRADE_EVENTS } from './events/trade';
import { VISITOR_EVENTS } from './events/visitors';

export const EVENTS: readonly EventRow[] = [
  ENVOY_EVENTS,
  ...TRADE_EVENTS,
  ...VISITOR_EVENTS,
  AUCTION_EVENTS,
  CAVE_EVENTS,
  SECRET_REALM_EVENTS,
  BEAST_TIDE_EVENTS,
  INVASION_EVENTS,
  TOURNAMENT_EVENTS,
];

export function listEventStates(): Map<string, () => boolean> {
  // Of two states with the same name the map would keep only the later one, so names must be
  // unique across all rows.
  return new Map(EVENTS.flatMap(({ states }) => Object.entries(states)));
}
