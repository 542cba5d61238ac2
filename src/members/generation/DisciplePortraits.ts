import { scramble32 } from '../../base/random';
import type { DiscipleRecord } from '../DiscipleRecord';
import { type DiscipleGender, type DisciplePortraitStage, getDisciplePortraitStage } from '../DiscipleTypes';

/** What a portrait depends on. Members, candidates and people of other forces all have it. */
export type PortraitSubject = Pick<
  DiscipleRecord,
  | 'id'
  | 'gender'
  | 'portraitSetId'
  | 'portraitLook'
  | 'age'
  | 'lifespan'
  | 'appearanceAge'
  | 'appearanceLifespanAtLock'
>;

/** Each set is painted in several looks, which differ in hair, beard, ornaments and robe. */
export const PORTRAIT_LOOK_COUNT = 5;
const CHILD_PORTRAIT_COUNT = 3;
/** Bounds the count of earlier uses. */
const SEEDS_PER_CYCLE = 256;

function numberSets(letter: string, count: number): readonly string[] {
  return Object.freeze(
    Array.from({ length: count }, (_, index) => letter + String(index + 1).padStart(3, '0')),
  );
}

/** Each set has a picture for every age and look: `textures/common/member_portraits/<gender>/<set>/<stage>`. */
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
  look = 0,
): string {
  return `textures/common/member_portraits/${gender}/${setId}/${stage}${look || ''}`;
}

/** How often the set came up among the seeds before this one. Every other seed gives the same gender. */
function countEarlierUses(gender: DiscipleGender, portraitSetId: string, seed: number): number {
  let uses = 0;
  for (let earlier = seed - 2; earlier >= seed - (seed % SEEDS_PER_CYCLE); earlier -= 2) {
    if (pickDisciplePortraitSetId(gender, earlier) === portraitSetId) uses++;
  }
  return uses;
}

/**
 * Derives a look from the number that ends the id, which a candidate keeps as a member. Look 0 is left to the founders.
 * For most people it is the seed that gave them the set. Candidates have consecutive seeds, so a set that comes up again
 * shows its next look: a plain hash would give twins to every second new sect.
 */
function pickLook({ id, gender, portraitSetId }: PortraitSubject): number {
  const number = Number.parseInt(id.slice(id.lastIndexOf('_') + 1), 36) || 0;
  const isSeed = pickDisciplePortraitSetId(gender, number) === portraitSetId;
  const turn = isSeed ? countEarlierUses(gender, portraitSetId, number) : scramble32(~number);
  return 1 + (turn % (PORTRAIT_LOOK_COUNT - 1));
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
  if (!portraitSetId) return null;
  return getPortraitSetPath(gender, portraitSetId, stage, person.portraitLook ?? pickLook(person));
}
