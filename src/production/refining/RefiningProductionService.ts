/*
 * Resolves a finished upgrade of the washing platform, then settles the refining facility, through
 * a handler given to `runNowAndMonthly`.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { getFacility } from '../facilities';
import { runNowAndMonthly, settleFacility } from '../facility/settleFacility';

export class RefiningProductionService {
  static ensureStarted(): void {
    // Passed as a bare reference, so `resolveDueCrafts` must not use `this`.
    runNowAndMonthly('RefiningProductionService', RefiningProductionService.resolveDueCrafts);
  }

  static resolveDueCrafts(): void {
    // The washing platform has no month service of its own.
    const platformLevel = BuildingRepository.resolveCompletedUpgrade('xilianPlatform');
    if (platformLevel !== null) ToastCenter.show(`洗炼台已升级至Lv.${platformLevel}`, true);
    settleFacility(getFacility('refining'));
  }
}
