/*
 * Decides whether a member can be sent on a commission and, if not, gives the reason as a code and
 * a text. checkAvailability is the centre: it goes through the obstacles in a fixed order and
 * returns the first that applies, so the order decides which reason is given. It hands members
 * with a task to checkTrip, and those with neither a task nor a branch to checkStatus. The text
 * version and the member lists are built on it. The last two functions look at the team instead:
 * whether a plate can be used, and the combat power.
 */
import { type CodedRefusal, refuse } from '../../base/ActionResult';
import { compareNames } from '../../base/collation';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { findTeamPlate } from '../../catalogs/recipes/ArrayPlateCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import type { DiscipleStatus } from '../../members/DiscipleTypes';
import { isMemberAutonomyPaused } from '../../members/memberAutonomy';
import { isFallen } from '../../members/membership';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import {
  calculateTeamFormationPower,
  resolveActiveTeamFormation,
} from '../../members/stats/TeamFormationService';
import type { TripKind } from '../../members/tripTable';
import { getTripKind, rosterIndexOf } from '../../members/whereabouts';
import {
  findWorkingFacility,
  getContinuousProductionReservation,
} from '../../production/ContinuousProduction';
import { WORKER_STATUSES } from '../../production/facility/stored/workerStatuses';
import { TrainingGroundRepository } from '../../training/ground/TrainingGroundRepository';
import { TaskRepository } from '../TaskRepository';

/** Why a member can't be sent. Work and rest are named after the member's status. */
export type DispatchObstacle =
  | Exclude<DiscipleStatus, 'idle' | 'cultivating'>
  /** On a commission, a journey or any other errand. */
  | 'task'
  | 'woundedReturn'
  | 'recalled'
  | 'recalledFromBranch'
  | 'branch'
  | 'branchMove'
  /** Stopped by the player. */
  | 'paused'
  /** Held by a slot on continuous work. */
  | 'reserved';

export interface DispatchRefusal extends CodedRefusal<DispatchObstacle> {
  /** What is left of an injured member's rest. */
  readonly restMonths?: number;
}

const TRIP_REFUSALS: Partial<Record<TripKind, DispatchRefusal>> = {
  woundedReturn: refuse('重伤返程中', 'woundedReturn'),
  recalledFromBranch: refuse('返回总驻地途中', 'recalledFromBranch'),
  recalled: refuse('单独返程中', 'recalled'),
};

const STATUS_REFUSALS: Partial<Record<DiscipleStatus, DispatchRefusal>> = {
  alchemy: refuse('正在炼丹', 'alchemy'),
  crafting: refuse('正在炼器', 'crafting'),
  gardening: refuse('正在照料药田', 'gardening'),
  talisman: refuse('正在制符', 'talisman'),
  formation: refuse('正在制阵', 'formation'),
  secluded: refuse('正在闭关', 'secluded'),
};

/**
 * Expects a member who has a currentTask. A special kind of trip is named first, then the title of
 * the active task. An id that isn't among the active tasks gets the general wording.
 */
function checkTrip(member: DiscipleRecord): DispatchRefusal {
  const task = TaskRepository.getActiveById(member.currentTask);
  return (
    TRIP_REFUSALS[getTripKind(member)!] ??
    refuse(task ? `正在执行「${task.title}」` : '正在执行其他任务', 'task')
  );
}

function checkStatus(member: DiscipleRecord): DispatchRefusal | null {
  const { injuredUntilMonth, location } = member;
  // A furnace keeps its batch, and its member, through an injury.
  const facility = findWorkingFacility(rosterIndexOf(member));
  const isAtFurnace = facility === 'alchemy' || facility === 'refining';
  const status = isAtFurnace ? WORKER_STATUSES[facility] : member.status;
  if (status === 'out') return refuse(location ? `正在外出（${location}）` : '正在外出', status);
  // Statuses without an entry, such as idle, cultivating and training, give null, so the player
  // may send a member who is in training.
  if (status !== 'injured') return STATUS_REFUSALS[status] ?? null;
  // A part of a month counts as a whole one: an injury until 15.5 leaves 3.5 in month 12, shown as
  // 4. A missing end counts as 0, and when nothing is left the refusal carries no restMonths.
  const restMonths = Math.ceil((injuredUntilMonth ?? 0) - GameTimeService.totalMonths);
  if (restMonths <= 0) return refuse('受伤静养', status);
  return { ...refuse(`受伤静养（剩余${restMonths}月）`, status), restMonths };
}

