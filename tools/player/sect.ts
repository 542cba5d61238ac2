/*
 * Opens peaks and upgrades workshops and farmland plots, with targets drawn at random. Prices
 * aren't looked at here; the called service or repository decides, and its `ok` is the result. An
 * opened peak leaves the first move's list and adds its buildings to the workshop move.
 */
import { getProfessionalPeakBuildingIds } from '../../src/sect/buildings/BuildingCatalog';
import { BuildingRepository } from '../../src/sect/buildings/BuildingRepository';
import { PROFESSIONAL_PEAK_IDS } from '../../src/sect/peaks/PeakUnlockRules';
import { PeakUnlockService } from '../../src/sect/peaks/PeakUnlockService';
import { type Move, withOneOf } from './Move';

/**
 * Asks for the unlock state on every call, because peaks open during play and a stored list would
 * go stale.
 */
export const listOpenPeaks = () => PROFESSIONAL_PEAK_IDS.filter(peak => PeakUnlockService.isUnlocked(peak));

export const SECT_MOVES: readonly Move[] = [
  {
    name: 'open a peak',
    timesPerYear: 2,
    play: random =>
      withOneOf(
        random,
        PROFESSIONAL_PEAK_IDS.filter(peak => !PeakUnlockService.isUnlocked(peak)),
        peak => PeakUnlockService.tryUnlockPeak(peak).ok,
      ),
  },
  {
    name: 'upgrade a workshop',
    timesPerYear: 2,
    play: random =>
      withOneOf(
        random,
        listOpenPeaks().flatMap(getProfessionalPeakBuildingIds),
        id => BuildingRepository.startUpgrade(id).ok,
      ),
  },
  {
    name: 'upgrade a plot',
    timesPerYear: 4,
    // The keys of the level list are the plot numbers, which the upgrade takes.
    play: random =>
      withOneOf(
        random,
        [...BuildingRepository.getFarmlandPlotLevels().keys()],
        plot => BuildingRepository.upgradeFarmlandPlot(plot).ok,
      ),
  },
  {
    name: 'upgrade all plots',
    timesPerYear: 0.5,
    play: () => BuildingRepository.upgradeAllFarmlandPlotsOneLevel().ok,
  },
];
