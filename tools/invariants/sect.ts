/*
 * Checks the sect's wallet, its level and open peaks, and its buildings against the rules and
 * catalogs of the game. The checks read the save that is handed to them, and the peak check also
 * walks the living members.
 */
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { getBuildingLevelConfig } from '../../src/sect/buildings/BuildingCatalog';
import {
  createInitialUnlockedPeaks,
  getEarnedPeakExpansionCount,
} from '../../src/sect/peaks/PeakUnlockRules';
import { MAX_SECT_LEVEL } from '../../src/sect/SectLevelConfig';
import { type Invariant, isWhole, requireAll, requireUnique } from './Invariant';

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
      // The allowance is the peaks open at the start for this pursuit plus those earned by level,
      // so 1 initial and 2 earned peaks allow at most 3.
      const allowedPeaks =
        createInitialUnlockedPeaks(setup.pursuit).length + getEarnedPeakExpansionCount(sect.level);
      yield* requireUnique(sect.unlockedPeaks, 'peak', peak => peak);
      yield* requireAll(sect, {
        'a valid level': isWhole(sect.level, 1, MAX_SECT_LEVEL),
        'no more open peaks than the level allows': sect.unlockedPeaks.length <= allowedPeaks,
      });
      for (const member of DiscipleRepository.listLiving()) {
        yield* requireAll(member, {
          'the member lives on an open peak': sect.unlockedPeaks.includes(member.peak),
        });
      }
    },
  },
  {
    name: 'buildings',
    *check({ buildings }) {
      for (const [id, level] of Object.entries(buildings.levels)) {
        // A building without an entry here has no upgrade running, and the two upgrade rules then
        // pass.
        const upgrade = buildings.upgrades[id];
        // The id, level and upgrade are joined into one record, so that a report shows them
        // together. A building at level 2 may have an upgrade to 3, but not to 4.
        yield* requireAll(
          { id, level, upgrade },
          {
            'the building has this level': getBuildingLevelConfig(id, level)?.level === level,
            'an upgrade leads to the next level': !upgrade || upgrade.targetLevel === level + 1,
            'an upgrade ends after it starts': !upgrade || upgrade.completesAtMonth > upgrade.startedAtMonth,
          },
        );
      }
    },
  },
];
