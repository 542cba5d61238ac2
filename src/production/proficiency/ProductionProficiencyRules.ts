// How members learn by work, in every production skill.
import { isNumber } from '../../base/fields';
import { clamp, roundTo } from '../../base/rounding';
import { isGongfaProficiencySkill } from '../../catalogs/gongfa/GongfaProficiencyRules';
import type { DiscipleRecord, ProductionProficiencySkill } from '../../members/DiscipleRecord';
import { DISCIPLE_SKILL_NAMES } from '../../members/DiscipleTypes';
import { getInitialSkillLearningMultiplier } from '../../members/generation/InitialSkillLearningRules';
import { isLiving } from '../../members/membership';
import { DISCIPLE_ATTRIBUTE_CAP } from '../../members/stats/DiscipleAttributeRules';
import { getEffectiveDiscipleSkillWithoutTeaching } from '../../members/stats/DiscipleEffectiveStats';
import type { ProductionProficiencySnapshot } from '../ProductionSlot';

export type ProductionSkill = 'dandao' | ProductionProficiencySkill;

export interface ProductionProficiencyAward {
  readonly gained: number;
  /** Points of base skill gained. */
  readonly increased: number;
  readonly baseSkill: number;
}

const PROFICIENCY_PER_WORK_MONTH = 14;
const FAILED_BATCH_SHARE = 0.5;
/** Work this many skill points below the member's level teaches nothing. */
const LEARNING_RANGE = 100;
const MAX_MENTORSHIP_BONUS_PERCENT = 50;

function toSkill(value: number): number {
  return isNumber(value) ? clamp(value, 0, DISCIPLE_ATTRIBUTE_CAP) : 0;
}

function normalizeProficiency(value: unknown): number {
  return isNumber(value) ? Math.max(0, roundTo(value, 2)) : 0;
}

export function normalizeMentorshipBonusPercent(value: unknown): number {
  return isNumber(value) ? clamp(value, 0, MAX_MENTORSHIP_BONUS_PERCENT) : 0;
}

/** How much faster an apprentice gains proficiency: half of the mentor's lead. */
export function getMentorshipBonusPercent(mentorSkill: number, memberSkill: number): number {
  if (!isNumber(mentorSkill) || !isNumber(memberSkill)) return 0;
  return normalizeMentorshipBonusPercent((toSkill(mentorSkill) - toSkill(memberSkill)) / 2);
}

/**
 * 1 for work at the member's own level, falling to 0 as the work gets easier. A mentor's teaching qualifies the member
 * for a recipe, but doesn't make the recipe count as easier.
 */
export function getLearningRate(snapshot: ProductionProficiencySnapshot): number {
  const { gongfaLearning, effectiveSkill, requiredSkill, learningSkill = effectiveSkill } = snapshot;
  if (gongfaLearning?.eligible === false || effectiveSkill < requiredSkill) return 0;
  const lead = Math.max(0, learningSkill - requiredSkill);
  return lead < LEARNING_RANGE ? 1 - lead / LEARNING_RANGE : 0;
}

/** The proficiency needed for the next skill point. */
export function getProficiencyThreshold(skill: number): number {
  return 100 + 5 * Math.max(0, Math.floor(toSkill(skill)) - 50);
}

export function calculateProductionProficiencyGain(
  snapshot: ProductionProficiencySnapshot,
  success = true,
): number {
  return normalizeProficiency(
    PROFICIENCY_PER_WORK_MONTH *
      snapshot.workMonths *
      getLearningRate(snapshot) *
      getInitialSkillLearningMultiplier(snapshot.initialSkill) *
      (1 + normalizeMentorshipBonusPercent(snapshot.mentorshipBonusPercent) / 100) *
      (success ? 1 : FAILED_BATCH_SHARE),
  );
}

/** The member's progress toward the next point of the skill. */
export function getProductionProficiency(member: DiscipleRecord, skill: ProductionSkill): number {
  return normalizeProficiency(
    skill === 'dandao' ? member.alchemyProficiency : member.productionProficiency?.[skill],
  );
}

function setProductionProficiency(member: DiscipleRecord, skill: ProductionSkill, progress: number): void {
  if (skill === 'dandao') {
    member.alchemyProficiency = progress;
    return;
  }
  member.productionProficiency ??= { lianqi: 0, fulu: 0, zhenfa: 0, yaodao: 0 };
  member.productionProficiency[skill] = progress;
}

/** Adds a gain and raises the skill once for each threshold filled. `getLearningSkill` sets each threshold. */
function advanceProficiency(
  baseSkill: number,
  previousProgress: number,
  gain: number,
  getLearningSkill: (baseSkill: number) => number,
): ProductionProficiencyAward & { readonly progress: number } {
  const start = toSkill(baseSkill);
  const gained = start < DISCIPLE_ATTRIBUTE_CAP ? gain : 0;
  let level = start;
  let progress = normalizeProficiency(previousProgress + gained);
  while (gained > 0 && level < DISCIPLE_ATTRIBUTE_CAP) {
    const threshold = getProficiencyThreshold(getLearningSkill(level));
    if (progress < threshold) break;
    progress = normalizeProficiency(progress - threshold);
    level = Math.min(DISCIPLE_ATTRIBUTE_CAP, level + 1);
  }
  if (level === DISCIPLE_ATTRIBUTE_CAP) progress = 0;
  return { baseSkill: level, progress, gained, increased: level - start };
}

/** Gives the member what a finished batch teaches. The caller reports the changed member. */
export function awardProductionProficiency(
  member: DiscipleRecord | null,
  skill: ProductionSkill,
  snapshot: ProductionProficiencySnapshot | undefined,
  success: boolean,
): ProductionProficiencyAward {
  const lacksGongfa = isGongfaProficiencySkill(skill) && !snapshot?.gongfaLearning?.eligible;
  if (!member || !isLiving(member) || !snapshot || lacksGongfa) {
    return { gained: 0, increased: 0, baseSkill: member?.skills[skill] ?? 0 };
  }
  const { progress, ...award } = advanceProficiency(
    member.skills[skill],
    getProductionProficiency(member, skill),
    calculateProductionProficiencyGain(snapshot, success),
    level =>
      getEffectiveDiscipleSkillWithoutTeaching(
        { ...member, skills: { ...member.skills, [skill]: level } },
        skill,
      ),
  );
  member.skills[skill] = award.baseSkill;
  setProductionProficiency(member, skill, progress);
  return award;
}

/** The part of a completion toast that tells what was learned; empty when nothing was. */
export function formatProductionProficiencyResult(
  memberName: string,
  skill: ProductionSkill,
  { gained, increased, baseSkill }: ProductionProficiencyAward,
): string {
  if (gained <= 0) return '';
  const name = DISCIPLE_SKILL_NAMES[skill];
  return increased > 0
    ? `，${memberName}基础${name}+${increased}（现为${baseSkill}）`
    : `，${name}熟练度+${gained}`;
}
