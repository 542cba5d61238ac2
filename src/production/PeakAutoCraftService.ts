// Not built yet: the automatic crafting of the peaks; until then its settings are only stored.
import { readOneOf } from '../base/fields';
import { getCurrentSave } from '../core/save/currentSave';
import type { CraftingPeakId, PeakAutoCraftPriority, PeakId } from '../sect/SectSection';

export class PeakAutoCraftService {
  static ensureStarted(): void {}

  static isSupportedPeak(peak: PeakId): peak is CraftingPeakId {
    return peak !== 'main' && peak !== 'wu';
  }

  static isEnabled(peak: CraftingPeakId): boolean {
    return getCurrentSave()?.sect.peakAutoCraft[peak] === true;
  }

  static getPriority(peak: CraftingPeakId): PeakAutoCraftPriority {
    return readOneOf(
      getCurrentSave()?.sect.peakAutoCraftPriority[peak],
      ['high_grade', 'low_stock'],
      'random',
    );
  }

  /** False when no game is loaded. */
  static setEnabled(peak: CraftingPeakId, enabled: boolean, priority = this.getPriority(peak)): boolean {
    const sect = getCurrentSave()?.sect;
    if (!sect) return false;
    sect.peakAutoCraft[peak] = enabled;
    sect.peakAutoCraftPriority[peak] = priority;
    return true;
  }
}
