/*
 * Fixes what part of a force's weapons is of each grade, by force level from 1 to 12;
 * allocateWeaponGradeCounts turns these percentages into whole weapons.
 */
import type { Grade } from '../../base/Grade';

/** Grade and percent of the weapons of a force, the best first. */
export type WeaponGradeShare = readonly [Grade, number];

/**
 * Each row must add up to 100, or the counts wouldn't match the number of members.
 */
export const FORCE_WEAPON_GRADE_SHARE_BY_LEVEL: Readonly<Record<number, readonly WeaponGradeShare[]>> =
  Object.freeze({
    1: share({ refined: 10, common: 90 }),
    2: share({ refined: 25, common: 75 }),
    3: share({ spirit: 10, refined: 35, common: 55 }),
    4: share({ spirit: 25, refined: 55, common: 20 }),
    5: share({ treasure: 10, spirit: 35, refined: 55 }),
    6: share({ treasure: 25, spirit: 55, refined: 20 }),
    7: share({ treasure: 40, spirit: 45, refined: 15 }),
    8: share({ dao: 10, treasure: 35, spirit: 55 }),
    9: share({ dao: 25, treasure: 55, spirit: 20 }),
    10: share({ immortal: 10, dao: 35, treasure: 55 }),
    11: share({ immortal: 25, dao: 55, treasure: 20 }),
    12: share({ immortal: 40, dao: 45, treasure: 15 }),
  });

/**
 * The order of the keys in the literal becomes the order of the shares, so the best grade must be
 * written first.
 */
function share(percents: Partial<Record<Grade, number>>): readonly WeaponGradeShare[] {
  return Object.freeze(Object.entries(percents) as [Grade, number][]);
}
