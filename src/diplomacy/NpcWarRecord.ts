import { isNumber, isText, readNumber, readRecord, readWhole } from '../base/fields';
import { toWholeNumber } from '../base/rounding';
import { each, listOf, numbers, oneOf, shape, texts } from '../base/shapes';
import type { MapPosition } from '../world/cells/WorldCell';
import { ifSound, type LoadedWorld, readEntries, readSequence, type WorldFields } from '../world/WorldFields';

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
  /** The player's garrison commission that answers this invasion. No other is sent while there is one. */
  branchDefenseTaskId?: string;
  // The answer as it was given, for the record only. Who fights is decided by `createPlayerSideSteps`.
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

declare module '../world/WorldState' {
  interface WorldState {
    npcWars: Record<string, NpcWarRecord>;
    npcWarRecoveryUntilMonthByForceId: Record<string, number>;
    /** The key is both party ids in sorted order, joined by "::". */
    npcWarTruceUntilMonthByPair: Record<string, number>;
    npcWarIntegrationUntilMonthByForceId: Record<string, number>;
    /** The number of captured cells, keyed by "attacker->defender". */
    npcWarCapturedCellsByDirectedPair: Record<string, number>;
    npcTerritoryOwnerByCellId: Record<string, string>;
    forceFallNotices: Record<string, ForceFallNotice>;
    playerThreatNotices: Record<string, PlayerThreatNotice>;
    npcWarSequence: number;
    nextUnrevealedForceMergeMonth: number;
    lastNpcWarEvaluationMonth?: number;
    challengeExpansion?: ChallengeExpansionState;
  }
}

const areIds = listOf(isText);

const isUsableWar = shape<NpcWarRecord>(
  texts('id', 'attackerForceId', 'sourceCellId', 'targetCellId', 'targetCellName'),
  each(oneOf('force', 'player', 'unincorporated'), 'targetKind'),
  each(oneOf('marching', 'fighting', 'returning', 'resolved', 'cancelled'), 'status'),
  each(areIds, 'attackerMemberIds', 'defenderMemberIds'),
  numbers('attackerPower', 'defenderPower', 'startedAtMonth', 'arrivalAtMonth', 'resolveAtMonth'),
);

const isUsableFallNotice = shape<ForceFallNotice>(
  texts('id', 'attackerForceId', 'defeatedForceId', 'attackerName', 'defeatedName'),
  numbers('territoryCellCount', 'annexedMemberCount', 'occurredAtMonth'),
);

const isUsableThreatNotice = shape<PlayerThreatNotice>(
  texts('id', 'attackerForceId', 'attackerName'),
  each(oneOf('war_declaration', 'invasion', 'subjugation'), 'kind'),
  numbers('occurredAtMonth'),
);

const readMonths = (stored: unknown) => readRecord(stored, month => readWhole(month, null));

const isExpansion = shape<ChallengeExpansionState>(numbers('lastEvaluatedMonth'));

function readExpansion(stored: unknown, { month }: LoadedWorld): ChallengeExpansionState | undefined {
  if (!isExpansion(stored)) return undefined;
  return {
    lastEvaluatedMonth: Math.min(month, toWholeNumber(stored.lastEvaluatedMonth)),
    pendingByForceId: readRecord(stored.pendingByForceId, since => readNumber(since, null)),
  };
}

export const warFields = {
  npcWars: {
    start: {},
    read: readEntries(
      isUsableWar,
      numbers('resolvedAtMonth', 'returnStartedAtMonth', 'returnAtMonth', 'branchDefenseArrivalAtMonth'),
      texts('defenderForceId', 'resultSummary'),
      each(areIds, 'branchDefenseMemberIds'),
      each(point => listOf(isNumber)(point) && (point as number[]).length === 2, 'returnOrigin'),
    ),
  },
  npcWarRecoveryUntilMonthByForceId: { start: {}, read: readMonths },
  npcWarTruceUntilMonthByPair: { start: {}, read: readMonths },
  npcWarIntegrationUntilMonthByForceId: { start: {}, read: readMonths },
  npcWarCapturedCellsByDirectedPair: {
    start: {},
    read: stored => readRecord(stored, count => readWhole(count, null, 1)),
  },
  npcTerritoryOwnerByCellId: {
    start: {},
    read: stored => readRecord(stored, ownerId => (isText(ownerId) ? ownerId : null)),
  },
  forceFallNotices: { start: {}, read: readEntries(isUsableFallNotice) },
  playerThreatNotices: { start: {}, read: readEntries(isUsableThreatNotice) },
} satisfies Partial<WorldFields>;

/** The months until a force that the player has never seen may be swallowed by another. */
const FIRST_MERGE_DELAY = 360;

export const warScheduleFields = {
  npcWarSequence: { start: 1, read: readSequence },
  nextUnrevealedForceMergeMonth: {
    start: FIRST_MERGE_DELAY,
    read: (stored, { month }) => readWhole(stored, month + FIRST_MERGE_DELAY),
  },
  lastNpcWarEvaluationMonth: { read: ifSound(isNumber) },
  challengeExpansion: { read: readExpansion },
} satisfies Partial<WorldFields>;
