import type { Color } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { calculateDiscipleCombatPower } from '../../../members/stats/CombatPowerService';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { formatNumber, levelNumeral, palette } from '../../../ui';
import {
  DEPLOYMENT_DUTIES,
  type DeploymentAutonomySettings,
  type DeploymentDuty,
  type DeploymentPresetView,
} from '../../deployment/DeploymentPreset';
import { DianjiangPlatformRepository } from '../../deployment/DianjiangPlatformRepository';

export const DUTY_NAMES: Readonly<Record<DeploymentDuty, string>> = {
  explore: '探索',
  conquer: '征服',
  defend: '领地防御',
  adventure: '奇遇',
};

/** By the beginning of the reason, because its rest can hold any word: a commission's title, a place, a branch. */
const BUSY_STATES = [
  ['正在执行', '任务', '任务中'],
  ['正在炼丹', '炼丹', '炼丹中'],
  ['正在炼器', '炼器', '炼器中'],
  ['正在照料药田', '药田', '药田中'],
  ['正在制阵', '忙碌', '制阵中'],
  ['正在制符', '忙碌', '制符中'],
  ['正在闭关', '闭关', '闭关中'],
  ['正在外出', '外出', '外出中'],
  ['受伤静养', '重伤', '静养中'],
  ['已陨落', '陨落', '已陨落'],
] as const;

export interface BusyState {
  /** On the portrait. */
  readonly stamp: string;
  /** In the table of members. */
  readonly detail: string;
}

export interface PresetMember {
  readonly member: DiscipleRecord;
  readonly power: number;
  /** Null for a member who can be sent. */
  readonly busy: BusyState | null;
}

export interface PresetSummary {
  /** The leader comes first. */
  readonly members: readonly PresetMember[];
  readonly leaderLine: string;
  readonly powerLine: string;
  readonly readyCount: number;
  readonly readinessColor: Color;
}

/** Shortens the reason why a member can't be sent. */
export function describeBusyState(reason: string): BusyState {
  const [, stamp = '忙碌', detail = '忙碌中'] = BUSY_STATES.find(([start]) => reason.startsWith(start)) ?? [];
  const restMonths = /^受伤静养.*剩余(\d+)月/.exec(reason)?.[1];
  return { stamp, detail: restMonths ? `静养${restMonths}月` : detail };
}

export function summarizePreset(preset: DeploymentPresetView): PresetSummary {
  const leads = ({ id }: DiscipleRecord) => Number(id === preset.leaderId);
  const members = DianjiangPlatformRepository.getMembers(preset)
    .sort((a, b) => leads(b) - leads(a))
    .map(member => {
      const reason = TaskDispatchService.getDispatchUnavailableReason(member);
      const busy = reason === null ? null : describeBusyState(reason);
      return { member, power: calculateDiscipleCombatPower(member), busy };
    });
  const readyCount = members.filter(({ busy }) => !busy).length;
  return {
    members,
    leaderLine: `队长 ${members[0]?.member.name ?? '暂无'}`,
    powerLine: `战力 ${formatNumber(members.reduce((sum, { power }) => sum + power, 0))}`,
    readyCount,
    readinessColor: readyCount === members.length ? palette.jade : palette.cinnabar,
  };
}

export function getDutyText(autonomy: DeploymentAutonomySettings): string {
  const names = DEPLOYMENT_DUTIES.filter(duty => autonomy[duty]).map(duty => DUTY_NAMES[duty]);
  if (names.length >= 3) return autonomy.adventure ? '综合职责·奇遇' : '综合职责';
  return names.join(' / ') || '未设职责';
}

/** "壹队" for the first preset. */
export function formatTeamNumber(ordinal: number): string {
  return `${levelNumeral(ordinal)}队`;
}
