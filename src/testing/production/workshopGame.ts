import { expect, vi } from 'vitest';
import { createInitialEquipmentInstanceState } from '../../catalogs/instances/EquipmentInstanceSection';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getFacility, listFacilities } from '../../production/facilities';
import { settleFacility } from '../../production/facility/settleFacility';
import type { ProductionFacilityKind } from '../../production/facility/stored/facilityStores';
import { startGame } from '../game';
import { addWorker, stockWorkshop } from './production';

/** Starts a game whose workshops may reach every level, with nothing in the warehouse. */
export function startWorkshops(lingShi = 1_000_000) {
  return startGame({
    // This sect starts with nobody on a crafting peak.
    pursuit: 'demon_slaying',
    lingShi,
    sectLevel: 12,
    edit: save => {
      save.warehouse = { items: {} };
      save.equipmentInstances = createInitialEquipmentInstanceState();
    },
  });
}

/** Makes the selected slot ready to start: a recipe, its materials and a member. */
export function prepareBatch(
  kind: ProductionFacilityKind,
  batches = 1,
  member: DiscipleRecord = addWorker(kind),
) {
  const facility = getFacility(kind);
  const recipe = stockWorkshop(kind, batches);
  expect([facility.selectRecipe(recipe.id), facility.selectDisciple(member.id)]).toEqual([true, true]);
  return { facility, slot: facility.selectedSlot, recipe, member };
}

/** Every roll from now on gives this percentage. */
export function fixRolls(percent: number): void {
  vi.spyOn(Time, 'random').mockReturnValue(percent / 100);
}

/** Moves the calendar and settles the five workshops, without any other month work. */
export function skipMonths(count: number): void {
  const month = GameTimeService.totalMonths + count;
  vi.spyOn(GameTimeService, 'totalMonths', 'get').mockReturnValue(month);
  listFacilities().forEach(settleFacility);
}
