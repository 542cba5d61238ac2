/*
 * Keeps one shared `Facility` for each production kind and hands it out by kind or as a list. The
 * list follows the order of `FACILITY_KINDS`, and worker statuses are restored by walking through
 * it, one facility after another.
 */
import { ALCHEMY_ROOM } from './alchemy/AlchemyRoomDescription';
import { restoreWorkerStatuses } from './facility/batches';
import { Facility } from './facility/Facility';
import { FACILITY_KINDS, type ProductionFacilityKind } from './facility/stored/facilityStores';
import { FORMATION_HALL } from './formations/FormationHallDescription';
import { HERB_GARDEN } from './herbs/HerbGardenDescription';
import { REFINING_ROOM } from './refining/RefiningRoomDescription';
import { TALISMAN_HALL } from './talismans/TalismanHallDescription';

/**
 * Share these instances. Each remembers which slots it last synced, so a second one for the same
 * kind would restore loaded work again.
 */
const FACILITIES: Readonly<Record<ProductionFacilityKind, Facility>> = {
  alchemy: new Facility('alchemy', ALCHEMY_ROOM),
  refining: new Facility('refining', REFINING_ROOM),
  talisman: new Facility('talisman', TALISMAN_HALL),
  formation: new Facility('formation', FORMATION_HALL),
  gardening: new Facility('gardening', HERB_GARDEN),
};

export function getFacility(kind: ProductionFacilityKind): Facility {
  return FACILITIES[kind];
}

export function listFacilities(): Facility[] {
  return FACILITY_KINDS.map(getFacility);
}

export function restoreAllWorkerStatuses(): void {
  listFacilities().forEach(restoreWorkerStatuses);
}
