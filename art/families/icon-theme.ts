import type { Draw } from '../families';
import { callings, gavel } from '../ink/callings';
import { at } from '../ink/emblems';
import { type Pen, plate } from '../ink/gongbi';

const icon =
  (paint: (pen: Pen) => void): Draw =>
  (ctx, { width }) =>
    plate(ctx, width, paint);

export const draw: Record<string, Draw> = {
  kunlun_censer_v1: icon(callings.furnace),
  kunlun_theme_fu_v1: icon(callings.talisman),
  kunlun_theme_qi_v1: icon(callings.smithy),
  kunlun_theme_wu_v1: icon(callings.arms),
  kunlun_theme_zhen_v1: icon(callings.compass),
  // Head at the upper left, handle to the lower right. The game rotates it around the centre.
  auction_hammer_v1: icon(pen => at(pen, 0, 0, 92, gavel, -Math.PI / 4)),
};
