/*
 * Exercises the building repository together with the economy, against a fresh save for each test.
 * Tests prepare the save through a shared helper, act through the repository, and then check
 * results, balances or the save object itself. Many expected values follow from the building
 * catalog, so a change to its costs, plots or caps shows up here too.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { loadNewSave } from '../../testing';
import { EconomyRepository } from '../economy/EconomyRepository';
import { BuildingRepository } from './BuildingRepository';

/**
 * Returns the save that the repositories work on, so tests can damage it or inspect it directly.
 */
function startWith(lingShi: number, sectLevel = 1, month = 0) {
  const save = loadNewSave({ month: month });
  save.economy = { lingShi, shengWang: 0 };
  save.sect.level = sectLevel;
  return save;
}

beforeEach(() => void startWith(0));

describe('buildings', () => {
  it('refuse an upgrade with its reason, and then cost nothing', () => {
    // One short of the 50,000 that the first workshop upgrade costs; the single ling shi added
    // later makes it affordable.
    startWith(49_999, 5);
    const reasonOf = (id: string) => {
      const result = BuildingRepository.startUpgrade(id);
      return result.ok ? null : result.reason;
    };
    expect(reasonOf('mainHall')).toBe('主峰建筑随宗门升阶自动提升，无需单独升级');
    expect(reasonOf('wuPeakHall')).toBe('峰主殿随宗门升阶自动提升，无需单独升级');
    expect(reasonOf('herbGarden')).toBe('灵石不足，升级需要50,000灵石');
    EconomyRepository.addLingShi(1);
    expect(reasonOf('herbGarden')).toBeNull();
    // The balance is 0 by now, so this also shows that a running upgrade is reported ahead of
    // missing ling shi.
    expect(reasonOf('herbGarden')).toBe('建筑正在升级中');
    expect(EconomyRepository.getLingShi()).toBe(0);
    // Level 4 is the highest a workshop may have at sect level 5. The next level is refused both
    // as an upgrade and when set directly.
    BuildingRepository.setLevel('formationHall', 4);
    expect(reasonOf('formationHall')).toBe('宗门达到7阶后，建筑才可升至5级');
    expect(BuildingRepository.setLevel('formationHall', 5)).toBe(false);
    expect(BuildingRepository.getUpgradeGateReason('formationHall', 7)).toBe('建筑已达最高等级');
  });

  it('gain a level when the upgrade is due', () => {
    // Starting in month 100, the three months of the upgrade to level 2 end in month 103.
    const save = startWith(50_000, 3, 100);
    const rises: unknown[] = [];
    const stop = BuildingRepository.onLevelChanged(change => rises.push(change));
    expect(BuildingRepository.startUpgrade('herbGarden')).toMatchObject({ value: { completesAtMonth: 103 } });
    expect(BuildingRepository.resolveCompletedUpgrade('herbGarden', 102)).toBeNull();
    expect(BuildingRepository.resolveCompletedUpgrade('herbGarden', 103)).toBe(2);
    // Resolving removes the upgrade, so a later call finds nothing and no second rise is
    // announced.
    expect(BuildingRepository.resolveCompletedUpgrade('herbGarden', 104)).toBeNull();
    expect(rises).toEqual([{ id: 'herbGarden', previousLevel: 1, level: 2 }]);
    expect(save.buildings).toMatchObject({ upgrades: {}, levels: { herbGarden: 2 } });
    stop();
  });

  it('are repaired when loaded from a damaged save', () => {
    const save = startWith(0, 4);
    // Mixes levels above the cap, fractions, text, a target below the current level and an upgrade
    // on a building that takes none.
    save.buildings = {
      levels: { alchemyRoom: 6, jusuo: 3.9, lingtian: 'many', trainingGround: 2, danPeakHall: 1 },
      upgrades: {
        alchemyRoom: { targetLevel: 3, startedAtMonth: 1, completesAtMonth: 2 },
        trainingGround: { targetLevel: 1, startedAtMonth: 1, completesAtMonth: 2 },
        refiningRoom: { targetLevel: 2.5, startedAtMonth: -4, completesAtMonth: 9.5 },
        mainHall: { targetLevel: 2, startedAtMonth: 1, completesAtMonth: 2 },
      },
      plots: { lingtian: 0 },
      farmlandPlotLevels: [99, 'x'],
      farmlandYieldBoostUntilMonth: -1,
    } as never;
    BuildingRepository.ensureInitialized();
    const state = save.buildings;
    // Sect level 4 caps the alchemy room at 4 and lifts the hall from 1 to 4. The unreadable
    // farmland level becomes 1, and a building absent from the save starts at 1.
    expect(state.levels).toMatchObject({ alchemyRoom: 4, jusuo: 3, lingtian: 1, danPeakHall: 4, shanmen: 1 });
    // One upgrade survives, with its target and months made whole and the negative start raised to
    // 0.
    expect(state.upgrades).toEqual({
      refiningRoom: { targetLevel: 2, startedAtMonth: 0, completesAtMonth: 9 },
    });
    // Farmland level 1 brings 3 plots and a plot cap of 3, so 99 shrinks to 3 and the other two
    // plots start at 1.
    expect(state).toMatchObject({ plots: { lingtian: 3 }, farmlandPlotLevels: [3, 1, 1] });
    expect(state).not.toHaveProperty('farmlandYieldBoostUntilMonth');
  });
});

