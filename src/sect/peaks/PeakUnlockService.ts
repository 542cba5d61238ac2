/*
 * Decides which peaks are open, how many more the sect may open, and carries out an opening. All
 * of it rests on one list inside the save, which is repaired when first read and then extended in
 * place.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { type PeakId, PROFESSIONAL_PEAK_IDS, type ProfessionalPeakId } from '../../members/peaks';
import { createInitialUnlockedPeaks, getEarnedPeakExpansionCount } from './PeakUnlockRules';

export type PeakAccessState = 'unlocked' | 'expandable' | 'locked';

export type PeakUnlockResult = ActionResult<{ peak: ProfessionalPeakId; remainingExpansionCount: number }>;

const isProfessionalPeak = (peak: unknown): peak is ProfessionalPeakId =>
  PROFESSIONAL_PEAK_IDS.includes(peak as ProfessionalPeakId);

/** The record's own list, repaired once for each game, so a peak that is added to it is stored. */
const getOpenPeaks = perSave((save): PeakId[] => {
  if (!save) return ['main'];
  // The founding peaks are put in front, so one that is absent from the stored list comes back.
  const listed = [...createInitialUnlockedPeaks(save.setup?.pursuit), ...save.sect.unlockedPeaks];
  // The filter removes `main` along with unknown ids, so it appears exactly once, at the front.
  save.sect.unlockedPeaks = ['main', ...new Set(listed.filter(isProfessionalPeak))];
  return save.sect.unlockedPeaks;
});

/** Tracks which of the sect's peaks are open. An opened peak never closes. */
export class PeakUnlockService {
  static isUnlocked(peak: PeakId): boolean {
    return getOpenPeaks().includes(peak);
  }

  /** How many more peaks the sect may open now. */
  static getRemainingExpansionCount(): number {
    const open = getOpenPeaks();
    const save = getCurrentSave();
    if (!save) return 0;
    // Less 1 for the main peak, which takes up no allowance.
    const founding = createInitialUnlockedPeaks(save.setup?.pursuit).length - 1;
    const earned = founding + getEarnedPeakExpansionCount(save.sect.level);
    const allowed = Math.min(PROFESSIONAL_PEAK_IDS.length, earned);
    // A save may hold more peaks than its level has earned: 3 open with 2 allowed gives 0, not -1.
    return Math.max(0, allowed - open.filter(isProfessionalPeak).length);
  }

  static getAccessState(peak: PeakId): PeakAccessState {
    if (PeakUnlockService.isUnlocked(peak)) return 'unlocked';
    const mayOpen = isProfessionalPeak(peak) && PeakUnlockService.getRemainingExpansionCount() > 0;
    return mayOpen ? 'expandable' : 'locked';
  }

  /**
   * The checks run from the general to the particular, and the first that fails supplies the
   * reason. Nothing is changed before all have passed.
   */
  static tryUnlockPeak(peak: PeakId): PeakUnlockResult {
    const open = getOpenPeaks();
    if (!getCurrentSave()) return refuse('当前没有可用存档');
    if (peak === 'main') return refuse('主峰自开宗起便已设立');
    if (!isProfessionalPeak(peak)) return refuse('该山峰不在宗门规划之中');
    if (open.includes(peak)) return refuse('该峰已经开通');
    if (PeakUnlockService.getRemainingExpansionCount() === 0) return refuse('当前没有可用的开峰名额');
    // The list belongs to the save, so this stores the opening, and the count returned below
    // already includes it.
    open.push(peak);
    return succeed({ peak, remainingExpansionCount: PeakUnlockService.getRemainingExpansionCount() });
  }
}
