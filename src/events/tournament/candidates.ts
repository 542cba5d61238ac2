import type { Steps } from '../../core/time/steps';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { rosterIndexOf } from '../../members/whereabouts';
import type { KunlunTheme } from './KunlunEdition';
import { KUNLUN_MAX_REPRESENTATIVES, KUNLUN_MINIMUM_AGE } from './KunlunTable';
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

function listRecommended(ranked: readonly KunlunCandidate[]): KunlunCandidate[] {
  return ranked.filter(({ reason }) => !reason).slice(0, KUNLUN_MAX_REPRESENTATIVES);
}

/** The roster indices of the best who can go. */
export function recommendSeats(ranked: readonly KunlunCandidate[]): number[] {
  return listRecommended(ranked).map(({ rosterIndex }) => rosterIndex);
}

/** Those whom the recommendation leaves out only because they are busy or hurt, best first. */
export function listBusyFavourites(ranked: readonly KunlunCandidate[]): DiscipleRecord[] {
  const lowest = listRecommended(ranked)[KUNLUN_MAX_REPRESENTATIVES - 1]?.score ?? -1;
  return ranked
    .filter(({ member }) => member.age >= KUNLUN_MINIMUM_AGE)
    .slice(0, KUNLUN_MAX_REPRESENTATIVES)
    .filter(({ reason, score }) => reason && score > lowest)
    .map(({ member }) => member);
}
