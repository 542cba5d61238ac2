// Not built yet: enlightenment pills; until then nobody takes one.
import type { DiscipleRecord } from '../members/DiscipleRecord';

/**
 * The optional fields may be absent even on success, so a listener has to check them before use.
 */
export interface EnlightenmentPillResult {
  disciple: DiscipleRecord;
  succeeded: boolean;
  skill?: string;
  previousSkillValue?: number;
  previousRealm?: number;
}

export class EnlightenmentPillService {
  private static readonly listeners = new Set<(result: EnlightenmentPillResult) => void>();

  /**
   * The set keeps a function once however often it is added, so the first returned unsubscriber
   * called ends it for both registrations.
   */
  static onResult(listener: (result: EnlightenmentPillResult) => void): () => void {
    EnlightenmentPillService.listeners.add(listener);
    return () => {
      EnlightenmentPillService.listeners.delete(listener);
    };
  }
}
