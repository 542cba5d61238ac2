import type { MapPosition } from '../world/cells/WorldCell';

export type NpcWarStatus = 'marching' | 'fighting' | 'returning' | 'resolved' | 'cancelled';

/** One force's attack on one cell. */
export interface NpcWarRecord {
  id: string;
  attackerForceId: string;
  /** Set only when `targetKind` is `force`. */
  defenderForceId?: string;
  /** Set only when `targetKind` is `unincorporated`. */
  localControllerCellId?: string;
  targetKind: 'force' | 'player' | 'unincorporated';
  sourceCellId: string;
  targetCellId: string;
  targetCellName: string;
  attackerMemberIds: string[];
  defenderMemberIds: string[];
  attackerLeaderId: string;
  defenderLeaderId: string;
  attackerPower: number;
  defenderPower: number;
  startedAtMonth: number;
  arrivalAtMonth: number;
  /** When the battle is due; `resolvedAtMonth` is when the war actually ended. */
  resolveAtMonth: number;
  status: NpcWarStatus;
  resolvedAtMonth?: number;
  resultSummary?: string;
  /** A force id, "player" or a local controller's cell id. */
  winnerId?: string;
  captured?: boolean;
  /** Set in challenge mode, where the army marches home afterwards. */
  returnAfterBattle?: boolean;
  armyHomeCellId?: string;
  powerComparisonOnly?: boolean;
  returnFinalStatus?: Extract<NpcWarStatus, 'resolved' | 'cancelled'>;
  returnOrigin?: MapPosition;
  returnStartedAtMonth?: number;
  returnAtMonth?: number;
  /** The player's garrison commission that answers this invasion. */
  branchDefenseTaskId?: string;
  /** Absent when the defenders come from the headquarters. */
  branchDefenseBranchId?: string;
  branchDefenseMemberIds?: string[];
  /** The only month of this record that may have a fraction. */
  branchDefenseArrivalAtMonth?: number;
}

export interface ChallengeExpansionState {
  lastEvaluatedMonth: number;
  /** The month in which each force was queued to expand. */
  pendingByForceId: Record<string, number>;
}

/** The target fields are absent for a declaration of war; the army's fields are set only for an invasion. */
export interface PlayerThreatNotice {
  id: string;
  kind: 'war_declaration' | 'invasion' | 'subjugation';
  attackerForceId: string;
  attackerName: string;
  occurredAtMonth: number;
  warId?: string;
  targetCellId?: string;
  targetCellName?: string;
  attackerLeaderId?: string;
  attackerLeaderName?: string;
  attackerMemberCount?: number;
  attackerPower?: number;
  acknowledged?: boolean;
}

export interface ForceFallNotice {
  id: string;
  attackerForceId: string;
  defeatedForceId: string;
  attackerName: string;
  defeatedName: string;
  headquartersCellId: string;
  territoryCellCount: number;
  annexedMemberCount: number;
  occurredAtMonth: number;
  acknowledged?: boolean;
}
