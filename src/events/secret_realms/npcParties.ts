/*
 * Picks the sects that attend an opening, chooses their teams and puts them on the road. The work
 * is written as generators that yield between small steps, so that it can be spread over time
 * slices while the clock stands. queuePreparation starts it, prepareParties walks through the
 * forces, and sendParty adds one party at a time to the opening. Because finished parties are
 * stored at once, an interrupted run can be repeated without sending a sect twice.
 */
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { runUntil, type Steps } from '../../core/time/steps';
import { listUndeployedMembers } from '../../diplomacy/wars/sides';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { sendOut } from '../../members/whereabouts';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { type ForceDefinition, listForces } from '../../world/forces/ForceCatalog';
import {
  type ForceHeadquartersLocation,
  ForceTerritoryService,
} from '../../world/forces/ForceTerritoryService';
import {
  createWorldTravelTimeline,
  getWorldTeamTravelSpeed,
  resolveWorldTerrainAdjustedDistance,
  resolveWorldTravelMonths,
} from '../../world/terrain/WorldTravelRules';
import { getPlayerHeadquartersCellId } from '../../world/WorldState';
import { listAbsentMemberIds } from '../caves/caveRecords';
import { listCellsAround } from './calendar';
import { realmChanges } from './realmState';
import type { SecretRealmOpening, SecretRealmRound } from './SecretRealm';
import {
  canEnterSecretRealm,
  getPartyId,
  getSecretRealmCeiling,
  SECRET_REALM_MEMBER_LIMIT,
  SECRET_REALM_NOTICE_MONTHS,
  sortByNeed,
} from './WorldSecretRealmRules';

export const REACH_STEPS = 20;
const TRAINEES = 3;
const ESCORTS = 2;
const POWERS_PER_STEP = 8;

/**
 * Openings whose preparation is already queued. participantsReady stays false until the work ends,
 * so without this set another pass would queue it again.
 */
const getPreparing = perSave(() => new Set<SecretRealmOpening>());

/** Sects of the player's level and the one below attend, and at some openings those of the one above. */
function mayAttend(force: ForceDefinition, opening: SecretRealmOpening): boolean {
  // With the player at level 3, sects of levels 2 and 3 have a lead of -1 and 0 and may come.
  // Level 4 has a lead of 1 and needs higherTierAllowed. The check for an existing party below is
  // what lets a repeated run skip sects already sent.
  const lead = force.level - (opening.playerSectLevel ?? 1);
  return (
    force.type === 'sect' &&
    lead >= -1 &&
    lead <= (opening.higherTierAllowed ? 1 : 0) &&
    !ForceSettlementService.isDefeated(force.id) &&
    !opening.parties.some(({ forceId }) => forceId === force.id)
  );
}

function listCandidates(forceId: string): DiscipleRecord[] {
  const cavingIds = listAbsentMemberIds(forceId);
  return listUndeployedMembers(forceId).filter(
    ({ id, currentTask, expelledAtMonth, status }) =>
      !currentTask &&
      expelledAtMonth == null &&
      !['out', 'fallen', 'injured'].includes(status) &&
      !cavingIds.includes(id),
  );
}

/** Those who gain most, and the strongest as their escort. Empty when nobody could enter. */
function* chooseMembers({ realm, opening }: SecretRealmRound, forceId: string): Steps<DiscipleRecord[]> {
  const candidates = listCandidates(forceId);
  const ceiling = getSecretRealmCeiling(realm, opening);
  const eligible = candidates.filter(member => canEnterSecretRealm(member, ceiling));
  // Checked before the combat powers, which needn't be worked out for a sect that stays at home.
  if (eligible.length === 0) return [];
  const powers = new Map<DiscipleRecord, number>();
  for (const member of candidates) {
    powers.set(member, calculateDiscipleCombatPower(member));
    // With 20 candidates this pauses twice, after the 8th and the 16th.
    if (powers.size % POWERS_PER_STEP === 0) yield;
  }
  // Drawn from all candidates, so an escort may be someone who can't enter. The powers are looked
  // up here, not calculated again for each comparison.
  const escorts = candidates.toSorted((a, b) => powers.get(b)! - powers.get(a)!).slice(0, ESCORTS);
  const trainees = sortByNeed(eligible, realm).slice(0, TRAINEES);
  // Someone who is both trainee and escort takes one place. Places left up to the limit go to
  // other eligible members, and the order of the list decides who is cut.
  return [...new Set([...trainees, ...escorts, ...eligible])].slice(0, SECRET_REALM_MEMBER_LIMIT);
}

