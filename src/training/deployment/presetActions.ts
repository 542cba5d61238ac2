/*
 * Tells the player what a preset is doing on its own and calls its teams home. The presentation is
 * worked out afresh from the active tasks on each call, with one round object shared by its text
 * helpers so that they count the same tasks. Tasks are matched to a preset in two ways: by an
 * autonomous source key for the presentation, and by the preset id on the task for a recall.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldAdventureService } from '../../expansion/autonomy/WorldAdventureService';
import {
  AUTONOMOUS_EXPLORATION_GLOBAL_LIMIT,
  AUTONOMOUS_EXPLORATION_INTERVAL_MONTHS,
  AUTONOMOUS_RANGE,
  AutonomousActionRound,
  autonomousSourceKey,
  describeAutonomousExploration,
  describeExplorersOut,
} from '../../expansion/autonomy/WorldAutonomousRules';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { DeploymentPresetView } from './DeploymentPreset';

export interface AutonomyPresentation {
  /** The preset's first commission. */
  readonly task: ActiveTaskEntry | null;
  /** Lines after the first say why a defence didn't set out. */
  readonly status: string;
  readonly rules: string;
}

export interface PresetRecall {
  readonly recalledCount: number;
  /** The reason of the last team that could not be recalled. */
  readonly lastRefusal: string | null;
}

function describeStatus(preset: DeploymentPresetView, round: AutonomousActionRound, source: string): string {
  // A fight takes precedence over explorers and the stored status. The service's own wording is
  // preferred; the two fixed texts cover a null or undefined answer.
  const combat = round.findCombatTask(source);
  if (combat) {
    const action = combat.status === 'returning' ? '返宗中' : '战斗行动中';
    return `${WorldAdventureService.getTaskStatus(combat) ?? action} · ${combat.locationName}`;
  }
  // The stored status may date from before autonomy was switched off, so it is shown only while
  // that is on. Explorers still out are mentioned either way.
  const status = preset.autonomy.enabled ? preset.autonomousStatus : '自主行动已关闭';
  return round.countExplorers(source) > 0 ? `${describeExplorersOut(round, source)} · ${status}` : status;
}

function describeConquest(preset: DeploymentPresetView, isOut: boolean): string {
  if (!preset.autonomy.enabled || !preset.autonomy.conquer) return '征服已关闭';
  if (isOut) return '征服：等待在外成员返回';
  // Rounds a part of a month up and stops at 0 once the month has passed: due at 106, month 100
  // gives 6 and month 108 gives 0.
  const months = Math.max(0, Math.ceil(preset.nextAutonomousDecisionAtMonth - GameTimeService.totalMonths));
  return `征服：下次判断 ${months} 个月后`;
}

function describeAdventures({ autonomy }: DeploymentPresetView): string {
  if (!autonomy.enabled || !autonomy.adventure) return '奇遇已关闭';
  return `奇遇：自动赴约 · ${autonomy.autoResolveAdventure ? '自动处理争夺' : '争夺等待决定'}`;
}

/** What the preset is doing on its own, and the rules that it follows. */
export function getAutonomyPresentation(preset: DeploymentPresetView): AutonomyPresentation {
  const round = new AutonomousActionRound(WorldMapCellData.shared, TaskRepository.listActive());
  const source = autonomousSourceKey('headquarters', preset.id);
  // Any commission of this source counts as being out, so an exploration also makes conquest wait.
  const task = round.tasksBySource.get(source)?.[0] ?? null;
  const explorers = `${round.totalExplorers}/${AUTONOMOUS_EXPLORATION_GLOBAL_LIMIT}`;
  const rules = [
    `探索/征服范围 ${AUTONOMOUS_RANGE} 格 · 防御优先`,
    `每${AUTONOMOUS_EXPLORATION_INTERVAL_MONTHS}个月派1人 · 全宗门 ${explorers} 人`,
    describeAutonomousExploration(
      round,
      source,
      preset.nextAutonomousExplorationAtMonth,
      GameTimeService.totalMonths,
      preset.autonomy.enabled && preset.autonomy.explore,
    ),
    describeConquest(preset, task !== null),
    describeAdventures(preset),
    '奇遇按入口时限安排，每队同时处理一件',
  ];
  return { task, status: describeStatus(preset, round, source), rules: rules.join('\n') };
}

/** Turns back every team of the preset that isn't on its way home. Refused when none turned back. */
export function recallPresetTeams(presetId: string): ActionResult<PresetRecall> {
  // Teams that can't be recalled are filtered out first, so their reasons never reach
  // `lastRefusal`.
  const results = TaskRepository.listActive()
    .filter(task => task.headquartersPresetId === presetId)
    .filter(task => TaskDispatchService.getRecallUnavailableReason(task) === null)
    .map(({ id }) => WorldRealtimeCombatService.recallTask(id));
  const recalledCount = results.filter(({ ok }) => ok).length;
  const lastRefusal = results.findLast(result => !result.ok)?.reason ?? null;
  // One success is enough: of three teams with one refusal, the result is a count of 2 together
  // with that reason. If no team was eligible, there is no refusal to quote and the general text
  // is used.
  if (recalledCount === 0) return refuse(lastRefusal ?? '在外成员已在返程或等待结算');
  return succeed({ recalledCount, lastRefusal });
}
