/*
 * Brings the garden up to date at the start and monthly: fields are settled first, so that one
 * left idle can be replanted in the same run.
 */
import { getFacility } from '../facilities';
import { runNowAndMonthly, settleFacility } from '../facility/settleFacility';
import { HerbGardenRepository } from './HerbGardenRepository';

export class HerbGardenProductionService {
  static ensureStarted(): void {
    runNowAndMonthly('HerbGardenProductionService', HerbGardenProductionService.resolveDueWork);
  }

  static resolveDueWork(): void {
    settleFacility(getFacility('gardening'));
    HerbGardenRepository.startAutomaticCultivations();
  }
}
