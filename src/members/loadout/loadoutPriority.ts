import { compareNames } from '../../base/collation';
import type { DiscipleRecord } from '../DiscipleRecord';
import { getMemberBreakthroughGroupIndex } from '../settings/memberRuleGroups';

/** The priority for scarce equipment: highest realm, then highest rank, then by name. */
export function compareLoadoutPriority(a: DiscipleRecord, b: DiscipleRecord): number {
  return (
    b.realm - a.realm ||
    getMemberBreakthroughGroupIndex(a) - getMemberBreakthroughGroupIndex(b) ||
    compareNames(a.name, b.name)
  );
}
