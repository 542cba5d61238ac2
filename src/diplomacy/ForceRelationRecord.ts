import { isNumber, isOneOf, readFields, readObject, readRecord, readWhole } from '../base/fields';
import { clamp, toWholeNumber } from '../base/rounding';
import { dropUnsoundFields, numbers, shape, texts } from '../base/shapes';
import type { GameSave } from '../core/save/GameSave';
import { MONTHS_PER_YEAR } from '../core/time/calendar';
import { ifMap, ifSound, readEntries, type WorldFields } from '../world/WorldFields';

const DIPLOMACY_STATES = ['none', 'war', 'trade', 'vassal', 'alliance', 'subordinate'] as const;
export type ForceDiplomacyState = (typeof DIPLOMACY_STATES)[number];

export interface ForceRelationRecord {
  /** From -100 to 100. */
  favor: number;
  lastChangedMonth: number;
  /** Set, like `lastTradeNegotiationMonth`, only for pairs that include the player. */
  lastDiplomaticVisitMonth?: number;
  lastTradeNegotiationMonth?: number;
}

/** A party's combat power as surveyed for the yearly favour drift of challenge mode. */
export interface ChallengeRelationPowerRecord {
  power: number;
  /** False when counting stopped early, at twice the player's power. */
  complete: boolean;
  year: number;
}

export interface PlayerVassalageRecord {
  overlordForceId: string;
  startedAtMonth: number;
  /** Tenths of a spirit stone carried over to the next tribute. */
  tributeRemainderTenths?: number;
  totalTributePaid?: number;
}

declare module '../world/WorldState' {
  interface WorldState {
    forceDiplomacyById: Record<string, ForceDiplomacyState>;
    /** The key is both party ids in code-unit order, joined by "|". */
    forceRelationsByPair: Record<string, ForceRelationRecord>;
    lastAnnualForceRelationYear: number;
    challengeRelationRulesVersion?: number;
    challengeRelationPowerByPartyId?: Record<string, ChallengeRelationPowerRecord>;
    playerVassalage?: PlayerVassalageRecord;
  }
}

/** Vassalage exists only in challenge mode and ends when the overlord loses its independence. */
export function getPlayerVassalage(save: GameSave | null | undefined): PlayerVassalageRecord | null {
  const vassalage = save?.world?.playerVassalage;
  if (save?.setup?.mode !== 'challenge' || !vassalage) return null;
  const { overlordForceId, startedAtMonth } = vassalage;
  if (typeof overlordForceId !== 'string' || !overlordForceId || !Number.isFinite(startedAtMonth))
    return null;
  return save.world.forceRuntimeById?.[overlordForceId] ? null : vassalage;
}

const readVisitMonth = (month: unknown) => (isNumber(month) ? toWholeNumber(month) : undefined);

function readRelation(stored: unknown): ForceRelationRecord | null {
  const { favor } = readFields<ForceRelationRecord>(stored);
  if (!isNumber(favor)) return null;
  return readObject<ForceRelationRecord>(stored, {
    favor: () => clamp(Math.round(favor), -100, 100),
    lastChangedMonth: toWholeNumber,
    lastDiplomaticVisitMonth: readVisitMonth,
    lastTradeNegotiationMonth: readVisitMonth,
  });
}

const isUsablePower = shape<ChallengeRelationPowerRecord>(numbers('power', 'year'));
const isUsableVassalage = shape<PlayerVassalageRecord>(texts('overlordForceId'), numbers('startedAtMonth'));

export const diplomacyFields = {
  forceDiplomacyById: {
    start: {},
    read: stored => readRecord(stored, state => (isOneOf(state, DIPLOMACY_STATES) ? state : null)),
  },
  forceRelationsByPair: { start: {}, read: stored => readRecord(stored, readRelation) },
  lastAnnualForceRelationYear: {
    start: 0,
    // A year in the future would stop the yearly drift.
    read: (stored, { month }) => {
      const currentYear = Math.floor(month / MONTHS_PER_YEAR);
      return Math.min(readWhole(stored, currentYear), currentYear);
    },
  },
  challengeRelationRulesVersion: { read: ifSound(isNumber) },
  challengeRelationPowerByPartyId: { read: ifMap(readEntries(isUsablePower)) },
  playerVassalage: {
    read: stored =>
      isUsableVassalage(stored)
        ? dropUnsoundFields({ ...stored }, numbers('tributeRemainderTenths', 'totalTributePaid'))
        : undefined,
  },
} satisfies Partial<WorldFields>;
