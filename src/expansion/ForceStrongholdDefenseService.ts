// Not built yet: how forces defend their cells against the sect; until then no defence can be planned.
import type { ForceDefenseDeployment } from './ForceDefenseDeployment';

export interface CellDefensePlan {
  readonly playerTaskId: string;
  readonly forceId: string;
  readonly targetCellId: string;
  readonly localMemberIds: string[];
  /** The local defenders and the reinforcements that arrive no later than the attacker. */
  readonly combatReadyMemberIds: string[];
  readonly deployments: ForceDefenseDeployment[];
}

/** Members who are committed to a deployment count for neither the garrison nor the headquarters. */
export interface StrongholdDefenseSnapshot {
  readonly strongholdId: string;
  readonly forceId: string;
  readonly garrisonMemberIds: readonly string[];
  readonly garrisonPower: number;
  readonly headquartersPower: number;
  readonly headquartersReservePower: number;
  readonly headquartersAvailablePower: number;
  readonly totalReadyPower: number;
}

export class ForceStrongholdDefenseService {
  /** Null when no stronghold has the id. */
  static getDefenseSnapshot(_strongholdId: string): StrongholdDefenseSnapshot | null {
    return null;
  }

  /** Null unless the force owns the cell. */
  static prepareCellDefense(
    _taskId: string,
    _forceId: string,
    _cellId: string,
    _cellName: string,
    _attackerPower: number,
    _attackerArrivalMonth: number,
  ): CellDefensePlan | null {
    return null;
  }

  /** Deletes the deployments planned against a commission that never set out. */
  static cancelPreparedCellDefense(_taskId: string): void {}

  /** Sends the deployments raised against a commission home. */
  static finishPlayerAttack(_taskId: string): void {}

  static advanceDefenseDeployments(): void {}
}
