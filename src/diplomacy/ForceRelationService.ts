import { isNumber, readNumber } from '../base/fields';
import { ListenerSet } from '../base/ListenerSet';
import { rollBetween } from '../base/random';
import { clamp, toWholeNumber } from '../base/rounding';
import { getCurrentSave } from '../core/save/currentSave';
import { GameTimeService } from '../core/time/GameTimeService';
import { getForceDefinition } from '../world/forces/ForceCatalog';
import { defaultFavor } from './ForceRelation';
import type { ForceRelationRecord } from './ForceRelationRecord';

export const PLAYER_RELATION_PARTY_ID = 'player';

export interface ForceRelationChange {
  /** The parties, in the order in which the caller named them. */
  readonly leftId: string;
  readonly rightId: string;
  readonly favor: number;
  readonly delta: number;
}

type MonthMark = 'lastDiplomaticVisitMonth' | 'lastTradeNegotiationMonth';

const MAX_FAVOR = 100;
const SMALL_ENCOUNTER_CHANCE = 0.8;

const changed = new ListenerSet<ForceRelationChange>('ForceRelationService');

const pairKey = (a: string, b: string) => (a < b ? `${a}|${b}` : `${b}|${a}`);

/** Adding 0 turns the negative zero that rounding can give into a plain one. */
const clampFavor = (value: number) => clamp(Math.round(readNumber(value, 0)), -MAX_FAVOR, MAX_FAVOR) + 0;

const isValidParty = (id: string) => id === PLAYER_RELATION_PARTY_ID || getForceDefinition(id) !== null;

const isValidPair = (a: string, b: string) => a !== b && isValidParty(a) && isValidParty(b);

function defaultFavorBetween(a: string, b: string): number {
  if (a !== PLAYER_RELATION_PARTY_ID && b !== PLAYER_RELATION_PARTY_ID) return 0;
  return defaultFavor((getForceDefinition(a) ?? getForceDefinition(b))!);
}

function findRecord(a: string, b: string): ForceRelationRecord | undefined {
  return getCurrentSave()?.world.forceRelationsByPair?.[pairKey(a, b)];
}

/** Creates the record with the pair's current favour when there is none. False without a game or a valid pair. */
function updateRecord(a: string, b: string, fields: Partial<ForceRelationRecord>): boolean {
  const world = getCurrentSave()?.world;
  if (!world || !isValidPair(a, b)) return false;
  const record = findRecord(a, b) ?? { favor: defaultFavorBetween(a, b), lastChangedMonth: 0 };
  (world.forceRelationsByPair ??= {})[pairKey(a, b)] = { ...record, ...fields };
  return true;
}

function writeMark(forceId: string, mark: MonthMark, month: number): boolean {
  return updateRecord(PLAYER_RELATION_PARTY_ID, forceId, { [mark]: toWholeNumber(month) });
}

function readMark(forceId: string, mark: MonthMark): number | null {
  if (!getForceDefinition(forceId)) return null;
  return readNumber(findRecord(PLAYER_RELATION_PARTY_ID, forceId)?.[mark], null);
}

/** The favour between any two parties, from -100 to 100. A party is the player's sect or a force. */
export class ForceRelationService {
  static getFavorBetween(a: string, b: string): number {
    if (!isValidPair(a, b)) return 0;
    const stored = findRecord(a, b)?.favor;
    return isNumber(stored) ? clampFavor(stored) : defaultFavorBetween(a, b);
  }

  /** Returns the resulting favour. */
  static setFavorBetween(a: string, b: string, value: number): number {
    const previous = ForceRelationService.getFavorBetween(a, b);
    const favor = clampFavor(value);
    if (favor === previous) return previous;
    if (!updateRecord(a, b, { favor, lastChangedMonth: GameTimeService.totalMonths })) return previous;
    changed.notify({ leftId: a, rightId: b, favor, delta: favor - previous });
    return favor;
  }

  /** Returns the resulting favour. Near the ends of the range less than `delta` is applied. */
  static changeFavorBetween(a: string, b: string, delta: number): number {
    const favor = ForceRelationService.getFavorBetween(a, b) + Math.round(readNumber(delta, 0));
    return ForceRelationService.setFavorBetween(a, b, favor);
  }

  static getPlayerFavor(forceId: string): number {
    return ForceRelationService.getFavorBetween(PLAYER_RELATION_PARTY_ID, forceId);
  }

  static setPlayerFavor(forceId: string, value: number): number {
    return ForceRelationService.setFavorBetween(PLAYER_RELATION_PARTY_ID, forceId, value);
  }

  static changePlayerFavor(forceId: string, delta: number): number {
    return ForceRelationService.changeFavorBetween(PLAYER_RELATION_PARTY_ID, forceId, delta);
  }

  /** Listeners run after the new value is stored, so they may change favour themselves. */
  static onChanged(listener: (change: ForceRelationChange) => void): () => void {
    return changed.add(listener);
  }

  static markDiplomaticVisit(forceId: string, month = GameTimeService.totalMonths): boolean {
    return writeMark(forceId, 'lastDiplomaticVisitMonth', month);
  }

  static markTradeNegotiation(forceId: string, month = GameTimeService.totalMonths): boolean {
    return writeMark(forceId, 'lastTradeNegotiationMonth', month);
  }

  static getLastDiplomaticVisitMonth(forceId: string): number | null {
    return readMark(forceId, 'lastDiplomaticVisitMonth');
  }

  static getLastTradeNegotiationMonth(forceId: string): number | null {
    return readMark(forceId, 'lastTradeNegotiationMonth');
  }

  /** The size of a favour change after a chance encounter, from 1 to 5. Always takes two draws. */
  static rollEncounterFavorMagnitude(random: () => number): number {
    return random() < SMALL_ENCOUNTER_CHANCE ? rollBetween(random, 1, 2) : rollBetween(random, 3, 5);
  }
}
