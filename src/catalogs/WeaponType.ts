/** The five kinds of weapon, in the order in which every catalog lists them. */
export const WEAPON_TYPES = ['sword', 'saber', 'spear', 'staff', 'hammer'] as const;

export type WeaponType = (typeof WEAPON_TYPES)[number];

export const WEAPON_TYPE_NAMES: Readonly<Record<WeaponType, string>> = Object.freeze({
  sword: '剑',
  saber: '刀',
  spear: '枪',
  staff: '棍',
  hammer: '锤',
});
