import type { DiscipleRecord } from '../DiscipleRecord';
import { DEACON_POSITION, HOLY_SON_POSITION } from '../DiscipleTypes';
import { type MemberSettingsState, memberSettingsSection } from './MemberSettingsSection';
import {
  getRuleRows,
  MEMBER_RULE_RANKS,
  type MemberRuleGroup,
  type MemberRuleRank,
} from './MemberSettingsTable';

type Office = Pick<DiscipleRecord, 'identity' | 'position' | 'peak' | 'starred'>;

const hasTitle = (member: Office, title: string) => member.position?.includes(title) ?? false;

/** A rank that takes precedence over the member's own office. */
function getSpecialRank(member: Office, ignoreStar: boolean): MemberRuleRank | null {
  if (member.identity === 'sect_master') return 'sect_master';
  if (member.starred && !ignoreStar) return 'starred';
  return hasTitle(member, HOLY_SON_POSITION) ? 'holy_heir' : null;
}

function getOwnRank({ identity }: Office): MemberRuleRank {
  return MEMBER_RULE_RANKS.find(rank => rank === identity) ?? 'outer_disciple';
}

/** The rank of a member among the rule groups, which is also the order in which services serve the members. */
export function getMemberBreakthroughGroupIndex(member: Office, ignoreStar = false): number {
  const rank =
    getSpecialRank(member, ignoreStar) ??
    (hasTitle(member, DEACON_POSITION) ? 'steward' : getOwnRank(member));
  return MEMBER_RULE_RANKS.indexOf(rank);
}

function findRow(member: Office, ignoreStar: boolean): [peak: Office['peak'], rank: MemberRuleRank] {
  const special = getSpecialRank(member, ignoreStar);
  if (special) return ['main', special];
  const own = getOwnRank(member);
  const peak = member.peak ?? 'main';
  if (own === 'supreme_elder' || own === 'peak_master') return ['main', own];
  if (own === 'elder') return [peak, peak === 'main' ? 'supreme_elder' : own];
  return [peak, hasTitle(member, DEACON_POSITION) ? 'steward' : own];
}

/** The row itself, not a copy, so that a caller can find it inside the settings. */
export function getMemberSettingsForDisciple(
  member: Office,
  settings: MemberSettingsState = memberSettingsSection.state,
  ignoreStar = false,
): MemberRuleGroup {
  const [peak, rank] = findRow(member, ignoreStar);
  return settings.peakGroups[peak][getRuleRows(peak).indexOf(rank)];
}

/** The row that decides a member's breakthroughs. Starring a member never switches them off. */
export function getBreakthroughRuleGroup(member: Office, settings?: MemberSettingsState): MemberRuleGroup {
  const group = getMemberSettingsForDisciple(member, settings);
  return group.autoBreakthrough ? group : getMemberSettingsForDisciple(member, settings, true);
}
