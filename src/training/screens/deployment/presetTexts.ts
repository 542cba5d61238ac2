/*
 * Turns a preset and its members into the words, numbers and colours that the deployment screens
 * show. summarizePreset is the centre: it fetches the members, puts the leader first, checks
 * whether each can be sent and derives the lines and the readiness colour from the result. The
 * remaining functions word a single refusal, the duties or a team's number. Nothing is cached, so
 * a summary is true only for the moment it was made.
 */
import type { Color } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { calculateDiscipleCombatPower } from '../../../members/stats/CombatPowerService';
import type { DispatchRefusal } from '../../../tasks/dispatch/availability';
import { type BusyMarks, getBusyMark } from '../../../tasks/screens/dispatch/busyMarks';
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

/**
 * Short words that fit on a portrait, keyed by the code of a refusal.
 */
const STAMPS: BusyMarks = {
  task: '任务',
  alchemy: '炼丹',
  crafting: '炼器',
  gardening: '药田',
  secluded: '闭关',
  out: '外出',
  injured: '重伤',
  fallen: '陨落',
};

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

/**
 * A refusal code without a stamp of its own falls back to a general "busy", so the portrait is
 * marked in that case too.
 */
export function describeBusyState(refusal: DispatchRefusal): BusyState {
  return { stamp: STAMPS[refusal.code] ?? '忙碌', detail: getBusyMark(refusal) };
}

export function summarizePreset(preset: DeploymentPresetView): PresetSummary {
  // Yields 1 for the leader and 0 for others, so `leads(b) - leads(a)` is positive exactly when b
  // leads and a does not, which moves b forward. Between two others it is 0, and as sorting is
  // stable they keep their order.
  const leads = ({ id }: DiscipleRecord) => Number(id === preset.leaderId);
  const members = DianjiangPlatformRepository.getMembers(preset)
    .sort((a, b) => leads(b) - leads(a))
    .map(member => {
      // No refusal means the member can be sent; the `&&` below passes that null on as `busy`.
      const refusal = TaskDispatchService.checkAvailability(member);
      const busy = refusal && describeBusyState(refusal);
      return { member, power: calculateDiscipleCombatPower(member), busy };
    });
  const readyCount = members.filter(({ busy }) => !busy).length;
  // An empty team gives "暂无" for the leader and a power of 0, and counts as ready because 0 equals
  // 0, so its colour is jade.
  return {
    members,
    leaderLine: `队长 ${members[0]?.member.name ?? '暂无'}`,
    powerLine: `战力 ${formatNumber(members.reduce((sum, { power }) => sum + power, 0))}`,
    readyCount,
    readinessColor: readyCount === members.length ? palette.jade : palette.cinnabar,
  };
}

/**
 * Up to two duties are named, such as "探索 / 征服"; three or more become one general title, with
 * adventure still mentioned if it is among them. Without duties the joined text is empty, hence
 * falsy, and the fallback is used.
 */
export function getDutyText(autonomy: DeploymentAutonomySettings): string {
  const names = DEPLOYMENT_DUTIES.filter(duty => autonomy[duty]).map(duty => DUTY_NAMES[duty]);
  if (names.length >= 3) return autonomy.adventure ? '综合职责·奇遇' : '综合职责';
  return names.join(' / ') || '未设职责';
}

/** "壹队" for the first preset. */
export function formatTeamNumber(ordinal: number): string {
  return `${levelNumeral(ordinal)}队`;
}
