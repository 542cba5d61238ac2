import { Time } from '../../engine/Time';
import { refreshDiscipleRealmCeiling } from '../../members/cultivation/RealmCeilingRules';
import {
  getSpiritRootById,
  getSpiritRootElements,
  listSpiritRootsByGrade,
  SPIRIT_ROOT_GRADE_NAMES,
  type SpiritRootGrade,
} from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DISCIPLE_SPIRIT_ROOT_POSITIVE_TRAITS } from '../../members/DiscipleTypes';
import { raiseToNaturalLifespan } from '../../members/generation/DiscipleLifespan';
import { getEffectiveSpiritRootTrait } from '../../members/stats/DiscipleEffectiveStats';
import { GongfaAssignment } from '../../members/techniques/GongfaAssignment';

export interface SpiritRootPromotionChoice {
  targetRootId: string;
  targetRootName: string;
  targetGrade: SpiritRootGrade;
  targetGradeName: string;
}

/** Heaven and variant roots have no higher grade. */
const NEXT_ROOT_GRADE: Readonly<Partial<Record<SpiritRootGrade, SpiritRootGrade>>> = {
  mixed: 'pseudo',
  pseudo: 'true',
  true: 'earth',
  earth: 'heaven',
};

/** A root is purified by dropping elements, so the choices are the higher roots made of its own elements. */
export function listPurerRoots(spiritRootId: string, target: 'next' | 'heaven'): SpiritRootPromotionChoice[] {
  const root = getSpiritRootById(spiritRootId);
  const nextGrade = root && NEXT_ROOT_GRADE[root.grade];
  if (!nextGrade) return [];
  const elements = getSpiritRootElements(spiritRootId);
  return listSpiritRootsByGrade(target === 'heaven' ? target : nextGrade)
    .filter(({ id }) => getSpiritRootElements(id).every(element => elements.includes(element)))
    .map(({ id, name, grade }) => ({
      targetRootId: id,
      targetRootName: name,
      targetGrade: grade,
      targetGradeName: SPIRIT_ROOT_GRADE_NAMES[grade],
    }));
}

/** Raises the realm ceiling and the lifespan to what the bone root now allows. Returns the years gained. */
export function refreshBoneRootDerivedValues(member: DiscipleRecord, random = Time.random): number {
  refreshDiscipleRealmCeiling(member);
  return raiseToNaturalLifespan(member, random);
}

/** Without the element of their technique members can't cultivate at all, so another technique is looked for at once. */
export function changeSpiritRoot(member: DiscipleRecord, targetRootId: string): void {
  member.spiritRootId = targetRootId;
  GongfaAssignment.cancelUnfitSwitch(member);
  GongfaAssignment.reconcile(member);
}

/** The stored minimums make every trait gain `amount`, even one in which the new root is weaker than the old. */
export function applySpiritRootTransformation(
  member: DiscipleRecord,
  targetRootId: string | null,
  amount: number,
): void {
  const minimums = { ...member.spiritRootTraitMinimums };
  for (const trait of DISCIPLE_SPIRIT_ROOT_POSITIVE_TRAITS) {
    minimums[trait] = getEffectiveSpiritRootTrait(member, trait) + amount;
  }
  if (targetRootId) changeSpiritRoot(member, targetRootId);
  member.spiritRootAptitudeBonus += amount;
  member.spiritRootRiskReduction += amount;
  member.boneRoot += amount;
  member.spiritRootTraitMinimums = minimums;
  refreshBoneRootDerivedValues(member);
}
