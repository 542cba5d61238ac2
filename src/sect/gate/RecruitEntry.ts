import { readNumber } from '../../base/fields';
import { each, numbers, optional, shape, texts } from '../../base/shapes';
import { type OffspringChild, readChild } from '../../growth/kinship/OffspringChild';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { DiscipleSkill } from '../../members/DiscipleTypes';
import { isUsablePerson } from '../../members/npc/isUsablePerson';

/**
 * How a member joined after the founding. The roster is rebuilt from these entries by their position, so the list only
 * ever grows, and a damaged entry keeps its place.
 */
export interface RecruitEntry {
  seed: number;
  spiritRootId: string;
  age: number;
  /** Set only for the opening guide's candidate: the skill that was raised. */
  guidedSpecialty?: DiscipleSkill;
  /** The visitor's full profile at the time of acceptance. */
  wanderingCultivator?: DiscipleRecord;
  offspring?: OffspringChild;
  /** Set only on the placeholder for a damaged entry, whose member counts as departed. */
  lost?: true;
}

const PLACEHOLDER = { spiritRootId: '', age: 16, lost: true } as const;

const isSoundEntry = shape<RecruitEntry>(
  numbers('seed', 'age'),
  texts('spiritRootId'),
  optional(each(isUsablePerson, 'wanderingCultivator')),
);

/**
 * A damaged entry becomes a placeholder, so that later members keep their indexes. `takeSeed` supplies an unused seed,
 * from which the placeholder gets its id.
 */
export function repairRecruitEntry(stored: unknown, takeSeed: () => number): RecruitEntry {
  if (isSoundEntry(stored)) {
    if (!stored.offspring) return stored;
    const seed = readNumber(stored.offspring.seed, stored.seed);
    const offspring = readChild({ ...stored.offspring, seed });
    if (offspring) return { ...stored, offspring };
  }
  return { seed: takeSeed(), ...PLACEHOLDER };
}
