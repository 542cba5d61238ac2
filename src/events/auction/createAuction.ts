/*
 * Builds a complete auction around the sect: the nearest merchant host, its envoy with the
 * invitation, the lots, and the guests with their budgets and limits. Host and invitation come
 * first because they decide whether an auction can be held yet, before the costly work on lots and
 * routes. The work is a generator that pauses between parts, so its caller can spread it out or
 * finish it in one go. It stores nothing; the caller has to keep the result.
 */
import { compareIds } from '../../base/collation';
import type { MapPoint } from '../../base/MapPoint';
import { fnv1a32, pickByKey, rollBetweenByKey } from '../../base/random';
import type { GameSave } from '../../core/save/GameSave';
import type { Steps } from '../../core/time/steps';
import { isNotLater } from '../../core/time/timePoints';
import { listForceMembers } from '../../diplomacy/wars/sides';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { isFit } from '../../members/membership';
import { normalizeSectLevel } from '../../sect/SectLevelConfig';
import { getSquaredDistance } from '../../world/cells/cellGeometry';
import { getHeadquartersCellPoint } from '../../world/cells/cellLookup';
import { type ForceDefinition, listForces } from '../../world/forces/ForceCatalog';
import {
  type ForceHeadquartersLocation,
  ForceTerritoryService,
} from '../../world/forces/ForceTerritoryService';
import type {
  AuctionEvent,
  AuctionInvitationExpedition,
  AuctionLot,
  AuctionParticipant,
} from './AuctionEvent';
import { getTravelMonths, resolvePreparationMonths, startTrip } from './auctionTravel';
import { createLots, MIN_LOT_COUNT, resolveMaximumGrade } from './lotRules';

/**
 * Saved auctions with a lower number are converted by migrateLegacyInvitation, so raising this
 * calls for a matching step there.
 */
export const AUCTION_RULE_VERSION = 4;
export const HOST_SELECTION_RULE_VERSION = 1;
const MAX_PARTICIPANTS = 8;

/** The least that a sect of each level carries. The most is twice as much. */
const LOWEST_BUDGETS = [
  5_000, 15_000, 50_000, 150_000, 500_000, 1_500_000, 5_000_000, 15_000_000, 50_000_000, 150_000_000,
  500_000_000, 1_500_000_000,
];

interface Host {
  readonly force: ForceDefinition;
  readonly venue: ForceHeadquartersLocation;
}

/** The surviving merchant force that is nearest in a straight line. */
export function resolveNearestAuctionHost(sect: MapPoint): Host | null {
  // Squared distances sort in the same order as real ones.
  const getDistance = ({ venue }: Host) => getSquaredDistance([venue.x, venue.y], [sect.x, sect.y]);
  const hosts = listForces()
    .filter(({ id, type }) => type === 'merchant' && !ForceSettlementService.isDefeated(id))
    .flatMap(force => {
      const venue = ForceTerritoryService.getForceHeadquartersLocation(force.id);
      // A merchant force without a headquarters can't host and drops out.
      return venue ? [{ force, venue }] : [];
    });
  // Equal distances are settled by id, so the order of the catalog doesn't matter.
  return (
    hosts.sort((a, b) => getDistance(a) - getDistance(b) || compareIds(a.force.id, b.force.id))[0] ?? null
  );
}

/**
 * Keyed by event and force, so the pick doesn't depend on when it is made as long as the fit
 * members stay the same. Undefined when nobody is fit.
 */
function pickForceEnvoy(forceId: string, eventId: string): DiscipleRecord | undefined {
  return pickByKey(`${eventId}:${forceId}:auction-envoy`, listForceMembers(forceId).filter(isFit));
}

/** The trip of a guest or an envoy who sets out now. */
export function setOut(travelMonths: number) {
  // A trip of no length has to start as waiting: moveTravellers counts a change from travelling as
  // an arrival.
  return { ...startTrip(travelMonths), status: travelMonths > 0 ? 'travelling' : 'waiting' } as const;
}

/** Null when the host has nobody to send. */
export function createInvitation(
  eventId: string,
  hostForceId: string,
  venue: MapPoint,
  sect: MapPoint,
): AuctionInvitationExpedition | null {
  const envoy = pickForceEnvoy(hostForceId, eventId);
  if (!envoy) return null;
  return {
    envoyMemberId: envoy.id,
    envoyName: envoy.name,
    playerHeadquartersMapX: sect.x,
    playerHeadquartersMapY: sect.y,
    ...setOut(getTravelMonths(venue, sect, envoy)),
  };
}

/** The nearest of those who can arrive in time. */
export function selectParticipants(
  candidates: readonly AuctionParticipant[],
  preparationMonths: number,
): AuctionParticipant[] {
  return candidates
    .filter(({ travelMonths }) => isNotLater(travelMonths, preparationMonths))
    .sort((a, b) => a.travelMonths - b.travelMonths || compareIds(a.forceId, b.forceId))
    .slice(0, MAX_PARTICIPANTS);
}

