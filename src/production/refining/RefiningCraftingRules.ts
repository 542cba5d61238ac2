import { clamp } from '../../base/rounding';
import { WEAPON_QUALITIES, type WeaponQuality } from '../../catalogs/instances/EquipmentInstanceTypes';

/** Percentages that add up to 100. */
export type WeaponQualityChances = Record<WeaponQuality, number>;

const MIN_BONUS = -10;
/** The chances of `lower` and `middle` never fall below this. */
const MIN_CHANCE = 5;
const BASE_CHANCES: WeaponQualityChances = { lower: 50, middle: 30, upper: 15, supreme: 5 };

/** The bonus first drains `lower` into the better qualities, and then `middle` into the best two. */
export function calculateRefiningQualityChances(totalBonus: number): WeaponQualityChances {
  const fromLower = clamp(totalBonus, MIN_BONUS, BASE_CHANCES.lower - MIN_CHANCE);
  const middle = BASE_CHANCES.middle + 0.5 * fromLower;
  const fromMiddle = clamp(totalBonus - fromLower, 0, middle - MIN_CHANCE);
  return {
    lower: BASE_CHANCES.lower - fromLower,
    middle: middle - fromMiddle,
    upper: BASE_CHANCES.upper + 0.3 * fromLower + 0.6 * fromMiddle,
    supreme: BASE_CHANCES.supreme + 0.2 * fromLower + 0.4 * fromMiddle,
  };
}

/** The roll is in [0, 100). */
export function resolveWeaponQualityByChances(roll: number, chances: WeaponQualityChances): WeaponQuality {
  let limit = 0;
  for (const quality of WEAPON_QUALITIES) {
    limit += chances[quality];
    if (roll < limit) return quality;
  }
  return 'supreme';
}

/** Reads the score from 0 to 100 that older saves locked in place of a quality. */
export function resolveWeaponQuality(score: number): WeaponQuality {
  if (score >= 95) return 'supreme';
  if (score >= 80) return 'upper';
  return score >= 50 ? 'middle' : 'lower';
}
