import { SaveSection } from '../../core/save/SaveSection';
import type { TalentSlot } from '../../members/DiscipleRecord';
import type { DiscipleCoreStat, DiscipleGender, DiscipleSkill } from '../../members/DiscipleTypes';
import type { OffspringChild } from './OffspringChild';

/** A parent at the time of conception. */
export interface OffspringParentSnapshot {
  rosterIndex: number;
  name: string;
  surname: string;
  gender: DiscipleGender;
  realm: number;
  spiritRootId: string;
  core: Record<DiscipleCoreStat, number>;
  skills: Record<DiscipleSkill, number>;
  talents: TalentSlot[];
}

export interface OffspringPregnancy {
  id: string;
  bondId: string;
  conceivedAtMonth: number;
  dueAtMonth: number;
  seed: number;
  lowerMajorRealmTier: number;
  father: OffspringParentSnapshot;
  mother: OffspringParentSnapshot;
}

export interface OffspringFamilySchedule {
  bondId: string;
  nextConceptionCheckAtMonth: number;
  /** Set while a partner is dead or the man has left the roster. */
  conceptionSuspended?: true;
}

export interface OffspringState {
  /** Children who have not joined the roster yet. */
  children: OffspringChild[];
  pregnancies: OffspringPregnancy[];
  families: OffspringFamilySchedule[];
  /** Two roster indices joined by ":", the father's first. */
  conceivedPairKeys: string[];
  sequence: number;
}

export function createInitialOffspringState(): OffspringState {
  return { children: [], pregnancies: [], families: [], conceivedPairKeys: [], sequence: 1 };
}

export const offspringSection: SaveSection<'offspring', OffspringState> = new SaveSection({
  key: 'offspring',
  create: createInitialOffspringState,
});
