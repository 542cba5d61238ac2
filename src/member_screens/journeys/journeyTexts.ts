/*
 * Turns the figures of the training service into the lines shown by the journey popups. Nothing
 * here changes state or remembers a figure, so a caller that wants fresh numbers calls again.
 * Ordinary and rare gains count against separate quotas, and the attribute cap bounds both. The
 * texts about missing growth therefore tell a spent quota from a capped attribute.
 */
import { TRAINING_DIRECTION_NAMES, type TrainingYears } from '../../growth/journeys/DiscipleTrainingCatalog';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import { TRAINING_NORMAL_GROWTH_RANGES } from '../../growth/journeys/events/journeyGrowth';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import {
  type CultivationAttribute,
  DISCIPLE_ATTRIBUTE_CAP,
} from '../../members/stats/DiscipleAttributeRules';
import { getEffectiveSpiritRootTrait } from '../../members/stats/DiscipleEffectiveStats';

export const INSIGHT_PROMISE = '修行方向获得感悟，帮助突破瓶颈';

export function formatRareChance(member: DiscipleRecord): string {
  // The service gives the chance as a fraction: 0.0612 becomes "6.12%".
  const chance = (100 * DiscipleTrainingService.getRareEncounterChance(member)).toFixed(2);
  return `灵根事件 ${getEffectiveSpiritRootTrait(member, 'eventAffinity')} · 奇遇 ${chance}%`;
}

export function formatDispatchProgress(): string {
  const queue = DiscipleTrainingService.getDispatchQueue();
  // A queue that is still being served goes before the report of the last one. `cursor` counts the
  // entries already dealt with, so 201 ids with the cursor at 40 leave 161 waiting.
  if (queue) {
    return `待出发${queue.memberIds.length - queue.cursor}人 · 已出发${queue.started}人 · 跳过${queue.skipped}人`;
  }
  const last = DiscipleTrainingService.getLastDispatchReport();
  return last
    ? `最近派遣：出发${last.started} · 跳过${last.skipped} · 取消${last.cancelled}（查看）`
    : '暂无待派遣安排';
}

/** The ordinary growth that a full journey can still bring the member, as "15～20点" or "10点". */
export function formatExpectedGrowth(
  member: DiscipleRecord,
  attribute: CultivationAttribute,
  years: TrainingYears,
): string {
  const remaining = DiscipleTrainingService.getRemainingNormalGrowth(member, attribute);
  const [low, high] = TRAINING_NORMAL_GROWTH_RANGES[years];
  // For 5 years the range is 15～25. With 40 left it stays "15～25点", with 20 left it is cut to
  // "15～20点", and with 7 left only "7点" remains. Exactly 15 left also gives a single number rather
  // than "15～15".
  return remaining > low ? `${low}～${Math.min(high, remaining)}点` : `${remaining}点`;
}

/** What the member has gained in one attribute over all journeys, as "gained/limit". */
function getQuotas(member: DiscipleRecord, attribute: CultivationAttribute) {
  // An attribute that has never grown may have no entry, hence the zeros below. `isUsedUp` looks
  // at the ordinary quota alone and stays false for a member who is at the cap with quota to
  // spare.
  const { gained, rareGained } = DiscipleTrainingService.getProgress(member.id);
  const limit = DiscipleTrainingService.getNormalGrowthLimit(member);
  return {
    normal: `${gained[attribute] ?? 0}/${limit}`,
    rare: `${rareGained[attribute] ?? 0}/${DiscipleTrainingService.getRareGrowthLimit(member)}`,
    isUsedUp: (gained[attribute] ?? 0) >= limit,
  };
}

/** The attribute, the quotas and the expected growth, one line each. */
export function describeGrowth(
  member: DiscipleRecord,
  attribute: CultivationAttribute | 'cultivation',
  years: TrainingYears,
): [standing: string, quotas: string, expectation: string] {
  // Cultivation isn't an attribute and has no ordinary quota, so it must be answered before the
  // lookups below.
  if (attribute === 'cultivation') {
    const limit = DiscipleTrainingService.getRareGrowthLimit(member);
    return ['修行感悟缓解瓶颈，境界上限不变', `奇遇属性各有${limit}点额度，独立累计`, INSIGHT_PROMISE];
  }
  const { normal, rare, isUsedUp } = getQuotas(member, attribute);
  const canGrow = DiscipleTrainingService.getRemainingNormalGrowth(member, attribute) > 0;
  const value = DiscipleTrainingService.getAttribute(member, attribute);
  // This is shown only if nothing remains, so an unspent quota leaves the cap as the cause. If
  // both apply, the quota is named.
  const noGrowth = isUsedUp ? '普通历练已达上限，奇遇额度另算' : '属性已达500，普通与奇遇均不再增加';
  return [
    `当前${TRAINING_DIRECTION_NAMES[attribute]} ${value} / ${DISCIPLE_ATTRIBUTE_CAP}`,
    `普通累计 ${normal}　奇遇累计 ${rare}`,
    canGrow ? `${years}年预计：${formatExpectedGrowth(member, attribute, years)}；奇遇另计` : noGrowth,
  ];
}

/** The warning before a journey that can bring no ordinary growth. */
export function describeGrowthLimit(member: DiscipleRecord, attribute: CultivationAttribute): string[] {
  // Callers must have found that no ordinary growth remains. With growth left, the text below
  // would claim that the member is at the cap.
  const { normal, rare, isUsedUp } = getQuotas(member, attribute);
  const rareLeft = DiscipleTrainingService.getRemainingRareGrowth(member, attribute);
  const limit = isUsedUp ? '已通过普通历练达到当前境界上限。' : '已达到500点属性上限。';
  return [
    `${member.name}的${TRAINING_DIRECTION_NAMES[attribute]}${limit}`,
    `普通历练累计：${normal}。`,
    '奇遇加成不计入普通历练额度。',
    `该属性奇遇累计：${rare}。`,
    rareLeft > 0 ? `奇遇还可增加最多${rareLeft}点。` : '该属性奇遇也无剩余额度，可寻找其他属性奇遇。',
    '所有属性仍受500点总上限限制。',
  ];
}
