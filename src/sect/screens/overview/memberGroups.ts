/*
 * Defines how the overview sorts living members into counted groups, and what each group's drawer
 * lists. A group pairs a test on identity or position with an optional function for the rows: the
 * high offices are listed by name, larger ranks as counts per peak. The panel filters the members
 * with the test first and passes only the matches on to the rows. The order of the table is the
 * order on the screen.
 */
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import {
  DEACON_POSITION,
  type DiscipleIdentity,
  formatDiscipleIdentity,
  getRealmName,
  HOLY_SON_POSITION,
  SECT_PEAK_NAMES,
} from '../../../members/DiscipleTypes';
import { PEAK_IDS } from '../../../members/peaks';
import type { Fact } from '../../../ui';

interface MemberGroup {
  /**
   * Also names the drawer, so it has to be unique, and ends the rows that are counted by peak.
   */
  readonly label: string;
  /** A file among the common icons. */
  readonly icon: string;
  includes(member: DiscipleRecord): boolean;
  /** The rows of the group's drawer; a group without it has no drawer. */
  listDetails?(members: readonly DiscipleRecord[], label: string): Fact[];
}

const is = (identity: DiscipleIdentity) => (member: DiscipleRecord) => member.identity === identity;
/**
 * Spaces around the stored position are ignored. A member without a position never matches.
 */
const holds = (position: string) => (member: DiscipleRecord) => member.position?.trim() === position;
const isHolySon = holds(HOLY_SON_POSITION);

function byName(members: readonly DiscipleRecord[]): Fact[] {
  return members.map(member => {
    const { peak, name, realm } = member;
    // The holy son is marked by position, not by identity, so formatting the identity alone could
    // show the rank instead of the office.
    const office = isHolySon(member)
      ? `${SECT_PEAK_NAMES[peak]}·${HOLY_SON_POSITION}`
      : formatDiscipleIdentity(member);
    return { name: `${office} · ${name}`, value: getRealmName(realm) };
  });
}

function byPeak(members: readonly DiscipleRecord[], label: string): Fact[] {
  // Rows follow the order of PEAK_IDS, and a peak without members of the group gets none.
  return PEAK_IDS.flatMap(peak => {
    const count = members.filter(member => member.peak === peak).length;
    return count > 0 ? [{ name: `${SECT_PEAK_NAMES[peak]}·${label}`, value: `${count} 人` }] : [];
  });
}

/** A steward also counts in the group of the steward's rank; the sect master is in no group. */
export const MEMBER_GROUPS: readonly MemberGroup[] = [
  { label: '太上长老', icon: 'supreme_elder', includes: is('supreme_elder'), listDetails: byName },
  { label: '圣子', icon: 'holy_son', includes: isHolySon, listDetails: byName },
  { label: '峰主', icon: 'peak_master', includes: is('peak_master'), listDetails: byName },
  { label: '长老', icon: 'zhanglao', includes: is('elder'), listDetails: byPeak },
  {
    label: '真传弟子',
    icon: 'disciple_true',
    // A holy son may have the identity of a true disciple, and would be counted in both groups
    // without the second condition.
    includes: member => member.identity === 'true_disciple' && !isHolySon(member),
    listDetails: byPeak,
  },
  { label: '执事', icon: 'deacon', includes: holds(DEACON_POSITION) },
  { label: '内门弟子', icon: 'disciple_inner', includes: is('inner_disciple'), listDetails: byPeak },
  { label: '外门弟子', icon: 'disciple_outer', includes: is('outer_disciple'), listDetails: byPeak },
];
