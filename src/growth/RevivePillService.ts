// Not built yet: revival by pill or advertisement; until then the fallen stay fallen.
import type { DiscipleRecord } from '../members/DiscipleRecord';

export interface ReviveResult {
  disciple: DiscipleRecord;
  succeeded: boolean;
}

/**
 * Adds the pill that was used, which a revival by advertisement doesn't have.
 */
export interface RevivePillResult extends ReviveResult {
  pill: { name: string };
}

export class RevivePillService {
  private static readonly listeners = new Set<(result: RevivePillResult) => void>();
  private static readonly adListeners = new Set<(result: ReviveResult) => void>();

  /**
   * The set is private, so the returned function is a listener's only way out.
   */
  static onResult(listener: (result: RevivePillResult) => void): () => void {
    RevivePillService.listeners.add(listener);
    return () => {
      RevivePillService.listeners.delete(listener);
    };
  }

  /**
   * Has a set of its own: whoever wants both kinds of revival registers here and with `onResult`,
   * and keeps both unsubscribers.
   */
  static onAdResult(listener: (result: ReviveResult) => void): () => void {
    RevivePillService.adListeners.add(listener);
    return () => {
      RevivePillService.adListeners.delete(listener);
    };
  }
}
