import { GameTimeService } from '../core/time/GameTimeService';
import type { DaoPartnerBond } from '../growth/kinship/DaoPartnerSection';
import { offspringSection } from '../growth/kinship/OffspringSection';
import { giveBirth, tryToConceive } from '../growth/kinship/Pregnancies';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { DiscipleRepository } from '../members/DiscipleRepository';

export const LARGE_FAMILY_SIZE = 60;
const MAX_CONCEPTION_TRIES = 5000;

/** Records two members of the roster as the parents of a third, until the game is loaded again. */
export function setParents(child: DiscipleRecord, father: DiscipleRecord, mother: DiscipleRecord): void {
  child.fatherRosterIndex = DiscipleRepository.getStableIndexOf(father);
  child.motherRosterIndex = DiscipleRepository.getStableIndexOf(mother);
  child.fatherName = father.name;
  child.motherName = mother.name;
}

/**
 * Makes the first `LARGE_FAMILY_SIZE` members one family and returns its centre: six ancestors, two partners, nine
 * children with their partners, and grandchildren.
 */
export function arrangeLargeFamily(members: readonly DiscipleRecord[]): DiscipleRecord {
  const [center, father, mother, ...others] = members.slice(0, LARGE_FAMILY_SIZE);
  const [grandparents, partners, children, inLaws] = [4, 2, 9, 9].map(count => others.splice(0, count));
  setParents(center, father, mother);
  setParents(father, grandparents[0], grandparents[1]);
  setParents(mother, grandparents[2], grandparents[3]);
  for (const [index, child] of children.entries())
    setParents(child, center, partners[index % partners.length]);
  for (const [index, grandchild] of others.entries()) {
    setParents(grandchild, children[index % children.length], inLaws[index % inLaws.length]);
  }
  return center;
}

/** Gives the couple a child that was born `age` years ago. */
export function addChild(bond: DaoPartnerBond, age: number): void {
  for (let month = 0; month < MAX_CONCEPTION_TRIES; month++) {
    tryToConceive(bond, month + age * MAX_CONCEPTION_TRIES);
    const [pregnancy] = offspringSection.state.pregnancies;
    if (!pregnancy) continue;
    giveBirth(pregnancy, GameTimeService.totalMonths - age * 12);
    return;
  }
  throw new Error(`${bond.femaleName} did not conceive.`);
}
