// Not built yet: the yearly candidates at the sect gate; until then nobody comes, and the stored section stays as it is.

import { ListenerSet } from '../../base/ListenerSet';
import type { DiscipleRecord } from '../../members/DiscipleRecord';

export interface RecruitEvent {
  member: DiscipleRecord;
  /** Of a wandering cultivator: the id of the profile. */
  candidateId: string;
  /** Absent for a wandering cultivator. */
  automatic?: boolean;
}

export class ShanmenRepository {
  private static readonly recruitListeners = new ListenerSet<RecruitEvent>('ShanmenRepository');

  static ensureStarted(): void {}

  static onRecruited(listener: (event: RecruitEvent) => void): () => void {
    return ShanmenRepository.recruitListeners.add(listener);
  }
}
