import { ToastCenter } from '../core/log/ToastCenter';
import { GameTimeService } from '../core/time/GameTimeService';
import type { MonthWork } from '../core/time/monthOrder';
import { BuildingRepository } from '../sect/buildings/BuildingRepository';
import { getFacility } from './facilities';
import { settleFacility } from './facility/settleFacility';
import { HerbGardenRepository } from './herbs/HerbGardenRepository';
import { WASHING_PLATFORM_ID } from './washing/WashRules';

/** Runs `work` at every start, so that a loaded game catches up, and then every month. */
function monthlyService(name: MonthWork, work: () => void) {
  return {
    name,
    ensureStarted(): void {
      GameTimeService.onMonthPassed(work, name);
      work();
    },
  };
}

/** The month work of the five facilities, in the order in which they start. */
export const FACILITY_SERVICES = [
  monthlyService('AlchemyProductionService', () => settleFacility(getFacility('alchemy'))),
  monthlyService('RefiningProductionService', () => {
    // The washing platform has no month service of its own.
    const platformLevel = BuildingRepository.resolveCompletedUpgrade(WASHING_PLATFORM_ID);
    if (platformLevel !== null) ToastCenter.show(`洗炼台已升级至Lv.${platformLevel}`, true);
    settleFacility(getFacility('refining'));
  }),
  monthlyService('HerbGardenProductionService', () => {
    settleFacility(getFacility('gardening'));
    HerbGardenRepository.startAutomaticCultivations();
  }),
  monthlyService('TalismanProductionService', () => settleFacility(getFacility('talisman'))),
  monthlyService('FormationProductionService', () => settleFacility(getFacility('formation'))),
];
