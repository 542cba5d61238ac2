/*
 * Applies the pills of the member pill catalogue and answers what screens and automation ask about
 * them, such as uses left, slots to fill and reasons for refusal. The catalogue describes an
 * effect as data, and its `kind` decides which checks and helpers apply. `use` works in two
 * stages: whatever can refuse runs first, and the member is changed once the pill has left the
 * inventory. A use can also release a member who was held back by injury or by a fatal tribulation
 * risk.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import type { Grade } from '../../base/Grade';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isResting } from '../../members/memberRest';
import { isFallen } from '../../members/membership';
import { clampDiscipleAttributes } from '../../members/stats/DiscipleAttributeRules';
import { computeFailurePenalty } from '../cultivation/BreakthroughRules';
import { CultivationService } from '../cultivation/CultivationService';
import { refreshSpeed } from '../cultivation/CultivationSpeed';
import {
  getMemberPillDefinition,
  MEMBER_PILLS,
  type MemberPillDefinition,
  TALENT_PROMOTION_PILLS,
} from './MemberPillCatalog';
import { type MemberPillChoice, prepareMemberPillEffect } from './memberPillEffects';
import { PillToxicityService } from './PillToxicityService';
import { FALLEN_REASON, LOCKED_REASON, OUT_OF_STOCK_REASON } from './pillUseRules';
import { listPurerRoots, type SpiritRootPromotionChoice } from './spiritRootPills';
import { findAwakeningSlot, getAwakeningBlockReason, getPromotionBlockReason } from './talentPills';

export interface MemberPillOptions extends MemberPillChoice {
  /** An automatic use never takes a locked pill. */
  automatic?: boolean;
}

/** Whether one failed tribulation would use up the member's lifespan, which stops automatic attempts. */
function isTribulationFatal(member: DiscipleRecord): boolean {
  // Judged from the member's present state, so the answer can differ before and after a pill.
  return computeFailurePenalty(member).willExhaustLifespan;
}

/** The pills that strengthen, transform or heal a living member. `MemberPillCatalog` lists them by family. */
export class MemberPillService {
  static listDefinitions(): readonly MemberPillDefinition[] {
    return MEMBER_PILLS;
  }

  static getDefinition(productId: string): MemberPillDefinition | null {
    return getMemberPillDefinition(productId);
  }

  /**
   * Null has two meanings here: the pill has no limit, or the id is not in the catalogue.
   */
  static getLifetimeLimit(productId: string): number | null {
    return getMemberPillDefinition(productId)?.limit ?? null;
  }

  /** Null when the pill has no limit. */
  static getRemainingUses(member: DiscipleRecord, productId: string): number | null {
    const limit = MemberPillService.getLifetimeLimit(productId);
    // A pill without an entry counts as not yet taken. With a limit of 3 and one use recorded, 2
    // remain; a count above the limit gives 0.
    return limit === null ? null : Math.max(0, limit - (member.memberPillUses[productId] ?? 0));
  }

  /**
   * Gives 0 for an unknown id and for pills of another kind, so callers need no check of their
   * own.
   */
  static getDetoxAmount(productId: string): number {
    const effect = getMemberPillDefinition(productId)?.effect;
    return effect?.kind === 'detox' ? effect.amount : 0;
  }

  static getTalentPromotionForGrade(fromGrade: Grade | null): MemberPillDefinition | null {
    const isFitting = ({ effect }: MemberPillDefinition) =>
      effect.kind === 'promotion' && effect.fromGrade === fromGrade;
    // A null grade matches no pill, because each promotion effect names a grade.
    return TALENT_PROMOTION_PILLS.find(isFitting) ?? null;
  }

  /** The slot that this awakening pill would fill; null for other pills. */
  static getTalentAwakeningSlot(member: DiscipleRecord, productId: string): number | null {
    const effect = getMemberPillDefinition(productId)?.effect;
    return effect?.kind === 'awakening' ? findAwakeningSlot(member, effect) : null;
  }

  /** Empty when the pill needs no target root. */
  static listSpiritRootPromotionChoices(
    member: DiscipleRecord,
    productId: string,
  ): SpiritRootPromotionChoice[] {
    const effect = getMemberPillDefinition(productId)?.effect;
    return effect?.kind === 'spirit_root' ? listPurerRoots(member.spiritRootId, effect.target) : [];
  }

  /** `slot` restricts a promotion pill to one talent. */
  static getUseBlockReason(member: DiscipleRecord, pill: MemberPillDefinition, slot?: number): string | null {
    const { productId, effect } = pill;
    if (isFallen(member)) return FALLEN_REASON;
    if (!InventoryRepository.has(productId)) return OUT_OF_STOCK_REASON;
    // Awakening and promotion pills return here and skip the lifetime check below. The catalogue
    // gives them no limit; the state of the talent slots restricts them instead.
    if (effect.kind === 'awakening') return getAwakeningBlockReason(member, effect);
    if (effect.kind === 'promotion') return getPromotionBlockReason(member, effect, slot);
    // Unlimited pills give null, which is not 0, and so pass.
    if (MemberPillService.getRemainingUses(member, productId) === 0) {
      return `该成员一生最多服用 ${pill.limit} 粒${pill.name}`;
    }
    if (effect.kind === 'detox' && member.pillToxicity === 0) return '当前没有丹毒，无需服用';
    if (effect.kind === 'healing' && !isResting(member)) return '成员当前没有肉身伤势';
    return null;
  }

  static use(
    member: DiscipleRecord,
    pill: MemberPillDefinition,
    options: MemberPillOptions = {},
  ): ActionResult {
    const { productId } = pill;
    // Checked before anything else, so an automatic use of a locked pill reports the lock even
    // when the member could not take the pill anyway.
    if (options.automatic && InventoryRepository.isLocked(productId)) return refuse(LOCKED_REASON);
    const reason = MemberPillService.getUseBlockReason(member, pill, options.slot);
    if (reason) return refuse(reason);
    // Preparing can still refuse, for instance over the choice in `options`. It comes before the
    // removal, so a refusal costs no pill; the effect itself waits in `prepared.value`.
    const prepared = prepareMemberPillEffect(member, pill, options);
    if (!prepared.ok) return prepared;
    if (!InventoryRepository.remove(productId, 1)) return refuse(OUT_OF_STOCK_REASON);

    // Both states must be read before the effect runs, since the effect may end the rest or change
    // the lifespan at stake.
    const wasResting = isResting(member);
    const wasAtRisk = isTribulationFatal(member);
    prepared.value();
    // Follows the effect directly, so that the toxicity and speed steps work with attributes
    // already within their bounds.
    clampDiscipleAttributes(member);
    // Uses are counted just for limited pills; `getRemainingUses` does not read a count for the
    // others.
    if (pill.limit !== null) member.memberPillUses[productId] = (member.memberPillUses[productId] ?? 0) + 1;
    PillToxicityService.addFromPill(member, productId);
    refreshSpeed(member);
    DiscipleRepository.notifyRuntimeChanged(member);

    // Two obstacles count: a rest, and a tribulation that would have been fatal but no longer is,
    // as a longer lifespan can bring about.
    const wasHeldBack = wasResting || (wasAtRisk && !isTribulationFatal(member));
    // A healing pill that merely shortens the rest leaves the member resting, so nothing is
    // emitted. A member who was not held back before causes no event either.
    if (wasHeldBack && !isResting(member)) CultivationService.emitReadyForCultivation(member);
    return succeed();
  }
}
