/*
 * Settles the formation facility through the shared settling code, once at the start and then
 * every month.
 */
import { getFacility } from '../facilities';
import { runNowAndMonthly, settleFacility } from '../facility/settleFacility';

export class FormationProductionService {
  static ensureStarted(): void {
    runNowAndMonthly('FormationProductionService', FormationProductionService.resolveDue);
  }

  static resolveDue(): void {
    settleFacility(getFacility('formation'));
  }
}
