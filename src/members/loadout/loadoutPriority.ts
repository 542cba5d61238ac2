import { compareNames } from '../../base/collation';
import type { DiscipleRecord } from '../DiscipleRecord';
import { MEMBER_RULE_RANKS } from '../settings/MemberSettingsTable';
import { getMemberBreakthroughGroupIndex } from '../settings/memberRuleGroups';

/** Higher for a higher realm, and within a realm for a higher rank. */
export function getLoadoutStanding(member: DiscipleRecord): number {
  return member.realm * MEMBER_RULE_RANKS.length - getMemberBreakthroughGroupIndex(member);
}

/** The priority for scarce equipment: highest realm, then highest rank, then by name. */
export function compareLoadoutPriority(a: DiscipleRecord, b: DiscipleRecord): number {
  return getLoadoutStanding(b) - getLoadoutStanding(a) || compareNames(a.name, b.name);
}
