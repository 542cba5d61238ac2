/*
 * Raises and lowers a member's pill toxicity, caps it at the maximum and turns reaching that cap
 * into a timed rest. The amount for a pill comes from the recipe catalog. An outbreak sets a
 * recovery month on the member, which a later check compares with the current game month. The
 * state sits on the member record; the class itself holds only the listeners, who are told after
 * the record has changed.
 */
import { ListenerSet } from '../../base/ListenerSet';
import { toWholeNumber } from '../../base/rounding';
import { PILL_RECIPE_CATALOG } from '../../catalogs/recipes/PillRecipeCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { restUntil } from '../../members/memberRest';
import { getTalentAdjustedHealingMonths } from '../../members/talents/TalentEffectService';

export const MAX_PILL_TOXICITY = 100;
const OUTBREAK_REST_MONTHS = 12;

export interface ToxicityGain {
  /**
   * The pill's full toxicity, even where the cap cuts the rise: at 99, a pill of 5 gives 5 here
   * and a toxicity of 100.
   */
  added: number;
  /** The member's toxicity afterwards. */
  toxicity: number;
  outbreak: boolean;
}

/** Pills leave toxicity behind. Reaching the maximum causes an outbreak: a rest, at whose end the toxicity is gone. */
export class PillToxicityService {
  private static readonly changed = new ListenerSet<DiscipleRecord>('PillToxicityService');

  static getToxicity(productId: string): number {
    return PILL_RECIPE_CATALOG.find(recipe => recipe.productId === productId)?.toxicity ?? 0;
  }

  static addFromPill(member: DiscipleRecord, productId: string): ToxicityGain {
    const added = PillToxicityService.getToxicity(productId);
    const before = member.pillToxicity;
    if (added === 0) return { added, toxicity: before, outbreak: false };

    const toxicity = Math.min(MAX_PILL_TOXICITY, before + added);
    // Only the step from below the maximum counts, so a further pill at 100 neither starts a
    // second outbreak nor moves the recovery month.
    const outbreak = toxicity === MAX_PILL_TOXICITY && before < MAX_PILL_TOXICITY;
    member.pillToxicity = toxicity;
    if (outbreak) {
      const ownEnd =
        GameTimeService.totalMonths + getTalentAdjustedHealingMonths(member, OUTBREAK_REST_MONTHS);
      // A longer injury rest wins: with an injury until month 630 and an own end of 612, the
      // recovery month is 630.
      member.pillToxicityRecoveryMonth = Math.max(member.injuredUntilMonth ?? 0, ownEnd);
      restUntil(member, member.pillToxicityRecoveryMonth);
    }
    PillToxicityService.changed.notify(member);
    return { added, toxicity, outbreak };
  }

  /** Returns the points removed. The rest of an outbreak goes on. */
  static reduce(member: DiscipleRecord, amount: number): number {
    const removed = Math.min(member.pillToxicity, toWholeNumber(amount));
    if (removed === 0) return 0;
    member.pillToxicity -= removed;
    PillToxicityService.changed.notify(member);
    return removed;
  }

  static completeRecoveryIfDue(member: DiscipleRecord): boolean {
    const month = member.pillToxicityRecoveryMonth;
    // The recovery month itself already counts as due.
    if (month === null || month > GameTimeService.totalMonths) return false;
    PillToxicityService.clear(member);
    return true;
  }

  /** Removes all toxicity and forgets the outbreak. The caller ends the rest. */
  static clear(member: DiscipleRecord): void {
    member.pillToxicity = 0;
    member.pillToxicityRecoveryMonth = null;
    PillToxicityService.changed.notify(member);
  }

  static onChanged(listener: (member: DiscipleRecord) => void): () => void {
    return PillToxicityService.changed.add(listener);
  }
}
