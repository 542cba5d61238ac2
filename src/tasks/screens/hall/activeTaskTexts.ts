/*
 * Words the status and the terms of an active task for its card. Both texts test for a recall
 * first, because a recalled team no longer follows the plan stored in its entry. After that the
 * kind of task, its prototype and its status pick the wording, from the special cases down to the
 * plain commission. Month counts are worked out against the exact game time and rounded up, so a
 * started month counts as a whole one.
 */
import { formatNumber } from '../../../base/formatNumber';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { TIME_TOLERANCE } from '../../../core/time/timePoints';
import { AffairService } from '../../../events/affairs/AffairService';
import { MerchantSpotTradeService } from '../../../events/trade/MerchantSpotTradeService';
import { getWorldLocalNegotiationApproachName } from '../../../expansion/conquest/WorldLocalNegotiationRules';
import { getSectTaskPrototype } from '../../catalog/SectTaskCatalog';
import type { TaskContentType } from '../../catalog/SectTaskPrototype';
import { isKind } from '../../kinds/isKind';
import { type ActiveTaskEntry, isInCombat, isTaskRecalled } from '../../TaskEntry';
import { getRoleName, getWorkLabel } from './Offer';

const STATUS_TEXTS = { travelling: '前往目标', returning: '返程中', claimable: '可领取' } as const;

/**
 * Content types not listed here read 执行中.
 */
const WORK_TEXTS: Partial<Record<TaskContentType, string>> = {
  world_garrison: '驻守中',
  world_diplomacy: '会面中',
  formation_survey: '勘验中',
  dan_residency: '驻留中',
  qi_residency: '驻留中',
  fu_residency: '驻留中',
  zhen_residency: '驻留中',
};

/** The month of work of a combat commission is its fight. */
export function getActiveStatusText(task: ActiveTaskEntry): string {
  const { status, combatMode, prototypeId } = task;
  if (isTaskRecalled(task)) return '已召回·返程中';
  // Past this line only fighting and working remain, which is why STATUS_TEXTS can do without
  // them.
  if (status !== 'fighting' && status !== 'working') return STATUS_TEXTS[status];
  // Only a fight with a combat mode runs by day; a working team that counts as in combat gets the
  // one-month wording.
  if (isInCombat(task)) return status === 'fighting' && combatMode ? '战斗中（按日）' : '战斗中（1月）';
  const prototype = getSectTaskPrototype(prototypeId);
  return (prototype && WORK_TEXTS[prototype.contentType]) ?? '执行中';
}

function describeRecall(task: ActiveTaskEntry): string {
  const { recalledAtMonth = 0, recallStartedAtMonthProgress = 0, recallReturnMonths = 0 } = task;
  // The start of the recall is a whole month plus the share of it already gone. Recalled at 20 +
  // 0.5 with 3 months to go, a team at month 21.75 has used 1.25, and the 1.75 left show as 2.
  const elapsed = GameTimeService.getExactMonth() - (recalledAtMonth + recallStartedAtMonthProgress);
  const months = Math.ceil(Math.max(0, recallReturnMonths - elapsed));
  return `任务已放弃 · 召回返程约 ${months} 月 · 返宗前成员仍不可派遣`;
}

