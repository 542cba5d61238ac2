/*
 * Takes a recall from the button's caption to the reported result, for a whole team or for one
 * member of it. `ask` looks the task up, answers what can't be recalled with a toast, and
 * otherwise opens a dialog whose confirm button gives the order. A whole team in a secret realm
 * then goes through `leaveSecretRealm` and gets a second dialog; other recalls go through `commit`
 * and get a toast. The question may stand open for a while, so both look the task up again by id
 * before they act.
 */
import { type ActionResult, refuse } from '../../../base/ActionResult';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import type { Popup } from '../../../ui';
import type { RecallOutcome } from '../../dispatch/recall';
import { isAttached } from '../../dispatch/team';
import { TaskDispatchService } from '../../TaskDispatchService';
import { type ActiveTaskEntry, isTaskRecalled } from '../../TaskEntry';
import { TaskRepository } from '../../TaskRepository';
import { WorldRealtimeCombatService } from '../../WorldRealtimeCombatService';
import { describeReturningCargo, openRecallDialog, type RecallQuestion } from '../recallDialog';

type Sheet = Pick<RecallQuestion, 'title' | 'body' | 'warning'>;

const NO_DISPATCH_UNTIL_HOME = '返抵宗门前，成员无法另行派遣。';

/** A team that is down to one member is recalled whole. */
function findLoneLeaver(task: ActiveTaskEntry, member?: DiscipleRecord): DiscipleRecord | undefined {
  // The count is taken anew at each call. With two attached the member leaves alone; with one the
  // result is undefined, and callers treat the request as one for the whole team.
  return TaskDispatchService.getAttachedMemberCount(task.id) > 1 ? member : undefined;
}

/** The caption of the button that recalls the team, or one member of it. */
export function getRecallLabel(task: ActiveTaskEntry, member?: DiscipleRecord): string {
  const isFighting = task.status === 'fighting';
  if (findLoneLeaver(task, member)) return isFighting ? '单独撤离' : '单独召回';
  // These two states are captioned only for the team's own button. The last member's button skips
  // them and falls through to the whole-team caption.
  if (!member && (isTaskRecalled(task) || task.status === 'returning')) return '返程中';
  if (!member && task.status === 'claimable') return '已返宗';
  return isFighting ? '撤离战场' : '召回队伍';
}

export function getRecallRefusal(task: ActiveTaskEntry, member?: DiscipleRecord): string | null {
  const reason = TaskDispatchService.getRecallUnavailableReason(task);
  // An obstacle of the task itself comes first and holds for a member too. Without a member it is
  // the whole answer, and null means that the recall may go ahead.
  if (reason || !member) return reason;
  const isDowned = WorldRealtimeCombatService.getPlayerCombatantStatus(task.id, member.id)?.downed;
  return isDowned || !isAttached(task, member) ? '该成员已经离开队伍' : null;
}

function describeQuestion(task: ActiveTaskEntry, leaver?: DiscipleRecord): RecallQuestion {
  const isFighting = task.status === 'fighting';
  const verb = isFighting ? '撤离' : '召回';
  const cancelLabel = `暂不${verb}`;
  const warning = isFighting
    ? '已发生的伤亡、气血与丹符消耗不会回退。'
    : `返宗前${leaver ? '该' : ''}成员仍不可重新派遣。`;
  if (leaver) {
    const title = isFighting ? `确认让${leaver.name}单独撤离` : `确认单独召回${leaver.name}`;
    const body = `${leaver.name}将立即脱离小队并独自返宗，其余成员继续执行任务。`;
    return { title, body, warning, cancelLabel, confirmLabel: `确认${verb}` };
  }
  const order = getRecallLabel(task);
  const title = `确认${order}`;
  if (!task.secretRealmId) {
    const body = '整支队伍将立即放弃当前任务，并从当前位置返宗。';
    return { title, body, warning, cancelLabel, confirmLabel: order };
  }
  return {
    title,
    body: '确认召回后，将退出本轮秘境。\n本轮不能再次派遣，也不再获得属性提升。',
    warning: `队伍从当前位置返宗，需要实际行程时间。\n${NO_DISPATCH_UNTIL_HOME}`,
    cancelLabel,
    confirmLabel: '确认召回',
  };
}

function describeTiming({ returnedImmediately, returnMonths }: RecallOutcome): string {
  // Rounds up to whole months and never announces less than one: 0.2 gives 1, 2.3 gives 3.
  return returnedImmediately ? '已返回宗门' : `预计${Math.max(1, Math.ceil(returnMonths))}个月返宗`;
}

