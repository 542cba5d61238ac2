/*
 * Turns a member's cultivation speed into signed percentage rows, a total and a note. The factor
 * terms are added to a base of 100, and the adjustment terms then lead from that sum to the speed
 * that CultivationService reports. Both lists are formatted in one pass, because the rounding of a
 * row depends on the rows before it. A member who cannot cultivate gets one adjustment that
 * cancels the whole sum, and the same check supplies the matching 0% total.
 */
import { roundTo } from '../../base/rounding';
import { formatShortDuration } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { CultivationService } from '../../growth/cultivation/CultivationService';
import { isHeldAtCeiling } from '../../growth/cultivation/isHeldAtCeiling';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import { isPregnant } from '../../growth/kinship/KinshipRules';
import { DEFAULT_ENVIRONMENT_AURA, MIN_SPEED_PERCENT } from '../../members/cultivation/CultivationMath';
import { getSpiritRootById } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { DiscipleStatus } from '../../members/DiscipleTypes';
import { isResting } from '../../members/memberRest';
import { resolveActiveGongfaState } from '../../members/stats/DiscipleEffectiveStats';
import { getTalentSpeedEntries } from '../../members/talents/TalentEffectService';
import { isSwitchingGongfa } from '../../members/techniques/GongfaAssignment';
import { palette } from '../../ui/palette';
import type { FactorRow, FactorSheet } from './FactorSheet';

const BASE_PERCENT = 100;

/** One summand of the speed, in percentage points. */
interface Term {
  name: string;
  /**
   * Signed: a negative value is a loss and is shown in red.
   */
  percent: number;
  /** How long a temporary bonus still lasts. */
  remaining?: string;
}

/** The activities that cost a share of the speed. */
const OCCUPATIONS: Partial<Record<DiscipleStatus, { row: string; reason: string; note: string }>> = {
  out: {
    row: '外出修行（任务期间）',
    reason: '外出任务；',
    note: '外出任务不享受宗门地块灵气；环境灵气相关天赋也不会生效。功法不影响修炼速度。',
  },
  alchemy: { row: '炼丹修行（炼丹期间）', reason: '炼丹中；', note: '炼丹期间修炼速度降低40%。' },
  crafting: { row: '炼器修行（炼器期间）', reason: '炼器中；', note: '炼器期间修炼速度降低40%。' },
};

/** What keeps the member from cultivating at all. */
function findStandstill(member: DiscipleRecord): { row: string; total: string } | null {
  // The first match wins, so a member who is injured while switching gongfa is shown as injured.
  // Row and total come as a pair, so that the rows and the total below them give the same reason.
  const journey = DiscipleTrainingService.getJourney(member.id);
  if (journey?.phase === 'fighting') {
    return { row: '历练交战（无法修炼）', total: '0%（历练交战中，无法修炼）' };
  }
  // Resting counts here only during a journey. Without one, only the injured status brings this
  // row.
  if (member.status === 'injured' || (journey && isResting(member))) {
    return { row: '受伤静养（无法修炼）', total: '0%（受伤静养中，无法修炼）' };
  }
  if (isSwitchingGongfa(member)) {
    return {
      row: `转修内功（剩余 ${member.gongfaSwitchMonthsLeft} 月）`,
      total: '0%（转修期间，修为暂停增长）',
    };
  }
  if (!isHeldAtCeiling(member)) return null;
  return { row: '瓶颈衰减（已达上限，修为封顶）', total: '0%（已达上限，修为不再增长）' };
}

/**
 * The first factors and the talents are listed even at 0%, while the optional ones appear only
 * when they change the speed. The base of 100 is not among them; getSpeedBreakdown adds it.
 */
function listFactorTerms(member: DiscipleRecord): Term[] {
  const factors = CultivationService.computeSpeedFactors(member);
  const root = getSpiritRootById(member.spiritRootId);
  const isOut = member.status === 'out';
  // A member who is out gets the default aura instead of the sect's. The talent entries below are
  // computed from the same value, so they must not read the sect's aura on their own.
  const aura = isOut ? DEFAULT_ENVIRONMENT_AURA : CultivationService.getEnvironmentAura();
  // The record stores the month in which the pill ends, so an end at month 130 seen in month 127
  // leaves 3. A missing or past end gives 0.
  const pillMonths = Math.max(0, (member.cultivationPillUntilMonth ?? 0) - GameTimeService.totalMonths);
  const boostMonths = CultivationService.getSectCultivationBoostRemainingMonths();
  const optionalTerms = [
    { name: '灵石供养', percent: factors.stone },
    { name: '修炼丹加成', percent: factors.pill, remaining: `${pillMonths}月` },
    { name: '宗门门风加成', percent: factors.policy },
    {
      name: '宗门道韵加成',
      percent: factors.sectBlessing,
      remaining: formatShortDuration(boostMonths),
    },
    { name: '瓶颈衰减（修行日渐艰难）', percent: factors.bottleneck },
  ];
  return [
    {
      name: `灵根加成（${root?.name ?? '未知灵根'} · 修炼 ${root?.cultivation ?? '--'}）`,
      percent: factors.root,
    },
    { name: `天资加成（天资 ${member.insight}）`, percent: factors.insight },
    {
      name: isOut ? '环境加成（外出任务，不享受宗门灵气）' : `环境加成（宗门地块灵气 ${aura}）`,
      percent: factors.environment,
    },
    ...getTalentSpeedEntries(member, aura).map(({ name, value }) => ({ name, percent: value })),
    { name: '职位加成', percent: factors.position },
    ...optionalTerms.filter(({ percent }) => percent !== 0),
  ];
}

