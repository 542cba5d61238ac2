import { GRADES, type Grade } from '../../base/Grade';
import { isGongfaAttributeCompatibleWithSpiritRoot } from '../../members/cultivation/SpiritRootTable';
import { getGongfaDefinition } from './GongfaCatalog';
import { GONGFA_SKILL_BY_FOCUS } from './GongfaRules';
import type { GongfaSkill } from './GongfaTypes';

/** Taken when a production job starts and read when it completes. */
export interface GongfaProficiencySnapshot {
  readonly eligible: boolean;
}

const PROFICIENCY_SKILLS: readonly string[] = ['dandao', 'lianqi', 'fulu', 'zhenfa'] satisfies GongfaSkill[];

export const GONGFA_PROFICIENCY_DETAILS = [
  '需修对应功法；开工锁定，完工结算。',
  '功法品阶不设置额外的熟练度成长上限。',
  '收益与升级需求按实际技艺及配方难度计算。',
].join('\n');

export function isGongfaProficiencySkill(skill: string): boolean {
  return PROFICIENCY_SKILLS.includes(skill);
}

/** A member gains skill from work only while the main technique targets that skill and suits the member's root. */
export function createGongfaProficiencySnapshot(
  member: { readonly currentGongfaId: string | null; readonly spiritRootId: string },
  skill: string,
): GongfaProficiencySnapshot {
  const gongfa = getGongfaDefinition(member.currentGongfaId);
  return {
    eligible:
      gongfa !== null &&
      isGongfaProficiencySkill(skill) &&
      GONGFA_SKILL_BY_FOCUS[gongfa.focus] === skill &&
      isGongfaAttributeCompatibleWithSpiritRoot(member.spiritRootId, gongfa.attribute),
  };
}

/** Reads a stored snapshot; earlier saves hold the technique's grade in place of the flag. */
export function normalizeGongfaProficiencySnapshot(stored: unknown): GongfaProficiencySnapshot | undefined {
  if (typeof stored !== 'object' || stored === null) return undefined;
  const { eligible, grade } = stored as { eligible?: unknown; grade?: unknown };
  if (typeof eligible === 'boolean') return { eligible };
  if (grade === null) return { eligible: false };
  return GRADES.includes(grade as Grade) ? { eligible: true } : undefined;
}
