import { perSave } from '../../core/save/currentSave';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import type { JourneyPlan } from '../../growth/journeys/departure';
import type { TrainingDirection } from '../../growth/journeys/TrainingJourney';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getMajorRealmTier, type SectPeakId } from '../../members/DiscipleTypes';
import type { MemberScreen } from '../MemberScreen';

export function hasNoGrowthLeft(member: DiscipleRecord, direction: TrainingDirection): boolean {
  return (
    direction !== 'cultivation' && DiscipleTrainingService.getRemainingNormalGrowth(member, direction) <= 0
  );
}

/** The members chosen for a batch of journeys, and the filters of the list in which they are picked. */
export class BatchSelection {
  /** Members whom the peak or realm filter hides stay chosen. */
  readonly chosenIds = new Set<string>();
  /** The direction and duration for which they are chosen. */
  plan: JourneyPlan | null = null;
  /** Null means any. */
  peak: SectPeakId | null = null;
  realmTier: number | null = null;
  hidesFullGrowth = false;

  listCandidates(direction: TrainingDirection): DiscipleRecord[] {
    const { peak, realmTier } = this;
    return DiscipleRepository.listLiving().filter(
      member =>
        (peak === null || member.peak === peak) &&
        (realmTier === null || getMajorRealmTier(member.realm) === realmTier) &&
        !this.hidesForQuota(member, direction),
    );
  }

  /** Unchooses those who are gone, can't leave now or fall under the quota filter, and returns the others. */
  dropUnfit(direction: TrainingDirection): DiscipleRecord[] {
    const fit: DiscipleRecord[] = [];
    for (const id of this.chosenIds) {
      const member = DiscipleRepository.getById(id);
      const isFit =
        member && !DiscipleTrainingService.getStartBlockReason(id) && !this.hidesForQuota(member, direction);
      if (isFit) fit.push(member);
      else this.chosenIds.delete(id);
    }
    return fit;
  }

  private hidesForQuota(member: DiscipleRecord, direction: TrainingDirection): boolean {
    return this.hidesFullGrowth && hasNoGrowthLeft(member, direction);
  }
}

const getSelections = perSave(() => new WeakMap<MemberScreen, BatchSelection>());

/** Lasts as long as both the screen and the loaded game. */
export function getBatchSelection(screen: MemberScreen): BatchSelection {
  const selection = getSelections().get(screen) ?? new BatchSelection();
  getSelections().set(screen, selection);
  return selection;
}
