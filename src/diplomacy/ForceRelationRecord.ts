export type ForceDiplomacyState = 'none' | 'war' | 'trade' | 'vassal' | 'alliance' | 'subordinate';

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
