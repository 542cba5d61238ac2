import type { Draw } from '../families';
import { at } from '../ink/emblems';
import { weapons } from '../ink/weapons';

/** All lie from the lower left to the upper right. */
const icon =
  (name: string): Draw =>
  (ctx, { width }) =>
    at(ctx, width * 0.5, width * 0.5, width * 0.96, weapons[name], Math.PI / 4);

export const draw: Record<string, Draw> = {
  weapon_hammer: icon('hammer'),
  weapon_saber: icon('saber'),
  weapon_spear: icon('spear'),
  weapon_staff: icon('staff'),
  weapon_sword: icon('sword'),
};
