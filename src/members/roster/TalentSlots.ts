import type { Grade } from '../../base/Grade';
import { hashSeed, linearCongruential } from '../../base/random';
import { refreshDiscipleRealmCeiling } from '../cultivation/RealmCeilingRules';
import type { DiscipleRecord, TalentBonusRecord, TalentSlot } from '../DiscipleRecord';
import { TALENT_SLOT_NUMBERS } from '../DiscipleTypes';
import { applyTalentStatsToDisciple } from '../generation/DiscipleGenerator';
import { getTalentDefinition } from '../talents/TalentCatalog';
import { generateTalents } from '../talents/TalentDraws';
import { TALENT_GRADE_ORDER } from '../talents/TalentTypes';

function isTalentGrade(value: unknown): value is Grade {
  return TALENT_GRADE_ORDER.includes(value as Grade);
}

/** Reads a stored list by slot. Among duplicate entries for a slot, the first that names a talent wins. */
function readSlots(list: unknown): Map<number, TalentSlot> {
  const slots = new Map<number, TalentSlot>();
  if (!Array.isArray(list)) return slots;
  for (const entry of list as (Partial<TalentSlot> | null)[]) {
    const { slot, talentId, grade } = entry ?? {};
    if (slot === undefined || !TALENT_SLOT_NUMBERS.includes(slot) || slots.get(slot)?.talentId) continue;
    if (typeof talentId === 'string' && talentId && isTalentGrade(grade)) {
      slots.set(slot, { slot, talentId, grade });
    } else if (talentId == null && grade == null) {
      slots.set(slot, { slot, talentId: null, grade: null });
    }
  }
  return slots;
}

/**
 * Merges two lists into the five slots, preferring the saved one. A slot missing from both is recovered from its
 * recorded bonus.
 */
export function restoreTalentSlots(
  current: unknown,
  saved: unknown,
  bonuses: Readonly<Record<string, TalentBonusRecord>> | undefined,
): TalentSlot[] {
  const slots = new Map([...readSlots(current), ...readSlots(saved)]);
  return TALENT_SLOT_NUMBERS.map(slot => {
    const known = slots.get(slot);
    if (known?.talentId) return known;
    const bonus = bonuses?.[slot];
    return bonus && getTalentDefinition(bonus.talentId) && isTalentGrade(bonus.grade)
      ? { slot, talentId: bonus.talentId, grade: bonus.grade }
      : { slot, talentId: null, grade: null };
  });
}

/** Reads the valid entries of a stored map of talent bonuses. */
export function restoreTalentBonuses(stored: unknown): Record<string, TalentBonusRecord> {
  const bonuses: Record<string, TalentBonusRecord> = {};
  if (typeof stored !== 'object' || stored === null) return bonuses;
  for (const slot of TALENT_SLOT_NUMBERS) {
    const bonus = (stored as Record<string, Partial<TalentBonusRecord> | null>)[slot];
    if (!bonus || typeof bonus.talentId !== 'string' || !getTalentDefinition(bonus.talentId)) continue;
    if (!isTalentGrade(bonus.grade) || !Number.isFinite(bonus.amount) || bonus.amount! < 0) continue;
    const extraLifespan = Number.isFinite(bonus.extraLifespan) ? Math.max(0, bonus.extraLifespan!) : 0;
    bonuses[slot] = { talentId: bonus.talentId, grade: bonus.grade, amount: bonus.amount!, extraLifespan };
  }
  return bonuses;
}

/** Creates the five slots for a member who predates talents or has a damaged list. */
export function ensureTalents(member: DiscipleRecord): void {
  const count = member.talents?.length ?? 0;
  if (count === TALENT_SLOT_NUMBERS.length) return;
  if (count > 0) {
    member.talents = restoreTalentSlots(member.talents, null, member.talentBonuses);
    return;
  }
  member.talents = generateTalents(linearCongruential(hashSeed(member.id)), member.spiritRootId);
  applyTalentStatsToDisciple(member);
  refreshDiscipleRealmCeiling(member);
}
