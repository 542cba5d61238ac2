export type TaskCombatOutcome = 'victory' | 'retreat' | 'defeat';

export interface ConsumedCombatItem {
  itemName: string;
  quantity: number;
}

export interface EscapeTalismanUse {
  rosterIndex: number;
  productId: string;
  itemName: string;
  kind: 'speed' | 'blink';
  /** Set only for speed talismans, as is the duration in months. */
  speedPercent?: number;
  durationMonths?: number;
}

/** The result of one fight, as commissions store it. Members are identified by their stable roster index. */
export interface TaskCombatResult {
  outcome: TaskCombatOutcome;
  seed: number;
  resolvedAtMonth: number;
  teamPower: number;
  enemyPower: number;
  /** 1 for a victory, else 0. */
  rewardMultiplier: number;
  consumedItems: ConsumedCombatItem[];
  injuredMembers: { rosterIndex: number; recoveryMonths: number }[];
  fallenRosterIndices: number[];
  summary: string;

  // Set only for individual combat
  playerRemainingHp?: { rosterIndex: number; currentHp: number }[];
  enemyRemainingHp?: { combatantId: string; currentHp: number }[];
  enemyDefeatedCount?: number;

  // Set only for fights settled with one roll
  escapedRosterIndices?: number[];
  escapeTalismanUses?: EscapeTalismanUse[];
}
