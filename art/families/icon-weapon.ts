import type { Draw } from '../families';
import { at } from '../ink/emblems';
import { plate } from '../ink/gongbi';
import { weapons } from '../ink/weapons';

/** All lie from the lower left to the upper right, and fill the picture from corner to corner. */
const icon =
  (name: string): Draw =>
  (ctx, { width }) =>
    plate(ctx, width, pen => at(pen, 0, 0, 107, weapons[name], Math.PI / 4));

export const draw: Record<string, Draw> = {
  weapon_hammer: icon('hammer'),
  weapon_saber: icon('saber'),
  weapon_spear: icon('spear'),
  weapon_staff: icon('staff'),
  weapon_sword: icon('sword'),
};
