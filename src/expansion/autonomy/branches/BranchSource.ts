/*
 * Lets one branch sect act as an autonomous source: it states what the branch may do and when,
 * judges whether it can defend, and sends its stationed members out. The object keeps no state of
 * its own beyond the id and names derived from it; due months and the link to the current fight
 * live in the branch record. Fights are linked there through `link`, explorations are not, and
 * this difference decides what blocks a defence.
 */
import { WorldNpcWarfareService } from '../../../diplomacy/WorldNpcWarfareService';
import type { DispatchResult } from '../../../tasks/dispatch/departure';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { getNextDecisionMonth } from '../../territory/branches';
import type { BranchSectRecord } from '../../territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService as Buildings } from '../../territory/WorldTerritoryBuildingService';
import {
  type AutonomousSource,
  findOwnCell,
  getNextExplorationMonth,
  NEVER,
  type SourceOrders,
} from '../AutonomousSource';
import { isSafeFight, listIds, measureTeam } from '../strength';
import { type ConquestTarget, selectTarget } from '../targets';
import { type AutonomousDefenseTarget, arrivesBy, bindDefenders } from '../threats';
import { type AutonomousActionRound, autonomousSourceKey } from '../WorldAutonomousRules';
import { getAvailableStationedMembers, redirectStationedMembers, toDispatchOptions } from './branchMembers';

/** A branch sect fights with all its available members and without a formation, and explores with the first of them. */
export class BranchSource implements AutonomousSource {
  /**
   * Must equal the key that a round derives from a commission's `branchSectBuildingId`, or the
   * branch's tasks and explorers wouldn't be found under it.
   */
  readonly key: string;
  readonly defenderName: string;

  constructor(private readonly branchId: string) {
    this.key = autonomousSourceKey('branch', branchId);
    this.defenderName = branchId;
  }

  /**
   * Looks the record up again at each use. The assertion requires that the branch still exists;
   * only `getOrders` copes with a missing one.
   */
  private get branch(): BranchSectRecord {
    return Buildings.getBranchById(this.branchId)!;
  }

  /**
   * Null takes the branch out of every duty. A single switched-off duty instead gets `NEVER` as
   * its due month, or `defends` as false, and leaves the others in force.
   */
  getOrders(): SourceOrders | null {
    const branch = Buildings.getBranchById(this.branchId);
    if (!branch?.branchAutonomyEnabled || branch.relocation || !Buildings.isComplete(branch)) return null;
    const home = findOwnCell(branch.cellId);
    if (!home) return null;
    return {
      home,
      defends: branch.branchDefenseEnabled,
      conquestDueMonth: branch.branchConquestEnabled ? branch.nextAutonomousDecisionAtMonth : NEVER,
      explorationDueMonth: branch.branchExplorationEnabled ? branch.nextAutonomousExplorationAtMonth : NEVER,
    };
  }

  /** Explorers who are out don't keep the others from defending. */
  canDefend({ kind, cell, enemy, deadlineAtMonth }: AutonomousDefenseTarget): boolean {
    const { branch } = this;
    const members = getAvailableStationedMembers(branch);
    // The link is set only for fights, so a branch with an explorer out can still pass. Against an
    // enemy total of 2,000, the members at home need 3,000 and a champion at least equal to the
    // enemy's.
    if (branch.activeAutonomousTaskId || !isSafeFight(measureTeam(members), enemy)) return false;
    // A tide needs no travel estimate; only the other kind of threat is held to its deadline.
    if (kind === 'beast_tide') return true;
    const trip = TaskDispatchService.estimateBranchRoundTripMonths(branch.cellId, cell.id, members);
    return arrivesBy(trip, deadlineAtMonth);
  }

  /**
   * Doesn't repeat the strength and arrival checks, so `canDefend` has to be asked first.
   */
  defend({ kind, id, cell }: AutonomousDefenseTarget): boolean {
    const { branch } = this;
    const members = getAvailableStationedMembers(branch);
    if (kind === 'beast_tide') {
      const options = { branch: toDispatchOptions(branch) };
      return this.link(TaskDispatchService.dispatchWorldBeastTideIntercept(id, listIds(members), options)).ok;
    }
    // The war id travels with the garrison, which lets `isDefense` recognise it later. Binding
    // needs the new commission and so comes after a successful dispatch.
    const result = this.link(
      redirectStationedMembers(branch, members, 'garrison', cell.id, {
        branchDefenseWarId: id,
        title: `分舵驰援·${WorldNpcWarfareService.getWarById(id)!.targetCellName}`,
      }),
    );
    return result.ok && bindDefenders(id, branch.id, result.value);
  }

  holdConquest(): void {
    Buildings.updateBranchAutonomousState(this.branchId, { nextDecisionAtMonth: getNextDecisionMonth() });
  }

  conquer(targets: readonly ConquestTarget[]): void {
    // The date moves before a target is chosen, so a decision without a suitable target or with a
    // refused dispatch also waits for the next one.
    this.holdConquest();
    const { branch } = this;
    const members = getAvailableStationedMembers(branch);
    const target = selectTarget(targets, measureTeam(members));
    if (target) this.link(redirectStationedMembers(branch, members, 'conquer', target.cell.id));
  }

  explore(_round: AutonomousActionRound, target: WorldCell | null, isThreatened: boolean): void {
    const { branch } = this;
    const [explorer] = getAvailableStationedMembers(branch);
    // Returning before the date moves keeps the exploration due while the threat lasts. With
    // nobody available or no target, the date does move.
    if (explorer && isThreatened) return;
    Buildings.updateBranchAutonomousState(branch.id, { nextExplorationAtMonth: getNextExplorationMonth() });
    // Not passed to `link`, since an exploration must not occupy the slot that blocks defence.
    if (explorer && target) redirectStationedMembers(branch, [explorer], 'explore', target.id);
  }

  private link(result: DispatchResult): DispatchResult {
    if (result.ok) Buildings.updateBranchAutonomousState(this.branchId, { activeTaskId: result.value.id });
    return result;
  }
}
