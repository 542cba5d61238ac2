import type { TalismanType } from '../../catalogs/recipes/rows/TalismanEffects';
import type { PeakId } from '../peaks';

/** The switches that the member automation reads. */
export const GROWTH_RULE_KEYS = [
  'autoBreakthrough',
  'autoUseBreakthroughPills',
  'autoUseCultivationPills',
  'autoUseLimitedPills',
  'autoUseTalentAwakeningPills',
  'autoUseTalentPromotionPills',
  'autoUseDetoxPills',
  'autoUseHealingPills',
] as const;

/** The switches of the medicine page, in its column order. */
export const MEDICINE_RULE_KEYS = [...GROWTH_RULE_KEYS, 'autoConfigureCombatPills'] as const;

/** Stored choices of a pill for each gate. They are kept and compared, but no breakthrough consults them. */
export const GATE_PILL_KEYS = [
  'foundationPill',
  'jindanPill',
  'yuanyingPill',
  'dujiePill',
  'auxiliaryPill',
] as const;

/** In the dialog's column order. When more types are enabled than a member has slots, the first ones win. */
export const AUTO_TALISMAN_TYPES: readonly { readonly id: TalismanType; readonly label: string }[] = [
  { id: 'empower', label: '增幅' },
  { id: 'attack', label: '攻击' },
  { id: 'guard', label: '护体' },
  { id: 'seal', label: '封禁' },
  { id: 'formation_break', label: '破阵' },
  { id: 'speed', label: '疾行' },
  { id: 'blink', label: '遁空' },
  { id: 'explore', label: '探索' },
];

/** The automation rules for one rank of members. */
export interface MemberRuleGroup
  extends Record<(typeof MEDICINE_RULE_KEYS)[number], boolean>,
    Record<(typeof GATE_PILL_KEYS)[number], string | null> {
  /** At most five are true. */
  autoConfigureTalismans: Record<TalismanType, boolean>;
  autoWeaponMode: 'off' | 'fill_empty' | 'optimize';
  autoShentongMode: 'off' | 'optimize';
}

/** The order in which automatic services serve the members, and the row order of the sect-wide `groups`. */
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

export const MEMBER_RULE_RANK_LABELS: Readonly<Record<MemberRuleRank, string>> = Object.freeze({
  starred: '关注',
  sect_master: '宗主',
  supreme_elder: '太上长老',
  holy_heir: '圣子',
  peak_master: '峰主',
  elder: '长老',
  steward: '执事',
  true_disciple: '真传',
  inner_disciple: '内门',
  outer_disciple: '外门',
});

const DISCIPLE_ROWS = ['steward', 'true_disciple', 'inner_disciple', 'outer_disciple'] as const;
const MAIN_PEAK_RULE_ROWS = [
  'starred',
  'sect_master',
  'supreme_elder',
  'peak_master',
  'holy_heir',
  ...DISCIPLE_ROWS,
] as const;
const PEAK_RULE_ROWS = ['elder', ...DISCIPLE_ROWS] as const;

export const SETTINGS_PEAKS: readonly PeakId[] = ['main', 'dan', 'wu', 'qi', 'fu', 'zhen'];

/** The ranks of a peak's rows, in order. The sect-wide offices and the starred members belong to the main peak. */
export function getRuleRows(peak: PeakId): readonly MemberRuleRank[] {
  return peak === 'main' ? MAIN_PEAK_RULE_ROWS : PEAK_RULE_ROWS;
}