/** Null stands for a recall that threw. */
function describeRealmOutcome(result: ActionResult<RecallOutcome> | null): Sheet {
  if (!result) {
    const warning = '请返回查看当前队伍状态，再决定是否重试。';
    return { title: '召回未完成', body: '处理召回时发生异常。', warning };
  }
  if (!result.ok) return { title: '暂时无法召回', body: result.reason, warning: '请返回查看当前队伍状态。' };
  const advice = result.value.returnedImmediately ? '' : `\n${NO_DISPATCH_UNTIL_HOME}`;
  return {
    title: '召回命令已下达',
    body: '已退出本轮秘境，不再获得本轮属性提升。',
    warning: `${describeTiming(result.value)}。${advice}`,
  };
}

const REALM_TASK_GONE: Sheet = {
  title: '队伍状态已变化',
  body: '当前任务已经结束，未重复下达召回命令。',
  warning: '请返回查看队伍当前状态。',
};

/** Null when the recall threw. */
function giveOrder(taskId: string, leaver?: DiscipleRecord): ActionResult<RecallOutcome> | null {
  // An exception ends here, so that callers can still run `onOrdered` and tell the player. A
  // refusal is an ordinary result and passes through.
  try {
    return leaver
      ? WorldRealtimeCombatService.recallTaskMember(taskId, leaver.id)
      : WorldRealtimeCombatService.recallTask(taskId);
  } catch (error) {
    console.warn('[WorldTaskTeamStatusPanel] 撤离失败', error);
    return null;
  }
}

/** Asks before a team or one member is recalled, gives the order and reports how it went. */
export class TeamRecall {
  private dialog: Popup | null = null;

  constructor(
    private readonly owner: GameNode,
    private readonly onOrdered: () => void,
  ) {}

  ask(taskId: string, member?: DiscipleRecord): void {
    const task = TaskRepository.getActiveById(taskId);
    const refusal = task ? getRecallRefusal(task, member) : '队伍状态已经变化';
    if (!task || refusal) {
      ToastCenter.show(refusal!, true);
      return;
    }
    const leaver = findLoneLeaver(task, member);
    // The route is picked on confirmation. One member who leaves a realm team takes the ordinary
    // way, as the others carry on with the task.
    const onConfirm = () =>
      task.secretRealmId && !leaver ? this.leaveSecretRealm(taskId) : this.commit(taskId, leaver);
    this.open({ ...describeQuestion(task, leaver), onConfirm });
  }

  close(): void {
    this.dialog?.close();
    this.dialog = null;
  }

  private open(question: RecallQuestion): void {
    // The previous popup goes first, since the field holds only one and a replaced one could no
    // longer be closed from here.
    this.close();
    const pause = () => GameTimeService.acquirePause('TeamRecall');
    this.dialog = openRecallDialog({ ...question, owner: this.owner, pause });
  }

  private commit(taskId: string, member?: DiscipleRecord): void {
    const task = TaskRepository.getActiveById(taskId);
    if (!task) return;
    // Read before the order is given, because the order can change the status and the number of
    // attached members, and the message depends on both.
    const leaver = findLoneLeaver(task, member);
    const order = task.status === 'fighting' ? '撤离命令已下达' : '召回命令已下达';
    const result = giveOrder(taskId, member) ?? refuse('撤离失败，请稍后重试');
    this.onOrdered();
    if (!result.ok) ToastCenter.show(result.reason, true);
    else if (leaver) ToastCenter.show(`${leaver.name}已脱离队伍，${describeTiming(result.value)}`);
    else ToastCenter.show(`${order}，${describeTiming(result.value)}${describeReturningCargo(result.value)}`);
  }

  /** Leaving forfeits the whole opening of the realm, so the outcome stays on the screen until it is acknowledged. */
  private leaveSecretRealm(taskId: string): void {
    const isActive = TaskRepository.getActiveById(taskId) !== null;
    const sheet = isActive ? describeRealmOutcome(giveOrder(taskId)) : REALM_TASK_GONE;
    // Must come before the sheet opens. The panel's refresh hides the panel when its party is
    // gone, and that also calls `close` here, which would take the sheet away at once.
    this.onOrdered();
    this.open({ ...sheet, confirmLabel: '知道了' });
  }
}
