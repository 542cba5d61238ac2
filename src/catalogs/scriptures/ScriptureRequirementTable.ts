import type { Grade } from '../../base/Grade';

/** The minimum professional skill needed to use a recipe or technique of each grade. */
export const SCRIPTURE_SKILL_REQUIREMENT_BY_GRADE: Readonly<Record<Grade, number>> = Object.freeze({
  common: 60,
  refined: 100,
  spirit: 130,
  treasure: 160,
  dao: 190,
  immortal: 220,
});

/** The minimum comprehension that an elder needs to discover scriptures of each grade. */
export const SCRIPTURE_COMPREHENSION_REQUIREMENT_BY_GRADE: Readonly<Record<Grade, number>> = Object.freeze({
  common: 60,
  refined: 80,
  spirit: 100,
  treasure: 120,
  dao: 140,
  immortal: 160,
});
