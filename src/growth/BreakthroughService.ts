// Not built yet: breakthroughs and tribulations; until then no attempt ends.
import type { DiscipleRecord } from '../members/DiscipleRecord';

export interface BreakthroughFailurePenalty {
  keepCultivationPercent: number;
  injuredMonths: number;
  lifespanLoss: number;
  willExhaustLifespan: boolean;
}

export interface BreakthroughResult {
  disciple: DiscipleRecord;
  succeeded: boolean;
  /** Set when the attempt was refused. */
  reason?: string;
  rate?: number;
  roll?: number;
  failurePenalty?: BreakthroughFailurePenalty;
}

export class BreakthroughService {
  private static readonly listeners = new Set<(result: BreakthroughResult) => void>();

  static onResult(listener: (result: BreakthroughResult) => void): () => void {
    BreakthroughService.listeners.add(listener);
    return () => {
      BreakthroughService.listeners.delete(listener);
    };
  }
}
