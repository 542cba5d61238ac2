// The arithmetic of learning by work. It is named after alchemy but serves every production skill.
import { isNumber } from '../../base/fields';
import { clamp, roundTo } from '../../base/rounding';
import { getInitialSkillLearningMultiplier } from '../../members/generation/InitialSkillLearningRules';
import { DISCIPLE_ATTRIBUTE_CAP } from '../../members/stats/DiscipleAttributeRules';
import type { ProductionProficiencySnapshot } from '../ProductionSlot';

const PROFICIENCY_PER_WORK_MONTH = 14;
const FAILED_BATCH_SHARE = 0.5;
/** Work this many skill points below the member's level teaches nothing. */
const LEARNING_RANGE = 100;
const MAX_MENTORSHIP_BONUS_PERCENT = 50;

function toSkill(value: number): number {
  return isNumber(value) ? clamp(value, 0, DISCIPLE_ATTRIBUTE_CAP) : 0;
}

export function normalizeAlchemyProficiency(value: unknown): number {
  return isNumber(value) ? Math.max(0, roundTo(value, 2)) : 0;
}

export function normalizeAlchemyMentorshipBonusPercent(value: unknown): number {
  return isNumber(value) ? clamp(value, 0, MAX_MENTORSHIP_BONUS_PERCENT) : 0;
}

/** How much faster an apprentice gains proficiency, in any craft: half of the mentor's lead. */
export function getAlchemyMentorshipBonusPercent(mentorSkill: number, memberSkill: number): number {
  if (!isNumber(mentorSkill) || !isNumber(memberSkill)) return 0;
  return normalizeAlchemyMentorshipBonusPercent((toSkill(mentorSkill) - toSkill(memberSkill)) / 2);
}

/** 1 for work at the member's own level, falling to 0 as the work gets easier. */
function getAlchemyLearningRate(skill: number, required: number): number {
  const lead = skill - required;
  return lead >= 0 && lead < LEARNING_RANGE ? 1 - lead / LEARNING_RANGE : 0;
}

/** A mentor's teaching qualifies the member for a recipe, but doesn't make the recipe count as easier. */
export function getAlchemySnapshotLearningRate(snapshot: ProductionProficiencySnapshot): number {
  const { gongfaLearning, effectiveSkill, requiredSkill, learningSkill = effectiveSkill } = snapshot;
  if (gongfaLearning?.eligible === false || effectiveSkill < requiredSkill) return 0;
  return getAlchemyLearningRate(Math.max(requiredSkill, learningSkill), requiredSkill);
}

/** The proficiency needed for the next skill point. */
export function getAlchemyProficiencyThreshold(skill: number): number {
  return 100 + 5 * Math.max(0, Math.floor(toSkill(skill)) - 50);
}

export function calculateAlchemyProficiencyGain(
  snapshot: ProductionProficiencySnapshot,
  success = true,
): number {
  return normalizeAlchemyProficiency(
    PROFICIENCY_PER_WORK_MONTH *
      snapshot.workMonths *
      getAlchemySnapshotLearningRate(snapshot) *
      getInitialSkillLearningMultiplier(snapshot.initialSkill) *
      (1 + normalizeAlchemyMentorshipBonusPercent(snapshot.mentorshipBonusPercent) / 100) *
      (success ? 1 : FAILED_BATCH_SHARE),
  );
}

/** Adds a gain and raises the skill once for each threshold filled. `getLearningSkill` sets each threshold. */
export function advanceAlchemyProficiency(
  baseSkill: number,
  previousProgress: number | undefined,
  gain: number,
  getLearningSkill: (baseSkill: number) => number,
): { baseSkill: number; progress: number; gained: number; increased: number } {
  const start = toSkill(baseSkill);
  const gained = start < DISCIPLE_ATTRIBUTE_CAP ? normalizeAlchemyProficiency(gain) : 0;
  let level = start;
  let progress = normalizeAlchemyProficiency(normalizeAlchemyProficiency(previousProgress) + gained);
  while (gained > 0 && level < DISCIPLE_ATTRIBUTE_CAP) {
    const threshold = getAlchemyProficiencyThreshold(getLearningSkill(level));
    if (progress < threshold) break;
    progress = normalizeAlchemyProficiency(progress - threshold);
    level = Math.min(DISCIPLE_ATTRIBUTE_CAP, level + 1);
  }
  if (level === DISCIPLE_ATTRIBUTE_CAP) progress = 0;
  return { baseSkill: level, progress, gained, increased: level - start };
}
