/*
 * Defines the saved state of the mountain guard array, a fixed row of plate slots with one
 * selected and at most one active, and registers it as a save section. Slots refer to plates by
 * instance id and are themselves referred to by slot id.
 */
import { SaveSection } from '../../core/save/SaveSection';
import { createSlots } from '../ProductionSlot';

const SLOT_COUNT = 4;

export interface MountainGuardArraySlot {
  id: string;
  /**
   * Null while the slot holds no plate.
   */
  arrayPlateInstanceId: string | null;
  /** Above 0 only in older saves, where a repair took time. */
  repairMonthsRemaining: number;
}

export interface MountainGuardArrayNexusState {
  selectedSlotId: string;
  /** The slot whose plate runs as the guard array. */
  activeSlotId: string | null;
  underAttack: boolean;
  slots: MountainGuardArraySlot[];
}

/**
 * The id pattern must stay in step with the selectedSlotId written out in the initial state, or
 * the selection would match no slot.
 */
function createEmptySlot(slotNumber: number): MountainGuardArraySlot {
  return {
    id: `mountain_guard_array_slot_${slotNumber}`,
    arrayPlateInstanceId: null,
    repairMonthsRemaining: 0,
  };
}

export function createInitialMountainGuardArrayNexusState(): MountainGuardArrayNexusState {
  return {
    selectedSlotId: 'mountain_guard_array_slot_1',
    activeSlotId: null,
    underAttack: false,
    slots: createSlots(createEmptySlot, SLOT_COUNT),
  };
}

export const mountainGuardArrayNexusSection: SaveSection<
  'mountainGuardArrayNexus',
  MountainGuardArrayNexusState
> = new SaveSection({
  key: 'mountainGuardArrayNexus',
  create: createInitialMountainGuardArrayNexusState,
});
