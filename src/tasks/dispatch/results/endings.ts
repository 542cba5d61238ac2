/*
 * Closes commissions in three ways: settled with pay, finished after a recall without pay, or
 * ended because nobody is left. The deserted case does no closing of its own; it marks the task
 * and hands it to one of the other two. Each closing takes the entry out of the active list first,
 * then unloads cargo and adjusts the publisher's favour, and frees the members before unused
 * combat groups are cleaned up.
 */
import { formatNumber } from '../../../base/formatNumber';
import { RecordRepository } from '../../../core/log/RecordRepository';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { isFallen } from '../../../members/membership';
import { bringHome } from '../../../members/whereabouts';
import { getSectTaskPrototype } from '../../catalog/SectTaskCatalog';
import { isActiveGarrison } from '../../kinds/garrisons';
import { getTaskKind } from '../../kinds/getTaskKind';
import type { ReturnedCargo, TaskToast } from '../../kinds/TaskKind';
import { type ActiveTaskEntry, getTaskPlaceName, hasTaskFailed, isTaskRecalled } from '../../TaskEntry';
import { TaskRefreshService } from '../../TaskRefreshService';
import { TaskRepository } from '../../TaskRepository';
import { rejoinBranch } from '../branches/branchTeams';
import { listAttachedMembers, listOriginalTeam } from '../team';
import { getReturnRoutine } from './isUnattended';
import {
  changePublisherFavor,
  formatItemReward,
  formatRewardExtras,
  grantFrozenRewards,
  type TaskPay,
} from './rewards';

const NO_PAY: TaskPay = { lingShi: 0, prestige: 0 };

function describePay(task: ActiveTaskEntry, pay: TaskPay): TaskToast {
  const isPaid = pay.lingShi > 0 || pay.prestige > 0;
  // Parts that don't apply are empty or undefined and drop out when the text is joined.
  const parts = [
    `${hasTaskFailed(task) ? '任务失败' : '任务完成'}：${task.title}`,
    isPaid ? `灵石 +${formatNumber(pay.lingShi)}，声望 +${formatNumber(pay.prestige)}` : '未获得基础报酬',
    pay.recipeRewardName && `另获《${pay.recipeRewardName}》`,
    pay.itemRewardName && `战利品：${formatItemReward(pay)}`,
  ];
  return { text: parts.filter(Boolean).join('，'), isHighlighted: !isPaid };
}

/**
 * Picks the closing message. Failure with nobody left comes first, then the kind's own homecoming
 * text or the pay. What remains is a team that did its work but was lost on the way home, whose
 * trade proceeds are mentioned if they had been delivered.
 */
function describeEnd(task: ActiveTaskEntry, pay: TaskPay, cargo: ReturnedCargo): TaskToast {
  const homecoming = getTaskKind(task).describeHomecoming?.(task, cargo);
  const isLost = task.teamLostAtMonth !== undefined;
  const isWipedOut = isLost || (homecoming && listAttachedMembers(task).length === 0);
  if (isWipedOut && hasTaskFailed(task)) {
    return { text: `任务失败：${task.title}，队伍已无人可继续行动`, isHighlighted: true };
  }
  if (!isLost) return homecoming ?? describePay(task, pay);
  const goods = task.merchantSpotTradeDeliveredAtMonth === undefined ? '' : '，交易所得已送抵宗门';
  return { text: `任务完成：${task.title}，队伍陨落于归途${goods}`, isHighlighted: true };
}

function logLostTeam(task: ActiveTaskEntry): void {
  // One living member of the original team, such as somebody sent home earlier, is enough for
  // 'scattered'.
  const fate = listOriginalTeam(task).every(isFallen) ? 'fallen' : 'scattered';
  RecordRepository.addMajor('affair', 'team_lost', [task.title, fate]);
}

