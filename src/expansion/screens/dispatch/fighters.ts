/*
 * Sums up a group of fighters for display and rounds power to whole numbers.
 */
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName } from '../../../members/DiscipleTypes';
import { sumPower } from '../../../members/stats/CombatPowerService';
import { formatNumber } from '../../../ui';

export const formatPower = (power: number) => formatNumber(Math.round(power));

/** What screens say about those who defend a cell. */
export function assessFighters(fighters: readonly DiscipleRecord[]) {
  // An empty group needs its own word, since Math.max without arguments gives -Infinity, which is
  // no realm.
  const topRealm = fighters.length > 0 ? getRealmName(Math.max(...fighters.map(({ realm }) => realm))) : '无';
  return { count: fighters.length, power: sumPower(fighters), topRealm };
}
