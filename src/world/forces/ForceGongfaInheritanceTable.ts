import type { Grade } from '../../base/Grade';

/** The one grade of techniques and combat arts that a force of each level passes on. */
export const FORCE_GONGFA_MAX_GRADE_BY_LEVEL: Readonly<Record<number, Grade>> = Object.freeze({
  1: 'refined',
  2: 'refined',
  3: 'spirit',
  4: 'spirit',
  5: 'treasure',
  6: 'treasure',
  7: 'treasure',
  8: 'dao',
  9: 'dao',
  10: 'immortal',
  11: 'immortal',
  12: 'immortal',
});

export function getInheritedGrade(level: number): Grade {
  return FORCE_GONGFA_MAX_GRADE_BY_LEVEL[level] ?? 'refined';
}
