/*
 * Checks for each living member that pill toxicity and pill effects agree with the clock and with
 * the pill definitions. Toxicity is tied to the rest that an outbreak brings, and effects to the
 * duration, bonus and lifetime limit of the product.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { getCultivationPillDefinition } from '../../../src/growth/pills/CultivationPillRules';
import { MemberPillService } from '../../../src/growth/pills/MemberPillService';
import { MAX_PILL_TOXICITY } from '../../../src/growth/pills/PillToxicityService';
import { RevivePillService } from '../../../src/growth/pills/RevivePillService';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { type Invariant, isBetween, isWhole, requireAll } from '../Invariant';

const DAO_HEART_PILL_MONTHS = 6;

/**
 * A perfect revive pill may be used once; other products go by their lifetime limit. With no limit
 * defined the result is 0, so even one recorded use is reported.
 */
function getLimit(productId: string): number {
  return RevivePillService.getDefinition(productId)?.perfect
    ? 1
    : (MemberPillService.getLifetimeLimit(productId) ?? 0);
}

export const PILL_INVARIANTS: readonly Invariant[] = [
  {
    name: 'pill toxicity',
    *check() {
      const now = GameTimeService.totalMonths;
      for (const member of DiscipleRepository.listLiving()) {
        const { pillToxicity, pillToxicityRecoveryMonth: recovery, injuredUntilMonth } = member;
        // The rest must end after the current month, not in it, while a recovery month is on
        // record. A missing rest counts as month 0 and fails.
        yield* requireAll(member, {
          'toxicity is in range': isWhole(pillToxicity, 0, MAX_PILL_TOXICITY),
          'full toxicity has a recovery month': pillToxicity < MAX_PILL_TOXICITY || recovery !== null,
          'an outbreak belongs to a rest that is still running':
            recovery === null || (injuredUntilMonth ?? 0) > now,
        });
      }
    },
  },
  {
    name: 'pill effects',
    *check() {
      const now = GameTimeService.totalMonths;
      for (const member of DiscipleRepository.listLiving()) {
        const pill = getCultivationPillDefinition(member.cultivationPillProductId);
        // An effect may end at most one full duration from now: in month 50, a pill of 12 months
        // by 62 and a dao heart pill by 56. Without a cultivation pill the end must be null and
        // the bonus exactly 0.
        yield* requireAll(member, {
          'a cultivation pill ends within its duration': pill
            ? isBetween(member.cultivationPillUntilMonth, 0, now + pill.durationMonths)
            : member.cultivationPillUntilMonth === null,
          'the speed bonus is that of the pill': member.cultivationPillSpeedBonus === (pill?.speedBonus ?? 0),
          'a dao heart pill ends within its duration':
            (member.qingxinPillUntilMonth ?? 0) <= now + DAO_HEART_PILL_MONTHS,
          'no lifetime limit is exceeded': Object.entries(member.memberPillUses).every(([id, uses]) =>
            isWhole(uses, 0, getLimit(id)),
          ),
        });
      }
    },
  },
];
