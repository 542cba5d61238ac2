import { refuse } from '../../base/ActionResult';
import { AUTONOMY_PAUSED_REASON, isMemberAutonomyPaused } from '../../members/memberAutonomy';
import { isFallen } from '../../members/membership';
import { startBatch } from './batches';
import type { Facility } from './Facility';
import { belongsTo } from './staffing';
import { isContinuous, isReady, isWorking, setContinuous, type WorkSlot } from './WorkSlot';

/** Which order of the player keeps the slot's member from the next batch; null when none does. */
function getWorkerHold(facility: Facility, slot: WorkSlot): string | null {
  if (isMemberAutonomyPaused(slot.discipleRosterIndex)) return AUTONOMY_PAUSED_REASON;
  return facility.getWorker(slot)?.status === 'training' ? '成员正在演武，等待玩家手动离场' : null;
}

/** Starts the next batch of a continuous slot, or stores and returns why it has to wait. The caller commits. */
export function continueWork(facility: Facility, slot: WorkSlot): string | null {
  const hold = getWorkerHold(facility, slot);
  const result = hold ? refuse(hold) : startBatch(facility, slot);
  if (!result.ok) slot.continuousWaitReason = result.reason;
  return slot.continuousWaitReason ?? null;
}

/** Whether continuous work waits for another member. One who is hurt, away or busy elsewhere comes back to the slot. */
export function isDeserted(facility: Facility, slot: WorkSlot): boolean {
  return isReady(slot) && isContinuous(slot) && !facility.getWorker(slot);
}

/** Retries every waiting slot. One whose member has fallen, left or changed office or peak loses that member. */
export function resumeContinuousWork(facility: Facility): void {
  const started: WorkSlot[] = [];
  let hasChanged = false;
  for (const slot of facility.slots) {
    if (!isReady(slot) || !isContinuous(slot)) continue;
    const { discipleRosterIndex, continuousWaitReason } = slot;
    const member = facility.getWorker(slot);
    if (!member || isFallen(member) || !belongsTo(facility, member)) slot.discipleRosterIndex = null;
    const reason = continueWork(facility, slot);
    if (reason === null) started.push(slot);
    hasChanged ||= reason !== continuousWaitReason || slot.discipleRosterIndex !== discipleRosterIndex;
  }
  if (hasChanged) facility.commit(started);
}

export function switchContinuousWork(facility: Facility, slot: WorkSlot, isOn: boolean): boolean {
  if (!slot.built || slot.status === 'upgrading') return false;
  if (isContinuous(slot) !== isOn) {
    setContinuous(slot, isOn);
    facility.commit();
  }
  if (isOn) resumeContinuousWork(facility);
  return true;
}

export function enableContinuousForWorkingSlots(facility: Facility): { active: number; enabled: number } {
  const active = facility.slots.filter(slot => slot.unlocked && isWorking(slot));
  const enabled = active.filter(slot => !isContinuous(slot));
  for (const slot of enabled) setContinuous(slot, true);
  if (enabled.length > 0) facility.commit();
  return { active: active.length, enabled: enabled.length };
}
