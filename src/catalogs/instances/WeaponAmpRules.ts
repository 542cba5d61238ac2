import type { Grade } from '../../base/Grade';
import type { WeaponDirection } from '../recipes/rows/WeaponQipuRows';
import type { WeaponType } from '../WeaponType';

/** Whole percentages by which a held weapon raises attack, defence and health. */
export interface WeaponAmpStats {
  readonly attackAmp: number;
  readonly defenseAmp: number;
  readonly hpAmp: number;
}

export const WEAPON_OFFENSE_AMP_PERCENT: Readonly<Record<Grade, Readonly<Record<WeaponType, number>>>> = {
  common: { sword: 5, saber: 9, spear: 8, staff: 14, hammer: 20 },
  refined: { sword: 7, saber: 11, spear: 10, staff: 16, hammer: 21 },
  spirit: { sword: 9, saber: 13, spear: 12, staff: 18, hammer: 23 },
  treasure: { sword: 11, saber: 15, spear: 14, staff: 20, hammer: 25 },
  dao: { sword: 13, saber: 17, spear: 16, staff: 21, hammer: 26 },
  immortal: { sword: 19, saber: 23, spear: 22, staff: 27, hammer: 32 },
};

export const WEAPON_DIRECTION_AMP_FACTOR: Readonly<Record<WeaponDirection, number>> = {
  offense: 1,
  guard: 0.75,
  vitality: 0.75,
  balanced: 0.67,
  fortress: 0.55,
};

/** A typical fighter of each grade, the reference for converting lost attack into defence or health. */
export const WEAPON_REFERENCE_STATS: Readonly<Record<Grade, { attack: number; defense: number }>> = {
  common: { attack: 196, defense: 135 },
  refined: { attack: 471, defense: 307 },
  spirit: { attack: 2471, defense: 1540 },
  treasure: { attack: 13095, defense: 7747 },
  dao: { attack: 340874, defense: 190295 },
  immortal: { attack: 18908595, defense: 10147625 },
};

/**
 * Every direction but offense gives up part of its attack. Nine tenths of the lost damage is returned as health, as
 * defence against an equal swordsman, or as a mix of both.
 */
export function getWeaponAmpStats(
  grade: Grade,
  type: WeaponType,
  direction: WeaponDirection,
): WeaponAmpStats {
  const offense = WEAPON_OFFENSE_AMP_PERCENT[grade];
  const attackAmp = Math.round(offense[type] * WEAPON_DIRECTION_AMP_FACTOR[direction]);
  if (direction === 'offense') return { attackAmp, defenseAmp: 0, hpAmp: 0 };

  const { attack, defense } = WEAPON_REFERENCE_STATS[grade];
  const damageAt = (amp: number) => attack * (1 + amp / 100) - 0.8 * defense;
  const compensation = 1 + 0.9 * (1 - damageAt(attackAmp) / damageAt(offense[type]));
  const defenseFor = (factor: number) =>
    Math.round(((damageAt(offense.sword) * (1 - 1 / factor)) / (0.8 * defense)) * 100);

  if (direction === 'vitality') {
    return { attackAmp, defenseAmp: 0, hpAmp: Math.round(100 * (compensation - 1)) };
  }
  if (direction === 'balanced') {
    const hpAmp = Math.round((2 / 3) * (compensation - 1) * 100);
    return { attackAmp, defenseAmp: defenseFor(compensation / (1 + hpAmp / 100)), hpAmp };
  }
  return { attackAmp, defenseAmp: defenseFor(compensation), hpAmp: 0 };
}

/** A weapon's effect text for all screens, such as "攻击+5%、攻速0.74". */
export function describeWeaponEffect(amp: WeaponAmpStats, attackSpeed: number): string {
  return [
    amp.attackAmp > 0 && `攻击+${amp.attackAmp}%`,
    amp.defenseAmp > 0 && `防御+${amp.defenseAmp}%`,
    amp.hpAmp > 0 && `生命+${amp.hpAmp}%`,
    `攻速${(attackSpeed / 100).toFixed(2)}`,
  ]
    .filter(part => part !== false)
    .join('、');
}
