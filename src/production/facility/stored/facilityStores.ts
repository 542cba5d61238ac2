import { alchemyRoomSection } from '../../alchemy/AlchemyRoomSection';
import { formationHallSection } from '../../formations/FormationHallSection';
import { herbGardenSection } from '../../herbs/HerbGardenSection';
import { refiningRoomSection } from '../../refining/RefiningRoomSection';
import { talismanHallSection } from '../../talismans/TalismanHallSection';
import type { WorkSlot } from '../WorkSlot';

/** In the order in which every scan visits them. */
export const FACILITY_KINDS = ['alchemy', 'refining', 'talisman', 'formation', 'gardening'] as const;

export type ProductionFacilityKind = (typeof FACILITY_KINDS)[number];

/** A facility's section of the save, with one set of names for its fields. */
export interface FacilityStore {
  /** The same list for as long as a game is loaded. */
  readonly slots: readonly WorkSlot[];
  selectedSlotId: string;
  /** Copies the building's level to the field that mirrors it: ground fire, aura or formation level. */
  mirrorLevel(level: number): void;
  commit(): void;
  onChanged(listener: () => void): () => void;
}

function storeOf<Slots extends string, Selected extends string, Level extends string = never>(
  section: Pick<FacilityStore, 'commit' | 'onChanged'> & {
    readonly state: NoInfer<Record<Slots, WorkSlot[]> & Record<Selected, string> & Record<Level, number>>;
  },
  slotsField: Slots,
  selectedField: Selected,
  levelField?: Level,
): FacilityStore {
  return {
    get slots() {
      return section.state[slotsField];
    },
    get selectedSlotId() {
      return section.state[selectedField];
    },
    set selectedSlotId(id) {
      Object.assign(section.state, { [selectedField]: id });
    },
    mirrorLevel: level => levelField && Object.assign(section.state, { [levelField]: level }),
    commit: () => section.commit(),
    onChanged: listener => section.onChanged(listener),
  };
}

export const FACILITY_STORES: Readonly<Record<ProductionFacilityKind, FacilityStore>> = {
  alchemy: storeOf(alchemyRoomSection, 'furnaces', 'selectedFurnaceId', 'groundFireLevel'),
  refining: storeOf(refiningRoomSection, 'furnaces', 'selectedFurnaceId', 'groundFireLevel'),
  talisman: storeOf(talismanHallSection, 'desks', 'selectedDeskId', 'auraLevel'),
  formation: storeOf(formationHallSection, 'desks', 'selectedDeskId', 'formationLevel'),
  gardening: storeOf(herbGardenSection, 'fields', 'selectedFieldId'),
};
