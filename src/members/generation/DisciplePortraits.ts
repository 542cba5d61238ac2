import { scramble32 } from '../../base/random';
import type { DiscipleGender } from '../DiscipleTypes';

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
