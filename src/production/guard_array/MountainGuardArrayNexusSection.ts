import { readFields, readText } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import type { GameSave } from '../../core/save/GameSave';
import { SaveSection } from '../../core/save/SaveSection';
import { PLATFORM_SLOT_COUNT, type PlatformState, readSelectedSlotId } from '../PlatformRules';

export const GUARD_ARRAY_NEXUS_ID = 'mountainGuardArrayNexus';

export interface MountainGuardArraySlot {
  id: string;
  /** The plate carries the matching assignment; both change together. */
  arrayPlateInstanceId: string | null;
  /** Above 0 only in older saves, where a repair took time. */
  repairMonthsRemaining: number;
}

export interface MountainGuardArrayNexusState extends PlatformState<MountainGuardArraySlot> {
  /** The slot whose plate runs as the guard array. */
  activeSlotId: string | null;
  /** Set during a battle at the sect, in which the array can't be changed. */
  underAttack: boolean;
}

function normalize(stored: unknown, save: GameSave | null): MountainGuardArrayNexusState {
  // Without its slots, the other fields of a section mean nothing.
  const fields = readFields<MountainGuardArrayNexusState>(readFields(stored).slots && stored);
  const storedSlots = readFields(fields.slots);
  const slots = Array.from({ length: PLATFORM_SLOT_COUNT }, (_, index): MountainGuardArraySlot => {
    const slot = readFields<MountainGuardArraySlot>(storedSlots[index]);
    return {
      id: `mountain_guard_array_slot_${index + 1}`,
      arrayPlateInstanceId: readText(slot.arrayPlateInstanceId, null),
      repairMonthsRemaining: toWholeNumber(slot.repairMonthsRemaining),
    };
  });
  const active = slots.find(slot => slot.id === fields.activeSlotId && slot.repairMonthsRemaining === 0);
  return {
    selectedSlotId: readSelectedSlotId(fields.selectedSlotId, slots, GUARD_ARRAY_NEXUS_ID, save),
    activeSlotId: active?.id ?? null,
    underAttack: Boolean(fields.underAttack),
    slots,
  };
}

export function createInitialMountainGuardArrayNexusState(): MountainGuardArrayNexusState {
  return normalize(null, null);
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    mountainGuardArrayNexus: MountainGuardArrayNexusState;
  }
}

export const mountainGuardArrayNexusSection: SaveSection<
  'mountainGuardArrayNexus',
  MountainGuardArrayNexusState
> = new SaveSection({
  key: 'mountainGuardArrayNexus',
  create: createInitialMountainGuardArrayNexusState,
  normalize,
});
