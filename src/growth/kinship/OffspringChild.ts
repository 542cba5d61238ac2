import { isNumber, readText } from '../../base/fields';
import {
  dropUnsoundFields,
  each,
  listOf,
  mapOf,
  numbers,
  oneOf,
  optional,
  shape,
  texts,
} from '../../base/shapes';
import type { DiscipleRecord, TalentSlot } from '../../members/DiscipleRecord';
import type { DiscipleCoreStat, DiscipleGender } from '../../members/DiscipleTypes';
import { getDiscipleSurname } from '../../members/generation/DiscipleNames';
import { areTalentSlots } from '../../members/npc/isUsablePerson';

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

const hasIdentity = shape<OffspringChild>(texts('id', 'name'), numbers('seed', 'bornAtMonth'));

/** Whatever else of a child is damaged is left out, and generated from its seed. */
export function readChild(stored: unknown): OffspringChild | null {
  if (!hasIdentity(stored)) return null;
  return dropUnsoundFields(
    { ...stored, surname: readText(stored.surname, getDiscipleSurname(stored.name)) },
    each(oneOf('male', 'female'), 'gender'),
    texts('portraitSetId', 'spiritRootId'),
    numbers('lifespan'),
    optional(texts('fatherName', 'motherName')),
    each(mapOf(isNumber), 'core', 'skills'),
    each(areTalentSlots, 'talents'),
    each(listOf(isNumber), 'reshapedTalentSlots'),
  );
}
