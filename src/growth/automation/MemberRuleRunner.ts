/*
 * Runs the requested rules for one member as a generator that pauses after each pill or
 * breakthrough. The mask decides which stages run, in a fixed order: breakthrough, cultivation
 * pill, limited pills, awakening, promotion and recovery. Since anything may change during a
 * pause, the pill loops check the switch, the membership and the stock again before each pill. The
 * sets and maps outlive a run and hold the members to look at again later.
 */
import { GameTimeService } from '../../core/time/GameTimeService';
import type { Steps } from '../../core/time/steps';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { TALENT_SLOT_NUMBERS } from '../../members/DiscipleTypes';
import { isFallen } from '../../members/membership';
import { memberSettingsSection } from '../../members/settings/MemberSettingsSection';
import type { GROWTH_RULE_KEYS } from '../../members/settings/MemberSettingsTable';
import {
  getBreakthroughRuleGroup,
  getMemberSettingsForDisciple,
} from '../../members/settings/memberRuleGroups';
import { BreakthroughService } from '../cultivation/BreakthroughService';
import { refreshSpeed } from '../cultivation/CultivationSpeed';
import { CultivationPillService } from '../pills/CultivationPillService';
import { LIMITED_PILLS, type MemberPillDefinition, TALENT_AWAKENING_PILLS } from '../pills/MemberPillCatalog';
import { MemberPillService } from '../pills/MemberPillService';
import {
  canTakeAutomatically,
  chooseBreakthroughPill,
  chooseDetoxPill,
  chooseHealingPill,
  isTalentPill,
} from './automaticPillChoice';
import { MEMBER_PILL_RULES, MemberRule } from './MemberRule';

type Switch = (typeof GROWTH_RULE_KEYS)[number];

/** Whether this very record is a living member of the loaded game. */
export function isCurrentMember(member: DiscipleRecord): boolean {
  // Compares the object as well as the id, so a record kept from another loaded game does not pass
  // for a member of this one.
  return DiscipleRepository.getById(member.id) === member && !isFallen(member);
}

/**
 * Carries out the rules of one member at a time, and remembers who must be looked at again later. A run yields after
 * every pill or breakthrough, and the player may change anything before it continues.
 */
export class MemberRuleRunner {
  /**
   * Members whose breakthrough was held back because no pill was at hand and the settings say
   * 'wait'.
   */
  readonly waitingForPill = new Set<DiscipleRecord>();
  /** The month from which a failed breakthrough may be repeated. */
  readonly retryMonths = new Map<DiscipleRecord, number>();
  /** The month in which a cultivation pill runs out. */
  readonly expiryMonths = new Map<DiscipleRecord, number>();
  /**
   * True only while `take` is using a pill, so that the toxicity listener can ignore changes the
   * run causes itself.
   */
  isUsingMemberPill = false;

  constructor(private readonly onTalentPillUsed: () => void) {}

  *run(member: DiscipleRecord, mask: number): Steps<void> {
    // Membership is tested here because `breakThrough` does not test it, and
    // `renewCultivationPill` does work before it calls `isOn`.
    if (mask & MemberRule.breakthrough && isCurrentMember(member) && this.breakThrough(member)) yield;
    if (mask & MemberRule.cultivationPill && isCurrentMember(member) && this.renewCultivationPill(member))
      yield;
    if (mask & MemberRule.limitedPills) yield* this.takeEach(member, 'autoUseLimitedPills', LIMITED_PILLS);
    if (mask & MemberRule.talentAwakening) {
      yield* this.takeEach(member, 'autoUseTalentAwakeningPills', TALENT_AWAKENING_PILLS);
    }
    // Awakening requests promotion as well, and comes first, so promotion sees the talents as
    // awakening left them.
    if (mask & (MemberRule.talentAwakening | MemberRule.talentPromotion)) yield* this.promoteTalents(member);
    if (mask & MEMBER_PILL_RULES) yield* this.recover(member);
  }

  trackPillExpiry(member: DiscipleRecord): void {
    if (member.cultivationPillUntilMonth !== null)
      this.expiryMonths.set(member, member.cultivationPillUntilMonth);
  }

