import type { TalismanType } from '../catalogs/recipes/rows/TalismanEffects';
import { SaveSection } from '../core/save/SaveSection';
import type { PeakId } from '../sect/SectSection';

/** The automation rules for one rank of members. */
export interface MemberRuleGroup {
  autoBreakthrough: boolean;
  autoUseBreakthroughPills: boolean;
  autoUseHealingPills: boolean;
  autoUseCultivationPills: boolean;
  /** Pills that a member can take only a limited number of times. */
  autoUseLimitedPills: boolean;
  autoUseTalentAwakeningPills: boolean;
  autoUseTalentPromotionPills: boolean;
  autoUseDetoxPills: boolean;
  autoConfigureCombatPills: boolean;
  foundationPill: string | null;
  jindanPill: string | null;
  yuanyingPill: string | null;
  dujiePill: string | null;
  auxiliaryPill: string | null;
  /** At most five are true. */
  autoConfigureTalismans: Record<TalismanType, boolean>;
  autoWeaponMode: 'off' | 'fill_empty' | 'optimize';
  autoShentongMode: 'off' | 'optimize';
}

/** The row order of `groups`; the next two lists give the row order of `peakGroups`. */
export const MEMBER_RULE_RANKS = [
  'starred',
  'sect_master',
  'supreme_elder',
  'holy_heir',
  'peak_master',
  'elder',
  'steward',
  'true_disciple',
  'inner_disciple',
  'outer_disciple',
] as const;
export type MemberRuleRank = (typeof MEMBER_RULE_RANKS)[number];

export const MAIN_PEAK_RULE_RANKS: readonly MemberRuleRank[] = [
  'starred',
  'sect_master',
  'elder',
  'peak_master',
  'holy_heir',
  'steward',
  'true_disciple',
  'inner_disciple',
  'outer_disciple',
];
export const PEAK_RULE_RANKS: readonly MemberRuleRank[] = [
  'elder',
  'steward',
  'true_disciple',
  'inner_disciple',
  'outer_disciple',
];

/** From this version on the sect master has a separate row; older saves used the starred members' row. */
export const SECT_MASTER_RULE_VERSION = 1;

export interface MemberSettingsState {
  sectMasterRuleVersion: number;
  medicineSwipeGuideShown: boolean;
  /** The older, sect-wide rows; read only when a save has no `peakGroups`. */
  groups: MemberRuleGroup[];
  peakGroups: Record<PeakId, MemberRuleGroup[]>;
  gongfaPriority: 'suitability' | 'grade' | 'off';
  /** What an automatic breakthrough does when no pill is in stock: go ahead without one, or wait. */
  insufficient: 'bare' | 'wait';
}

function createGroupSettings(ranks: readonly MemberRuleRank[]): MemberRuleGroup[] {
  return ranks.map(() => ({
    autoBreakthrough: false,
    autoUseBreakthroughPills: false,
    autoUseHealingPills: false,
    autoUseCultivationPills: false,
    autoUseLimitedPills: false,
    autoUseTalentAwakeningPills: false,
    autoUseTalentPromotionPills: false,
    autoUseDetoxPills: false,
    autoConfigureCombatPills: false,
    foundationPill: null,
    jindanPill: null,
    yuanyingPill: null,
    dujiePill: null,
    auxiliaryPill: null,
    autoConfigureTalismans: {
      empower: false,
      attack: false,
      guard: false,
      seal: false,
      formation_break: false,
      speed: false,
      blink: false,
      explore: false,
    },
    autoWeaponMode: 'off',
    autoShentongMode: 'off',
  }));
}

export function createInitialMemberSettings(): MemberSettingsState {
  return {
    sectMasterRuleVersion: SECT_MASTER_RULE_VERSION,
    medicineSwipeGuideShown: false,
    groups: createGroupSettings(MEMBER_RULE_RANKS),
    peakGroups: {
      main: createGroupSettings(MAIN_PEAK_RULE_RANKS),
      dan: createGroupSettings(PEAK_RULE_RANKS),
      wu: createGroupSettings(PEAK_RULE_RANKS),
      qi: createGroupSettings(PEAK_RULE_RANKS),
      fu: createGroupSettings(PEAK_RULE_RANKS),
      zhen: createGroupSettings(PEAK_RULE_RANKS),
    },
    gongfaPriority: 'suitability',
    insufficient: 'bare',
  };
}

export const memberSettingsSection: SaveSection<'memberSettings', MemberSettingsState> = new SaveSection({
  key: 'memberSettings',
  create: createInitialMemberSettings,
});
