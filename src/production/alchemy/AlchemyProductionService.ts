/*
 * Settles the alchemy facility's due work once on starting and again each month, through the
 * shared facility code.
 */
import { getFacility } from '../facilities';
import { runNowAndMonthly, settleFacility } from '../facility/settleFacility';

export class AlchemyProductionService {
  static ensureStarted(): void {
    runNowAndMonthly('AlchemyProductionService', AlchemyProductionService.resolveDueCrafts);
  }

  static resolveDueCrafts(): void {
    settleFacility(getFacility('alchemy'));
  }
}
