/*
 * Puts the figures of an attempt into the words and factor sheets that the player reads. Before an
 * attempt, the functions take a member and a pill id, or null for no pill, and ask
 * BreakthroughService for rates and penalties. After it, they read a finished BreakthroughResult,
 * whose disciple has already been changed by the attempt. No state is kept here, so a caller that
 * changes the pill has to build the texts again.
 */
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { BREAKTHROUGH_PILLS } from '../../growth/cultivation/BreakthroughPillTable';
import { type BreakthroughResult, BreakthroughService } from '../../growth/cultivation/BreakthroughService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getRealmName } from '../../members/DiscipleTypes';
import { palette } from '../../ui';
import type { FactorRow, FactorSheet } from '../breakdowns/FactorSheet';
import { describeRest } from '../residence/restCourse';

/** From this many major realms between target and ceiling, the base rate rises no further. */
const WIDEST_REALM_MARGIN = 3;

/** The word for an attempt that starts from this realm. */
export function getAttemptKind(realm: number): string {
  return BreakthroughService.isTribulationGate(realm) ? '渡劫' : '突破';
}

/**
 * A pill without a gate fits any realm, and one with a gate fits only the step into that realm.
 * For a member in realm 8, a pill with gate 9 passes and one with gate 8 does not. Stock plays no
 * part here.
 */
export function listBreakthroughPills(realm: number): string[] {
  return [...BREAKTHROUGH_PILLS]
    .filter(([, { gateTargetRealm }]) => gateTargetRealm === null || gateTargetRealm === realm + 1)
    .map(([pillId]) => pillId);
}

/** Names the pill in store that helps most; null where none raises the rate. It doesn't depend on the chosen pill. */
export function describePillsInStore(member: DiscipleRecord): string | null {
  const pills = listBreakthroughPills(member.realm).filter(pillId => InventoryRepository.has(pillId));
  // This return also protects the reduce below, which has no start value and would throw on an
  // empty list.
  if (pills.length === 0) return `适用突破丹库存不足，可直接${getAttemptKind(member.realm)}`;
  const rateWith = (pillId: string) => BreakthroughService.getSuccessRate(member, pillId);
  // The strict comparison keeps the earlier pill on a tie: with rates of 60, 65 and 65 the second
  // pill wins.
  const best = pills.reduce((one, other) => (rateWith(other) > rateWith(one) ? other : one));
  // The best pill is compared with taking none, so a pill that leaves the rate equal is not
  // recommended.
  if (rateWith(best) <= BreakthroughService.getSuccessRate(member)) return null;
  return `库中有${getItemDefinition(best)!.name}，服用后成功率为 ${rateWith(best)}%`;
}

/**
 * Never negative: a lifespan of 100 at age 103 gives 0.
 */
function getYearsLeft({ lifespan, age }: DiscipleRecord): number {
  return Math.max(0, lifespan - age);
}

/**
 * The first and last lines are there for every attempt; the lines on lifespan come between them
 * only at a tribulation gate.
 */
export function describeFailureCost(member: DiscipleRecord, pillId: string | null): string[] {
  const penalty = BreakthroughService.getFailurePenalty(member, pillId);
  const injury = penalty.injuredMonths > 0 ? `伤势静养 ${penalty.injuredMonths} 个月` : '不受伤';
  const lines = [`失败：修为保留 ${penalty.keepCultivationPercent}%；${injury}`];
  if (BreakthroughService.isTribulationGate(member.realm)) {
    const outlook = penalty.willExhaustLifespan
      ? '：失败将寿尽！自动渡劫暂停'
      : '；不足承受一次失败时暂停自动渡劫';
    // The loss itself comes from the service, but the rule in brackets is fixed text and has to be
    // changed by hand along with the service.
    lines.push(
      `永久损寿 ${penalty.lifespanLoss} 年（50年起，每个大境界递增50年）`,
      '丹药不免除损寿；读档、升阶不返还累计损耗',
      `剩余寿元 ${getYearsLeft(member)} 年${outlook}`,
    );
  }
  return [...lines, pillId ? '确认后消耗 1 颗丹药；丹毒满值可能延长静养' : '本次不消耗丹药'];
}

/**
 * Does not check that a failure would be fatal, yet says so outright. Call it only where the
 * penalty has willExhaustLifespan set.
 */
export function describeFatalRisk(member: DiscipleRecord, pillId: string | null): FactorSheet {
  return {
    title: '渡劫失败将寿尽',
    rows: [
      { name: '成员', value: member.name },
      { name: '剩余寿元', value: `${getYearsLeft(member)} 年` },
      {
        name: '失败损寿',
        value: `${BreakthroughService.getFailurePenalty(member, pillId).lifespanLoss} 年`,
        detail: '本次失败将寿元耗尽并陨落；自动渡劫已暂停。',
        color: palette.cinnabar,
      },
    ],
    total: { name: '最终成功率', value: `${BreakthroughService.getSuccessRate(member, pillId)}%` },
    note: '可取消并先服延寿丹；继续即承担失败寿尽风险。',
  };
}

