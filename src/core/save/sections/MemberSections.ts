/*
 * Describes the saved state of dao partners, offspring and automatic member settings, and builds
 * the starting values of each. The rank lists give the settings their meaning: a settings array
 * holds no rank names, so its entry at index i belongs to the rank at index i of the list it was
 * built from. Each factory call returns new objects and arrays, so two games don't share state.
 */
import { toWholeNumber } from '../../../base/rounding';
import type { PeakId } from './SectSection';

/** Owners put their own types in place of `unknown`. */
export interface DaoPartnerState {
  bonds: unknown[];
  promotions: unknown[];
  naturalMatchingEnabled: boolean;
  failedPromotionPairKeys: string[];
  nextCheckAtMonth: number;
  sequence: number;
}

export interface OffspringState {
  children: unknown[];
  pregnancies: unknown[];
  families: unknown[];
  conceivedPairKeys: string[];
  sequence: number;
}

export interface MemberGroupSettings {
  autoBreakthrough: boolean;
  autoUseBreakthroughPills: boolean;
  autoUseHealingPills: boolean;
  autoUseCultivationPills: boolean;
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
  autoConfigureTalismans: Record<TalismanKind, boolean>;
  autoWeaponMode: string;
  autoShentongMode: string;
}

type TalismanKind =
  'empower' | 'attack' | 'guard' | 'seal' | 'formation_break' | 'speed' | 'blink' | 'explore';

/** Whose rules stand in which row: of the whole sect, of its main peak, and of every other peak. */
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
/**
 * Derived from the list above, so a rank added there is accepted here without a second edit.
 */
export type MemberRuleRank = (typeof MEMBER_RULE_RANKS)[number];
/**
 * The order differs from MEMBER_RULE_RANKS: 'elder' has index 2 here but 5 there, and
 * 'supreme_elder' has no row. An index found in one list must not be used with the other.
 */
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

/** Since then the sect master has rules of his own; before, the starred ones were his. */
export const SECT_MASTER_RULE_VERSION = 1;

export interface MemberSettingsState {
  sectMasterRuleVersion: number;
  medicineSwipeGuideShown: boolean;
  groups: MemberGroupSettings[];
  /**
   * Under main the rows follow MAIN_PEAK_RULE_RANKS, nine of them; under the other peaks they
   * follow PEAK_RULE_RANKS, five of them.
   */
  peakGroups: Record<PeakId, MemberGroupSettings[]>;
  gongfaPriority: string;
  insufficient: string;
}

/**
 * The first check falls 11 months after currentMonth: month 0 gives 11, month 24 gives 35.
 */
export function createInitialDaoPartnerState(currentMonth = 0): DaoPartnerState {
  return {
    bonds: [],
    promotions: [],
    naturalMatchingEnabled: false,
    failedPromotionPairKeys: [],
    nextCheckAtMonth: toWholeNumber(currentMonth) + 11,
    sequence: 1,
  };
}

export function createInitialOffspringState(): OffspringState {
  return { children: [], pregnancies: [], families: [], conceivedPairKeys: [], sequence: 1 };
}

/**
 * Uses only the number of ranks, since the rank isn't stored in its row. The literal stands inside
 * the callback so that each row gets its own object and talisman record; with a shared one, a
 * change to one rank would show in all.
 */
function createGroupSettings(ranks: readonly MemberRuleRank[]): MemberGroupSettings[] {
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
