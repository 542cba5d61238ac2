/*
 * Changes the state of a branch sect: who is stationed there, which switches are on and in which
 * months it next decides and explores. The functions work on the live records of the repository,
 * alter them in place, commit a change and hand back a copy, so callers must pass a record from
 * the repository and not a copy. Restationing and autonomy updates commit only when something
 * differs, whereas a switch that passes its checks always commits.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { readNumber } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { GameTimeService } from '../../core/time/GameTimeService';
import { readStationedMembers } from './readTerritoryBuildings';
import type { BranchSectRecord, BranchSwitch } from './TerritoryBuildingRecord';
import {
  TerritoryBuildingRepository as Buildings,
  copyBuilding,
  isComplete,
} from './TerritoryBuildingRepository';
import { BRANCH_AUTONOMOUS_INTERVAL_MONTHS, BRANCH_SECT_DEFINITION } from './WorldTerritoryBuildingCatalog';

/** A field that is left out stays as it is; a null task id clears it. */
export interface BranchAutonomousUpdate {
  activeTaskId?: string | null;
  nextDecisionAtMonth?: number;
  nextExplorationAtMonth?: number;
}

export const NO_SUCH_BRANCH = '分舵已经不存在';

/** When a branch sect or a deployment preset that acts now may act again. */
export function getNextDecisionMonth(): number {
  return GameTimeService.totalMonths + BRANCH_AUTONOMOUS_INTERVAL_MONTHS;
}

/** A branch sect bears the name of its place, also after a move. */
export const getBranchName = (placeName: string): string => `${placeName}${BRANCH_SECT_DEFINITION.name}`;

/** Where the member screens say that a branch's members are while they have no task. */
export function describeBranchLocation({ branchName, relocation }: BranchSectRecord): string {
  return relocation ? `${branchName}（迁移中）` : branchName;
}

/** Makes these the branch's members and takes them off the lists of all other branches. */
export function stationMembers(branch: BranchSectRecord, rosterIndices: readonly number[]): BranchSectRecord {
  // The list comes back unique and ascending, which lets the loop below compare old and new lists
  // place by place.
  const members = readStationedMembers(rosterIndices);
  let isChanged = false;
  for (const other of Buildings.lookup.branches) {
    const before = other.stationedMemberRosterIndices;
    // The branch is recognised by identity, so a copy would match no entry and its members would
    // be taken off every list. With 1 and 4 at this branch and 4 and 7 at another, stationing 7,
    // 1, 7 gives this one 1 and 7 and leaves the other 4.
    const after = other === branch ? members : before.filter(index => !members.includes(index));
    if (after.length === before.length && after.every((index, place) => index === before[place])) continue;
    other.stationedMemberRosterIndices = after;
    isChanged = true;
  }
  // One commit covers all altered lists, after the loop, so listeners don't see a member on two
  // branches. It names only the receiving branch, even if others lost members.
  if (isChanged) Buildings.commit({ kind: 'branch_roster', buildingId: branch.id });
  return copyBuilding(branch);
}

function rescheduleDecision(branch: BranchSectRecord, key: BranchSwitch, intervalEnd: number): number {
  const planned = branch.nextAutonomousDecisionAtMonth;
  const isMasterSwitch = key === 'branchAutonomyEnabled';
  // `setSwitch` has already stored the new value, so this is the case of switching off. With a
  // plan for month 10 and an interval ending in 12, the master switch moves the plan to 12, and
  // another switch leaves it at 10.
  if (!branch[key]) return isMasterSwitch ? Math.max(planned, intervalEnd) : planned;
  // Switching on changes no plan while autonomy as a whole is off or a task is still running.
  if (!branch.branchAutonomyEnabled || branch.activeAutonomousTaskId) return planned;
  return isMasterSwitch ? intervalEnd : Math.min(planned, intervalEnd);
}

export function setSwitch(
  buildingId: string,
  key: BranchSwitch,
  isOn: boolean,
): ActionResult<BranchSectRecord> {
  const branch = Buildings.findBranch(buildingId);
  if (!branch) return refuse(NO_SUCH_BRANCH);
  if (!isComplete(branch)) return refuse('分舵尚未建成');
  const intervalEnd = getNextDecisionMonth();
  const allowsExploring = key === 'branchAutonomyEnabled' || key === 'branchExplorationEnabled';
  // This must run before the switch is stored, because it needs the old value. Switching on what
  // is already on doesn't postpone the exploration.
  if (allowsExploring && isOn && !branch[key]) branch.nextAutonomousExplorationAtMonth = intervalEnd;
  branch[key] = isOn;
  branch.nextAutonomousDecisionAtMonth = rescheduleDecision(branch, key, intervalEnd);
  Buildings.commit({ kind: 'branch_state', buildingId });
  return succeed(copyBuilding(branch));
}

export function updateAutonomy(branch: BranchSectRecord, update: BranchAutonomousUpdate): BranchSectRecord {
  // Null has to be tested first, since `||` alone would treat it like a field left out and keep
  // the old task.
  const taskId =
    update.activeTaskId === null ? undefined : update.activeTaskId || branch.activeAutonomousTaskId;
  const decision = toWholeNumber(
    readNumber(update.nextDecisionAtMonth, branch.nextAutonomousDecisionAtMonth),
  );
  const exploration = toWholeNumber(
    readNumber(update.nextExplorationAtMonth, branch.nextAutonomousExplorationAtMonth),
  );
  if (
    taskId !== branch.activeAutonomousTaskId ||
    decision !== branch.nextAutonomousDecisionAtMonth ||
    exploration !== branch.nextAutonomousExplorationAtMonth
  ) {
    branch.activeAutonomousTaskId = taskId;
    branch.nextAutonomousDecisionAtMonth = decision;
    branch.nextAutonomousExplorationAtMonth = exploration;
    Buildings.commit({ kind: 'branch_state', buildingId: branch.id });
  }
  return copyBuilding(branch);
}
