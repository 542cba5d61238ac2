import { compareNames } from '../../base/collation';
import { getMemberBreakthroughGroupIndex } from '../../growth/MemberAutoBreakthroughService';
import type { DiscipleRecord } from '../DiscipleRecord';

/** Who is served first when there isn't enough for everybody: the highest realm, then the highest rank, then by name. */
export function compareLoadoutPriority(a: DiscipleRecord, b: DiscipleRecord): number {
  return (
    b.realm - a.realm ||
    getMemberBreakthroughGroupIndex(a) - getMemberBreakthroughGroupIndex(b) ||
    compareNames(a.name, b.name)
  );
}
