// Not built yet: monthly cultivation and ageing; until then nobody advances and nobody dies of age.
import type { DiscipleRecord } from '../members/DiscipleRecord';

export interface CultivationAdvance {
  disciple: DiscipleRecord;
  fromRealm: number;
  toRealm: number;
  reachedGate: boolean;
}

export class CultivationService {
  private static readonly listeners = new Set<(advance: CultivationAdvance) => void>();

  static ensureStarted(): void {}

  static onAdvance(listener: (advance: CultivationAdvance) => void): () => void {
    CultivationService.listeners.add(listener);
    return () => {
      CultivationService.listeners.delete(listener);
    };
  }

  /** The speed of a member's cultivation with all that bears on it. */
  static computeSpeedPercent(member: DiscipleRecord): number {
    return member.cultivationSpeedPercent;
  }

  static reconcileExpiredLifespans(): void {}

  /** The aura of the sect's seat, 0 to 100, which all who cultivate there breathe. */
  static setEnvironmentAura(_aura: number): void {}
}
