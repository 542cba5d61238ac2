// Not built yet: the automation of breakthroughs and pills; until then only whose rules a member follows.
import { GameSaveService } from '../core/save/GameSaveService';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import {
  createInitialMemberSettings,
  MAIN_PEAK_RULE_RANKS,
  MEMBER_RULE_RANKS,
  type MemberRuleGroup,
  type MemberRuleRank,
  type MemberSettingsState,
  PEAK_RULE_RANKS,
  SECT_MASTER_RULE_VERSION,
} from './MemberSettingsSection';

type Office = Pick<DiscipleRecord, 'identity' | 'position' | 'peak' | 'starred'>;

/** The first of the whole sect and of the main peak. */
const STARRED_ROW = 0;

let defaultSettings: MemberSettingsState | null = null;

/** Every rule off: for games and rows without settings. */
function getDefaultSettings(): MemberSettingsState {
  defaultSettings ??= createInitialMemberSettings();
  return defaultSettings;
}

const hasTitle = (member: Office, title: string) => member.position?.includes(title) ?? false;

/** What counts before a member's own office. */
function getSpecialRank(member: Office, ignoreStar: boolean): MemberRuleRank | null {
  if (member.identity === 'sect_master') return 'sect_master';
  if (member.starred && !ignoreStar) return 'starred';
  return hasTitle(member, '圣子') ? 'holy_heir' : null;
}

function getOwnRank({ identity }: Office): MemberRuleRank {
  return MEMBER_RULE_RANKS.find(rank => rank === identity) ?? 'outer_disciple';
}

/** The rank of a member among the rule groups, which is also the order in which services serve the members. */
export function getMemberBreakthroughGroupIndex(member: Office, ignoreStar = false): number {
  const rank =
    getSpecialRank(member, ignoreStar) ?? (hasTitle(member, '执事') ? 'steward' : getOwnRank(member));
  return MEMBER_RULE_RANKS.indexOf(rank);
}

/** Offices that the sect has only once share the rows of the main peak. */
function findRow(member: Office, ignoreStar: boolean): [peak: Office['peak'], row: number] {
  const onMainPeak = (rank: MemberRuleRank): [Office['peak'], number] => [
    'main',
    MAIN_PEAK_RULE_RANKS.indexOf(rank),
  ];
  const special = getSpecialRank(member, ignoreStar);
  if (special) return onMainPeak(special);
  const own = getOwnRank(member);
  if (own === 'supreme_elder') return onMainPeak('elder');
  if (own === 'peak_master') return onMainPeak(own);
  const rank = own !== 'elder' && hasTitle(member, '执事') ? 'steward' : own;
  const peak = member.peak ?? 'main';
  return peak === 'main' ? onMainPeak(rank) : [peak, PEAK_RULE_RANKS.indexOf(rank)];
}

/** The row itself, not a copy, so that a caller can find it inside the settings. */
export function getMemberSettingsForDisciple(
  member: Office,
  settings: MemberSettingsState = GameSaveService.getCachedCurrentSave()?.memberSettings ??
    getDefaultSettings(),
  ignoreStar = false,
): MemberRuleGroup {
  const defaults = getDefaultSettings();
  let group: MemberRuleGroup;
  let starred: MemberRuleGroup | undefined;
  if (settings.peakGroups) {
    const [peak, row] = findRow(member, ignoreStar);
    group = settings.peakGroups[peak]?.[row] ?? defaults.peakGroups[peak][row];
    starred = settings.peakGroups.main?.[STARRED_ROW];
  } else {
    const index = getMemberBreakthroughGroupIndex(member, ignoreStar);
    group = settings.groups?.[index] ?? defaults.groups[index];
    starred = settings.groups?.[STARRED_ROW];
  }
  const inheritsPills =
    member.identity === 'sect_master' && settings.sectMasterRuleVersion !== SECT_MASTER_RULE_VERSION;
  if (!inheritsPills || !starred?.autoUseCultivationPills || group.autoUseCultivationPills) return group;
  return { ...group, autoUseCultivationPills: true };
}

export class MemberAutoBreakthroughService {
  static ensureStarted(): void {}

  static onSettingsChanged(_listener: () => void): () => void {
    return () => {};
  }
}
