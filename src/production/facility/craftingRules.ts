// The rules that pills, weapons, talismans and array plates share.
import { isNumber } from '../../base/fields';
import type { Grade } from '../../base/Grade';
import { clamp } from '../../base/rounding';
import { getGradeRank } from '../ProductionSlot';
import type { Job, OutcomeFactors, Outlook } from './FacilityDescription';

const MAX_SPEED_PERCENT = 90;
const MAX_SKILL_FACTOR = 20;
/** The success chance of a member who just meets the requirement, before the other factors. */
const BASE_SUCCESS_PERCENT = 60;
const MIN_SUCCESS_PERCENT = 5;
/** Divine sense and fortune help above this value and hinder below it. */
const NEUTRAL_ATTRIBUTE = 50;

export const NO_FACTORS: OutcomeFactors = Object.freeze({
  skill: 0,
  divineSense: 0,
  fortune: 0,
  slot: 0,
  room: 0,
});

export function calculateCraftMonths(baseMonths: number, speedPercent: number): number {
  const speed = clamp(speedPercent, 0, MAX_SPEED_PERCENT);
  return Math.max(1, Math.round(Math.max(1, Math.floor(baseMonths)) * (1 - speed / 100)));
}

export function canCraftGrade(slotGrade: Grade, recipeGrade: Grade): boolean {
  return getGradeRank(slotGrade) >= getGradeRank(recipeGrade);
}

/** What a furnace, desk or room of this rank adds: 3 at the recipe's own grade and 3 more for each above. */
export function getRankBonus(rank: number, recipeGrade: Grade): number {
  return 3 * Math.max(0, rank - getGradeRank(recipeGrade) + 1);
}

function getAttributeBonus(value: number, weight: number): number {
  // Unlike `Math.round`, this never gives -0.
  return Math.floor(weight * (value - NEUTRAL_ATTRIBUTE) + 0.5);
}

/** The five factors for a member who meets the recipe's requirement. */
export function calculateCraftFactors({
  recipe,
  member,
  effectiveSkill,
  slotGrade,
  roomLevel,
}: Job): OutcomeFactors {
  return {
    skill: Math.min(MAX_SKILL_FACTOR, Math.floor((effectiveSkill - recipe.requirement) / 2)),
    divineSense: getAttributeBonus(member.divineSense, 0.25),
    fortune: getAttributeBonus(member.fortune, 0.15),
    slot: getRankBonus(getGradeRank(slotGrade), recipe.grade),
    room: getRankBonus(roomLevel, recipe.grade),
  };
}

export function sumFactors({ skill, divineSense, fortune, slot, room }: OutcomeFactors): number {
  return skill + divineSense + fortune + slot + room;
}

/** The chance of a batch that can fail, in percent. */
export function calculateSuccess(job: Job): Outlook {
  if (job.effectiveSkill < job.recipe.requirement) return { factors: NO_FACTORS, total: 0 };
  const bonuses = calculateCraftFactors(job);
  const factors = { ...bonuses, skill: BASE_SUCCESS_PERCENT + bonuses.skill };
  return { factors, total: clamp(sumFactors(factors), MIN_SUCCESS_PERCENT, 100) };
}

/** A missing roll or chance fails. */
export function isRollSuccessful(roll: number | null, chancePercent: number | null): boolean {
  return isNumber(roll) && clamp(roll, 0, 100) < clamp(chancePercent ?? 0, 0, 100);
}
