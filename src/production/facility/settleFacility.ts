import { ListenerSet } from '../../base/ListenerSet';
import { RoutineDigest } from '../../core/log/RoutineDigest';
import { ToastCenter } from '../../core/log/ToastCenter';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { isWorkAutomatic } from '../isWorkAutomatic';
import { formatProductionProficiencyResult } from '../proficiency/ProductionProficiencyRules';
import { replaceLostWorkers } from './automaticWork';
import { type FinishedBatch, finishBatch, restoreWorkerStatuses } from './batches';
import { type FinishedConstruction, finishRoomUpgrade, finishSlotConstructions } from './construction';
import { continueWork, isDeserted, resumeContinuousWork } from './continuousWork';
import type { Facility } from './Facility';
import type { Reports } from './FacilityDescription';
import { describeCauses } from './standstillCauses';
import type { ProductionFacilityKind } from './stored/facilityStores';
import { getRecipeId, isContinuous, isWaiting, isWorking, type WorkSlot } from './WorkSlot';

/** What a facility has finished in this month, successes and failures. */
export const batchesFinished = new ListenerSet<{
  readonly kind: ProductionFacilityKind;
  readonly batches: readonly FinishedBatch[];
}>('settleFacility');

/** A slot with the member who has worked there. */
interface Stop {
  readonly slot: WorkSlot;
  readonly discipleName: string | null;
}

interface SettledBatch extends FinishedBatch, Stop {
  readonly startedByPlayer: boolean;
}

interface Standstill {
  readonly cause: string;
  readonly isAbsence: boolean;
  readonly toldAtMonth: number;
}

/** The last standstill of each slot that the player was told of. */
const toldStandstills = new WeakMap<WorkSlot, Standstill>();

/** The slots that lacked no member at the last settlement, so that a load tells nothing again. */
const staffedSlots = new WeakSet<WorkSlot>();

function settleBatch(facility: Facility, slot: WorkSlot): SettledBatch {
  const { startedByPlayer = false } = slot;
  const batch = finishBatch(facility, slot);
  if (isContinuous(slot)) continueWork(facility, slot);
  return { ...batch, slot, startedByPlayer };
}

/** Whether the slot waits only because its member is hurt, away or otherwise busy. */
function lacksWorker({ description }: Facility, slot: WorkSlot): boolean {
  return isWaiting(slot) && slot.continuousWaitReason === description.start.refusals.worker;
}

/**
 * Whether the slot has come to a standstill that the player doesn't know of. Where materials keep arriving for one batch at
 * a time, the slot stops after each of them, and only the first stop is news. Members come and go by themselves, so the
 * absence of the same one is news once a year, even if the work went on meanwhile.
 */
function isNewStandstill(facility: Facility, { slot, discipleName }: Stop): boolean {
  const told = toldStandstills.get(slot);
  if (!isWaiting(slot)) {
    if (!told?.isAbsence) toldStandstills.delete(slot);
    return false;
  }
  const isAbsence = lacksWorker(facility, slot);
  // A slot loses a member who has fallen, which is news even after a mere absence.
  const subject = isAbsence ? `${discipleName}:${slot.discipleRosterIndex}` : getRecipeId(slot);
  const cause = `${subject}:${slot.continuousWaitReason}`;
  const toldAtMonth = GameTimeService.totalMonths;
  if (cause === told?.cause && !(isAbsence && toldAtMonth - told.toldAtMonth >= MONTHS_PER_YEAR))
    return false;
  toldStandstills.set(slot, { cause, isAbsence, toldAtMonth });
  return true;
}

/** The slots that have lost their member since the last settlement. */
function listNewlyDeserted(facility: Facility): Stop[] {
  return facility.slots.flatMap(slot => {
    if (!isContinuous(slot)) staffedSlots.delete(slot);
    else if (!isDeserted(facility, slot)) staffedSlots.add(slot);
    else if (staffedSlots.delete(slot) && lacksWorker(facility, slot)) return { slot, discipleName: null };
    return [];
  });
}

/** Says which slots have lost which members, as several may work on the same product. */
function nameAbsences(facility: Facility, stops: readonly Stop[]): string {
  const absences = stops.flatMap(({ slot, discipleName }) => {
    if (!lacksWorker(facility, slot)) return [];
    const place = `第${facility.slots.indexOf(slot) + 1}处${facility.description.construction.slotNoun}`;
    return discipleName ? `${place}·${discipleName}` : place;
  });
  return absences.length > 0 ? `（${absences.join('、')}）` : '';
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
      { routine: 'construction' },
    );
  }
}

/**
 * A finished batch is routine, unless the player has started it or the work now stands still. Several standstills share one
 * message.
 */
function reportBatches(facility: Facility, batches: readonly SettledBatch[]): void {
  const { construction, craft, reports } = facility.description;
  const deserted = listNewlyDeserted(facility).filter(
    ({ slot }) => !batches.some(batch => batch.slot === slot),
  );
  const stopped = [...batches, ...deserted].filter(stop => isNewStandstill(facility, stop));
  const isToldAlone = (batch: SettledBatch) =>
    batch.startedByPlayer || (stopped.length === 1 && stopped[0] === batch);
  for (const batch of batches) {
    const learning = formatProductionProficiencyResult(
      batch.discipleName ?? '',
      craft.skill,
      batch.proficiency,
    );
    const isNews = isToldAlone(batch);
    ToastCenter.show(
      reports.batchCompleted(batch) +
        learning +
        describeContinuation(batch.slot, reports) +
        (isNews && stopped.includes(batch) ? nameAbsences(facility, [batch]) : ''),
      reports.isHarvest || batch.count > 0,
      { routine: isNews ? undefined : facility.kind },
    );
    if (isNews && !batch.startedByPlayer) RoutineDigest.countNews(facility.kind);
  }
  const others = stopped.filter(
    ({ slot }) => !batches.some(batch => batch.slot === slot && isToldAlone(batch)),
  );
  if (others.length > 0) {
    const cause = describeCauses(
      facility,
      others.map(({ slot }) => slot),
    );
    const whose = nameAbsences(facility, others);
    ToastCenter.show(`${others.length}处${construction.slotNoun}停工：${cause}${whose}`, true);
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
  if (isWorkAutomatic(facility)) replaceLostWorkers(facility);

  if (level !== null) ToastCenter.show(reports.roomUpgraded(level), true);
  reportConstructions(reports, constructions);
  reportBatches(facility, batches);
  if (batches.length > 0) batchesFinished.notify({ kind: facility.kind, batches });
}
