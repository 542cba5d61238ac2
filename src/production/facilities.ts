import type { DiscipleRecord } from '../members/DiscipleRecord';
import { DiscipleRepository } from '../members/DiscipleRepository';
import type { DiscipleStatus } from '../members/DiscipleTypes';
import { describeAlchemyRoom } from './alchemy/describeAlchemyRoom';
import { findWorkingFacility } from './ContinuousProduction';
import { restoreWorkerStatuses } from './facility/batches';
import { Facility } from './facility/Facility';
import { FACILITY_KINDS, type ProductionFacilityKind } from './facility/stored/facilityStores';
import { describeFormationHall } from './formations/describeFormationHall';
import { describeHerbGarden } from './herbs/describeHerbGarden';
import { describeRefiningRoom } from './refining/describeRefiningRoom';
import { describeTalismanHall } from './talismans/describeTalismanHall';

/** Created on first use, because the modules that they need may still be loading. */
let facilities: Readonly<Record<ProductionFacilityKind, Facility>> | undefined;

export function getFacility(kind: ProductionFacilityKind): Facility {
  facilities ??= {
    alchemy: new Facility('alchemy', describeAlchemyRoom()),
    refining: new Facility('refining', describeRefiningRoom()),
    talisman: new Facility('talisman', describeTalismanHall()),
    formation: new Facility('formation', describeFormationHall()),
    gardening: new Facility('gardening', describeHerbGarden()),
  };
  return facilities[kind];
}

export function listFacilities(): Facility[] {
  return FACILITY_KINDS.map(getFacility);
}

/** A batch keeps running while its member is injured or fallen, so one who recovers goes back to it. */
export function getRecoveredStatus(member: DiscipleRecord): DiscipleStatus {
  const kind = findWorkingFacility(DiscipleRepository.getStableIndexOf(member));
  return kind ? getFacility(kind).description.staff.workerStatus : 'cultivating';
}

export function restoreAllWorkerStatuses(): void {
  listFacilities().forEach(restoreWorkerStatuses);
}
