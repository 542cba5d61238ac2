/*
 * Sorts the sect's members into the lists shown on screen. Living members are placed by their
 * title or identity, while the fallen and the starred are picked by their own marks. Each call
 * reads the repository afresh and keeps no state. The starred list cuts across the ranks, so one
 * member can appear both there and in a rank list.
 */
import type { DiscipleRecord } from './DiscipleRecord';
import { DiscipleRepository } from './DiscipleRepository';
import {
  DEACON_POSITION,
  DISCIPLE_IDENTITY_NAMES,
  type DiscipleIdentity,
  HOLY_SON_POSITION,
  isRegularDiscipleIdentity,
  REGULAR_DISCIPLE_IDENTITIES,
} from './DiscipleTypes';
import { isFallen } from './membership';

export const MEMBER_CATEGORY_LIST = Object.freeze(['starred', 'high_level', 'disciple', 'fallen'] as const);
export type MemberCategory = (typeof MEMBER_CATEGORY_LIST)[number];
export const MEMBER_CATEGORY_NAMES: Readonly<Record<MemberCategory, string>> = Object.freeze({
  starred: '关注',
  high_level: '高层',
  disciple: '弟子',
  fallen: '陨落',
});

const HIGH_LEVEL_IDENTITIES: readonly DiscipleIdentity[] = [
  'supreme_elder',
  'sect_master',
  'elder',
  'peak_master',
];
/**
 * The `string` return type widens the literal titles, so that `includes` accepts an arbitrary
 * position.
 */
const toTitles = (identities: readonly DiscipleIdentity[]) =>
  identities.map((identity): string => DISCIPLE_IDENTITY_NAMES[identity]);
const HIGH_LEVEL_TITLES = [...toTitles(HIGH_LEVEL_IDENTITIES), HOLY_SON_POSITION, DEACON_POSITION];
const DISCIPLE_TITLES = toTitles(REGULAR_DISCIPLE_IDENTITIES);

/** The screen category of a living member: by title if there is one, otherwise by identity. */
function getRankCategory({ position, identity }: DiscipleRecord): MemberCategory | null {
  // An outer disciple titled 执事 is therefore high level, although the identity alone would give
  // `disciple`. A title in neither list falls through to the identity.
  if (position && HIGH_LEVEL_TITLES.includes(position)) return 'high_level';
  if (position && DISCIPLE_TITLES.includes(position)) return 'disciple';
  if (HIGH_LEVEL_IDENTITIES.includes(identity)) return 'high_level';
  // Null keeps other identities, such as `wild_cultivator`, out of both rank lists.
  return isRegularDiscipleIdentity(identity) ? 'disciple' : null;
}

export function listMembersByCategory(category: MemberCategory): DiscipleRecord[] {
  if (category === 'fallen') return DiscipleRepository.listAll().filter(isFallen);
  const living = DiscipleRepository.listLiving();
  if (category !== 'starred') return living.filter(member => getRankCategory(member) === category);
  const isMaster = (member: DiscipleRecord) => Number(member.identity === 'sect_master');
  // `filter` has made a new array, so sorting leaves the repository's list alone. The sort is
  // stable: the sect master moves to the front and the others keep their order.
  return living.filter(({ starred }) => starred).sort((a, b) => isMaster(b) - isMaster(a));
}
