/*
 * Works out which technique a member of a force practises. The force's level gives a single grade,
 * the grade filters the catalog into a pool, and the member's id picks one entry from the part of
 * the pool that suits the member. The pool is passed in, so a caller can build it once for many
 * members.
 */
import type { Grade } from '../../base/Grade';
import { pickByKey } from '../../base/random';
import { GONGFA_CATALOG } from '../../catalogs/gongfa/GongfaCatalog';
import { GONGFA_SKILL_BY_FOCUS } from '../../catalogs/gongfa/GongfaRules';
import type { GongfaDefinition } from '../../catalogs/gongfa/GongfaTypes';
import { isGongfaAttributeCompatibleWithSpiritRoot } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { NpcSpecialty } from '../../members/npc/NpcSpecialty';
import type { ForceDefinition } from './ForceCatalog';
import { getInheritedGrade } from './ForceGongfaInheritanceTable';

export function getForceGongfaMaxGrade(force: Pick<ForceDefinition, 'level'>): Grade {
  return getInheritedGrade(force.level);
}

/** The techniques that a force teaches, in catalog order. */
export function resolveForceGongfaInheritance(force: Pick<ForceDefinition, 'level'>): GongfaDefinition[] {
  const grade = getForceGongfaMaxGrade(force);
  // The match is exact in spite of the name `getForceGongfaMaxGrade`: a level 5 force teaches
  // `treasure` techniques and none of the lower grades.
  return GONGFA_CATALOG.filter(gongfa => gongfa.grade === grade);
}

/** Deterministic per member. Prefers a technique of the member's craft if the spirit root allows it. */
export function resolveForceMemberGongfaId(
  member: Pick<DiscipleRecord, 'id' | 'spiritRootId'>,
  specialty: NpcSpecialty,
  pool: readonly GongfaDefinition[],
): string | null {
  const isCompatible = ({ attribute }: GongfaDefinition) =>
    isGongfaAttributeCompatibleWithSpiritRoot(member.spiritRootId, attribute);
  const isForCraft = ({ focus }: GongfaDefinition) => GONGFA_SKILL_BY_FOCUS[focus] === specialty;
  const focused = pool.filter(gongfa => isForCraft(gongfa) && isCompatible(gongfa));
  // Craft gives way before the spirit root does: an incompatible technique is never chosen, even
  // if that leaves nothing and the result is null.
  const choices = focused.length > 0 ? focused : pool.filter(isCompatible);
  return pickByKey(`${member.id}|main_gongfa`, choices)?.id ?? null;
}
