import { isNumber, readFields } from '../../base/fields';
import type { OffspringChild } from '../../growth/kinship/OffspringChild';
import type { DiscipleRecord, DiscipleSkill } from '../../members/DiscipleRecord';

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

function isNamed(value: unknown): boolean {
  const { id, name } = readFields(value);
  return typeof id === 'string' && typeof name === 'string';
}

function isSoundEntry(stored: unknown): stored is RecruitEntry {
  const { seed, spiritRootId, age, offspring, wanderingCultivator } = readFields<RecruitEntry>(stored);
  if (!isNumber(seed) || typeof spiritRootId !== 'string' || !isNumber(age)) return false;
  if (offspring && !(isNamed(offspring) && isNumber(readFields(offspring).bornAtMonth))) return false;
  return (
    !wanderingCultivator || (isNamed(wanderingCultivator) && isNumber(readFields(wanderingCultivator).realm))
  );
}

/**
 * A damaged entry becomes a placeholder, so that later members keep their indexes. `takeSeed` supplies an unused seed,
 * from which the placeholder gets its id.
 */
export function repairRecruitEntry(stored: unknown, takeSeed: () => number): RecruitEntry {
  if (!isSoundEntry(stored)) return { seed: takeSeed(), ...PLACEHOLDER };
  const { seed, offspring } = stored;
  return offspring && !isNumber(offspring.seed) ? { ...stored, offspring: { ...offspring, seed } } : stored;
}