function createParticipant(
  { id: forceId, level }: ForceDefinition,
  eventId: string,
  venue: MapPoint,
  lots: readonly AuctionLot[],
): AuctionParticipant | null {
  const home = ForceTerritoryService.getForceHeadquartersLocation(forceId);
  const envoy = pickForceEnvoy(forceId, eventId);
  // A sect without a headquarters or a fit member stays away.
  if (!home || !envoy) return null;
  // Levels start at 1 and the table at 0. A level 3 sect carries from 50,000 to 100,000.
  const lowest = LOWEST_BUDGETS[level - 1];
  const budget = rollBetweenByKey(`${eventId}:${forceId}:carried-budget`, [lowest, 2 * lowest]);
  const getLimit = ({ id, startPrice, buyoutPrice }: AuctionLot) => {
    const percent = rollBetweenByKey(`${eventId}:${forceId}:${id}:valuation`, [105, 240]);
    // The smallest of the three counts. At a start price of 1000 and 150 percent the limit is
    // 1500, but a budget of 1200 lowers it to 1200, and a buyout price of 1100 to 1099. Staying
    // under the buyout price agrees with pickNpcBidder, which makes no bid at that price.
    return Math.min(budget, Math.floor((startPrice * percent) / 100), buyoutPrice - 1);
  };
  return {
    forceId,
    envoyMemberId: envoy.id,
    budgetTotal: budget,
    budgetRemaining: budget,
    maxBidByLotId: Object.fromEntries(lots.map(lot => [lot.id, getLimit(lot)])),
    ...setOut(getTravelMonths(home, venue, envoy)),
  };
}

function listInvitedSects(sectLevel: number): ForceDefinition[] {
  // A level 5 sect meets levels 4 to 6.
  return listForces()
    .filter(({ type, level }) => type === 'sect' && Math.abs(level - sectLevel) <= 1)
    .filter(({ id }) => !ForceSettlementService.isDefeated(id) && !ForceSettlementService.isVassal(id));
}

/** Null while an envoy who left now would arrive before `dueMonth`, or while no auction can be held. */
export function* createAuction(save: GameSave, dueMonth: number): Steps<AuctionEvent | null> {
  const sect = getHeadquartersCellPoint();
  const host = sect && resolveNearestAuctionHost(sect);
  if (!sect || !host) return null;
  const { force, venue } = host;
  // Built from the seed, the host and the whole month, so due months 100.2 and 100.9 give the same
  // id. Envoys, budgets and limits are keyed by it and repeat with it.
  const id = `world-auction-${fnv1a32(`${save.setup.seed}:${force.id}:${Math.floor(dueMonth)}:v4`).toString(36)}`;
  const invitation = createInvitation(id, force.id, venue, sect);
  // With a trip of three months and a due month of 100, the result is null at month 96, and at 97
  // the envoy can leave.
  if (!invitation || !isNotLater(dueMonth, invitation.arrivalAtMonth)) return null;

  const sectLevel = normalizeSectLevel(save.sect.level);
  const maxGrade = resolveMaximumGrade(sectLevel);
  const lots = yield* createLots(id, sectLevel, maxGrade, save.setup.pursuit);
  // Lots can turn out too few, and then nothing is held.
  if (lots.length < MIN_LOT_COUNT) return null;
  // Used twice below, for the opening and for the choice of guests; both need the same number.
  const preparationMonths = resolvePreparationMonths(sect, venue);
  const guests: AuctionParticipant[] = [];
  for (const invited of listInvitedSects(sectLevel)) {
    // Each guest's route has to be measured, often across the whole map.
    yield;
    const guest = createParticipant(invited, id, venue, lots);
    if (guest) guests.push(guest);
  }
  // The month of appearance is only expected here. deliverInvitation replaces it with the month in
  // which the envoy was really seen to arrive, while the opening stays as set.
  return {
    id,
    hostForceId: force.id,
    hostCellId: venue.cellId,
    hostName: force.name,
    venueName: `${force.name}驻地拍卖场`,
    appearedAtMonth: invitation.arrivalAtMonth,
    opensAtMonth: invitation.arrivalAtMonth + preparationMonths,
    sectLevelAtAppearance: sectLevel,
    maxGrade,
    status: 'invitation_travelling',
    ruleVersion: AUCTION_RULE_VERSION,
    hostSelectionRuleVersion: HOST_SELECTION_RULE_VERSION,
    appearanceNoticeAcknowledged: false,
    invitationExpedition: invitation,
    participants: selectParticipants(guests, preparationMonths),
    lots,
    activeLotIndex: 0,
    bidLogs: [],
  };
}
