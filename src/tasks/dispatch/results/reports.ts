import { ListenerSet } from '../../../base/ListenerSet';
import type { TaskCombatResult } from '../../../combat/task/TaskCombatResult';
import { RecordRepository } from '../../../core/log/RecordRepository';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { getCurrentSave } from '../../../core/save/currentSave';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { DISCIPLE_IDENTITY_NAMES } from '../../../members/DiscipleTypes';
import { rosterIndexOf } from '../../../members/whereabouts';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { isKind } from '../../kinds/isKind';
import { TaskDeathNoticeCenter } from '../../TaskDeathNoticeCenter';
import { type ActiveTaskEntry, getTaskPlaceName, hasTaskFailed } from '../../TaskEntry';
import { hasDeparted, isWipedOut, listOriginalTeam } from '../team';
import { getReturnRoutine, isUnattended } from './isUnattended';

const RETREAT = '任务失败并撤退';
/** Follows the name of the team, which the event log repeats in this case. */
const ROUT = '溃败，任务失败';

const teamWiped = new ListenerSet<{ taskId: string }>('TaskDispatchService');

/** Fires when the only member of a team falls in a fight; the map then fades its marker. */
export function onTaskTeamWiped(listener: (event: { taskId: string }) => void): () => void {
  return teamWiped.add(listener);
}

const nameOf = (rosterIndex: number, fallback = '弟子') =>
  DiscipleRepository.getByRosterIndex(rosterIndex)?.name ?? fallback;

/** The target of an escort, search or guard is not its enemy: those are the people who threaten it. */
function nameEnemy(task: ActiveTaskEntry): string {
  if (!task.routineEncounter) return task.targetName;
  const objective = getCurrentSave()?.world.taskObjectives?.[task.targetId];
  const group = WorldNpcGenerator.getExistingGroup(objective?.threatGroupId ?? '');
  const leader = group?.members.find(({ isLeader }) => isLeader) ?? group?.members[0];
  if (!leader) return '途中来敌';
  return group!.members.length > 1 ? `${leader.disciple.name}一伙` : leader.disciple.name;
}

export function publishFallenNotice(task: ActiveTaskEntry, result: TaskCombatResult): void {
  const fallenNames = result.fallenRosterIndices.map(index => nameOf(index, '无名弟子'));
  TaskDeathNoticeCenter.show({
    taskTitle: task.title,
    locationName: getTaskPlaceName(task),
    fallenNames,
    enemyName: nameEnemy(task),
    battleReport: result.summary,
  });
  if (fallenNames.length === 1 && isWipedOut(task, result)) teamWiped.notify({ taskId: task.id });
}

/**
 * A report speaks of those who are still with the team or were hurt in its fight, not of those who left earlier, unless
 * nobody else is left to name.
 */
function describeTeam(task: ActiveTaskEntry, result: TaskCombatResult | undefined) {
  const casualties = [
    ...(result?.fallenRosterIndices ?? []),
    ...(result?.injuredMembers.map(row => row.rosterIndex) ?? []),
  ];
  const everybody = listOriginalTeam(task);
  const present = everybody.filter(
    member => !hasDeparted(task, member) || casualties.includes(rosterIndexOf(member)),
  );
  const team = present.length > 0 ? present : everybody;
  const leader = team.at(0);
  const identity = leader ? DISCIPLE_IDENTITY_NAMES[leader.identity] : '弟子';
  const name = leader?.name ?? '无名';
  const subject = team.length > 1 ? `由${identity}${name}统领的小队` : `${identity}${name}`;
  return { identity, name, size: Math.max(1, team.length), subject };
}

function writeRecord(
  code: 'task_combat_resolved' | 'task_completed',
  task: ActiveTaskEntry,
  result: TaskCombatResult | undefined,
  outcome: string,
): void {
  const { identity, name, size } = describeTeam(task, result);
  const { consumedItems = [], injuredMembers = [], fallenRosterIndices = [] } = result ?? {};
  const injuries = injuredMembers.map(row => `${nameOf(row.rosterIndex)}受伤，静养${row.recoveryMonths}月`);
  const details = [
    consumedItems.map(item => `${item.itemName}×${item.quantity}`).join('、'),
    injuries.join('；') || '无人员受伤',
    fallenRosterIndices.map(index => `${nameOf(index)}陨落`).join('；') || '无人员陨落',
  ];
  const loggedOutcome = outcome === ROUT ? `队伍${ROUT}` : outcome;
  const args = [identity, name, size, task.title, loggedOutcome, ...details, getTaskPlaceName(task)];
  RecordRepository.addRecent('affair', code, args, task.resultRecordedAtMonth);
}

export interface CombatReport {
  /** What a victory is called. */
  readonly victoryText: string;
  /** Highlights a victory that didn't bring what it was fought for. */
  readonly isInVain?: boolean;
  /** An encounter is logged with its commission, at homecoming. */
  readonly isLogged: boolean;
}

export function publishCombatResult(
  task: ActiveTaskEntry,
  result: TaskCombatResult,
  report: CombatReport,
): void {
  const texts = { victory: report.victoryText, retreat: `战斗失利，${RETREAT}`, defeat: ROUT };
  const outcome = texts[result.outcome];
  if (report.isLogged) writeRecord('task_combat_resolved', task, result, outcome);
  const isBadNews = result.outcome !== 'victory' || report.isInVain;
  const isRoutine = !isBadNews && !isKind(task, 'conquest') && isUnattended(task);
  ToastCenter.show(`${describeTeam(task, result).subject}${outcome}：${task.title}`, isBadNews, {
    topic: task.id,
    routine: isRoutine ? 'victory' : undefined,
  });
}

/** The outcome of a commission without a main fight. */
export function publishRoutineResult(task: ActiveTaskEntry): void {
  const result = task.routineEncounter?.result;
  const hasFailed = hasTaskFailed(task);
  const isExploration = isKind(task, 'exploration');
  const success = isExploration ? '地块探索完成' : '任务完成';
  const failure = result?.outcome === 'defeat' ? ROUT : RETREAT;
  writeRecord('task_completed', task, result, hasFailed ? failure : success);
  if (isExploration) return;
  const { subject } = describeTeam(task, result);
  ToastCenter.show(`${subject}${hasFailed ? failure : '完成任务'}：${task.title}`, hasFailed, {
    topic: task.id,
    // The message about the pay follows at once and takes the place of this one.
    routine: hasFailed ? undefined : getReturnRoutine(task),
  });
}