/**
 * Why a member can't be sent, or null. `automatic` is for dispatches that the player didn't ask for, which leave more
 * members alone. Members of the branch sect `fromBranchId` can set out from there.
 */
export function checkAvailability(
  member: DiscipleRecord,
  automatic = false,
  fromBranchId?: string,
): DispatchRefusal | null {
  const { id, status, currentTask } = member;
  const rosterIndex = rosterIndexOf(member);
  if (automatic && isMemberAutonomyPaused(rosterIndex)) {
    return refuse('已停止工作，等待玩家恢复自主', 'paused');
  }
  // Either sign of training is enough, the member's status or the training ground's own answer.
  if (automatic && (status === 'training' || TrainingGroundRepository.isTraining(id))) {
    return refuse('正在演武，请由玩家手动安排', 'training');
  }
  if (isFallen(member)) return refuse('已陨落', 'fallen');
  // Comes before the branch check, so a branch member on the road is refused for the trip and not
  // for living at the branch.
  if (currentTask) return checkTrip(member);
  const branch = WorldTerritoryBuildingService.getBranchForMemberRosterIndex(rosterIndex);
  if (branch?.relocation) return refuse('正在随分舵迁移', 'branchMove');
  if (branch) {
    // Nothing below is reached for a branch member, so the status has to be tested here. One who
    // is injured or at work is refused as 'branch', and without fromBranchId so is everybody
    // stationed at a branch.
    const isReady = branch.id === fromBranchId && (status === 'idle' || status === 'cultivating');
    return isReady ? null : refuse(`身处${branch.branchName || '分舵'}`, 'branch');
  }
  const refusal = checkStatus(member);
  // A reservation doesn't hold back the player, who gets the answer at this point. Only automatic
  // dispatches go on to look for one.
  if (refusal || !automatic) return refusal;
  const reservation = getContinuousProductionReservation(rosterIndex);
  return reservation === null ? null : refuse(reservation, 'reserved');
}

/** The text of `checkAvailability`. */
export function getDispatchUnavailableReason(
  member: DiscipleRecord,
  automatic?: boolean,
  fromBranchId?: string,
): string | null {
  return checkAvailability(member, automatic, fromBranchId)?.reason ?? null;
}

/** The living members: available ones first, then the strongest first. */
export function listMembersForDispatch(): DiscipleRecord[] {
  // The busy flag and the power are worked out once for each member before sorting, not again at
  // every comparison. Busy is judged as for a dispatch by the player.
  return DiscipleRepository.listLiving()
    .map(member => ({
      member,
      isBusy: Number(getDispatchUnavailableReason(member) !== null),
      power: calculateDiscipleCombatPower(member),
    }))
    .sort((a, b) => a.isBusy - b.isBusy || b.power - a.power || compareNames(a.member.name, b.member.name))
    .map(({ member }) => member);
}

export function listAvailableMembers(automatic = false): DiscipleRecord[] {
  // Asking again matters for automatic dispatches, which refuse more members than the sorting did.
  // The filter keeps the order, strongest first. No branch is passed on, so members stationed at
  // one drop out.
  return listMembersForDispatch().filter(member => getDispatchUnavailableReason(member, automatic) === null);
}

/** Null when no plate is chosen. */
export function getTeamFormationUnavailableReason(
  templateId: string | null | undefined,
  memberCount: number,
): string | null {
  if (!templateId) return null;
  // Applies only once a plate is chosen; an empty team without a plate gives no reason here.
  if (memberCount < 1) return '请至少选择一名启阵成员';
  const plate = findTeamPlate(templateId);
  if (!plate) return '所选阵盘不是队伍战阵阵盘';
  return ArrayPlateInstanceRepository.countStoredByTemplateId(templateId) > 0
    ? null
    : `库房中已没有${plate.name}`;
}

export function getTeamCombatPower(memberIds: readonly string[], templateId: string | null = null): number {
  // Ids that lead to no member are dropped first, so the formation is resolved for the number of
  // members found and not for the number of ids.
  const members = memberIds.map(DiscipleRepository.getById).filter(member => member !== null);
  return calculateTeamFormationPower(members, resolveActiveTeamFormation(templateId, members.length));
}
