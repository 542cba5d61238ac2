import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import type { MountainGuardArrayNexusState, MountainGuardArraySlot } from './MountainGuardArrayNexusSection';
import { type SectPlate, toSectPlate } from './SectPlate';

/** Settles which plate is in the slot: the one that the slot names, else the one that names the slot. */
function reconcileSlot(slot: MountainGuardArraySlot): SectPlate | null {
  const all = ArrayPlateInstanceRepository.listAll();
  const assigned = all.filter(plate => plate.assignmentKind === 'sect' && plate.assignmentId === slot.id);
  const instance = all.find(plate => plate.instanceId === slot.arrayPlateInstanceId) ?? assigned.at(0);
  const isAvailable = instance && (instance.assignmentKind === null || assigned.includes(instance));
  const plate = isAvailable ? toSectPlate(instance) : null;
  // Any other plate that names the slot would block it, and could never be taken out.
  for (const stray of assigned) {
    if (stray !== plate?.instance) ArrayPlateInstanceRepository.assign(stray.instanceId, null, null);
  }
  if (plate?.instance.assignmentKind === null) {
    ArrayPlateInstanceRepository.assign(plate.instance.instanceId, 'sect', slot.id);
  }
  slot.arrayPlateInstanceId = plate?.instance.instanceId ?? null;
  return plate;
}

/** Makes the slots of a loaded game agree with its plates, which are stored in another section. */
export function reconcileInstalledInstances(state: MountainGuardArrayNexusState): void {
  for (const slot of state.slots) {
    const plate = reconcileSlot(slot);
    if (!plate?.durability && state.activeSlotId === slot.id) state.activeSlotId = null;
    if (!plate || slot.repairMonthsRemaining === 0) continue;
    ArrayPlateInstanceRepository.setSectDurability(plate.instance.instanceId, plate.durabilityMax);
    slot.repairMonthsRemaining = 0;
  }
}
