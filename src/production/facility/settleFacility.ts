import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { OpeningMainQuestService } from '../../hud/services/OpeningMainQuestService';
import { formatProductionProficiencyResult } from '../proficiency/ProductionProficiencyRules';
import { type FinishedBatch, finishBatch, restoreWorkerStatuses } from './batches';
import { type FinishedConstruction, finishRoomUpgrade, finishSlotConstructions } from './construction';
import { continueWork, resumeContinuousWork } from './continuousWork';
import type { Facility } from './Facility';
import type { Reports } from './FacilityDescription';
import { isContinuous, isWorking, type WorkSlot } from './WorkSlot';

interface SettledBatch extends FinishedBatch {
  /** Whether a continuous slot went on, or why not; empty for any other slot. */
  readonly continuation: string;
}

function settleBatch(facility: Facility, slot: WorkSlot): SettledBatch {
  const batch = finishBatch(facility, slot);
  if (!isContinuous(slot)) return { ...batch, continuation: '' };
  return {
    ...batch,
    continuation: `，${continueWork(facility, slot) ?? facility.description.reports.continued}`,
  };
}

function reportConstructions(reports: Reports, finished: readonly FinishedConstruction[]): void {
  const ordered = reports.isInSlotOrder
    ? finished
    : finished.toSorted((a, b) => Number(a.level > 1) - Number(b.level > 1));
  for (const { slotNumber, level } of ordered) {
    ToastCenter.show(
      level === 1 ? reports.slotBuilt(slotNumber) : reports.slotUpgraded(slotNumber, level),
      true,
    );
  }
}

function reportBatches(
  { description: { craft, reports } }: Facility,
  batches: readonly SettledBatch[],
): void {
  // A harvest can't fail and is no craft: the main quest only wants to know that herbs came in.
  const isHarvest = reports.questActivity === 'herb_garden';
  for (const batch of batches) {
    const learning = formatProductionProficiencyResult(
      batch.discipleName ?? '',
      craft.skill,
      batch.proficiency,
    );
    ToastCenter.show(
      reports.batchCompleted(batch) + learning + batch.continuation,
      isHarvest || batch.count > 0,
      { isRoutine: true },
    );
    if (!isHarvest && batch.count > 0) OpeningMainQuestService.notifyAidProductCrafted(batch.productName);
  }
  if (batches.some(({ count }) => !isHarvest || count > 0)) {
    OpeningMainQuestService.notifyLegacyActivityCompleted(reports.questActivity);
  }
}

/** Finishes everything that is due, however long ago, retries the waiting slots and tells the player. */
export function settleFacility(facility: Facility): void {
  const { reports } = facility.description;
  // In a stored game a worker may have been on the road, and have come home since.
  restoreWorkerStatuses(facility);
  const level = finishRoomUpgrade(facility);
  const constructions = finishSlotConstructions(facility);
  const due = facility.slots.filter(
    slot => isWorking(slot) && slot.completesAtMonth! <= GameTimeService.totalMonths,
  );
  const batches = due.map(slot => settleBatch(facility, slot));
  if (level !== null || constructions.length > 0 || due.length > 0) facility.commit(due);
  resumeContinuousWork(facility);

  if (level !== null) ToastCenter.show(reports.roomUpgraded(level), true);
  reportConstructions(reports, constructions);
  reportBatches(facility, batches);
}
