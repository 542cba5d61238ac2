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
  /** Of the opening's guided candidate: the skill that was raised for it. */
  guidedSpecialty?: DiscipleSkill;
  /** The whole person, as it stood when the visitor was accepted. */
  wanderingCultivator?: DiscipleRecord;
  offspring?: OffspringChild;
}
