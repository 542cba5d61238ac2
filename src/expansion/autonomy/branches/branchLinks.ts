import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { notifyMembers, rosterIndexOf } from '../../../members/whereabouts';
import { listStationedMembers } from '../../../tasks/dispatch/branches/branchRecall';
import { isKind } from '../../../tasks/kinds/isKind';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { isOwnCell } from '../../../world/cells/cellLookup';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { describeBranchLocation, getNextDecisionMonth } from '../../territory/branches';
import type { BranchSectRecord } from '../../territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService as Buildings } from '../../territory/WorldTerritoryBuildingService';
import { loseBranch } from './loseBranch';

/**
 * Who has taken the branch's cell, or null. Destroying a branch can't be undone, so it waits until the land has loaded.
 */
function findConquerorName({ cellId }: BranchSectRecord): string | null {
  const cell = WorldMapCellData.shared?.getCellById(cellId);
  return cell && !isOwnCell(cell) ? (getForceDefinition(cell.owner)?.name ?? '来犯之敌') : null;
}

function repairTaskLink({ id, activeAutonomousTaskId }: BranchSectRecord): void {
  if (!activeAutonomousTaskId) return;
  const task = TaskRepository.getActiveById(activeAutonomousTaskId);
  if (task && !isKind(task, 'exploration')) return;
  const nextDecisionAtMonth = task ? undefined : getNextDecisionMonth();
  Buildings.updateBranchAutonomousState(id, { activeTaskId: null, nextDecisionAtMonth });
}

/** Drops the fallen from the branch and puts those without a task at its location. Returns the members it changed. */
function repairMembers(branch: BranchSectRecord): DiscipleRecord[] {
  const members = listStationedMembers(branch);
  if (members.length !== branch.stationedMemberRosterIndices.length) {
    Buildings.setBranchStationedMembers(branch.id, members.map(rosterIndexOf));
  }
  const location = describeBranchLocation(branch);
  const misplaced = members.filter(
    member => !member.currentTask && (member.status === 'out' || member.location !== location),
  );
  for (const member of misplaced) {
    if (member.status === 'out') member.status = 'idle';
    member.location = location;
  }
  return misplaced;
}

/** Brings every branch sect into line with the land, the commissions and the roster. */
export function reconcileRuntimeLinks(): void {
  const changed: DiscipleRecord[] = [];
  for (const branch of Buildings.listBranches()) {
    const conquerorName = findConquerorName(branch);
    if (conquerorName) {
      loseBranch(branch, conquerorName);
    } else {
      repairTaskLink(branch);
      changed.push(...repairMembers(branch));
    }
  }
  notifyMembers(changed);
}
