import { refuse } from '../../../base/ActionResult';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { isMemberAutonomyPaused } from '../../../members/memberAutonomy';
import { isUnoccupied } from '../../../members/membership';
import { rosterIndexOf, sendOut } from '../../../members/whereabouts';
import { listStationedMembers } from '../../../tasks/dispatch/branches/branchRecall';
import type { BranchDispatchOptions, DispatchResult } from '../../../tasks/dispatch/departure';
import { runOperation } from '../../../tasks/dispatch/upkeep';
import type { RetaskMode } from '../../../tasks/expeditions/redirect';
import { describeGarrisonTarget } from '../../../tasks/kinds/garrisons';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { ActiveTaskEntry } from '../../../tasks/TaskEntry';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { getCellPoint } from '../../../world/cells/cellLookup';
import type { BranchSectRecord } from '../../territory/TerritoryBuildingRecord';
import { listIds } from '../strength';

/** The stationed members whom the branch can send now. */
export function getAvailableStationedMembers(branch: BranchSectRecord): DiscipleRecord[] {
  if (branch.relocation) return [];
  return listStationedMembers(branch).filter(
    member => !member.currentTask && isUnoccupied(member) && !isMemberAutonomyPaused(rosterIndexOf(member)),
  );
}

export function toDispatchOptions({ id, cellId, branchName }: BranchSectRecord): BranchDispatchOptions {
  return { branchSectBuildingId: id, returnCellId: cellId, returnName: branchName };
}

/** A placeholder that stands on the branch's cell until it is redirected. */
function createDepartureTask(
  home: BranchDispatchOptions,
  members: readonly DiscipleRecord[],
): ActiveTaskEntry {
  const { branchSectBuildingId, returnCellId, returnName } = home;
  const { x, y } = getCellPoint(returnCellId)!;
  return {
    ...describeGarrisonTarget(returnCellId, returnName),
    id: `branch-departure:${branchSectBuildingId}:${TaskRepository.getNextSequence()}`,
    title: `${returnName}整队`,
    locationId: returnCellId,
    locationName: returnName,
    discipleIds: listIds(members),
    discipleRosterIndices: members.map(rosterIndexOf),
    startMonth: GameTimeService.totalMonths,
    startMonthProgress: GameTimeService.getMonthProgress(),
    travelOriginMapX: x,
    travelOriginMapY: y,
    headquartersOriginMapX: x,
    headquartersOriginMapY: y,
    branchSectBuildingId,
    branchReturnCellId: returnCellId,
    branchReturnName: returnName,
    outboundMonths: 1,
    workMonths: 1,
    returnMonths: 0,
    durationMonths: 2,
    status: 'travelling',
    rewardLingShi: 0,
    rewardPrestige: 0,
  };
}

/**
 * Forms a team of available members and sends it from the branch to a cell. A refusal leaves the members as they were.
 * `extraFields` are set before the commissions advance, so that a garrison for the branch's own cell doesn't merge
 * straight back into the branch, and before the order is checked, since defenders may join another garrison.
 */
export function redirectStationedMembers(
  branch: BranchSectRecord,
  members: readonly DiscipleRecord[],
  mode: RetaskMode,
  cellId: string,
  extraFields?: Partial<ActiveTaskEntry>,
): DispatchResult {
  return runOperation(() => {
    const home = toDispatchOptions(branch);
    const departure = { ...createDepartureTask(home, members), ...extraFields };
    if (!TaskRepository.addActiveTask(departure)) return refuse('分舵队伍整队失败');
    const before = members.map(({ currentTask, status, location }) => ({ currentTask, status, location }));
    for (const member of members) sendOut(member, departure, departure.title);
    const result = TaskDispatchService.redirectWorldTeam(departure.id, mode, cellId, { branch: home });
    if (!result.ok) {
      for (const [place, member] of members.entries()) Object.assign(member, before[place]);
      TaskRepository.removeActiveTaskWithoutCompletion(departure.id);
    } else if (extraFields) {
      Object.assign(result.value, extraFields);
      TaskRepository.notifyChanged();
    }
    return result;
  });
}
