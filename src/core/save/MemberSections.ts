/*
 * Declares the part of a save that concerns members: partner bonds, offspring and automation
 * settings, with a factory for the starting state of each. The factories return new plain objects
 * and keep nothing, so the caller owns the result. Each switch starts as false and each pill
 * choice as null.
 */
import { toWholeNumber } from '../rounding';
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
  /**
   * The two modes are plain strings, so the compiler accepts misspelt ones; a new group starts
   * with "off" in both.
   */
  autoWeaponMode: string;
  autoShentongMode: string;
}

/**
 * The record of switches needs an entry for each kind, so one added here won't compile until
 * createGroupSettings has it too.
 */
type TalismanKind =
  'empower' | 'attack' | 'guard' | 'seal' | 'formation_break' | 'speed' | 'blink' | 'explore';

export interface MemberSettingsState {
  sectMasterRuleVersion: number;
  medicineSwipeGuideShown: boolean;
  groups: MemberGroupSettings[];
  peakGroups: Record<PeakId, MemberGroupSettings[]>;
  gongfaPriority: string;
  insufficient: string;
}

/**
 * The first check lies 11 months ahead: a state made in month 24 gets 35, and one made without an
 * argument gets 11.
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
 * The callback runs once for each group, so none shares its object or its talisman record with
 * another. With a single object repeated, a change to one group would change all.
 */
function createGroupSettings(count: number): MemberGroupSettings[] {
  return Array.from({ length: count }, () => ({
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

/**
 * The array lengths fix how many groups exist: ten general ones, nine for the main peak and five
 * for each other peak.
 */
export function createInitialMemberSettings(): MemberSettingsState {
  return {
    sectMasterRuleVersion: 1,
    medicineSwipeGuideShown: false,
    groups: createGroupSettings(10),
    peakGroups: {
      main: createGroupSettings(9),
      dan: createGroupSettings(5),
      wu: createGroupSettings(5),
      qi: createGroupSettings(5),
      fu: createGroupSettings(5),
      zhen: createGroupSettings(5),
    },
    gongfaPriority: 'suitability',
    insufficient: 'bare',
  };
}
