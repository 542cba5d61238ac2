/*
 * Checks the sect's own state: its wallet, level and peaks, buildings, farmland and the income
 * from its territory. The sect level is the common measure, since it limits the open peaks and the
 * levels of buildings, while the farmland building in turn limits its plots. The income check
 * depends on whether the world's map cells are loaded.
 */
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { getBuildingLevelConfig, getFarmlandPlotLevelCap } from '../../../src/sect/buildings/BuildingCatalog';
import {
  createInitialUnlockedPeaks,
  getEarnedPeakExpansionCount,
} from '../../../src/sect/peaks/PeakUnlockRules';
import { SECT_LEVEL_BUILDING_IDS } from '../../../src/sect/SectAdvancementTable';
import { getProfessionalBuildingLevelCap, MAX_SECT_LEVEL } from '../../../src/sect/SectLevelConfig';
import { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';
import { type Invariant, isWhole, requireAll, requireUnique } from '../Invariant';

export const SECT_INVARIANTS: readonly Invariant[] = [
  {
    name: 'wallet',
    check: ({ economy }) =>
      requireAll(economy, {
        'spirit stones are a whole number, not negative': isWhole(economy.lingShi),
        'prestige is a whole number, not negative': isWhole(economy.shengWang),
      }),
  },
  {
    name: 'sect level and peaks',
    *check({ sect, setup }) {
      const allowedPeaks =
        createInitialUnlockedPeaks(setup.pursuit).length + getEarnedPeakExpansionCount(sect.level);
      // The rule on the number of peaks below uses the length of this list, so a peak listed twice
      // would use up two places.
      yield* requireUnique(sect.unlockedPeaks, 'peak', peak => peak);
      yield* requireAll(sect, {
        'a valid level': isWhole(sect.level, 1, MAX_SECT_LEVEL),
        'no more open peaks than the level allows': sect.unlockedPeaks.length <= allowedPeaks,
      });
      for (const member of DiscipleRepository.listLiving()) {
        // Living members alone are held to this, so the peak of someone who has died or left does
        // not matter.
        yield* requireAll(member, {
          // The main hall can appoint the master of a peak before it is opened.
          'the member lives on an open peak':
            member.identity === 'peak_master' || sect.unlockedPeaks.includes(member.peak),
        });
      }
    },
  },
  {
    name: 'buildings',
    *check({ buildings, sect }) {
      for (const [id, level] of Object.entries(buildings.levels)) {
        const upgrade = buildings.upgrades[id];
        // Buildings in SECT_LEVEL_BUILDING_IDS move in step with the sect: at sect level 3, one at
        // level 2 fails as much as one at level 4. Others may stay behind and have just an upper
        // limit. A level that the catalog does not know gives undefined and fails.
        yield* requireAll(
          { id, level, upgrade },
          {
            'the building has this level': getBuildingLevelConfig(id, level)?.level === level,
            'the level fits the sect level': SECT_LEVEL_BUILDING_IDS.includes(id)
              ? level === sect.level
              : level <= getProfessionalBuildingLevelCap(sect.level),
            'an upgrade leads to the next level': !upgrade || upgrade.targetLevel === level + 1,
            'an upgrade ends after it starts': !upgrade || upgrade.completesAtMonth > upgrade.startedAtMonth,
          },
        );
      }
    },
  },
  {
    name: 'farmland',
    // A save without plot levels or a plot count passes as zero plots, since both sides then count
    // 0. With 3 plots there must be exactly 3 levels, each from 1 up to the cap that the farmland
    // building's level sets.
    check: ({ buildings: { levels, plots, farmlandPlotLevels = [] } }) =>
      requireAll(
        { plots, farmlandPlotLevels },
        {
          'every plot has a level': farmlandPlotLevels.length === (plots?.lingtian ?? 0),
          'no plot is above the cap': farmlandPlotLevels.every(level =>
            isWhole(level, 1, getFarmlandPlotLevelCap(levels.lingtian)),
          ),
        },
      ),
  },
  {
    name: 'territory income',
    *check({ world }) {
      // Without loaded cells months may still be owed, so there is nothing to check yet.
      if (!WorldMapCellData.shared) return;
      const { territoryIncomeOwedMonths, territoryRareMaterials } = world;
      // Once the cells are loaded the field for owed months must be gone, so even a stored 0
      // fails. For the rare materials, a missing record and an empty queue both pass.
      yield* requireAll(
        { territoryIncomeOwedMonths, territoryRareMaterials },
        {
          'no months are owed while the cells are loaded': territoryIncomeOwedMonths === undefined,
          'all queued months are rolled': !territoryRareMaterials?.pending.length,
        },
      );
    },
  },
];
