import type { DiscipleRecord } from './DiscipleRecord';

// The groups of a member's fields that are always reset together.

/** The initial health state, also used to clear a visitor's old injuries. */
export const UNHURT = {
  fallenAtMonth: null,
  fallenReason: null,
  injuredUntilMonth: null,
  currentHp: null,
  injuryStartedAtMonth: null,
  injuryRecoveryMonths: null,
} as const satisfies Partial<DiscipleRecord>;

export const NO_PENDING_GONGFA = {
  pendingGongfaId: null,
  gongfaSwitchMonthsLeft: 0,
} as const satisfies Partial<DiscipleRecord>;

export const NO_CULTIVATION_PILL = {
  cultivationPillProductId: null,
  cultivationPillSpeedBonus: 0,
  cultivationPillUntilMonth: null,
} as const satisfies Partial<DiscipleRecord>;
