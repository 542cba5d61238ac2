/*
 * Holds the saved record of bonds' conception checks, pregnancies and children, and rebuilds it
 * from whatever a save contains. On loading, each list goes through a reader of its own that
 * answers null for an unusable entry, so damage to one entry does not cost the others. The
 * sequence is settled last, because it needs the children and pregnancies that were kept. Other
 * code changes the state in place through the exported section.
 */
import { isNumber, isText, readFields, readList, readObject } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { each, mapOf, numbers, shape, texts } from '../../base/shapes';
import { SaveSection } from '../../core/save/SaveSection';
import type { TalentSlot } from '../../members/DiscipleRecord';
import {
  CULTIVATION_CORE_KEYS,
  type DiscipleCoreStat,
  type DiscipleGender,
  type DiscipleSkill,
} from '../../members/DiscipleTypes';
import { areTalentSlots } from '../../members/npc/isUsablePerson';
import { findFreeSequence, readPairs } from './DaoPartnerSection';
import { type OffspringChild, readChild } from './OffspringChild';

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
  /**
   * Fixed at conception, so the child does not depend on when the game is saved or loaded before
   * the birth.
   */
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
  /**
   * One counter serves pregnancies and children alike. Its value goes into their ids in base 36
   * and into the seed of the child.
   */
  sequence: number;
}

export function createInitialOffspringState(): OffspringState {
  return { children: [], pregnancies: [], families: [], conceivedPairKeys: [], sequence: 1 };
}

const isParentSnapshot = shape<OffspringParentSnapshot>(
  texts('name', 'surname', 'spiritRootId'),
  numbers('rosterIndex', 'realm'),
  each(shape<OffspringParentSnapshot['core']>(numbers(...CULTIVATION_CORE_KEYS)), 'core'),
  each(mapOf(isNumber), 'skills'),
  each(areTalentSlots, 'talents'),
);

/**
 * One unusable parent makes the whole pregnancy unusable, since the child is generated from both
 * snapshots.
 */
const isPregnancy = shape<OffspringPregnancy>(
  texts('id', 'bondId'),
  numbers('dueAtMonth', 'seed', 'lowerMajorRealmTier'),
  each(isParentSnapshot, 'father', 'mother'),
);

/**
 * Without a bond id or a month the entry is given up, and the next monthly pass creates a new one.
 * For a bond formed in month 100 and read again in month 200, that check falls in 199 + 12 = 211.
 */
function readFamily(stored: unknown): OffspringFamilySchedule | null {
  const { bondId, nextConceptionCheckAtMonth: month, conceptionSuspended } = readFields(stored);
  if (!isText(bondId) || !isNumber(month)) return null;
  const family = { bondId, nextConceptionCheckAtMonth: toWholeNumber(month) };
  return conceptionSuspended === true ? { ...family, conceptionSuspended } : family;
}

function normalizeOffspringState(stored: unknown): OffspringState {
  const state = readObject<OffspringState>(stored, {
    children: value => readList(value, readChild),
    pregnancies: value => readList(value, stored => (isPregnancy(stored) ? stored : null)),
    families: value => readList(value, readFamily),
    conceivedPairKeys: value => readPairs(value).map(pair => pair.join(':')),
    sequence: toWholeNumber,
  });
  state.sequence = findFreeSequence(state.sequence, [...state.children, ...state.pregnancies]);
  return state;
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    offspring: OffspringState;
  }
}

export const offspringSection: SaveSection<'offspring', OffspringState> = new SaveSection({
  key: 'offspring',
  create: createInitialOffspringState,
  normalize: normalizeOffspringState,
});
