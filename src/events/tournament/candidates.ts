import type { Steps } from '../../core/time/steps';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { rosterIndexOf } from '../../members/whereabouts';
import type { KunlunTheme } from './KunlunEdition';
import { KUNLUN_MAX_REPRESENTATIVES } from './KunlunTable';
import { getEligibilityReason, getScore } from './representatives';

export interface KunlunCandidate {
  readonly member: DiscipleRecord;
  readonly rosterIndex: number;
  readonly score: number;
  /** Why the member can't represent the sect. */
  readonly reason: string | null;
}

/** Every living member, best first. In steps, because combat power is costly for a large roster. */
export function* rankCandidates(theme: KunlunTheme): Steps<KunlunCandidate[]> {
  const candidates: KunlunCandidate[] = [];
  for (const member of DiscipleRepository.listLiving()) {
    const score = getScore(member, theme);
    candidates.push({
      member,
      rosterIndex: rosterIndexOf(member),
      score,
      reason: getEligibilityReason(member),
    });
    yield;
  }
  return candidates.sort((a, b) => b.score - a.score || a.rosterIndex - b.rosterIndex);
}

/** The roster indices of the best who can go. */
export function recommendSeats(ranked: readonly KunlunCandidate[]): number[] {
  return ranked
    .filter(({ reason }) => !reason)
    .slice(0, KUNLUN_MAX_REPRESENTATIVES)
    .map(({ rosterIndex }) => rosterIndex);
}
