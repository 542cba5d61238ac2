import type { CombatChance } from '../../../combat/estimateCombatChance';
import type { Color } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName } from '../../../members/DiscipleTypes';
import { sumPower } from '../../../members/stats/CombatPowerService';
import { formatNumber, palette } from '../../../ui';

export const CHANCE_COLORS: Readonly<Record<CombatChance, Color>> = {
  good: palette.jade,
  even: palette.accent,
  poor: palette.cinnabar,
};

export const formatPower = (power: number) => formatNumber(Math.round(power));

/** What screens say about those who defend a cell. */
export function assessFighters(fighters: readonly DiscipleRecord[]) {
  const topRealm = fighters.length > 0 ? getRealmName(Math.max(...fighters.map(({ realm }) => realm))) : '无';
  return { count: fighters.length, power: sumPower(fighters), topRealm };
}
