import { compareNames } from '../../base/collation';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { findTeamPlate } from '../../catalogs/recipes/ArrayPlateCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import type { DiscipleStatus } from '../../members/DiscipleTypes';
import { isFallen } from '../../members/membership';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import {
  calculateTeamFormationPower,
  resolveActiveTeamFormation,
} from '../../members/stats/TeamFormationService';
import {
  findWorkingFacility,
  getContinuousProductionReservation,
} from '../../production/ContinuousProduction';
import { isMemberAutonomyPaused } from '../../production/memberAutonomy';
import { TrainingGroundRepository } from '../../training/ground/TrainingGroundRepository';
import { TaskRepository } from '../TaskRepository';
import { rosterIndexOf } from './team';

/** By the beginning of a retreat's id; the first match counts. */
const RETREAT_REASONS = [
  ['combat_retreat:', '重伤返程中'],
  ['task_recall:branch:', '返回总驻地途中'],
  ['task_recall:', '单独返程中'],
] as const;

const STATUS_REASONS: Partial<Record<DiscipleStatus, string>> = {
  alchemy: '正在炼丹',
  crafting: '正在炼器',
  gardening: '正在照料药田',
  talisman: '正在制符',
  formation: '正在制阵',
  secluded: '正在闭关',
};

function describeActivity(activityId: string): string {
  const retreat = RETREAT_REASONS.find(([prefix]) => activityId.startsWith(prefix));
  if (retreat) return retreat[1];
  const task = TaskRepository.getActiveById(activityId);
  return task ? `正在执行「${task.title}」` : '正在执行其他任务';
}

function describeStatus(member: DiscipleRecord): string | null {
  const { status, injuredUntilMonth, location } = member;
  // A furnace keeps its batch, and its member, through an injury.
  const facility = findWorkingFacility(rosterIndexOf(member));
  if (facility === 'alchemy') return '正在炼丹';
  if (facility === 'refining') return '正在炼器';
  if (status === 'out') return location ? `正在外出（${location}）` : '正在外出';
  if (status !== 'injured') return STATUS_REASONS[status] ?? null;
  const months = Math.ceil((injuredUntilMonth ?? 0) - GameTimeService.totalMonths);
  return months > 0 ? `受伤静养（剩余${months}月）` : '受伤静养';
}

/**
 * Why a member can't be sent, or null. `automatic` is for dispatches that the player didn't ask for, which leave more
 * members alone. Members of the branch sect `fromBranchId` can set out from there.
 */
export function getDispatchUnavailableReason(
  member: DiscipleRecord,
  automatic = false,
  fromBranchId?: string,
): string | null {
  const { id, status, currentTask } = member;
  const rosterIndex = rosterIndexOf(member);
  if (automatic && isMemberAutonomyPaused(rosterIndex)) return '已停止工作，等待玩家恢复自主';
  if (automatic && (status === 'training' || TrainingGroundRepository.isTraining(id))) {
    return '正在演武，请由玩家手动安排';
  }
  if (isFallen(member)) return '已陨落';
  if (currentTask) return describeActivity(currentTask);
  const branch = WorldTerritoryBuildingService.getBranchForMemberRosterIndex(rosterIndex);
  if (branch?.relocation) return '正在随分舵迁移';
  if (branch) {
    const isReady = branch.id === fromBranchId && (status === 'idle' || status === 'cultivating');
    return isReady ? null : `身处${branch.branchName || '分舵'}`;
  }
  return describeStatus(member) ?? (automatic ? getContinuousProductionReservation(rosterIndex) : null);
}

/** The living members: available ones first, then the strongest first. */
export function listMembersForDispatch(): DiscipleRecord[] {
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
  return listMembersForDispatch().filter(member => getDispatchUnavailableReason(member, automatic) === null);
}

/** Null when no plate is chosen. */
export function getTeamFormationUnavailableReason(
  templateId: string | null | undefined,
  memberCount: number,
): string | null {
  if (!templateId) return null;
  if (memberCount < 1) return '请至少选择一名启阵成员';
  const plate = findTeamPlate(templateId);
  if (!plate) return '所选阵盘不是队伍战阵阵盘';
  return ArrayPlateInstanceRepository.countStoredByTemplateId(templateId) > 0
    ? null
    : `库房中已没有${plate.name}`;
}

export function getTeamCombatPower(memberIds: readonly string[], templateId: string | null = null): number {
  const members = memberIds.map(DiscipleRepository.getById).filter(member => member !== null);
  return calculateTeamFormationPower(members, resolveActiveTeamFormation(templateId, members.length));
}