/** What becomes of the sum of the factors: the minimum, the occupation, a formation and a pregnancy, in this order. */
function listAdjustmentTerms(member: DiscipleRecord, sum: number): Term[] {
  // A sum of 150 gets a single row of -150, which brings the running total to 0.
  const standstill = findStandstill(member);
  if (standstill) return [{ name: standstill.row, percent: -sum }];

  const speed = CultivationService.computeSpeedPercent(member);
  const beforePregnancy = CultivationService.computeSpeedPercentBeforePregnancyPenalty(member);
  // The formation is a summand of its own on top of the occupation's share, so it must be known
  // before that share can be worked out.
  const formation = beforePregnancy > 0 ? CultivationService.getApplicableSpiritGatherPercent(member) : 0;
  const raised = Math.max(MIN_SPEED_PERCENT, sum);
  const occupation = OCCUPATIONS[member.status];
  const terms: Term[] = [];
  if (raised > sum) terms.push({ name: `速度保底（不低于${MIN_SPEED_PERCENT}%）`, percent: raised - sum });
  // The cost of the occupation is what remains between the known speeds. With 150 raised, a
  // formation of 20 and 110 before pregnancy, it is 110 - 20 - 150 = -60, which is 40% of 150.
  if (occupation) terms.push({ name: occupation.row, percent: beforePregnancy - formation - raised });
  if (formation > 0) {
    const name = member.status === 'out' ? '固定聚灵阵（驻守地）' : '固定聚灵阵（宗门所在地）';
    terms.push({ name, percent: formation });
  }
  // Comes last because it is taken from everything above, the formation included: a fall from 110
  // to 55 is a row of -55.
  if (isPregnant(member) && beforePregnancy > 0) {
    terms.push({ name: '孕期调养（整体速度×50%）', percent: speed - beforePregnancy });
  }
  return terms;
}

/** Rounds the running sum instead of each term, so that the whole percentages shown add up to the total shown. */
function toRows(terms: readonly Term[]): FactorRow[] {
  // Terms of 0.4, 0.4 and 0.4 run to 0.4, 0.8 and 1.2, so the rows show 0, 1 and 0 and add up to
  // the rounded 1. Starting at 0 rather than 100 changes nothing, as the base is a whole number.
  let sum = 0;
  return terms.map(({ name, percent, remaining }) => {
    const before = Math.round(sum);
    sum = roundTo(sum + percent, 1);
    const shown = Math.round(sum) - before;
    return {
      name,
      value: `${shown < 0 ? '' : '+'}${shown}%${remaining ? `（剩余${remaining}）` : ''}`,
      color: shown > 0 ? palette.jade : shown < 0 ? palette.cinnabar : palette.inkSoft,
    };
  });
}

/**
 * The speed is asked from the service, not added up from the rows. 90 is shown as 90% and as 0.9
 * points a month.
 */
function describeTotal(member: DiscipleRecord): string {
  const standstill = findStandstill(member);
  if (standstill) return standstill.total;
  const speed = CultivationService.computeSpeedPercent(member);
  const reasons = `${OCCUPATIONS[member.status]?.reason ?? ''}${isPregnant(member) ? '怀孕中；' : ''}`;
  return `${Math.round(speed)}%（${reasons}每月约 ${(speed / 100).toFixed(1)} 修为点）`;
}

/**
 * A switch of gongfa hides every other note. A pregnant member at alchemy or crafting gets both
 * sentences, but one who is out gets only the note about being out.
 */
function getNote(member: DiscipleRecord): string {
  if (isSwitchingGongfa(member)) {
    const keepsBonuses = resolveActiveGongfaState(member) !== null;
    return `转修无法取消或改换目标${keepsBonuses ? '；完成前继续享受原功法的全部属性加成' : ''}。`;
  }
  const note = OCCUPATIONS[member.status]?.note;
  if (member.status === 'out' || !isPregnant(member)) {
    return note ?? '修炼丹只保留当前生效的一种；功法不影响修炼速度';
  }
  return note ? `${note}怀孕期间再对最终总速度降低50%。` : '怀孕期间对全部加成结算后的最终总速度降低50%。';
}

/** Explains the member's cultivation speed in rows that add up to it. */
export function getSpeedBreakdown(member: DiscipleRecord): FactorSheet {
  const factors = listFactorTerms(member);
  // This unrounded sum, base included, is what the minimum and the occupation are applied to.
  const sum = factors.reduce((total, { percent }) => total + percent, BASE_PERCENT);
  return {
    title: '修炼速度构成',
    rows: [
      { name: '基础速度', value: `${BASE_PERCENT}%` },
      ...toRows([...factors, ...listAdjustmentTerms(member, sum)]),
    ],
    total: { name: '合计', value: describeTotal(member) },
    note: getNote(member),
  };
}
