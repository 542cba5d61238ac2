import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getDisciplePortraitStage } from '../../members/DiscipleTypes';
import { isLiving } from '../../members/membership';
import type { Couple } from './DaoPartnerSection';
import { offspringSection } from './OffspringSection';

export const DAO_PARTNER_MIN_ACTUAL_AGE = 18;

/** Parents and grandparents count towards close kinship. */
const KIN_GENERATIONS = 2;

export type Partners = readonly [man: DiscipleRecord, woman: DiscipleRecord];

export function isElderly(member: DiscipleRecord): boolean {
  return getDisciplePortraitStage(member) === 'elder';
}

/** Alive, grown up and not yet old: the condition both for becoming a partner and for conceiving. */
export function isInPrime(member: DiscipleRecord): boolean {
  return isLiving(member) && member.age >= DAO_PARTNER_MIN_ACTUAL_AGE && !isElderly(member);
}

export function isPregnant(member: DiscipleRecord): boolean {
  const rosterIndex = DiscipleRepository.getStableIndexOf(member);
  return offspringSection.state.pregnancies.some(({ mother }) => mother.rosterIndex === rosterIndex);
}

/** For a member of the running game's roster. */
export function getRosterIndexOf(member: DiscipleRecord): number {
  return DiscipleRepository.getStableIndexOf(member)!;
}

/** The two members of a couple, or null unless both are in their prime. */
export function findPartnersInPrime(couple: Couple): Partners | null {
  const man = DiscipleRepository.getByRosterIndex(couple.maleRosterIndex);
  const woman = DiscipleRepository.getByRosterIndex(couple.femaleRosterIndex);
  if (man?.gender !== 'male' || woman?.gender !== 'female') return null;
  return isInPrime(man) && isInPrime(woman) ? [man, woman] : null;
}

function listLineage(rosterIndex: number | null, generations: number): number[] {
  if (typeof rosterIndex !== 'number' || rosterIndex < 0) return [];
  const member = generations > 0 && DiscipleRepository.getByRosterIndex(rosterIndex);
  if (!member) return [rosterIndex];
  const parents = [member.fatherRosterIndex, member.motherRosterIndex];
  return [rosterIndex, ...parents.flatMap(parent => listLineage(parent, generations - 1))];
}

/** Whether two members share a grandparent or a nearer ancestor, or one is such an ancestor of the other. */
export function areCloseKin(a: DiscipleRecord, b: DiscipleRecord): boolean {
  const lineage = listLineage(getRosterIndexOf(a), KIN_GENERATIONS);
  return listLineage(getRosterIndexOf(b), KIN_GENERATIONS).some(index => lineage.includes(index));
}
