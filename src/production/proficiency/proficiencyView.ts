/*
 * Turns a member's proficiency and a running or planned batch into the Chinese texts and bar fill
 * of a panel. `getProductionProficiencyView` settles a missing member and a full skill first, then
 * asks for a technique obstacle, and describes the expected gain only if there is none. The
 * figures come from the same rules that award proficiency, so the forecast follows them.
 */
import { roundTo } from '../../base/rounding';
import {
  createGongfaProficiencySnapshot,
  GONGFA_PROFICIENCY_DETAILS,
  isGongfaProficiencySkill,
} from '../../catalogs/gongfa/GongfaProficiencyRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DISCIPLE_SKILL_NAMES } from '../../members/DiscipleTypes';
import {
  getInitialSkillLearningInfo,
  type InitialSkillLearningInfo,
} from '../../members/generation/InitialSkillLearningRules';
import { DISCIPLE_ATTRIBUTE_CAP } from '../../members/stats/DiscipleAttributeRules';
import {
  getEffectiveDiscipleSkill,
  getEffectiveDiscipleSkillWithoutTeaching,
} from '../../members/stats/DiscipleEffectiveStats';
import type { ProductionProficiencySnapshot } from '../ProductionSlot';
import {
  calculateProductionProficiencyGain,
  getLearningRate,
  getProductionProficiency,
  getProficiencyThreshold,
  normalizeMentorshipBonusPercent,
  type ProductionSkill,
} from './ProductionProficiencyRules';

export interface ProductionProficiencyViewData {
  readonly progressText: string;
  /** The fill of the progress bar, from 0 to 1. */
  readonly ratio: number;
  readonly gainText: string;
  readonly rateText: string;
  /** Absent without a member. */
  readonly learning?: InitialSkillLearningInfo;
}

interface Batch {
  /** Locked for a running batch, made afresh for a planned one; absent without a recipe or in an old save. */
  readonly snapshot: ProductionProficiencySnapshot | undefined;
  readonly isRunning: boolean;
  /**
   * When false, the forecast shows a single gain instead of one for success and one for failure.
   */
  readonly canFail: boolean;
}

type Texts = [gainText: string, rateText: string];

const TEACHING_DETAILS = '百年师授独立增加实际技艺，不影响熟练度收益和升级需求。';

/**
 * Null when no technique stands in the way, which lets `describeLearning` take over.
 */
function describeGongfaObstacle(member: DiscipleRecord, skill: ProductionSkill, batch: Batch): Texts | null {
  if (!isGongfaProficiencySkill(skill)) return null;
  // A running batch is judged by what was recorded at its start, so a technique learned since then
  // changes nothing until the next one.
  const gongfa = batch.isRunning
    ? batch.snapshot?.gongfaLearning
    : createGongfaProficiencySnapshot(member, skill);
  if (!gongfa) return ['旧批次未记录功法，下次开工按新规则积累', '本轮不追补熟练度，已有属性保留'];
  if (gongfa.eligible) return null;
  return [
    `需修炼对应${DISCIPLE_SKILL_NAMES[skill]}功法才能积累熟练度`,
    '正常生产不受影响，功法正式生效后下次开工可学习',
  ];
}

function describeLearning(
  skill: ProductionSkill,
  { snapshot, isRunning, canFail }: Batch,
  tag: string,
): Texts {
  if (!snapshot) {
    return isRunning
      ? ['本轮为旧存档生产，下次开工开始积累', '旧存档已开工的生产不追补熟练度']
      : ['选择生产目标后查看熟练度收益', '生产要求越接近当前技艺，学习效率越高'];
  }
  // The same fallback as in `getLearningRate`, so the skill shown is the one the rate was measured
  // from.
  const { effectiveSkill, requiredSkill, learningSkill = effectiveSkill } = snapshot;
  const rate = getLearningRate(snapshot);
  const bonus = roundTo(normalizeMentorshipBonusPercent(snapshot.mentorshipBonusPercent), 1);
  // The skill is floored for display only: 60.7 against 50 reads as 60, yet its efficiency is 89
  // percent.
  const rateText = `学习 ${Math.floor(learningSkill)}/要求${requiredSkill} · 效率 ${Math.round(100 * rate)}% · 师授 +${bonus}% · ${tag} ⓘ`;
  // Must come before the rate check: the rate is 0 here too, and the text would call the work too
  // easy.
  if (effectiveSkill < requiredSkill)
    return [`${DISCIPLE_SKILL_NAMES[skill]}不足，无法开工积累熟练度`, rateText];
  if (rate <= 0) return ['难度过低，不再增加熟练度', rateText];
  const gain = calculateProductionProficiencyGain(snapshot);
  if (!canFail) return [`本轮完成预计：熟练度 +${gain}`, rateText];
  return [`本轮预计：成功 +${gain} / 失败 +${calculateProductionProficiencyGain(snapshot, false)}`, rateText];
}

/** The texts of a facility panel's proficiency block. */
export function getProductionProficiencyView(
  member: DiscipleRecord | null,
  skill: ProductionSkill,
  batch: Batch,
): ProductionProficiencyViewData {
  const name = DISCIPLE_SKILL_NAMES[skill];
  if (!member) {
    return {
      progressText: `尚未安排${name}成员`,
      ratio: 0,
      gainText: '安排成员后查看熟练度',
      rateText: '选择成员与生产目标后显示学习效率',
    };
  }
  const { tag, details } = getInitialSkillLearningInfo(member, skill, batch.snapshot, batch.isRunning);
  const gongfaDetails = isGongfaProficiencySkill(skill) ? [GONGFA_PROFICIENCY_DETAILS] : [];
  const learning = { tag, details: [details, TEACHING_DETAILS, ...gongfaDetails].join('\n') };
  // Checked before progress is read, because a skill that reaches the cap has its progress reset
  // to 0 and the bar would look empty.
  if (member.skills[skill] >= DISCIPLE_ATTRIBUTE_CAP) {
    return {
      progressText: `基础${name} ${DISCIPLE_ATTRIBUTE_CAP} · 已达上限`,
      ratio: 1,
      gainText: '属性已满，不再积累熟练度',
      rateText: '基础属性已达到上限',
      learning,
    };
  }
  const progress = getProductionProficiency(member, skill);
  // The threshold leaves teaching out, as the award does, while the skill printed beside it
  // includes teaching. The two can therefore seem not to match.
  const threshold = getProficiencyThreshold(getEffectiveDiscipleSkillWithoutTeaching(member, skill));
  const effectiveSkill = Math.floor(getEffectiveDiscipleSkill(member, skill));
  const [gainText, rateText] =
    describeGongfaObstacle(member, skill, batch) ?? describeLearning(skill, batch, tag);
  // Stored progress may exceed the threshold, so the fill is capped: 120 of 100 still gives 1.
  return {
    progressText: `${name}熟练度 ${progress} / ${threshold} · ${name} ${effectiveSkill}`,
    ratio: Math.min(1, progress / threshold),
    gainText,
    rateText,
    learning,
  };
}
