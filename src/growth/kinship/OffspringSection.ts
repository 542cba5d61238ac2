import { isNumber, readFields, readList, readObject } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { SaveSection } from '../../core/save/SaveSection';
import type { TalentSlot } from '../../members/DiscipleRecord';
import type { DiscipleCoreStat, DiscipleGender, DiscipleSkill } from '../../members/DiscipleTypes';
import { findFreeSequence, readPairs } from './DaoPartnerSection';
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

const isText = (value: unknown) => typeof value === 'string';

function readChild(stored: unknown): OffspringChild | null {
  const { id, name, surname, seed, bornAtMonth } = readFields<OffspringChild>(stored);
  const isSound = [id, name, surname].every(isText) && isNumber(seed) && isNumber(bornAtMonth);
  return isSound ? (stored as OffspringChild) : null;
}

function isParentSnapshot(stored: unknown): boolean {
  const { rosterIndex, name, core, skills, talents } = readFields<OffspringParentSnapshot>(stored);
  return isNumber(rosterIndex) && isText(name) && Boolean(core && skills) && Array.isArray(talents);
}

function readPregnancy(stored: unknown): OffspringPregnancy | null {
  const { id, bondId, dueAtMonth, father, mother } = readFields<OffspringPregnancy>(stored);
  const isSound =
    isText(id) && isText(bondId) && isNumber(dueAtMonth) && [father, mother].every(isParentSnapshot);
  return isSound ? (stored as OffspringPregnancy) : null;
}

function readFamily(stored: unknown): OffspringFamilySchedule | null {
  const { bondId, nextConceptionCheckAtMonth: month, conceptionSuspended } = readFields(stored);
  if (!isText(bondId) || !isNumber(month)) return null;
  const family = { bondId, nextConceptionCheckAtMonth: toWholeNumber(month) };
  return conceptionSuspended === true ? { ...family, conceptionSuspended } : family;
}

function normalizeOffspringState(stored: unknown): OffspringState {
  const state = readObject<OffspringState>(stored, {
    children: value => readList(value, readChild),
    pregnancies: value => readList(value, readPregnancy),
    families: value => readList(value, readFamily),
    conceivedPairKeys: value => readPairs(value).map(pair => pair.join(':')),
    sequence: toWholeNumber,
  });
  state.sequence = findFreeSequence(state.sequence, [...state.children, ...state.pregnancies]);
  return state;
}

export const offspringSection: SaveSection<'offspring', OffspringState> = new SaveSection({
  key: 'offspring',
  create: createInitialOffspringState,
  normalize: normalizeOffspringState,
});