  private isOn(member: DiscipleRecord, key: Switch): boolean {
    return getMemberSettingsForDisciple(member)[key] && isCurrentMember(member);
  }

  /** Returns whether an attempt was made. */
  private breakThrough(member: DiscipleRecord): boolean {
    // A failure in month 40 stores 41: at 40 this returns false, and from 41 on the attempt goes
    // ahead. Without an entry the month counts as 0.
    if ((this.retryMonths.get(member) ?? 0) > GameTimeService.totalMonths) return false;
    // Both marks go before the checks below, so a member who no longer qualifies is not left
    // waiting.
    this.retryMonths.delete(member);
    this.waitingForPill.delete(member);
    const { autoBreakthrough, autoUseBreakthroughPills } = getBreakthroughRuleGroup(member);
    if (!autoBreakthrough || !BreakthroughService.canBreakthrough(member)) return false;
    if (BreakthroughService.getAutomaticBlockReason(member)) return false;

    const pillId = autoUseBreakthroughPills ? chooseBreakthroughPill(member) : null;
    // With 'bare', or with the pill switch off, the attempt goes ahead with a null pill.
    if (autoUseBreakthroughPills && !pillId && memberSettingsSection.state.insufficient === 'wait') {
      this.waitingForPill.add(member);
      return false;
    }
    BreakthroughService.attemptBreakthrough(member, pillId, true);
    return true;
  }

  /** Returns whether a pill was taken. */
  private renewCultivationPill(member: DiscipleRecord): boolean {
    // These three steps run even with the switch off, so that the speed and the expiry month stay
    // up to date for a member who gets no new pill.
    CultivationPillService.clearInactivePill(member);
    refreshSpeed(member);
    this.trackPillExpiry(member);
    const pill =
      this.isOn(member, 'autoUseCultivationPills') && CultivationPillService.selectBestAvailable(member);
    return pill ? CultivationPillService.apply(member, pill, true).ok : false;
  }

  private *takeEach(
    member: DiscipleRecord,
    key: Switch,
    pills: readonly MemberPillDefinition[],
  ): Steps<void> {
    if (!this.isOn(member, key)) return;
    for (const pill of pills) {
      // A refused pill must end the loop; otherwise it would spin without ever reaching a yield.
      while (canTakeAutomatically(member, pill) && this.isOn(member, key) && this.take(member, pill)) {
        yield;
        yield* this.takeWhileNeeded(member, 'autoUseHealingPills', chooseHealingPill);
      }
    }
  }

  private *promoteTalents(member: DiscipleRecord): Steps<void> {
    for (const slot of TALENT_SLOT_NUMBERS) {
      while (this.isOn(member, 'autoUseTalentPromotionPills')) {
        // Read again in every round, because the pill just taken may have changed the grade, and
        // the grade decides the next pill.
        const grade = member.talents.find(entry => entry.slot === slot)?.grade ?? null;
        const pill = MemberPillService.getTalentPromotionForGrade(grade);
        // Leaves only this slot; the next one is still tried.
        if (!pill || !canTakeAutomatically(member, pill, slot) || !this.take(member, pill, slot)) break;
        yield;
        yield* this.recover(member);
      }
    }
  }

  private *recover(member: DiscipleRecord): Steps<void> {
    yield* this.takeWhileNeeded(member, 'autoUseHealingPills', chooseHealingPill);
    yield* this.takeWhileNeeded(member, 'autoUseDetoxPills', chooseDetoxPill);
  }

  private *takeWhileNeeded(
    member: DiscipleRecord,
    key: Switch,
    choose: (member: DiscipleRecord) => MemberPillDefinition | null,
  ): Steps<void> {
    while (this.isOn(member, key)) {
      const pill = choose(member);
      if (!pill || !this.take(member, pill)) return;
      yield;
    }
  }

  private take(member: DiscipleRecord, pill: MemberPillDefinition, slot?: number): boolean {
    this.isUsingMemberPill = true;
    try {
      const { ok } = MemberPillService.use(member, pill, { automatic: true, slot });
      if (ok && isTalentPill(pill)) this.onTalentPillUsed();
      return ok;
    } finally {
      // Reset even when the use throws, or later toxicity changes would no longer request
      // recovery.
      this.isUsingMemberPill = false;
    }
  }
}
