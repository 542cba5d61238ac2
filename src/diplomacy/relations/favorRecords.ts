import { isNumber, readNumber } from '../../base/fields';
import { ListenerSet } from '../../base/ListenerSet';
import { clamp } from '../../base/rounding';
import { getCurrentSave } from '../../core/save/currentSave';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { defaultFavor } from '../ForceRelation';
import type { ForceRelationRecord } from '../ForceRelationRecord';

export const PLAYER_RELATION_PARTY_ID = 'player';

export interface ForceRelationChange {
  /** The parties, in the order in which the caller named them. */
  readonly leftId: string;
  readonly rightId: string;
  readonly favor: number;
  readonly delta: number;
}

const MAX_FAVOR = 100;

export const favorChanged = new ListenerSet<ForceRelationChange>('ForceRelationService');

const pairKey = (a: string, b: string) => (a < b ? `${a}|${b}` : `${b}|${a}`);

/** Adding 0 turns the negative zero that rounding can give into a plain one. */
export const clampFavor = (value: number) =>
  clamp(Math.round(readNumber(value, 0)), -MAX_FAVOR, MAX_FAVOR) + 0;

const isValidParty = (id: string) => id === PLAYER_RELATION_PARTY_ID || getForceDefinition(id) !== null;

const isValidPair = (a: string, b: string) => a !== b && isValidParty(a) && isValidParty(b);

function defaultFavorBetween(a: string, b: string): number {
  if (a !== PLAYER_RELATION_PARTY_ID && b !== PLAYER_RELATION_PARTY_ID) return 0;
  return defaultFavor((getForceDefinition(a) ?? getForceDefinition(b))!);
}

export function findRecord(a: string, b: string): ForceRelationRecord | undefined {
  return getCurrentSave()?.world.forceRelationsByPair?.[pairKey(a, b)];
}

/** Creates the record with the pair's current favour when there is none. False without a game or a valid pair. */
export function updateRecord(a: string, b: string, fields: Partial<ForceRelationRecord>): boolean {
  const world = getCurrentSave()?.world;
  if (!world || !isValidPair(a, b)) return false;
  const record = findRecord(a, b) ?? { favor: defaultFavorBetween(a, b), lastChangedMonth: 0 };
  (world.forceRelationsByPair ??= {})[pairKey(a, b)] = { ...record, ...fields };
  return true;
}

export function readFavor(a: string, b: string): number {
  if (!isValidPair(a, b)) return 0;
  const stored = findRecord(a, b)?.favor;
  return isNumber(stored) ? clampFavor(stored) : defaultFavorBetween(a, b);
}
