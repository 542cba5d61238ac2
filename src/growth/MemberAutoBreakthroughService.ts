// Not built yet: the automation of breakthroughs and pills; until then only whose rules a member follows.
import { GameSaveService } from '../core/GameSaveService';
import {
  createInitialMemberSettings,
  type MemberGroupSettings,
  type MemberSettingsState,
} from '../core/GameSaveTypes';
import type { DiscipleRecord } from '../members/DiscipleRecord';

export type MemberRuleGroup = MemberGroupSettings;
type Office = Pick<DiscipleRecord, 'identity' | 'position' | 'peak' | 'starred'>;

const STARRED_GROUP = 0;
const SECT_MASTER_GROUP = 1;
const LAST_GROUP = 9;
const GROUP_BY_IDENTITY: Readonly<Partial<Record<Office['identity'], number>>> = {
  supreme_elder: 2,
  peak_master: 4,
  elder: 5,
  true_disciple: 7,
  inner_disciple: 8,
};

let defaultSettings: MemberSettingsState | null = null;

/** Every rule off: for games and rows without settings. */
function getDefaultSettings(): MemberSettingsState {
  defaultSettings ??= createInitialMemberSettings();
  return defaultSettings;
}

function hasTitle(member: Office, title: string): boolean {
  return member.position?.includes(title) ?? false;
}

/** The rank of a member among the rule groups, which is also the order in which services serve the members. */
export function getMemberBreakthroughGroupIndex(member: Office, ignoreStar = false): number {
  if (member.identity === 'sect_master') return SECT_MASTER_GROUP;
  if (member.starred && !ignoreStar) return STARRED_GROUP;
  if (hasTitle(member, '圣子')) return 3;
  if (hasTitle(member, '执事')) return 6;
  return GROUP_BY_IDENTITY[member.identity] ?? LAST_GROUP;
}

function getMainPeakRow(member: Office): number {
  if (hasTitle(member, '执事')) return 5;
  if (member.identity === 'true_disciple') return 6;
  return member.identity === 'inner_disciple' ? 7 : 8;
}

function getPeakRow(member: Office): number {
  if (member.identity === 'elder') return 0;
  if (hasTitle(member, '执事')) return 1;
  if (member.identity === 'true_disciple') return 2;
  return member.identity === 'inner_disciple' ? 3 : 4;
}

/** Offices that every peak has once share the rows of the main peak. */
function findRow(member: Office, ignoreStar: boolean): [peak: Office['peak'], row: number] {
  const peak = member.peak ?? 'main';
  if (member.identity === 'sect_master') return ['main', 1];
  if (member.starred && !ignoreStar) return ['main', 0];
  if (hasTitle(member, '圣子')) return ['main', 4];
  if (member.identity === 'supreme_elder') return ['main', 2];
  if (member.identity === 'elder' && peak === 'main') return ['main', 2];
  if (member.identity === 'peak_master') return ['main', 3];
  return peak === 'main' ? ['main', getMainPeakRow(member)] : [peak, getPeakRow(member)];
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
    starred = settings.peakGroups.main?.[0];
  } else {
    const index = getMemberBreakthroughGroupIndex(member, ignoreStar);
    group = settings.groups?.[index] ?? defaults.groups[LAST_GROUP];
    starred = settings.groups?.[STARRED_GROUP];
  }
  // Before the sect master had rules of his own, the starred ones were his.
  const inheritsPills = member.identity === 'sect_master' && settings.sectMasterRuleVersion !== 1;
  if (!inheritsPills || !starred?.autoUseCultivationPills || group.autoUseCultivationPills) return group;
  return { ...group, autoUseCultivationPills: true };
}

export class MemberAutoBreakthroughService {
  static ensureStarted(): void {}

  static onSettingsChanged(_listener: () => void): () => void {
    return () => {};
  }
}
