/*
 * Turns a member pill's effect into a checked, ready-to-run change of the member. Choices, talent
 * rolls and the search for a talent to promote happen up front, where a refusal is still possible;
 * the returned function then writes to the record. Healing is the involved case, since an injury
 * and a toxicity outbreak share one rest but keep separate end months.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import { refreshDiscipleRealmCeiling } from '../../members/cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getMajorRealmBaseLifespan } from '../../members/generation/DiscipleLifespan';
import { endRest, restUntil } from '../../members/memberRest';
import type { MemberPillDefinition } from './MemberPillCatalog';
import { PillToxicityService } from './PillToxicityService';
import {
  applySpiritRootTransformation,
  listPurerRoots,
  refreshBoneRootDerivedValues,
} from './spiritRootPills';
import {
  applyTalentAwakening,
  findPromotableTalent,
  promoteTalent,
  rollTalentAwakening,
} from './talentPills';

/** What the player chooses for the pills that need a choice. */
export interface MemberPillChoice {
  /** The root that a spirit-root pill leads to. */
  targetRootId?: string | null;
  /** The slot of the talent that a promotion pill raises. */
  slot?: number;
}

function shortenRest(member: DiscipleRecord, months: number): void {
  const now = GameTimeService.totalMonths;
  // The outbreak's end moves first, and the due check must run before the maximum below, because
  // it nulls a month that has come. With 6 months off, a rest of 10 and an outbreak end of 5, the
  // toxicity is cleared and 4 months of rest remain.
  if (member.pillToxicityRecoveryMonth !== null) member.pillToxicityRecoveryMonth -= months;
  PillToxicityService.completeRecoveryIfDue(member);
  const endMonth = Math.max(
    (member.injuredUntilMonth ?? now) - months,
    member.pillToxicityRecoveryMonth ?? now,
  );
  // An end in the current month means that no rest is left: a rest of 4 less 6 is lifted to now by
  // the maximum, and so ends.
  if (endMonth > now) restUntil(member, endMonth);
  else endRest(member);
}

function heal(member: DiscipleRecord, months: number | null): void {
  if (months !== null) {
    shortenRest(member, months);
    return;
  }
  endRest(member);
  PillToxicityService.clear(member);
}

function getRootChoiceBlockReason(
  member: DiscipleRecord,
  { effect }: MemberPillDefinition,
  targetRootId: string | null,
): string | null {
  // Other effects, and roots with nothing purer, get an empty list. Then a missing target is fine,
  // but a given one is refused.
  const choices = effect.kind === 'spirit_root' ? listPurerRoots(member.spiritRootId, effect.target) : [];
  if (choices.length === 0) return targetRootId ? '当前灵根无需选择纯化方向' : null;
  if (!targetRootId) return '请先选择灵根纯化方向';
  return choices.some(choice => choice.targetRootId === targetRootId) ? null : '所选灵根不属于本次可纯化范围';
}

/**
 * Checks the choice and makes the rolls, and returns the function that changes the member. That function can't fail,
 * so the caller takes the pill from the warehouse in between.
 */
export function prepareMemberPillEffect(
  member: DiscipleRecord,
  pill: MemberPillDefinition,
  { targetRootId = null, slot }: MemberPillChoice,
): ActionResult<() => unknown> {
  const reason = getRootChoiceBlockReason(member, pill, targetRootId);
  if (reason) return refuse(reason);
  const { effect } = pill;
  switch (effect.kind) {
    case 'stat':
      return succeed(() => {
        member[effect.stat] += effect.amount;
        if (effect.stat === 'boneRoot') refreshBoneRootDerivedValues(member);
      });
    case 'dao_heart':
      return succeed(() => {
        member.qingxinPillUntilMonth = GameTimeService.totalMonths + effect.months;
      });
    case 'lifespan':
      return succeed(() => {
        // The number of earlier uses picks the entry, so this use must be counted only after the
        // function has run, and the lifetime limit checked beforehand: there is no entry past the
        // end of the list.
        member.lifespan += effect.years[member.memberPillUses[pill.productId] ?? 0];
      });
    case 'realm_lifespan':
      return succeed(() => {
        member.lifespan += Math.round(effect.share * getMajorRealmBaseLifespan(member.realm));
      });
    case 'appearance':
      return succeed(() => {
        member.appearanceAge = member.age;
        member.appearanceLifespanAtLock = member.lifespan;
      });
    case 'marrow':
      return succeed(() => {
        member.spiritRootScoreBonus += effect.amount;
        member.spiritRootAptitudeBonus += effect.amount;
        member.spiritRootRiskReduction += effect.amount;
        // Comes after the three bonuses so that the refresh sees the raised values.
        refreshDiscipleRealmCeiling(member);
      });
    case 'spirit_root':
      return succeed(() => applySpiritRootTransformation(member, targetRootId, effect.amount));
    case 'awakening': {
      // Rolled now and applied later: an empty roll must refuse before a pill is spent.
      const roll = rollTalentAwakening(member, effect);
      return roll ? succeed(() => applyTalentAwakening(member, roll)) : refuse('当前没有符合觉醒规则的天赋');
    }
    case 'promotion': {
      const entry = slot === undefined ? null : findPromotableTalent(member, effect, slot);
      return entry
        ? succeed(() => promoteTalent(member, entry, effect))
        : refuse('请在天赋详情中选择要升品的天赋');
    }
    case 'detox':
      return succeed(() => PillToxicityService.reduce(member, effect.amount));
    case 'healing':
      return succeed(() => heal(member, effect.months));
  }
}
