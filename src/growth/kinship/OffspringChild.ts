import type {
  DiscipleCoreStat,
  DiscipleGender,
  DiscipleRecord,
  TalentSlot,
} from '../../members/DiscipleRecord';

/** A child born in the sect, as it is stored until it joins and then with its recruit entry. */
export interface OffspringChild {
  id: string;
  seed: number;
  name: string;
  surname: string;
  gender: DiscipleGender;
  portraitSetId: string;
  bornAtMonth: number;
  fatherRosterIndex: number | null;
  motherRosterIndex: number | null;
  fatherName: string | null;
  motherName: string | null;
  spiritRootId: string;
  lifespan: number;
  core: Record<DiscipleCoreStat, number>;
  skills: Partial<DiscipleRecord['skills']>;
  talents: TalentSlot[];
  /** Slots whose talent was exchanged in childhood: its effect is added when the child joins. */
  reshapedTalentSlots?: number[];
}
