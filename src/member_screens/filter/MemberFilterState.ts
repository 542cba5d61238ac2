/*
 * Holds the rules for narrowing and ordering the roster, apart from any screen. A filter state is
 * a plain read-only value: matchesMemberFilter tests one member against its criteria, and
 * sortMembers returns a new array in its order.
 */
import { getSpiritRootById } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DISCIPLE_SKILL_NAMES, type DiscipleCoreStat, type DiscipleSkill } from '../../members/DiscipleTypes';
import { getEffectiveDaoHeart, getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';

export type MemberSortKey = 'cultivation' | DiscipleSkill | DiscipleCoreStat;

/** How the roster is narrowed and ordered. An empty list of criteria lets everybody pass. */
export interface MemberFilterState {
  readonly positions: readonly string[];
  /** Each is `root:<spirit root id>` or `grade:<root grade>`. */
  readonly spiritRoots: readonly string[];
  readonly cultivationOrder: 'desc' | 'asc';
  readonly sortBy: MemberSortKey;
}

export function createEmptyMemberFilterState(): MemberFilterState {
  return { positions: [], spiritRoots: [], cultivationOrder: 'desc', sortBy: 'cultivation' };
}

export function countMemberFilterCriteria({ positions, spiritRoots }: MemberFilterState): number {
  return positions.length + spiritRoots.length;
}

/**
 * Criteria of one kind are alternatives, while the two kinds must both be met. The caller works
 * out the position. A member whose root is not in the table passes only while no root criterion is
 * set.
 */
export function matchesMemberFilter(
  member: DiscipleRecord,
  position: string | null,
  { positions, spiritRoots }: MemberFilterState,
): boolean {
  if (positions.length > 0 && !positions.includes(position ?? '')) return false;
  if (spiritRoots.length === 0) return true;
  const root = getSpiritRootById(member.spiritRootId);
  return !!root && (spiritRoots.includes(`root:${root.id}`) || spiritRoots.includes(`grade:${root.grade}`));
}

function isSkill(key: MemberSortKey): key is DiscipleSkill {
  return key in DISCIPLE_SKILL_NAMES;
}

/**
 * For cultivation this is the realm alone; sortMembers adds the progress within it. Skills and dao
 * heart use effective values, the remaining stats the stored ones.
 */
export function getMemberSortValue(member: DiscipleRecord, key: MemberSortKey): number {
  if (key === 'cultivation') return member.realm;
  if (key === 'daoHeart') return getEffectiveDaoHeart(member);
  return isSkill(key) ? getEffectiveDiscipleSkill(member, key) : member[key];
}

/** Members with equal values keep their order. */
export function sortMembers(
  members: readonly DiscipleRecord[],
  { sortBy, cultivationOrder }: MemberFilterState,
): DiscipleRecord[] {
  // Turns the comparison round instead of reversing the result, because reversing would also flip
  // equal members. Descending, cultivation 60 against 10 in the same realm gives -1 * (0 || 50) =
  // -50, so the 60 comes first.
  const direction = cultivationOrder === 'asc' ? 1 : -1;
  return members
    .map(member => ({
      member,
      value: getMemberSortValue(member, sortBy),
      progress: sortBy === 'cultivation' ? member.cultivation : 0,
    }))
    .sort((a, b) => direction * (a.value - b.value || a.progress - b.progress))
    .map(({ member }) => member);
}
