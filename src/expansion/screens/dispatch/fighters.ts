import { type CombatDoubt, findCombatDoubt } from '../../../combat/findCombatDoubt';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName } from '../../../members/DiscipleTypes';
import { sumPower } from '../../../members/stats/CombatPowerService';
import { formatNumber } from '../../../ui';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';

const DOUBTS: Readonly<Record<CombatDoubt, string>> = {
  realm: '境界不及敌方，胜算不足',
  total: '战力优势不够，胜算不足',
  single: '单人战力不及敌方，胜算不足',
};

export const formatPower = (power: number) => formatNumber(Math.round(power));

/** What makes a fight doubtful for a team of this power, or null. */
export function describeDoubt(
  team: readonly DiscipleRecord[],
  power: number,
  enemies: readonly DiscipleRecord[],
): string | null {
  const doubt = findCombatDoubt(team, enemies, power / sumPower(team));
  return doubt && DOUBTS[doubt];
}

/** What screens say about the members of a force or of a local controller who can fight. */
export function assessFighters(roster: readonly { readonly disciple: DiscipleRecord }[]) {
  const ready = roster
    .filter(WorldNpcGenerator.isLocalControllerMemberCombatReady)
    .map(each => each.disciple);
  const topRealm = ready.length > 0 ? getRealmName(Math.max(...ready.map(({ realm }) => realm))) : '无';
  return { ready, count: ready.length, power: sumPower(ready), topRealm };
}
