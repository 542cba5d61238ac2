/*
 * Spends spirit stones on farmland and workshops while holding back a reserve for the stipends.
 * The upgrade moves ask `canSpare` for the price first and give null when the money is short, so a
 * false means that the game itself refused. Adding a plot and boosting the farmland have no price
 * check; a cap on extra plots and the remaining months of the boost hold them back instead.
 */
import { CultivationRationService } from '../../../src/growth/stipend/CultivationRationService';
import { listFacilities } from '../../../src/production/facilities';
import {
  getBuildingLevelConfig,
  getProfessionalPeakBuildingIds,
} from '../../../src/sect/buildings/BuildingCatalog';
import { BuildingRepository } from '../../../src/sect/buildings/BuildingRepository';
import { EconomyRepository } from '../../../src/sect/economy/EconomyRepository';
import { type Move, withOneOf } from '../Move';
import { listOpenPeaks } from './sect';

/** As many plots as one day's rewarded ads give. */
const MAX_EXTRA_PLOTS = 20;
/**
 * Counted in settlements as large as the last one.
 */
const MONTHS_OF_STIPEND_KEPT = 3;

/**
 * If the last settlement spent 100, the reserve is 300: with 1000 in hand a price of 700 passes
 * and 701 doesn't. Below the reserve even a price of 0 is refused.
 */
export function canSpare(price: number): boolean {
  const reserve = MONTHS_OF_STIPEND_KEPT * CultivationRationService.getLastSettlementStats().spent;
  return price <= EconomyRepository.getLingShi() - reserve;
}

/** Without the five production buildings, which have their own, audited move. */
function listAffordableWorkshops(): string[] {
  const producing: string[] = listFacilities().map(({ description }) => description.buildingId);
  return listOpenPeaks()
    .flatMap(peak => getProfessionalPeakBuildingIds(peak).slice(1))
    .filter(id => {
      // The price is that of the level after the present one. Where no such level is configured it
      // counts as 0, and `startUpgrade` has the last word.
      const next = getBuildingLevelConfig(id, BuildingRepository.getLevel(id) + 1);
      return !producing.includes(id) && canSpare(next?.upgradeLingShiCost ?? 0);
    });
}

/** The farmland comes first, because it pays for everything else. */
export const BUILDING_MOVES: readonly Move[] = [
  {
    name: 'upgrade all plots',
    timesPerYear: 2,
    play: () =>
      canSpare(BuildingRepository.getFarmlandOneClickUpgradeQuote().lingShiCost)
        ? BuildingRepository.upgradeAllFarmlandPlotsOneLevel().ok
        : null,
  },
  {
    name: 'upgrade the lowest plot',
    timesPerYear: 6,
    play: () => {
      const levels = BuildingRepository.getFarmlandPlotLevels();
      const lowest = Math.min(...levels);
      // Among equal plots the first is taken: for levels 3, 2, 2 the lowest is 2 and `indexOf`
      // gives plot 1.
      return canSpare(BuildingRepository.getFarmlandPlotUpgradeLingShiCost(lowest))
        ? BuildingRepository.upgradeFarmlandPlot(levels.indexOf(lowest)).ok
        : null;
    },
  },
  {
    name: 'add a plot',
    timesPerYear: 0.5,
    play: () => {
      // Only plots beyond the initial ones count towards the limit. With 4 initial plots, the move
      // still adds one at 23 and gives null at 24.
      const granted = BuildingRepository.getLevelConfig('lingtian')?.initialPlots ?? 0;
      if (BuildingRepository.getPlots('lingtian') - granted >= MAX_EXTRA_PLOTS) return null;
      return BuildingRepository.addPlots('lingtian', 1) !== null;
    },
  },
  {
    name: 'boost the farmland',
    timesPerYear: 0.05,
    // A running boost is left to run out first. The activation answers with a number, and above 0
    // counts as success.
    play: () =>
      BuildingRepository.getFarmlandYieldBoostRemainingMonths() > 0
        ? null
        : BuildingRepository.activateFarmlandYieldBoost() > 0,
  },
  {
    name: 'upgrade a workshop',
    timesPerYear: 0.5,
    play: random =>
      withOneOf(random, listAffordableWorkshops(), id => BuildingRepository.startUpgrade(id).ok),
  },
];