/** Ends a commission that is claimable: pays it, takes in what the team carries and frees the members. */
export function settleCompletedTask(task: ActiveTaskEntry): void {
  // Pay, cargo and favour all hang on this answer, so an entry that the repository won't complete
  // pays nothing.
  if (!TaskRepository.completeActiveTask(task.id)) return;
  const kind = getTaskKind(task);
  const prototype = getSectTaskPrototype(task.prototypeId);
  const result = task.combatResult ?? task.routineEncounter?.result;
  // A lost team gets 0 whatever its fight brought. Otherwise a result with 0.5 passes on 0.5, and
  // a commission without a fight counts as 1.
  const multiplier = task.teamLostAtMonth === undefined ? (result?.rewardMultiplier ?? 1) : 0;
  const pay = kind.pay && prototype ? grantFrozenRewards(prototype, task, multiplier) : NO_PAY;
  const cargo = kind.unload?.(task, 'settled') ?? {};
  // The message and the check for a lost team look at who is still attached, so both must come
  // before bringHome releases the members.
  const { text, isHighlighted } = describeEnd(task, pay, cargo);
  const hasFailed = hasTaskFailed(task) || task.teamLostAtMonth !== undefined;
  if (hasFailed && listAttachedMembers(task).length === 0) logLostTeam(task);
  // Favour follows the work alone. A team lost on its way home after success still pleases the
  // publisher, though the log and the toast treat it as a failure.
  changePublisherFavor(task, !hasTaskFailed(task));
  bringHome(listAttachedMembers(task));
  if (kind.pay === 'logged') {
    const args = [task.title, pay.lingShi, pay.prestige, formatRewardExtras(pay)];
    RecordRepository.addRecent('affair', 'task_reward_granted', args);
  }
  TaskRefreshService.cleanupUnreferencedTaskCombatGroups();
  ToastCenter.show(text, isHighlighted, {
    topic: task.id,
    routine: hasFailed ? undefined : getReturnRoutine(task),
  });
}

/** Ends a recalled commission without pay. Returns the message about it. */
export function finishRecalledTask(task: ActiveTaskEntry): string {
  TaskRepository.removeRecalledActiveTask(task.id);
  changePublisherFavor(task, false);
  const { gift, offer, order } = getTaskKind(task).unload?.(task, 'recalled') ?? {};
  const branchName = rejoinBranch(task);
  // Members of a branch team are left to rejoinBranch; the others go home to the sect.
  if (!branchName) bringHome(listAttachedMembers(task));
  TaskRefreshService.cleanupUnreferencedTaskCombatGroups();
  const parts = [
    `召回完成：${task.title}队伍已返回${branchName ?? '宗门'}，本次任务无报酬`,
    gift && '未交付的礼金已退回宗门账册',
    offer && '未交付的交涉灵石已退回宗门账册',
    order && '现货货单中的灵石或货物已退回',
  ];
  return parts.filter(Boolean).join('，');
}

/** Ends a commission that has nobody left on it. A garrison or a recalled team just disappears; other work has failed. */
export function endDesertedTask(task: ActiveTaskEntry): void {
  const now = GameTimeService.totalMonths;
  // The kind is told first, with the same flag that recall passes for a team that is home at once.
  getTaskKind(task).callOff?.(task, true);
  if (isActiveGarrison(task) || isTaskRecalled(task)) {
    // If some of the original team live on elsewhere, the commission goes without a record of a
    // lost team.
    if (listOriginalTeam(task).every(isFallen)) {
      logLostTeam(task);
      // The deaths have been told by themselves, but not that the land is left without a guard.
      if (isActiveGarrison(task))
        ToastCenter.show(`${getTaskPlaceName(task)}驻守队伍全员陨落，已无人驻守`, true);
    }
    // An earlier recall month is kept. A garrison that was never recalled gets one now, as it is
    // removed by the same path.
    task.recalledAtMonth ??= now;
    finishRecalledTask(task);
    return;
  }
  // Set before settling, because this month brings the multiplier down to 0 and selects the
  // wording for a lost team.
  task.teamLostAtMonth = now;
  task.status = 'claimable';
  rejoinBranch(task);
  settleCompletedTask(task);
}
