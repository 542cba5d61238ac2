import { getNextDecisionMonth } from '../../../expansion/territory/branches';
import type { TerritoryBuildingRecord } from '../../../expansion/territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService } from '../../../expansion/territory/WorldTerritoryBuildingService';
import { bringHome, rosterIndexOf } from '../../../members/whereabouts';
import { isOwnCell } from '../../../world/cells/cellLookup';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { isStandingGarrison } from '../../kinds/garrisons';
import { isKind } from '../../kinds/isKind';
import type { ActiveTaskEntry } from '../../TaskEntry';
import { TaskRepository } from '../../TaskRepository';
import { listAttachedMembers } from '../team';

/** Stations a team at a branch and returns the branch's name, or null when it can't take the team. */
function station(task: ActiveTaskEntry, branch: TerritoryBuildingRecord, knownName?: string): string | null {
  const cells = WorldMapCellData.shared;
  const cell = cells?.getCellById(branch.cellId);
  const members = listAttachedMembers(task);
  if (!cells || !cell || !isOwnCell(cell) || members.length === 0) return null;
  if (!WorldTerritoryBuildingService.isComplete(branch)) return null;
  if (!WorldTerritoryBuildingService.addBranchStationedMembers(branch.id, members.map(rosterIndexOf)))
    return null;
  const name = branch.branchName ?? knownName ?? `${cells.getDisplayName(cell)}分舵`;
  TaskRepository.removeActiveTaskWithoutCompletion(task.id);
  bringHome(members, { location: name });
  return name;
}

/** Lets the branch that sent the team decide on something new. After an exploration it may do so at once. */
function freeBranchOfTask(task: ActiveTaskEntry): void {
  const branch = WorldTerritoryBuildingService.getBranchById(task.branchSectBuildingId);
  if (branch?.activeAutonomousTaskId !== task.id) return;
  WorldTerritoryBuildingService.updateBranchAutonomousState(branch.id, {
    activeTaskId: null,
    nextDecisionAtMonth: isKind(task, 'exploration') ? undefined : getNextDecisionMonth(),
  });
}

/** The team will return to the headquarters. */
export function detachFromBranch(task: ActiveTaskEntry): void {
  freeBranchOfTask(task);
  delete task.branchSectBuildingId;
  delete task.branchReturnCellId;
  delete task.branchReturnName;
}

/**
 * Takes a team that is back at its branch into the branch, which ends the commission without a settlement. Returns the
 * branch's name; null when the team has no branch to return to and belongs at the headquarters.
 */
export function rejoinBranch(task: ActiveTaskEntry): string | null {
  const branch = WorldTerritoryBuildingService.getBranchById(task.branchSectBuildingId);
  if (!branch) return null;
  const name =
    branch.cellId === task.branchReturnCellId ? station(task, branch, task.branchReturnName) : null;
  freeBranchOfTask(task);
  return name;
}

/** A garrison that stands on the cell of a branch sect becomes part of it, unless it came for a war. */
export function mergeGarrisonIntoBranch(task: ActiveTaskEntry): void {
  if (!isStandingGarrison(task) || task.branchDefenseWarId) return;
  const branch = WorldTerritoryBuildingService.getBranchByCell(task.locationId);
  const wasEmpty = !branch?.stationedMemberRosterIndices?.length;
  if (!branch || !station(task, branch)) return;
  if (wasEmpty) {
    const month = getNextDecisionMonth();
    const schedule = { nextDecisionAtMonth: month, nextExplorationAtMonth: month };
    WorldTerritoryBuildingService.updateBranchAutonomousState(branch.id, schedule);
  }
  freeBranchOfTask(task);
}