function describeEmbassy(task: ActiveTaskEntry, trip: string): string {
  // A local negotiation is settled before diplomacyAction is looked at. Actions other than the two
  // trades end in the last line as a visit, with or without a gift.
  const { localNegotiationApproach, diplomacyAction } = task;
  if (localNegotiationApproach) {
    const approach = getWorldLocalNegotiationApproachName(localNegotiationApproach);
    return `${approach}当地掌控者 · 接洽1月 · ${trip} · 未被接受的灵石随使者返宗`;
  }
  if (diplomacyAction === 'trade') {
    const { diplomacyTradeItemName: goods = '特色商品', diplomacyTradeSuccessChance: chance = 0 } = task;
    return `贸易协商 · ${goods} · 成功率 ${chance}% · 会面1月 · ${trip}`;
  }
  if (diplomacyAction === 'spot_trade') {
    const { merchantSpotTradeLines: lines = [], merchantSpotTradeTotal: total = 0 } = task;
    // The target stands in for the market when the task names no force.
    const market = task.diplomacyForceId ?? task.targetId;
    const kind = MerchantSpotTradeService.isProductMarket(market) ? '成品购置' : '现货交易';
    const goods = MerchantSpotTradeService.getGoodsLabel(market);
    return `${kind} · ${lines.length}种${goods} · 货值 ${formatNumber(total)} 灵石 · 验货1月 · ${trip}`;
  }
  return `${diplomacyAction === 'gift' ? '携礼拜访' : '正式拜访'} · 会面1月 · ${trip} · 会面前召回可带回礼物`;
}

/** Whether an event decides when the team's work ends. */
export function isStayOpen(task: ActiveTaskEntry): boolean {
  // This holds from departure on, not just during the stay, and ends once the team turns home.
  return isKind(task, 'cave', 'secret_realm') && task.status !== 'returning' && task.status !== 'claimable';
}

/** Until the team is home, as far as that is known. A fight or an event can start the way home at another time. */
export function getRemainingMonths(task: ActiveTaskEntry): number {
  const { status, startMonth, durationMonths, returnStartedAtMonth, returnMonths } = task;
  // Compared with undefined, so that a return begun in month 0 still counts as timed.
  const isTimed = status === 'returning' && returnStartedAtMonth !== undefined;
  // Started in month 10 for 6 months, a team is due at 16. If it turned home at 13.5 with 2 months
  // to walk, it is due at 15.5, so at 13.75 the result is 2 instead of 3.
  const homecoming = isTimed ? returnStartedAtMonth + returnMonths : startMonth + durationMonths;
  // The tolerance keeps a tiny rounding excess over a whole month from being rounded up to one
  // more.
  return Math.ceil(Math.max(0, homecoming - GameTimeService.getExactMonth() - TIME_TOLERANCE));
}

/** The terms of a commission under way, in one line. */
export function getActiveNote(task: ActiveTaskEntry): string {
  if (isTaskRecalled(task)) return describeRecall(task);
  const { status, durationMonths, combatEnemyPower } = task;
  const prototype = getSectTaskPrototype(task.prototypeId);
  const trip = `往返 ${task.outboundMonths + task.returnMonths} 月`;
  const left = `尚余 ${getRemainingMonths(task)} 月`;
  if (isKind(task, 'garrison')) return '长期驻守本宗领地 · 遭到进攻时自动成为守方 · 可随时召回';
  if (isKind(task, 'envoy', 'negotiation')) return describeEmbassy(task, trip);
  // Stands before the fighting check, so a commission with a skill requirement shows its work
  // terms in any status.
  if (prototype?.skillRequirement) {
    const work = getRoleName(prototype.skillRequirement.skill) + getWorkLabel(prototype);
    return `${work} ${task.workMonths} 月 · ${trip} · ${left}`;
  }
  if (status === 'fighting') {
    const enemyPower = task.routineEncounter?.enemyPower ?? combatEnemyPower ?? '未知';
    return `遭遇战：敌方战力 ${enemyPower} · ${task.combatMode ? '按游戏日逐人结算' : '战斗固定 1 月'}`;
  }
  if (isKind(task, 'cave', 'secret_realm')) {
    // While the stay is open the end is unknown, so the event's stage replaces the months left.
    // Without a stage text only the trip remains.
    const stage = isStayOpen(task) ? AffairService.findStageText(task.id) : left;
    return stage ? `${trip} · ${stage}` : trip;
  }
  // An enemy power marks a combat commission, and a power of 0 counts as one too.
  if (combatEnemyPower === undefined) return `${trip} · 总计 ${durationMonths} 月 · ${left}`;
  return status === 'working' ? `目标：${task.targetName} · 战斗固定 1 月` : `战斗 1 月 · ${trip} · ${left}`;
}
