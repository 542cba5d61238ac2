/*
 * Gives every automation rule one bit, so a request for several rules is a single number, and
 * works out which bits a settings change calls for in one member. The comparison looks up what the
 * member follows under both settings, so an edit to a row the member does not follow adds no bit.
 */
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { MemberSettingsState } from '../../members/settings/MemberSettingsSection';
import { GATE_PILL_KEYS } from '../../members/settings/MemberSettingsTable';
import {
  getBreakthroughRuleGroup,
  getMemberSettingsForDisciple,
} from '../../members/settings/memberRuleGroups';

/** The rules of the automation, as bits of a mask. */
export const MemberRule = Object.freeze({
  breakthrough: 1,
  cultivationPill: 2,
  limitedPills: 4,
  talentAwakening: 8,
  /** Healing and detox pills. */
  recovery: 16,
  talentPromotion: 32,
});

/**
 * 4 + 8 + 16 + 32 = 60; the two rules left out bring `ALL_RULES` to 63.
 */
export const MEMBER_PILL_RULES =
  MemberRule.limitedPills | MemberRule.talentAwakening | MemberRule.recovery | MemberRule.talentPromotion;
export const ALL_RULES = MemberRule.breakthrough | MemberRule.cultivationPill | MEMBER_PILL_RULES;

const BREAKTHROUGH_KEYS = ['autoBreakthrough', 'autoUseBreakthroughPills', ...GATE_PILL_KEYS] as const;
/**
 * Healing and detox share one bit, so a change to either switch runs both again.
 */
const RULES_BY_SWITCH = [
  ['autoUseCultivationPills', MemberRule.cultivationPill],
  ['autoUseLimitedPills', MemberRule.limitedPills],
  ['autoUseTalentAwakeningPills', MemberRule.talentAwakening],
  ['autoUseTalentPromotionPills', MemberRule.talentPromotion],
  ['autoUseHealingPills', MemberRule.recovery],
  ['autoUseDetoxPills', MemberRule.recovery],
] as const;

/** The mask of the rules that the two settings define differently for this member. */
export function getChangedRules(
  member: DiscipleRecord,
  before: MemberSettingsState,
  after: MemberSettingsState,
): number {
  // Looked up apart from the rows below: a starred member may take breakthroughs from the office
  // row but pills from the starred row.
  const oldView = getBreakthroughRuleGroup(member, before);
  const newView = getBreakthroughRuleGroup(member, after);
  const isBreakthroughChanged =
    before.insufficient !== after.insufficient ||
    BREAKTHROUGH_KEYS.some(key => oldView[key] !== newView[key]);

  const oldRow = getMemberSettingsForDisciple(member, before);
  const newRow = getMemberSettingsForDisciple(member, after);
  // Changing `autoBreakthrough` and `autoUseDetoxPills` together gives 1 | 16 = 17.
  let mask: number = isBreakthroughChanged ? MemberRule.breakthrough : 0;
  for (const [key, rule] of RULES_BY_SWITCH) {
    if (oldRow[key] !== newRow[key]) mask |= rule;
  }
  return mask;
}
