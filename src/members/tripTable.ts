import type { GameSave } from '../core/save/GameSave';
import { listAuctionTripIds } from '../events/auction/auctionRecords';
import { listTournamentTripIds } from '../events/tournament/KunlunRules';
import { listJourneyIds } from '../growth/journeys/TrainingSection';
import { listCommissionIds, listRetreatIds } from '../tasks/TaskSection';

interface Trips {
  /** How their ids begin. Stored games contain these ids, so it never changes. */
  readonly idPrefix: string;
  /** The ids of those under way. Null for trips of other forces only, whose people are stored whole. */
  readonly listIds: ((save: GameSave) => string[]) | null;
}

/**
 * All that takes people away from home. A load rebuilds the sect's members, and only those whose trip is under way
 * according to this table are still out.
 */
export const TRIPS = {
  woundedReturn: { idPrefix: 'combat_retreat:', listIds: listRetreatIds },
  recalledFromBranch: { idPrefix: 'task_recall:branch:', listIds: listRetreatIds },
  recalled: { idPrefix: 'task_recall:', listIds: listRetreatIds },
  journey: { idPrefix: 'training_', listIds: listJourneyIds },
  auction: { idPrefix: 'world_auction:', listIds: listAuctionTripIds },
  tournament: { idPrefix: 'kunlun:', listIds: listTournamentTripIds },
  secretRealm: { idPrefix: 'secret-realm-', listIds: null },
  commission: { idPrefix: '', listIds: listCommissionIds },
} as const satisfies Record<string, Trips>;

export type TripKind = keyof typeof TRIPS;

/** The id of any trip but a commission. */
export type TripId = `${(typeof TRIPS)[Exclude<TripKind, 'commission'>]['idPrefix']}${string}`;

export function listTripsUnderWay(save: GameSave): Set<string> {
  return new Set(Object.values(TRIPS).flatMap(({ listIds }) => listIds?.(save) ?? []));
}
