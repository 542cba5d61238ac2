import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import type { PeakId, ProfessionalPeakId } from '../../core/save/GameSaveTypes';
import {
  createInitialUnlockedPeaks,
  getEarnedPeakExpansionCount,
  PROFESSIONAL_PEAK_IDS,
} from './PeakUnlockRules';

export type PeakAccessState = 'unlocked' | 'expandable' | 'locked';

export type PeakUnlockResult =
  { ok: true; peak: ProfessionalPeakId; remainingExpansionCount: number } | { ok: false; reason: string };

const refuse = (reason: string): PeakUnlockResult => ({ ok: false, reason });

const isProfessionalPeak = (peak: unknown): peak is ProfessionalPeakId =>
  PROFESSIONAL_PEAK_IDS.includes(peak as ProfessionalPeakId);

/** Which peaks of the sect stand open. They only ever open, each for good. */
export class PeakUnlockService {
  private static boundSave: GameSave | null = null;
  /** The list of the save itself: what opens is stored with it. */
  private static openPeaks: PeakId[] = ['main'];

  static isUnlocked(peak: PeakId): boolean {
    return PeakUnlockService.bind().includes(peak);
  }

  static listUnlockedPeaks(): PeakId[] {
    return [...PeakUnlockService.bind()];
  }

  /** How many more peaks the sect may open now. */
  static getRemainingExpansionCount(): number {
    const open = PeakUnlockService.bind();
    const save = PeakUnlockService.boundSave;
    if (!save) return 0;
    const founding = createInitialUnlockedPeaks(save.setup?.pursuit).length - 1;
    const earned = founding + getEarnedPeakExpansionCount(save.sect.level);
    const allowed = Math.min(PROFESSIONAL_PEAK_IDS.length, earned);
    return Math.max(0, allowed - open.filter(isProfessionalPeak).length);
  }

  static getAccessState(peak: PeakId): PeakAccessState {
    if (PeakUnlockService.isUnlocked(peak)) return 'unlocked';
    const mayOpen = isProfessionalPeak(peak) && PeakUnlockService.getRemainingExpansionCount() > 0;
    return mayOpen ? 'expandable' : 'locked';
  }

  static tryUnlockPeak(peak: PeakId): PeakUnlockResult {
    const open = PeakUnlockService.bind();
    if (!PeakUnlockService.boundSave) return refuse('当前没有可用存档');
    if (peak === 'main') return refuse('主峰自开宗起便已设立');
    if (!isProfessionalPeak(peak)) return refuse('该山峰不在宗门规划之中');
    if (open.includes(peak)) return refuse('该峰已经开通');
    if (PeakUnlockService.getRemainingExpansionCount() === 0) return refuse('当前没有可用的开峰名额');
    open.push(peak);
    return { ok: true, peak, remainingExpansionCount: PeakUnlockService.getRemainingExpansionCount() };
  }

  static unlockPeak(peak: PeakId): boolean {
    return PeakUnlockService.tryUnlockPeak(peak).ok;
  }

  private static bind(): PeakId[] {
    const save = GameSaveService.getCachedCurrentSave();
    if (save === PeakUnlockService.boundSave) return PeakUnlockService.openPeaks;
    PeakUnlockService.boundSave = save;
    const listed = save
      ? [...createInitialUnlockedPeaks(save.setup?.pursuit), ...save.sect.unlockedPeaks]
      : [];
    PeakUnlockService.openPeaks = ['main', ...new Set(listed.filter(isProfessionalPeak))];
    if (save) save.sect.unlockedPeaks = PeakUnlockService.openPeaks;
    return PeakUnlockService.openPeaks;
  }
}
