import { readOneOf } from '../base/fields';
import { ListenerSet } from '../base/ListenerSet';
import { getCurrentSave } from '../core/save/currentSave';
import { GameTimeService } from '../core/time/GameTimeService';
import { runStepsInSettlement } from '../core/time/runStepsInSettlement';
import type { Steps } from '../core/time/steps';
import type { CraftingPeakId, PeakId } from '../members/peaks';
import type { PeakAutoCraftPriority } from '../sect/SectSection';
import { getFacility, listFacilities } from './facilities';
import { startAutomaticWork } from './facility/automaticWork';
import { resumeContinuousWork } from './facility/continuousWork';
import type { ProductionFacilityKind } from './facility/stored/facilityStores';
import { HerbGardenRepository } from './herbs/HerbGardenRepository';

/** In the order of a pass. */
const FACILITY_BY_PEAK: Readonly<Record<CraftingPeakId, ProductionFacilityKind>> = {
  dan: 'alchemy',
  qi: 'refining',
  fu: 'talisman',
  zhen: 'formation',
};

const CRAFTING_PEAKS = Object.keys(FACILITY_BY_PEAK) as CraftingPeakId[];
const LABEL = 'PeakAutoCraftService';

function* processPeaksInTurn(): Steps<void> {
  for (const peak of CRAFTING_PEAKS) {
    PeakAutoCraftService.processPeak(peak);
    yield;
  }
}

/** Lets a peak fill the idle slots of its workshop every month, by the priority that the player chose. */
export class PeakAutoCraftService {
  private static readonly changed = new ListenerSet<{ peak: CraftingPeakId; enabled: boolean }>(LABEL);
  /** Starting a batch notifies other services, which may ask for a pass themselves. */
  private static isProcessing = false;

  static ensureStarted(): void {
    GameTimeService.onMonthPassed(PeakAutoCraftService.processMonth, LABEL);
    PeakAutoCraftService.processAllEnabledPeaks();
  }

  static isSupportedPeak(peak: PeakId): peak is CraftingPeakId {
    return peak in FACILITY_BY_PEAK;
  }

  /** Called after a peak's switch or priority has changed, before the peak starts work. */
  static onChanged(listener: (peak: CraftingPeakId, enabled: boolean) => void): () => void {
    return PeakAutoCraftService.changed.add(({ peak, enabled }) => listener(peak, enabled));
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

  /** An enabled peak starts work at once. False when no game is loaded. */
  static setEnabled(
    peak: CraftingPeakId,
    enabled: boolean,
    priority = PeakAutoCraftService.getPriority(peak),
  ): boolean {
    const sect = getCurrentSave()?.sect;
    if (!sect) return false;
    const { isEnabled, getPriority } = PeakAutoCraftService;
    const hasChanged = isEnabled(peak) !== enabled || getPriority(peak) !== priority;
    sect.peakAutoCraft[peak] = enabled;
    sect.peakAutoCraftPriority[peak] = priority;
    if (hasChanged) PeakAutoCraftService.changed.notify({ peak, enabled });
    PeakAutoCraftService.processPeak(peak);
    return true;
  }

  /** Returns the number of batches started. */
  static processPeak(peak: CraftingPeakId): number {
    if (!PeakAutoCraftService.isEnabled(peak)) return 0;
    const facility = getFacility(FACILITY_BY_PEAK[peak]);
    return (
      PeakAutoCraftService.runPass(() =>
        startAutomaticWork(facility, PeakAutoCraftService.getPriority(peak)),
      ) ?? 0
    );
  }

  static processAllEnabledPeaks(): number {
    return CRAFTING_PEAKS.reduce((started, peak) => started + PeakAutoCraftService.processPeak(peak), 0);
  }

  /** Lets production take its members before the training ground fills its seats. False when it could not run. */
  static prepareAutomaticTraining(): boolean {
    if (!getCurrentSave() || !PeakAutoCraftService.runPass(() => true)) return false;
    PeakAutoCraftService.processAllEnabledPeaks();
    HerbGardenRepository.startAutomaticCultivations();
    return true;
  }

  private static readonly processMonth = () => runStepsInSettlement(processPeaksInTurn(), LABEL);

  /** Continuous slots of every facility get the materials first. Null while another pass is running. */
  private static runPass<Result>(work: () => Result): Result | null {
    if (PeakAutoCraftService.isProcessing) return null;
    PeakAutoCraftService.isProcessing = true;
    try {
      listFacilities().forEach(resumeContinuousWork);
      return work();
    } finally {
      PeakAutoCraftService.isProcessing = false;
    }
  }
}
