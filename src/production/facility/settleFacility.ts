import { ListenerSet } from '../../base/ListenerSet';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { formatProductionProficiencyResult } from '../proficiency/ProductionProficiencyRules';
import { type FinishedBatch, finishBatch, restoreWorkerStatuses } from './batches';
import { type FinishedConstruction, finishRoomUpgrade, finishSlotConstructions } from './construction';
import { continueWork, resumeContinuousWork } from './continuousWork';
import type { Facility } from './Facility';
import type { Reports } from './FacilityDescription';
import type { ProductionFacilityKind } from './stored/facilityStores';
import { getRecipeId, isContinuous, isWaiting, isWorking, type WorkSlot } from './WorkSlot';

/** What a facility has finished in this month, successes and failures. */
export const batchesFinished = new ListenerSet<{
  readonly kind: ProductionFacilityKind;
  readonly batches: readonly FinishedBatch[];
}>('settleFacility');

interface SettledBatch extends FinishedBatch {
  readonly slot: WorkSlot;
}

/** What each slot last stood still with, and why; empty once its work has gone on. */
const toldStandstills = new WeakMap<WorkSlot, string>();

function settleBatch(facility: Facility, slot: WorkSlot): SettledBatch {
  const batch = finishBatch(facility, slot);
  if (isContinuous(slot)) continueWork(facility, slot);
  return { ...batch, slot };
}

/**
 * Whether the slot has come to a standstill that the player doesn't know of. Where materials keep arriving for one batch at
 * a time, the slot stops after each of them, and only the first stop is news.
 */
function isNewStandstill(slot: WorkSlot): boolean {
  const standstill = isWaiting(slot) ? `${getRecipeId(slot)}:${slot.continuousWaitReason}` : '';
  const isNew = standstill !== '' && standstill !== toldStandstills.get(slot);
  toldStandstills.set(slot, standstill);
  return isNew;
}

/** Whether a continuous slot went on, or why not; empty for any other slot. */
function describeContinuation(slot: WorkSlot, { continued }: Reports): string {
  return isContinuous(slot) ? `，${isWorking(slot) ? continued : slot.continuousWaitReason}` : '';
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

/** A finished batch is routine, but one after which work stands still is news. Several of them share one message. */
function reportBatches(
  { description: { construction, craft, reports } }: Facility,
  batches: readonly SettledBatch[],
): void {
  const stopped = batches.map(({ slot }) => slot).filter(isNewStandstill);
  for (const batch of batches) {
    const learning = formatProductionProficiencyResult(
      batch.discipleName ?? '',
      craft.skill,
      batch.proficiency,
    );
    ToastCenter.show(
      reports.batchCompleted(batch) + learning + describeContinuation(batch.slot, reports),
      reports.isHarvest || batch.count > 0,
      { isRoutine: stopped.length !== 1 || stopped[0] !== batch.slot },
    );
  }
  if (stopped.length > 1) {
    const reasons = new Set(stopped.map(slot => slot.continuousWaitReason));
    ToastCenter.show(`${stopped.length}处${construction.slotNoun}停工：${[...reasons].join('；')}`, true);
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
  if (batches.length > 0) batchesFinished.notify({ kind: facility.kind, batches });
}
