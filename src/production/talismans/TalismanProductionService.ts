/*
 * Settles whatever is due in the talisman facility, at once when started and then again every
 * month.
 */
import { getFacility } from '../facilities';
import { runNowAndMonthly, settleFacility } from '../facility/settleFacility';

export class TalismanProductionService {
  static ensureStarted(): void {
    runNowAndMonthly('TalismanProductionService', TalismanProductionService.resolveDue);
  }

  static resolveDue(): void {
    settleFacility(getFacility('talisman'));
  }
}
