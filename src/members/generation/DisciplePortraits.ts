import { scramble32 } from '../../base/random';
import type { DiscipleRecord } from '../DiscipleRecord';
import { type DiscipleGender, type DisciplePortraitStage, getDisciplePortraitStage } from '../DiscipleTypes';

/** What a portrait depends on. Members, candidates and people of other forces all have it. */
export type PortraitSubject = Pick<
  DiscipleRecord,
  'id' | 'gender' | 'portraitSetId' | 'age' | 'lifespan' | 'appearanceAge' | 'appearanceLifespanAtLock'
>;

const CHILD_PORTRAIT_COUNT = 3;

function numberSets(letter: string, count: number): readonly string[] {
  return Object.freeze(
    Array.from({ length: count }, (_, index) => letter + String(index + 1).padStart(3, '0')),
  );
}

/** Each set has a picture for every age: `textures/common/member_portraits/<gender>/<set>/<stage>`. */
export const DISCIPLE_PORTRAIT_SET_IDS: Readonly<Record<DiscipleGender, readonly string[]>> = Object.freeze({
  male: numberSets('m', 13),
  female: numberSets('f', 11),
});

export function isDisciplePortraitSetIdForGender(gender: DiscipleGender, id: unknown): id is string {
  return typeof id === 'string' && DISCIPLE_PORTRAIT_SET_IDS[gender].includes(id);
}

export function pickDisciplePortraitSetId(gender: DiscipleGender, seed: number): string {
  const sets = DISCIPLE_PORTRAIT_SET_IDS[gender];
  return sets[scramble32(seed) % sets.length];
}

export function getPortraitSetPath(
  gender: DiscipleGender,
  setId: string,
  stage: DisciplePortraitStage,
): string {
  return `textures/common/member_portraits/${gender}/${setId}/${stage}`;
}

function getChildPortraitPath({ id, gender, portraitSetId }: PortraitSubject): string {
  const folder = gender === 'male' ? 'nan' : 'nv';
  const digits = /\d+$/.exec(portraitSetId)?.[0];
  const index = digits
    ? Number(digits) + CHILD_PORTRAIT_COUNT - 1
    : [...id].reduce((hash, character) => (hash * 31 + character.charCodeAt(0)) >>> 0, 0);
  return `textures/common/member_portrait_thumbs/common/${folder}/${folder}00${(index % CHILD_PORTRAIT_COUNT) + 1}`;
}

/** The picture that fits the person's set and apparent age; null for a person who has no set. */
export function getPortraitPath(person: PortraitSubject): string | null {
  const { gender, portraitSetId } = person;
  if (!gender) return null;
  const stage = getDisciplePortraitStage(person);
  if (!stage) return getChildPortraitPath(person);
  return portraitSetId ? getPortraitSetPath(gender, portraitSetId, stage) : null;
}