/**
 * Margins of 1 and 2 are named exactly, 3 and more share one wording, and zero or less reads as
 * the same realm.
 */
function describeRealmMargin(margin: number): string {
  if (margin >= WIDEST_REALM_MARGIN) return `高出目标大境界 ${WIDEST_REALM_MARGIN} 档以上`;
  return margin > 0 ? `高出目标大境界 ${margin} 档` : '与目标大境界同档';
}

export function describeSuccessRate(member: DiscipleRecord, pillId: string | null): FactorSheet {
  const rate = BreakthroughService.getSuccessRateBreakdown(member, pillId);
  const { pillDaoHeartBonus, rawRate } = rate;
  const pill = getItemDefinition(pillId);
  // A pill that strengthens the dao heart shows points in its own row instead of a percentage, and
  // the same points appear in the detail of the row above.
  const rows: FactorRow[] = [
    {
      name: '境界上限基础',
      value: `${rate.baseRate}%`,
      detail: `目标：${getRealmName(member.realm + 1)}；当前实际境界上限${describeRealmMargin(rate.realmMargin)}。`,
    },
    {
      name: '道心加成',
      value: `+${rate.daoHeartBonus}%`,
      detail: `道心 ${rate.daoHeart}${pillDaoHeartBonus > 0 ? ` + 丹药 ${pillDaoHeartBonus}` : ''}；每满 10 点道心加 2%。`,
    },
    {
      name: '辅助丹药',
      value: pillDaoHeartBonus > 0 ? `道心 +${pillDaoHeartBonus}` : `+${rate.pillSuccessBonus}%`,
      detail: pill ? `本次选择：${pill.name}。` : '本次不使用辅助丹药。',
    },
  ];
  if (BreakthroughService.isTribulationGate(member.realm)) {
    rows.push({
      name: '灵根风险',
      value: `-${rate.tribulationRiskPenalty}%`,
      detail: `当前有效风险 ${rate.spiritRootRisk}；渡劫时每 5 点风险约降低 1 个成功率百分点，最多降低 20%。`,
      color: palette.cinnabar,
    });
  }
  // The total is the capped rate and the note gives the sum before the cap, so the rows can add up
  // to more than the total.
  return {
    title: `${getAttemptKind(member.realm)}成功率构成`,
    rows,
    total: { name: '最终成功率', value: `${rate.finalRate}%` },
    note: rate.cappedAt95
      ? `计算合计 ${rawRate}%，已受成功率上限限制为 95%。`
      : `计算合计 ${rawRate}%；成功率最高为 95%。`,
  };
}

export function describeOutcome({ disciple, succeeded, failurePenalty }: BreakthroughResult): string {
  if (succeeded) return `已至${getRealmName(disciple.realm)}`;
  return failurePenalty?.willExhaustLifespan ? '寿元耗尽，已陨落' : '未能晋阶';
}

function listConsequences(result: BreakthroughResult): FactorRow[] {
  const { disciple, failurePenalty, previousLifespan, lifespanAfter } = result;
  // A missing penalty is taken as success, which leaves just the change of lifespan to report.
  if (!failurePenalty) return [{ name: '寿元', value: `${previousLifespan} → ${disciple.lifespan}` }];
  const { keepCultivationPercent, injuredMonths, lifespanLoss, willExhaustLifespan } = failurePenalty;
  const rows: FactorRow[] = [
    { name: '修为保留', value: `${keepCultivationPercent}%` },
    { name: '伤势静养', value: willExhaustLifespan ? '已陨落' : `${injuredMonths} 个月` },
  ];
  if (lifespanLoss > 0) {
    const detail = `寿元上限：${previousLifespan} → ${lifespanAfter} 年；累计损耗不会因升阶或读档返还。`;
    rows.push({ name: '永久损寿', value: `${lifespanLoss} 年`, detail, color: palette.cinnabar });
  }
  return rows;
}

export function describeBreakthroughResult(result: BreakthroughResult): FactorSheet {
  const { disciple, succeeded } = result;
  // After a success the member already stands in the new realm, so one is taken off to find where
  // the attempt began. Reaching realm 9 is worded as an attempt from realm 8; after a failure the
  // realm is used as it is.
  const kind = getAttemptKind(succeeded ? disciple.realm - 1 : disciple.realm);
  return {
    title: `${kind}${succeeded ? '成功' : '失败'}`,
    rows: [
      { name: '成员', value: disciple.name },
      { name: '成功率', value: `${Math.round(result.rate)}%` },
      {
        name: '本次结果',
        value: describeOutcome(result),
        color: succeeded ? palette.jade : palette.cinnabar,
      },
      ...listConsequences(result),
    ],
    total: { name: '掷点', value: String(Math.round(result.roll)) },
    note: succeeded
      ? `${kind}已完成，${describeRest(disciple) ?? '成员将继续修炼。'}`
      : '失败结果已写入记录，请留意成员状态与修为。',
  };
}
