import { readFields, readOneOf, readText, type Unchecked } from '../../../base/fields';
import { GRADES } from '../../../base/Grade';
import { type CraftingSlot, getGradeRank } from '../../ProductionSlot';
import { readSelectedSlotId, readStoredSlots } from './readStoredSlots';

interface DeskHall<Desk> {
  selectedDeskId: string;
  desks: Desk[];
}

/** The fields that the talisman hall and the formation hall share. A desk's level follows from its grade. */
export function readDeskHall<Lock extends object>(
  value: unknown,
  initialDesks: readonly (CraftingSlot & Lock)[],
  readLock: (stored: Unchecked<Lock>, isWorking: boolean) => Lock,
): DeskHall<CraftingSlot & Lock> {
  const stored = readFields<DeskHall<unknown>>(value);
  const desks = readStoredSlots<CraftingSlot>(stored.desks, initialDesks, {
    workStatus: 'crafting',
    readOwnFields: (desk, isWorking) => {
      const grade = readOneOf(desk.grade, GRADES, 'common');
      return {
        grade,
        level: getGradeRank(grade),
        continuousCrafting: Boolean(desk.continuousCrafting),
        recipeId: readText(desk.recipeId, null),
        ...readLock(readFields<Lock>(desk), isWorking),
      };
    },
  }) as (CraftingSlot & Lock)[];
  return { selectedDeskId: readSelectedSlotId(stored.selectedDeskId, desks), desks };
}
