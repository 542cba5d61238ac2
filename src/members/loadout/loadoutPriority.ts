import { compareNames } from '../../base/collation';
import { getMemberBreakthroughGroupIndex } from '../../growth/automation/memberRuleGroups';
import type { DiscipleRecord } from '../DiscipleRecord';

/** The priority for scarce equipment: highest realm, then highest rank, then by name. */
export function compareLoadoutPriority(a: DiscipleRecord, b: DiscipleRecord): number {
  return (
    b.realm - a.realm ||
    getMemberBreakthroughGroupIndex(a) - getMemberBreakthroughGroupIndex(b) ||
    compareNames(a.name, b.name)
  );
}
