import type { DiscipleStatus } from '../../../members/DiscipleTypes';
import type { ProductionFacilityKind } from './facilityStores';

/** The status of a member while a batch runs. */
export const WORKER_STATUSES: Readonly<Record<ProductionFacilityKind, DiscipleStatus>> = {
  alchemy: 'alchemy',
  refining: 'crafting',
  talisman: 'talisman',
  formation: 'formation',
  gardening: 'gardening',
};
