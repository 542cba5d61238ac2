import type { Grade } from '../../base/Grade';
import type { ScriptureKind } from '../../catalogs/scriptures/ScriptureCatalog';
import { SCRIPTURE_COMPREHENSION_REQUIREMENT_BY_GRADE } from '../../catalogs/scriptures/ScriptureRequirementTable';
import { type DiscipleSkill, getMajorRealmTier } from '../../members/DiscipleTypes';
import type { PeakId } from '../../members/peaks';

export interface ComprehensionField {
  readonly kind: ScriptureKind;
  readonly targetName: string;
  /** Sets the aptitude. Supreme elders have none and use insight and spirit root. */
  readonly skill: DiscipleSkill | null;
}

/** What the elders of each peak study. Those of the main peak are the supreme elders. */
export const COMPREHENSION_FIELDS: Readonly<Record<PeakId, ComprehensionField>> = Object.freeze({
  main: { kind: 'gongfa', targetName: '功法', skill: null },
  dan: { kind: 'danfang', targetName: '丹方', skill: 'dandao' },
  wu: { kind: 'shentong', targetName: '神通', skill: 'wudao' },
  qi: { kind: 'qipu', targetName: '器谱', skill: 'lianqi' },
  fu: { kind: 'fupu', targetName: '符谱', skill: 'fulu' },
  zhen: { kind: 'zhentu', targetName: '阵图', skill: 'zhenfa' },
});

export const MAX_COMPREHENSION_APTITUDE = 200;

const GRADE_FACTORS: Readonly<Record<Grade, number>> = {
  common: 1,
  refined: 0.55,
  spirit: 0.3,
  treasure: 0.15,
  dao: 0.075,
  immortal: 1 / 19,
};

/** The highest major realm tier that counts, by sect level from 1. */
const REALM_TIER_CAPS = [2, 3, 4, 5, 6, 7, 8, 9, 11, 13, 15, 16];

/** What one elder adds to the monthly chance of a grade, in percent. `seats` is the size of the office. */
export function getComprehensionChance(
  elder: { aptitude: number; realm: number },
  grade: Grade,
  sectLevel: number,
  seats: number,
): number {
  const surplus = elder.aptitude - SCRIPTURE_COMPREHENSION_REQUIREMENT_BY_GRADE[grade];
  if (surplus < 0) return 0;
  const tier = Math.min(REALM_TIER_CAPS[sectLevel - 1], getMajorRealmTier(elder.realm));
  return (2 / seats + surplus / 30 + (2 * tier) / seats) * GRADE_FACTORS[grade];
}
