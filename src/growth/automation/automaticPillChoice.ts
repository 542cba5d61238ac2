/*
 * Decides which pills the automation may take from stock and which suits a member best. Member
 * pills all pass through `canTakeAutomatically`, which joins stock, automation rules and the pill
 * service's own objections; breakthrough pills are ranked separately. Choosing changes nothing, so
 * callers can ask again after each pill.
 */
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { BREAKTHROUGH_PILLS } from '../cultivation/BreakthroughPillTable';
import { BreakthroughService } from '../cultivation/BreakthroughService';
import {
  DETOX_PILLS,
  getMemberPillDefinition,
  HEALING_PILLS,
  LIMITED_PILLS,
  type MemberPillDefinition,
} from '../pills/MemberPillCatalog';
import { MemberPillService } from '../pills/MemberPillService';
import { canAutomaticallyUsePillGrade } from '../pills/pillUseRules';

/** Talent pills have switches of their own, which cover every grade. */
export function isTalentPill({ effect }: MemberPillDefinition): boolean {
  return effect.kind === 'awakening' || effect.kind === 'promotion';
}

/** Whether some rule of the automation gives this member pill. */
export function isAutomaticMemberPill(productId: string): boolean {
  const pill = getMemberPillDefinition(productId);
  if (!pill) return false;
  const hasRule = LIMITED_PILLS.includes(pill) || HEALING_PILLS.includes(pill) || DETOX_PILLS.includes(pill);
  return isTalentPill(pill) || (hasRule && canAutomaticallyUsePillGrade(pill.grade));
}

export function canTakeAutomatically(
  member: DiscipleRecord,
  pill: MemberPillDefinition,
  slot?: number,
): boolean {
  return (
    InventoryRepository.getAutoUsableQuantity(pill.productId) > 0 &&
    isAutomaticMemberPill(pill.productId) &&
    MemberPillService.getUseBlockReason(member, pill, slot) === null
  );
}

/** Prefers a pill made for the member's gate to a general one, then the better chance, then the milder failure. */
export function chooseBreakthroughPill(member: DiscipleRecord): string | null {
  const candidates = [...BREAKTHROUGH_PILLS].flatMap(([id, effect]) => {
    if (InventoryRepository.getAutoUsableQuantity(id) === 0) return [];
    const isGeneral = effect.gateTargetRealm === null;
    // A member of realm 3 can use pills made for realm 4 and general ones, but none made for realm
    // 5.
    if (!isGeneral && effect.gateTargetRealm !== member.realm + 1) return [];
    return [{ id, effect, isGeneral, rate: BreakthroughService.getSuccessRate(member, id) }];
  });
  // False sorts before true, so a pill for the gate wins even against a general one with a better
  // rate; later terms count only on a tie.
  candidates.sort(
    (a, b) =>
      Number(a.isGeneral) - Number(b.isGeneral) ||
      b.rate - a.rate ||
      b.effect.keepCultivationPercent - a.effect.keepCultivationPercent ||
      a.effect.injuredMonths - b.effect.injuredMonths,
  );
  // Null when nothing is usable; the caller then waits or attempts without a pill.
  return candidates[0]?.id ?? null;
}

/** The weakest usable pill that is sufficient, otherwise the strongest. `pills` is ordered from weak to strong. */
function chooseSufficient(
  member: DiscipleRecord,
  pills: readonly MemberPillDefinition[],
  isSufficient: (pill: MemberPillDefinition) => boolean,
): MemberPillDefinition | null {
  const usable = pills.filter(pill => canTakeAutomatically(member, pill));
  return usable.find(isSufficient) ?? usable.at(-1) ?? null;
}

export function chooseHealingPill(member: DiscipleRecord): MemberPillDefinition | null {
  // Injured until month 50 in month 44 leaves 6: of pills for 3, 6 and 12 months, the one for 6 is
  // chosen. Without an injury the result is zero or less, so only `canTakeAutomatically` can keep
  // a pill from being chosen.
  const monthsLeft = (member.injuredUntilMonth ?? 0) - GameTimeService.totalMonths;
  return chooseSufficient(
    member,
    HEALING_PILLS,
    ({ effect }) => effect.kind === 'healing' && (effect.months === null || effect.months >= monthsLeft),
  );
}

export function chooseDetoxPill(member: DiscipleRecord): MemberPillDefinition | null {
  return chooseSufficient(
    member,
    DETOX_PILLS,
    ({ productId }) => MemberPillService.getDetoxAmount(productId) >= member.pillToxicity,
  );
}
