import { isNumber, readIds } from '../../base/fields';
import { isNotLater } from '../../core/time/timePoints';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { type ActiveTaskEntry, isTeamCommitted } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import type { NpcWarRecord } from '../NpcWarRecord';
import { createSide, restrictTo } from './sides';
import { findWar, isEngaged } from './warRecords';

/** A garrison commission that answers an invasion. It comes from a branch sect or from a deployment preset. */
interface PlayerDefense {
  readonly branchId?: string;
  readonly presetId?: string;
  readonly taskId: string;
  readonly memberIds: readonly string[];
  readonly arrivalAtMonth: number;
}

function findGarrison(war: NpcWarRecord, taskId = war.branchDefenseTaskId): ActiveTaskEntry | null {
  const task = TaskRepository.getActiveById(taskId);
  return task?.branchDefenseWarId === war.id && task.locationId === war.targetCellId ? task : null;
}

/** Also unbinds a garrison that has been recalled or is gone. */
export function hasAssignedDefense(war: NpcWarRecord): boolean {
  if (war.targetKind !== 'player' || !isEngaged(war) || !war.branchDefenseTaskId) return false;
  const garrison = findGarrison(war);
  if (garrison && isTeamCommitted(garrison)) return true;
  delete war.branchDefenseTaskId;
  delete war.branchDefenseBranchId;
  delete war.branchDefenseMemberIds;
  delete war.branchDefenseArrivalAtMonth;
  return false;
}

/**
 * Notes which garrison answers an invasion, so that no other is sent. It doesn't decide who fights: that is done when the
 * army has arrived, by `createPlayerSideSteps`. Changes nothing unless every named member is fit, on the commission and due
 * no later than the enemy.
 */
export function assignDefense(warId: string, defense: PlayerDefense): boolean {
  const { branchId, presetId, taskId, arrivalAtMonth } = defense;
  const war = findWar(warId);
  if (war?.targetKind !== 'player' || war.status !== 'marching' || hasAssignedDefense(war)) return false;
  const task = findGarrison(war, taskId);
  const isSender = branchId
    ? task?.branchSectBuildingId === branchId
    : Boolean(presetId) && task?.headquartersPresetId === presetId;
  const isInTime = isNumber(arrivalAtMonth) && isNotLater(arrivalAtMonth, war.arrivalAtMonth);
  if (!isSender || !isInTime) return false;

  const memberIds = readIds(defense.memberIds);
  const team = DiscipleRepository.listLiving().filter(({ currentTask }) => currentTask === taskId);
  const side = createSide(restrictTo(team, memberIds), [taskId]);
  if (side?.memberIds.length !== memberIds.length) return false;
  war.branchDefenseTaskId = taskId;
  if (branchId) war.branchDefenseBranchId = branchId;
  war.branchDefenseMemberIds = side.memberIds;
  war.branchDefenseArrivalAtMonth = arrivalAtMonth;
  war.defenderLeaderId = side.leaderId;
  war.defenderPower = side.power;
  return true;
}
