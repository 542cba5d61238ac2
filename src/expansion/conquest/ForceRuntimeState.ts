/** What became of a force that is no longer independent. */
export interface ForceRuntimeState {
  status: 'pending_settlement' | 'vassal' | 'defeated';
  headquartersCellId: string;
  settledAtMonth?: number;
  /** Set only for a vassal. */
  monthlyTribute?: number;
  /** Set only when another force, not the player, destroyed it. */
  defeatedByForceId?: string;
}

/** A force whose headquarters the player has captured and whose fate the player has yet to choose. */
export interface PendingForceSettlement {
  forceId: string;
  headquartersCellId: string;
  conquestTaskId: string;
  capturedAtMonth: number;
}
