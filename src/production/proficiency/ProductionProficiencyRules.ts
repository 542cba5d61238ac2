import { isGongfaProficiencySkill } from '../../catalogs/gongfa/GongfaProficiencyRules';
import type { DiscipleRecord, ProductionProficiencySkill } from '../../members/DiscipleRecord';
import { DISCIPLE_SKILL_NAMES } from '../../members/DiscipleTypes';
import { isLiving } from '../../members/membership';
import { getEffectiveDiscipleSkillWithoutTeaching } from '../../members/stats/DiscipleEffectiveStats';
import type { ProductionProficiencySnapshot } from '../ProductionSlot';
import {
  advanceAlchemyProficiency,
  calculateAlchemyProficiencyGain,
  normalizeAlchemyProficiency,
} from './AlchemyProficiencyRules';

export type ProductionSkill = 'dandao' | ProductionProficiencySkill;

export interface ProductionProficiencyAward {
  readonly gained: number;
  /** Points of base skill gained. */
  readonly increased: number;
  readonly baseSkill: number;
}

/** The member's progress toward the next point of the skill. */
export function getProductionProficiency(member: DiscipleRecord, skill: ProductionSkill): number {
  return normalizeAlchemyProficiency(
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
  const { progress, ...award } = advanceAlchemyProficiency(
    member.skills[skill],
    getProductionProficiency(member, skill),
    calculateAlchemyProficiencyGain(snapshot, success),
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
