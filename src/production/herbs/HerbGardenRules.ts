/*
 * Holds the garden's numbers by grade and works out how many herbs a harvest gives. Field, skill,
 * divine sense and fortune each add whole herbs, and talents then raise the sum by a percentage.
 */
import { GRADES, type Grade } from '../../base/Grade';
import { clamp } from '../../base/rounding';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { getTalentGardenYieldPercent, listActiveTalents } from '../../members/talents/TalentEffectService';
import type { HerbYield } from './HerbGardenSection';

/** By field level, from 1. A field grows herbs up to the grade of the same rank. */
export const HERB_FIELD_NAMES = [
  '青木药田',
  '云露药田',
  '聚灵药田',
  '地脉药田',
  '四时药田',
  '万春药田',
] as const;

export const HERB_YAODAO_REQUIREMENT_BY_GRADE: Readonly<Record<Grade, number>> = Object.freeze({
  common: 40,
  refined: 75,
  spirit: 100,
  treasure: 125,
  dao: 155,
  immortal: 180,
});

export const HERB_CULTIVATION_MONTHS_BY_GRADE: Readonly<Record<Grade, number>> = Object.freeze({
  common: 12,
  refined: 24,
  spirit: 36,
  treasure: 60,
  dao: 96,
  immortal: 144,
});

const ATTRIBUTE_POINTS_PER_HERB = 40;
const YAODAO_POINTS_PER_HERB = 10;
/** What a caretaker adds who just meets the requirement. */
const BASE_YAODAO_BONUS = 3;

/**
 * For a refined seed, a skill of 98.6 leads the required 75 by 23 and adds 3 + 2 = 5. Divine sense
 * 85 adds 2, fortune 39 adds 0. With a field bonus of 2 the sum is 9; a talent of 25% adds 2.25,
 * rounded to 2, for a total of 11.
 */
export function calculateHerbYield(fieldLevel: number, grade: Grade, member: DiscipleRecord): HerbYield {
  const lead =
    Math.floor(getEffectiveDiscipleSkill(member, 'yaodao')) - HERB_YAODAO_REQUIREMENT_BY_GRADE[grade];
  // Levels start at 1 and grade indexes at 0, so level 1 with the first grade adds 1. A field
  // below the grade adds 0 and takes nothing away.
  const fieldBonus = Math.max(0, fieldLevel - GRADES.indexOf(grade));
  const yaodaoBonus = lead < 0 ? 0 : BASE_YAODAO_BONUS + Math.floor(lead / YAODAO_POINTS_PER_HERB);
  const divineSenseBonus = Math.floor(member.divineSense / ATTRIBUTE_POINTS_PER_HERB);
  const fortuneBonus = Math.floor(member.fortune / ATTRIBUTE_POINTS_PER_HERB);
  const sum = fieldBonus + yaodaoBonus + divineSenseBonus + fortuneBonus;
  // The limits keep talents from lowering a harvest or more than doubling it.
  const talentPercent = clamp(getTalentGardenYieldPercent(member), 0, 100);
  const talentBonus = Math.round((sum * talentPercent) / 100);
  const total = Math.max(1, sum + talentBonus);
  return { fieldBonus, yaodaoBonus, divineSenseBonus, fortuneBonus, talentPercent, talentBonus, total };
}

/** The member's talents that count in the garden, for display. */
export function getHerbGardenTalentEntries(
  member: DiscipleRecord | null,
): { name: string; description: string }[] {
  // Without a member the list is empty, and talents of other kinds are dropped by the empty array.
  return (member ? listActiveTalents(member) : []).flatMap(({ name, effect, value }) => {
    if (effect.kind === 'garden_yield') return { name, description: `收获数量 +${value}%` };
    return effect.kind === 'skill_points' && effect.skill === 'yaodao'
      ? { name, description: `药道 +${value}` }
      : [];
  });
}
