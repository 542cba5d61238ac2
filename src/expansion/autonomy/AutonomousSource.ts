import { GameTimeService } from '../../core/time/GameTimeService';
import { isOwnCell } from '../../world/cells/cellLookup';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { ConquestTarget } from './targets';
import type { AutonomousDefenseTarget } from './threats';
import { AUTONOMOUS_EXPLORATION_INTERVAL_MONTHS, type AutonomousActionRound } from './WorldAutonomousRules';

/** What a source has been told to do. Every duty is off while its master switch is. */
export interface SourceOrders {
  /** The cell that its teams set out from. */
  readonly home: WorldCell;
  /** A source that defends starts nothing else while a threat is in range. */
  readonly defends: boolean;
  /** The month of the next attempt; infinite while the duty is off. */
  readonly conquestDueMonth: number;
  readonly explorationDueMonth: number;
}

/**
 * A deployment preset or a branch sect, as the evaluation pass sees it. The pass decides whose turn it is; the source
 * picks its members, sends them and keeps its own schedule. The player can act between two steps of a pass, so a source
 * holds only an id and reads its record in every call.
 */
export interface AutonomousSource {
  /** See `autonomousSourceKey`. */
  readonly key: string;
  /** Decides between defenders at the same distance. */
  readonly defenderName: string;
  /** Null when the source is gone, switched off or unable to act. Only a source with orders is asked to act. */
  getOrders(): SourceOrders | null;
  canDefend(threat: AutonomousDefenseTarget): boolean;
  /** True when a team has set out. */
  defend(threat: AutonomousDefenseTarget): boolean;
  /** Takes the turn of a conquest that a threat holds back. */
  holdConquest?(): void;
  conquer(targets: readonly ConquestTarget[]): void;
  explore(round: AutonomousActionRound, target: WorldCell | null, isThreatened: boolean): void;
}

export const NEVER = Number.POSITIVE_INFINITY;

export const getNextExplorationMonth = () =>
  GameTimeService.totalMonths + AUTONOMOUS_EXPLORATION_INTERVAL_MONTHS;

/** Null unless the land is loaded and the cell belongs to the sect. */
export function findOwnCell(cellId: string | null): WorldCell | null {
  const cell = WorldMapCellData.shared?.getCellById(cellId);
  return cell && isOwnCell(cell) ? cell : null;
}
