/*
 * Decides when and where realms appear, when they open, and which terms an opening gets when it is
 * announced. createRealmState sets the first date, and tryAppearance plans all openings of a realm
 * at once and sets the next date. Neither tryAppearance nor notifyOpening checks whether it is
 * due, so the caller must compare the dates first. Times are absolute months, and the rolls share
 * one generator whose state is stored with the realms.
 */
import { pickOne, rollBetween, stepXorshift32 } from '../../base/random';
import type { GameSave } from '../../core/save/GameSave';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { isNotLater } from '../../core/time/timePoints';
import { normalizeSectLevel } from '../../sect/SectLevelConfig';
import { CellNet } from '../../world/cells/CellNet';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getPlayerHeadquartersCellId } from '../../world/WorldState';
import type { SecretRealmOpening, SecretRealmRound, WorldSecretRealmState } from './SecretRealm';
import {
  pickSecretRealmCeiling,
  SECRET_REALM_ATTRIBUTES,
  SECRET_REALM_NAMES,
  SECRET_REALM_NOTICE_MONTHS,
} from './WorldSecretRealmRules';

const SEED_SALT = 1503874945;
/**
 * In months, unlike the two ranges below, which are in years and go through rollYears.
 */
const FIRST_APPEARANCE_MONTHS = [60, 120] as const;
const LIFETIME_YEARS = [100, 200] as const;
/** Between two realms, and between two openings of one realm. */
const INTERVAL_YEARS = [30, 50] as const;
const RETRY_MONTHS = 12;
const MAX_STEPS_FROM_HEADQUARTERS = 12;
const HIGHER_TIER_CHANCE = 0.1;

/** A xorshift generator that keeps its state in the save. The order of the draws is part of every stored game. */
function randomOf(state: WorldSecretRealmState): () => number {
  return () => {
    // Zero is replaced because a xorshift step turns zero into zero, and the generator would be
    // stuck there.
    state.randomState = stepXorshift32(state.randomState) || 1;
    return state.randomState / 2 ** 32;
  };
}

function rollYears(random: () => number, [fewest, most]: readonly [number, number]): number {
  return MONTHS_PER_YEAR * rollBetween(random, fewest, most);
}

export function createRealmState(setupSeed: number, month: number): WorldSecretRealmState {
  // A setup seed equal to the salt would give 0, which the generator can't leave, so it becomes 1.
  const randomState = (SEED_SALT ^ setupSeed) >>> 0 || 1;
  const state = { version: 1, randomState, sequence: 0, nextAppearanceAt: month, realms: [] };
  // Rolled only now because the generator needs the finished state object to write to. Starting in
  // month 10, a roll of 75 gives month 85.
  state.nextAppearanceAt += rollBetween(randomOf(state), ...FIRST_APPEARANCE_MONTHS);
  return state;
}

/** The cells within a number of steps over land or water, nearest first. Empty for an unknown cell. */
export function listCellsAround(cells: WorldMapCellData, cellId: string | null, steps: number): WorldCell[] {
  const center = cells.getCellById(cellId);
  return center ? [...CellNet.of(cells.getCells()).walkFrom([center], undefined, steps).keys()] : [];
}

function planOpenings(random: () => number, now: number, expiresAt: number): SecretRealmOpening[] {
  const openings: SecretRealmOpening[] = [];
  let opensAt = now + SECRET_REALM_NOTICE_MONTHS;
  // A realm that lasts 100 years and rolls 50 years each time gets two openings, since the third
  // would fall after its end.
  while (opensAt < expiresAt) {
    openings.push({ index: openings.length + 1, opensAt, notified: false, evaluated: false, parties: [] });
    opensAt += rollYears(random, INTERVAL_YEARS);
  }
  return openings;
}

/** Places a new realm near the headquarters if there is room, and sets the time of the next attempt. */
export function tryAppearance(save: GameSave, cells: WorldMapCellData, now: number): void {
  const state = save.world.secretRealms!;
  const random = randomOf(state);
  const homeId = getPlayerHeadquartersCellId(save.world);
  // Realms that have expired no longer block their cell, so a new one may appear there.
  const takenIds = [
    homeId,
    ...state.realms.filter(realm => realm.expiresAt > now).map(realm => realm.cellId),
  ];
  const candidates = listCellsAround(cells, homeId, MAX_STEPS_FROM_HEADQUARTERS).filter(
    ({ id, isWater }) => !isWater && !takenIds.includes(id),
  );
  const cell = candidates.length > 0 ? pickOne(random, candidates) : null;
  const center = cell && cells.getCellCenter(cell);
  if (!center) {
    // An attempt in month 240 that finds no place is repeated from month 252 on.
    state.nextAppearanceAt = now + RETRY_MONTHS;
    return;
  }
  // The draws run in this order: cell, attribute, lifetime, intervals between openings, ceiling,
  // next appearance. Moving one changes what a stored generator state leads to.
  const attribute = pickOne(random, SECRET_REALM_ATTRIBUTES)!;
  const sectLevel = normalizeSectLevel(save.sect.level);
  const expiresAt = now + rollYears(random, LIFETIME_YEARS);
  const openings = planOpenings(random, now, expiresAt);
  state.realms.push({
    id: `secret-realm-${++state.sequence}`,
    name: SECRET_REALM_NAMES[attribute],
    cellId: cell.id,
    x: center[0],
    y: center[1],
    attribute,
    realmCeiling: pickSecretRealmCeiling(sectLevel, random()),
    sectLevelAtAppearance: sectLevel,
    appearedAt: now,
    expiresAt,
    openings,
  });
  // Counted from this appearance and not from the realm's end. With lifetimes of 100 years or more
  // and at most 50 years to the next attempt, several realms can exist side by side.
  state.nextAppearanceAt = now + rollYears(random, INTERVAL_YEARS);
}

export function isNoticeDue({ realm, opening }: SecretRealmRound, now: number): boolean {
  const noticeAt = opening.opensAt - SECRET_REALM_NOTICE_MONTHS;
  // A notice that was missed is still given later, even after the opening month, as long as the
  // realm exists.
  return !opening.notified && isNotLater(noticeAt, now) && now < realm.expiresAt;
}

/** Announces an opening and fixes who may attend. The other sects' parties are still to be prepared. */
export function notifyOpening(save: GameSave, { realm, opening }: SecretRealmRound): void {
  const random = randomOf(save.world.secretRealms!);
  opening.playerSectLevel = normalizeSectLevel(save.sect.level);
  // The first opening keeps the ceiling rolled at the appearance. Later ones follow the sect's
  // present level, and only they use up a draw here.
  opening.realmCeiling ??=
    opening.index === 1 ? realm.realmCeiling : pickSecretRealmCeiling(opening.playerSectLevel, random());
  opening.notified = true;
  opening.higherTierAllowed = random() < HIGHER_TIER_CHANCE;
  // Must be false and not just unset, because the pass queues the preparation only on an explicit
  // false.
  opening.participantsReady = false;
}