export function* sendParty(
  round: SecretRealmRound,
  force: ForceDefinition,
  seat: ForceHeadquartersLocation,
  cells: WorldMapCellData,
): Steps<void> {
  const { realm, opening } = round;
  const members = yield* chooseMembers(round, force.id);
  if (members.length === 0) return;
  yield;
  const distance = resolveWorldTerrainAdjustedDistance(cells, seat, realm);
  // The speed depends on the members chosen, so the distance alone doesn't settle whether a sect
  // can come.
  const travelMonths = resolveWorldTravelMonths(distance, getWorldTeamTravelSpeed(members));
  // Parties leave in the month the notice is due, so a longer journey would end after the opening.
  if (travelMonths > SECRET_REALM_NOTICE_MONTHS) return;
  const id = getPartyId(round, force.id);
  // Taken from the schedule and not from the clock, so a late preparation doesn't make the party
  // late.
  const departedAt = opening.opensAt - SECRET_REALM_NOTICE_MONTHS;
  opening.parties.push({
    id,
    forceId: force.id,
    name: force.name,
    memberIds: members.map(member => member.id),
    originX: seat.x,
    originY: seat.y,
    departedAt,
    arrivesAt: departedAt + travelMonths,
    travelMonths,
    state: travelMonths > 0 ? 'travelling' : 'waiting',
    timeline: createWorldTravelTimeline(cells, seat, realm),
  });
  // There is no yield between storing the party and this loop, so an interruption can't fall
  // between the two.
  for (const member of members) sendOut(member, id, `赴会·${realm.name}`);
}

function* prepareParties(round: SecretRealmRound, cells: WorldMapCellData): Steps<void> {
  const { realm, opening } = round;
  const reach = new Set(listCellsAround(cells, realm.cellId, REACH_STEPS).map(({ id }) => id));
  // Settled once, before the sects are gone through. dispatchReason turns the player away if it is
  // false.
  opening.playerInRange = reach.has(getPlayerHeadquartersCellId(getCurrentSave()?.world) ?? '');
  for (const force of listForces()) {
    // Placed before the checks, so that a long run of sects that don't attend can be interrupted
    // too.
    yield;
    const seat = ForceTerritoryService.getForceHeadquartersLocation(force.id);
    if (seat && reach.has(seat.cellId) && mayAttend(force, opening))
      yield* sendParty(round, force, seat, cells);
  }
}

/** Sends the other sects' parties while the clock stands. After a reload it goes on with the sects that are left. */
export function queuePreparation(round: SecretRealmRound, cells: WorldMapCellData): void {
  const { opening } = round;
  const preparing = getPreparing();
  if (preparing.has(opening)) return;
  preparing.add(opening);
  // Nothing runs yet, as a generator only starts with its first step.
  const steps = prepareParties(round, cells);
  // Also used after a failure. The opening then goes ahead with the parties sent so far and
  // doesn't stay in preparation.
  const finish = () => {
    preparing.delete(opening);
    opening.participantsReady = true;
    realmChanges.notify();
  };
  GameTimeService.enqueuePausedSimulation({
    step: deadline => runUntil(steps, deadline),
    complete: finish,
    failed(error) {
      console.error('[WorldSecretRealm] 赴会名册准备中断', error);
      finish();
    },
    // participantsReady stays false here, so a later pass can queue the opening again.
    cancel: () => preparing.delete(opening),
  });
}
