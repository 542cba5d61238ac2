import { isGrade } from '../../base/Grade';
import { getLocalDateKey } from '../../base/localDate';
import { toWholeNumber } from '../../base/rounding';
import { getCurrentSave } from '../../core/save/currentSave';
import { Time } from '../../engine/Time';
import { DiscipleRepository } from '../DiscipleRepository';
import { TALENT_SLOT_NUMBERS } from '../DiscipleTypes';
import { isGeneratedDiscipleId } from '../generation/DiscipleGenerator';
import { getTalentDefinition } from './TalentCatalog';
import {
  type PendingTalentReshape,
  type PersonReshapeState,
  talentReshapeSection,
} from './TalentReshapeSection';

/** Rerolls allowed per slot and real-world day. */
export const TALENT_RESHAPE_DAILY_LIMIT = 10;

/** Founders get a new id at every load, so they are keyed by their stable roster index. */
function getPersonKey(memberId: string): string {
  const rosterIndex = isGeneratedDiscipleId(memberId) ? DiscipleRepository.getRosterIndex(memberId) : null;
  return rosterIndex === null ? `member:${memberId}` : `member:founder_${rosterIndex}`;
}

function isPending(value: unknown): value is PendingTalentReshape {
  const { originalId, candidateId, grade } = (value ?? {}) as Partial<PendingTalentReshape>;
  return Boolean(getTalentDefinition(originalId) && getTalentDefinition(candidateId) && isGrade(grade));
}

/** Stores each person's talent rerolls: today's count and the results that await the player's choice. */
export class TalentReshapeRepository {
  private static getPerson(memberId: string): PersonReshapeState | undefined {
    return talentReshapeSection.state[getPersonKey(memberId)];
  }

  private static getUsedToday(memberId: string, slot: number): number {
    const state = TalentReshapeRepository.getPerson(memberId)?.[slot];
    return state?.dateKey === getLocalDateKey(Time.wallNow()) ? toWholeNumber(state.used) : 0;
  }

  static getRemaining(memberId: string, slot: number): number {
    return Math.max(0, TALENT_RESHAPE_DAILY_LIMIT - TalentReshapeRepository.getUsedToday(memberId, slot));
  }

  /** The day's first reroll unlocks the slot for the rest of that day. */
  static isUnlockedToday(memberId: string, slot: number): boolean {
    return TalentReshapeRepository.getUsedToday(memberId, slot) > 0;
  }

  static getPending(memberId: string, slot: number): PendingTalentReshape | null {
    const pending = TalentReshapeRepository.getPerson(memberId)?.[slot]?.pending;
    return isPending(pending) ? { ...pending } : null;
  }

  static getPendingSlot(memberId: string): number | null {
    return TALENT_SLOT_NUMBERS.find(slot => TalentReshapeRepository.getPending(memberId, slot)) ?? null;
  }

  /** Counts a reroll and keeps its outcome until the player has chosen. */
  static addResult(memberId: string, slot: number, pending: PendingTalentReshape): void {
    if (!getCurrentSave()) return;
    const used = TalentReshapeRepository.getUsedToday(memberId, slot) + 1;
    const person = (talentReshapeSection.state[getPersonKey(memberId)] ??= {});
    person[slot] = { dateKey: getLocalDateKey(Time.wallNow()), used, pending };
    talentReshapeSection.commit();
  }

  static deletePending(memberId: string, slot: number): void {
    delete TalentReshapeRepository.getPerson(memberId)?.[slot]?.pending;
  }
}