describe('farmland', () => {
  it('keeps the plots won beyond those of its level', () => {
    startWith(0);
    BuildingRepository.setLevel('lingtian', 3);
    // Level 3 comes with 5 plots, and 2 more make 7.
    expect(BuildingRepository.addPlots('lingtian', 2)).toBe(7);
    expect(BuildingRepository.setLevel('lingtian', 4)).toBe(true);
    // Level 4 comes with 6 plots, and the 2 extra ones are kept on top.
    expect(BuildingRepository.getPlots('lingtian')).toBe(8);
    expect(BuildingRepository.getFarmlandPlotLevels()).toEqual(Array(8).fill(1));
    expect(BuildingRepository.getFarmlandPlotLevelCap()).toBe(12);
    expect(BuildingRepository.addPlots('jusuo', 1)).toBeNull();
    // Less than one whole plot is refused, not rounded up.
    expect(BuildingRepository.addPlots('lingtian', 0.5)).toBeNull();
  });

  it('raises only the plots below the cap, all of them or none', () => {
    // One short of the 4,500 that the last two plot upgrades cost together.
    startWith(1500 + 3000 - 1);
    // Mimics a panel that shows the plots beside the balance.
    const stopReading = EconomyRepository.onChanged(() => BuildingRepository.getFarmlandPlotLevels());
    // Raises the first plot twice and the second once. Each round adds enough to pay and then
    // spends the balance back down to 4,499.
    for (const index of [0, 0, 1]) {
      EconomyRepository.addLingShi(10_000);
      expect(BuildingRepository.upgradeFarmlandPlot(index).ok).toBe(true);
      EconomyRepository.spendLingShi(EconomyRepository.getLingShi() - 4499);
    }
    expect(BuildingRepository.getFarmlandPlotLevels()).toEqual([3, 2, 1]);
    // Plot levels 3, 2 and 1 yield 450 + 300 + 150 = 900.
    expect(BuildingRepository.getFarmlandBaseMonthlyIncome()).toBe(900);
    expect(BuildingRepository.upgradeFarmlandPlot(0)).toMatchObject({
      reason: '当前灵田建筑仅支持单块田升至3级',
    });
    for (const index of [-1, 3, Number.NaN]) {
      expect(BuildingRepository.upgradeFarmlandPlot(index)).toMatchObject({ reason: '该灵田不存在' });
    }
    expect(BuildingRepository.upgradeAllFarmlandPlotsOneLevel()).toMatchObject({
      reason: '灵石不足，一键升级需要4,500灵石',
    });
    EconomyRepository.addLingShi(1);
    // The first plot already stands at the cap of 3, so it is left out of both the count and the
    // cost.
    expect(BuildingRepository.upgradeAllFarmlandPlotsOneLevel()).toMatchObject({
      value: { upgradedCount: 2, lingShiCost: 4500 },
    });
    expect(BuildingRepository.getFarmlandPlotLevels()).toEqual([3, 3, 2]);
    expect(EconomyRepository.getLingShi()).toBe(0);
    stopReading();
  });

  it('is boosted for a hundred years, not longer by asking twice', () => {
    // A hundred years are 1,200 months, so a boost begun in month 500 ends at 1700.
    expect(BuildingRepository.activateFarmlandYieldBoost(500)).toBe(1700);
    expect(BuildingRepository.activateFarmlandYieldBoost(600)).toBe(1700);
    // Half as much again, rounded down: 101 × 1.5 = 151.5 gives 151 in the last boosted month.
    expect(BuildingRepository.applyFarmlandYieldBoost(101, 1699)).toBe(151);
    // The end month itself is no longer boosted, but the amount is still rounded down.
    expect(BuildingRepository.applyFarmlandYieldBoost(101.9, 1700)).toBe(101);
    // Once the old boost has run out, a new one counts from the current month.
    expect(BuildingRepository.activateFarmlandYieldBoost(1700)).toBe(2900);
  });
});
