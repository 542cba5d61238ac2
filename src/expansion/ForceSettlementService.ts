// Not built yet: the fate of a force whose headquarters has fallen; until then only the lookup of its state.
import { getCurrentSave } from '../core/save/currentSave';
import type { ForceRuntimeState } from './ForceRuntimeState';

export class ForceSettlementService {
  /** Null for an independent force. */
  static getRuntimeState(forceId: string): ForceRuntimeState | null {
    return getCurrentSave()?.world.forceRuntimeById[forceId] ?? null;
  }

  /** Asks the player to decide a force's fate. Returns whether a settlement was opened. */
  static beginSettlement(_forceId: string, _headquartersCellId: string, _conquestTaskId: string): boolean {
    return false;
  }
}
