/*
 * Turns one active task into a hall card with its team, status, progress, battle report and recall
 * button. Texts and colours are worked out at once, while the team and footer are builders that
 * draw when they are given a slot. A recall runs from the button through a confirmation dialog to
 * the combat service, and its result comes back as text for a tip. Attached members and those
 * walking home separately come from different sources and meet only in the team line.
 */
import type { Color, GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import {
  BUTTON_HEIGHT,
  button,
  column,
  fixed,
  grow,
  palette,
  progressBar,
  resultTip,
  row,
  text,
} from '../../../ui';
import { getSectTaskPrototype } from '../../catalog/SectTaskCatalog';
import { getLegShare } from '../../dispatch/mapPosition';
import { isKind } from '../../kinds/isKind';
import { TaskDispatchService } from '../../TaskDispatchService';
import {
  type ActiveTaskEntry,
  getTaskPlaceName,
  isInCombat,
  isTaskRecalled,
  type TaskStatus,
} from '../../TaskEntry';
import { TaskRepository } from '../../TaskRepository';
import { WorldRealtimeCombatService } from '../../WorldRealtimeCombatService';
import { describeReturningCargo, openRecallDialog } from '../recallDialog';
import { getActiveNote, getActiveStatusText, getRemainingMonths, isStayOpen } from './activeTaskTexts';
import type { TaskCard } from './taskCards';
import { taskEmblem } from './taskEmblem';

const MAX_MEMBERS_SHOWN = 5;
/** Leaves room for the counts of those who walk home alone. */
const MAX_NAMES_WITH_RETREATS = 3;
const TEAM_HEIGHT = 66;
const PORTRAIT_SIZE = 60;
/**
 * Applied as a negative gap: portraits of 60 advance by 42, so five take 60 + 4 × 42 = 228.
 */
const PORTRAIT_OVERLAP = 18;
const BAR_HEIGHT = 14;

/**
 * A status without an entry gets the general sentence in confirmRecall.
 */
const RECALL_EFFECTS: Partial<Record<TaskStatus, string>> = {
  fighting: '队伍将立即脱离战斗并停止继续结算伤害。',
  travelling: '队伍将立即中止赶路，从当前所在位置掉头返宗。',
};

/** Returns what to tell the player. */
function recall(taskId: string): string {
  // The recall can still be refused after the dialog has opened. The reason then takes the place
  // of the outcome, and the caller shows either one in the same tip.
  const result = WorldRealtimeCombatService.recallTask(taskId);
  if (!result.ok) return result.reason;
  const { returnedImmediately, returnMonths } = result.value;
  const outcome = returnedImmediately
    ? '队伍已停止任务并返回宗门，本次任务无报酬'
    : `召回命令已下达，队伍约需 ${returnMonths} 月返宗`;
  return outcome + describeReturningCargo(result.value);
}

function confirmRecall(panel: GameNode, { id, title, status }: ActiveTaskEntry): void {
  openRecallDialog({
    owner: panel,
    title: '确认召回队伍',
    subject: title,
    body: RECALL_EFFECTS[status] ?? '队伍将立即停止当前任务，从所在地启程返宗。',
    warning: '本次任务视为放弃，不会获得任何报酬。',
    note: '成员返抵宗门前仍处于任务中，无法另行派遣。',
    cancelLabel: '暂不召回',
    confirmLabel: '确认召回',
    onConfirm: () => resultTip(panel, recall(id)),
  });
}

/**
 * With 4 attached members and 3 retreats, 1 of them recalled, the line holds three names, 等4人,
 * 2人重伤返程 and 1人单独返程. The total covers attached members only, so the retreats are not counted in
 * it.
 */
function describeTeam({ id }: ActiveTaskEntry, members: readonly DiscipleRecord[]): string {
  const retreats = TaskRepository.listDetachedRetreats().filter(({ sourceTaskId }) => sourceTaskId === id);
  const recalled = retreats.filter(({ kind }) => kind === 'recalled').length;
  // Every retreat that is not recalled counts as wounded, so a further kind would land here too.
  const wounded = retreats.length - recalled;
  const names = members
    .slice(0, retreats.length > 0 ? MAX_NAMES_WITH_RETREATS : MAX_MEMBERS_SHOWN)
    .map(({ name }) => name);
  // Compares with the names really listed: without retreats, 5 members fit and need no total,
  // while 6 give five names and 等6人.
  const total = members.length > names.length ? `等${members.length}人` : '';
  return [
    `成员：${names.join('、') || '无可战成员'}${total}`,
    wounded > 0 && `${wounded}人重伤返程`,
    recalled > 0 && `${recalled}人单独返程`,
  ]
    .filter(Boolean)
    .join('　·　');
}

function buildTeam(parent: GameNode, task: ActiveTaskEntry): void {
  const members = TaskDispatchService.listAttachedMembers(task);
  const portraits = members
    .slice(0, MAX_MEMBERS_SHOWN)
    .map(member => (slot: GameNode) => memberPortrait(slot, member, PORTRAIT_SIZE));
  row(parent, { gap: 14 }, [
    members.length > 0 && (slot => row(slot, { gap: -PORTRAIT_OVERLAP }, portraits)),
    grow(slot =>
      text(slot, describeTeam(task, members), { style: 'detail', wrap: true, height: slot.height }),
    ),
  ]);
}

/**
 * The order decides. A recalled team is grey whatever else holds, and a working team in combat is
 * cinnabar rather than jade.
 */
function getStatusColor(task: ActiveTaskEntry): Color {
  if (isTaskRecalled(task)) return palette.inkSoft;
  if (isInCombat(task)) return palette.cinnabar;
  return task.status === 'working' ? palette.jade : palette.accent;
}

/** Null for a team whose work has no planned end. */
function getProgress(task: ActiveTaskEntry): number | null {
  // A recalled team has left its planned schedule, so its bar follows the map instead of the
  // months.
  if (isTaskRecalled(task)) return TaskDispatchService.getTaskMapProgress(task);
  if (isKind(task, 'garrison') || isStayOpen(task)) return null;
  // Remaining months are whole numbers, so the bar moves in monthly steps: with 4 of 6 months
  // left, it is given 2 out of 6.
  return getLegShare(task.durationMonths - getRemainingMonths(task), task.durationMonths);
}

function buildFooter(parent: GameNode, panel: GameNode, task: ActiveTaskEntry): void {
  const progress = getProgress(task);
  const recallStyle = { name: 'RecallButton', kind: 'plain', width: 168, size: 27 } as const;
  // The bar is left out only on null; a progress of 0 still draws an empty one. The button appears
  // only when there is no reason against a recall.
  row(parent, { gap: 20 }, [
    grow(slot =>
      column(slot, { align: 'start', justify: 'center', gap: 8 }, [
        progress !== null &&
          (slot => progressBar(slot, progress, { height: BAR_HEIGHT, color: getStatusColor(task) })),
        slot => text(slot, getActiveNote(task), { style: 'caption', wrap: true }),
      ]),
    ),
    TaskDispatchService.getRecallUnavailableReason(task) === null &&
      (slot => button(slot, '召回队伍', () => confirmRecall(panel, task), recallStyle)),
  ]);
}

export function describeActiveTaskCard(panel: GameNode, task: ActiveTaskEntry): TaskCard {
  // The task's own combat result comes first, and an encounter's result is used only without one.
  // Any outcome other than victory is coloured as a loss.
  const report = task.combatResult ?? task.routineEncounter?.result;
  return {
    name: `ActiveTaskCard_${task.id}`,
    emblem: slot => taskEmblem(slot, getSectTaskPrototype(task.prototypeId)),
    title: task.title,
    subtitles: [`地点：${getTaskPlaceName(task)}`],
    tag: { text: getActiveStatusText(task), color: getStatusColor(task) },
    body: [
      fixed(TEAM_HEIGHT, slot => buildTeam(slot, task)),
      !!report && {
        text: `战报：${report.summary}`,
        style: 'caption',
        color: report.outcome === 'victory' ? palette.accent : palette.cinnabar,
      },
      fixed(BUTTON_HEIGHT, slot => buildFooter(slot, panel, task)),
    ],
  };
}
