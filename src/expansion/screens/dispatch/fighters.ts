import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName } from '../../../members/DiscipleTypes';
import { sumPower } from '../../../members/stats/CombatPowerService';
import { formatNumber } from '../../../ui';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';

export const formatPower = (power: number) => formatNumber(Math.round(power));

/** What screens say about the members of a force or of a local controller who can fight. */
export function assessFighters(roster: readonly { readonly disciple: DiscipleRecord }[]) {
  const ready = roster
    .filter(WorldNpcGenerator.isLocalControllerMemberCombatReady)
    .map(each => each.disciple);
  const topRealm = ready.length > 0 ? getRealmName(Math.max(...ready.map(({ realm }) => realm))) : '无';
  return { count: ready.length, power: sumPower(ready), topRealm };
}
