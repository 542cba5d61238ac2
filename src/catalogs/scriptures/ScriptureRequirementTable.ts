import type { Grade } from '../../base/Grade';

/** The least professional skill that a recipe or technique asks of the member who uses it. */
export const SCRIPTURE_SKILL_REQUIREMENT_BY_GRADE: Readonly<Record<Grade, number>> = Object.freeze({
  common: 60,
  refined: 100,
  spirit: 130,
  treasure: 160,
  dao: 190,
  immortal: 220,
});

/** The least comprehension with which an elder can discover scriptures of a grade. */
export const SCRIPTURE_COMPREHENSION_REQUIREMENT_BY_GRADE: Readonly<Record<Grade, number>> = Object.freeze({
  common: 60,
  refined: 80,
  spirit: 100,
  treasure: 120,
  dao: 140,
  immortal: 160,
});
