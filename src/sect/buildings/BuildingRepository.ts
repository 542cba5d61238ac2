/*
 * Keeps the building part of the save: levels, timed upgrades, plot counts, plot levels and the
 * farmland's yield boost. Changes are made on the live object `buildingSection.state` and then
 * committed. Paid actions run their checks first, take the lingshi as the last check and only then
 * write, so a refusal changes nothing here. A timed upgrade passes from `startUpgrade` through
 * `resolveCompletedUpgrade` to `setLevel`, which also grants plots and tells the level listeners.
 * Plot levels are read through `readPlotLevels`, which fits the stored list to the present plot
 * count and cap.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { formatNumber } from '../../base/formatNumber';
import { ListenerSet } from '../../base/ListenerSet';
import { toWholeNumber } from '../../base/rounding';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { EconomyRepository } from '../economy/EconomyRepository';
import {
  getProfessionalBuildingLevelCap,
  getRequiredSectLevelForProfessionalBuildingLevel,
} from '../SectLevelConfig';
import {
  type BuildingLevelConfig,
  getBuildingLevelConfig,
  getFarmlandPlotLevelCap,
  getFarmlandPlotMonthlyYield,
  getProfessionalPeakForBuilding,
  isProfessionalPeakHall,
} from './BuildingCatalog';
import {
  type BuildingsState,
  type BuildingUpgrade,
  buildingSection,
  syncPlotLevels,
} from './BuildingSection';

export const FARMLAND_YIELD_BOOST_DURATION_MONTHS = 1200;
export const FARMLAND_YIELD_BOOST_PERCENT = 50;

/**
 * `normalizeBuildings` reads the farmland's level and plot count under this same key, so the two
 * must agree.
 */
const FARMLAND = 'lingtian';
/** A plot's upgrade price, in months of its yield. */
const PLOT_UPGRADE_PRICE_MONTHS = 10;

/**
 * Sent after the commit, so `getLevel` already returns `level` by then. A change can span several
 * levels, because `setLevel` goes straight to its target.
 */
export interface BuildingLevelChange {
  id: string;
  previousLevel: number;
  level: number;
}

/**
 * `completesAtMonth` is a point on the game's month count, not a duration.
 */
export type BuildingUpgradeResult = ActionResult<{ targetLevel: number; completesAtMonth: number }>;

/**
 * `monthlyYield` is the plot's yield at its new level, without the boost.
 */
export type PlotUpgradeResult = ActionResult<{
  plotIndex: number;
  previousLevel: number;
  level: number;
  monthlyYield: number;
  lingShiCost: number;
}>;

export type AllPlotsUpgradeResult = ActionResult<{
  upgradedCount: number;
  levelCap: number;
  lingShiCost: number;
}>;

/** The sect's building levels, running upgrades and farmland plots. */
export class BuildingRepository {
  /**
   * Separate from the section's own listeners: a rise in level reaches those through the commit
   * and these afterwards.
   */
  private static readonly levelListeners = new ListenerSet<BuildingLevelChange>('BuildingRepository');

  static ensureInitialized(): void {
    buildingSection.load();
  }

  /** The listener is called after every committed change. */
  static onChanged(listener: () => void): () => void {
    return buildingSection.onChanged(listener);
  }

  /** The listener is called only when a level rises. */
  static onLevelChanged(listener: (change: BuildingLevelChange) => void): () => void {
    return BuildingRepository.levelListeners.add(listener);
  }

  // Levels

  static getLevel(buildingId: string): number {
    // A missing entry counts as level 1, even for an unknown id. Whether a building exists is
    // decided by its level config, not by this number.
    return buildingSection.state.levels[buildingId] ?? 1;
  }

  static getLevelConfig(buildingId: string): BuildingLevelConfig | null {
    return getBuildingLevelConfig(buildingId, BuildingRepository.getLevel(buildingId));
  }

  /** Refuses a level above the building's maximum or, for a workshop, above the cap set by the sect level. */
  static setLevel(buildingId: string, level: number): boolean {
    const { state } = buildingSection;
    // The catalogue is the judge of the level: null refuses it, and `target.level` is what gets
    // stored.
    const target = getBuildingLevelConfig(buildingId, level);
    if (!target || BuildingRepository.isBeyondSectLevel(buildingId, target.level)) return false;
    const previousLevel = BuildingRepository.getLevel(buildingId);
    // Success without a commit or an event. It lets `resolveCompletedUpgrade` clear an upgrade
    // whose target has already been reached.
    if (previousLevel === target.level) return true;
    // Must come before `storePlots`, which refits the farmland's plot levels to the cap of the
    // level stored here.
    state.levels[buildingId] = target.level;
    if (target.initialPlots !== undefined) {
      // If the old level had no plots of its own, the new base is used for both, so nothing is
      // granted on top of it.
      const previousPlots =
        getBuildingLevelConfig(buildingId, previousLevel)?.initialPlots ?? target.initialPlots;
      // With a base of 4 rising to 6 and 7 plots held, 2 are granted and 9 stored. With nothing
      // stored, the count starts from the old base: 4 + 2 = 6. If the base falls from 6 to 4, the
      // grant is 0 and the 7 plots stay.
      const plots = Math.max(Math.floor(state.plots?.[buildingId] ?? 0), previousPlots);
      // Keep plots gained from other sources, and never remove any.
      const granted = Math.max(0, target.initialPlots - previousPlots);
      BuildingRepository.storePlots(state, buildingId, Math.max(plots + granted, target.initialPlots));
    }
    buildingSection.commit();
    // A drop in level is committed too, but sends no level event.
    if (target.level > previousLevel) {
      BuildingRepository.levelListeners.notify({ id: buildingId, previousLevel, level: target.level });
    }
    return true;
  }

  /** Why a building can't be upgraded to a level on its own; null when it can. */
  static getUpgradeGateReason(buildingId: string, targetLevel: number): string | null {
    buildingSection.load();
    const target = getBuildingLevelConfig(buildingId, targetLevel);
    // A building outside the professional peaks rises with the sect. The look at level 1 lets an
    // id without any config pass on to the answer for a missing target.
    if (getBuildingLevelConfig(buildingId, 1) && !getProfessionalPeakForBuilding(buildingId)) {
      return '主峰建筑随宗门升阶自动提升，无需单独升级';
    }
    // Needed before the sect level check: `isBeyondSectLevel` is false for halls, so they would
    // otherwise come out as upgradable.
    if (isProfessionalPeakHall(buildingId)) return '峰主殿随宗门升阶自动提升，无需单独升级';
    if (!target) return '建筑已达最高等级';
    if (!BuildingRepository.isBeyondSectLevel(buildingId, target.level)) return null;
    // Null means that no sect level permits this building level, which is the same to the player
    // as the maximum.
    const sectLevel = getRequiredSectLevelForProfessionalBuildingLevel(target.level);
    return sectLevel === null
      ? '建筑已达最高等级'
      : `宗门达到${sectLevel}阶后，建筑才可升至${target.level}级`;
  }

  // Timed upgrades of the workshops

  static getUpgradeProgress(buildingId: string): BuildingUpgrade | null {
    // An upgrade that is due stays here until `resolveCompletedUpgrade` has applied it.
    return buildingSection.state.upgrades[buildingId] ?? null;
  }

  static startUpgrade(buildingId: string): BuildingUpgradeResult {
    const { state } = buildingSection;
    // One upgrade at a time per building, and always to the level just above the current one.
    if (state.upgrades[buildingId]) return refuse('建筑正在升级中');
    const targetLevel = BuildingRepository.getLevel(buildingId) + 1;
    const gateReason = BuildingRepository.getUpgradeGateReason(buildingId, targetLevel);
    if (gateReason) return refuse(gateReason);
    const target = getBuildingLevelConfig(buildingId, targetLevel);
    if (!target) return refuse('建筑已达最高等级');
    const price = target.upgradeLingShiCost ?? 0;
    // The only check with a side effect. Once it passes, the lingshi is gone, so no refusal may
    // follow it.
    if (!EconomyRepository.spendLingShi(price)) return refuse(`灵石不足，升级需要${formatNumber(price)}灵石`);
    const startedAtMonth = GameTimeService.totalMonths;
    // Without a configured duration it takes one month. Started in month 30 with 6 months to run,
    // it is due in month 36.
    const completesAtMonth = startedAtMonth + (target.upgradeMonths ?? 1);
    state.upgrades[buildingId] = { targetLevel, startedAtMonth, completesAtMonth };
    buildingSection.commit();
    return succeed({ targetLevel, completesAtMonth });
  }

  /** Completes a due upgrade and returns the new level. The workshop's service calls it every month. */
  static resolveCompletedUpgrade(buildingId: string, month = GameTimeService.totalMonths): number | null {
    const { state } = buildingSection;
    const upgrade = state.upgrades[buildingId];
    // Due in the completion month itself and in any later one, so a skipped month only delays the
    // result.
    if (!upgrade || upgrade.completesAtMonth > month) return null;
    // If the level is refused, for example by the sect's cap, the upgrade stays stored and the
    // next call tries again.
    if (!BuildingRepository.setLevel(buildingId, upgrade.targetLevel)) return null;
    delete state.upgrades[buildingId];
    buildingSection.commit();
    return upgrade.targetLevel;
  }

  // Plots

  static getPlots(buildingId: string): number {
    // At least the base of the current level, and 1 for a building without plots. A stored 3.7
    // with a base of 4 gives 4.
    const stored = buildingSection.state.plots?.[buildingId] ?? 0;
    return Math.max(Math.floor(stored), BuildingRepository.getLevelConfig(buildingId)?.initialPlots ?? 1);
  }

  /** Returns the new plot count; null for a building without plots or a count that adds none. */
  static addPlots(buildingId: string, count: number): number | null {
    const { state } = buildingSection;
    const added = Math.floor(count);
    // Written as a negation so that NaN is refused as well. A count of 0.9 has become 0 by now and
    // is refused too.
    if (!(added > 0) || BuildingRepository.getLevelConfig(buildingId)?.initialPlots === undefined)
      return null;
    const plots = BuildingRepository.getPlots(buildingId) + added;
    BuildingRepository.storePlots(state, buildingId, plots);
    buildingSection.commit();
    return plots;
  }

  static getFarmlandPlotLevelCap(): number {
    return getFarmlandPlotLevelCap(BuildingRepository.getLevel(FARMLAND));
  }

  static getFarmlandPlotLevels(): number[] {
    // A copy, so that a caller can't change the live list.
    return [...BuildingRepository.readPlotLevels()];
  }

  /** The price of raising a plot from this level. */
  static getFarmlandPlotUpgradeLingShiCost(plotLevel: number): number {
    // Based on the level the plot leaves, not on the gain: a plot that yields 30 a month costs 300
    // to raise.
    return PLOT_UPGRADE_PRICE_MONTHS * getFarmlandPlotMonthlyYield(plotLevel);
  }

  static upgradeFarmlandPlot(plotIndex: number): PlotUpgradeResult {
    const index = Math.floor(plotIndex);
    const previousLevel = BuildingRepository.readPlotLevels()[index];
    // Covers a negative index, one past the end and NaN, since none of them finds an entry.
    if (previousLevel === undefined) return refuse('该灵田不存在');
    const levelCap = BuildingRepository.getFarmlandPlotLevelCap();
    if (previousLevel >= levelCap) return refuse(`当前灵田建筑仅支持单块田升至${levelCap}级`);
    const lingShiCost = BuildingRepository.getFarmlandPlotUpgradeLingShiCost(previousLevel);
    if (!EconomyRepository.spendLingShi(lingShiCost))
      return refuse(`灵石不足，升级需要${formatNumber(lingShiCost)}灵石`);
    const level = previousLevel + 1;
    // Read the list again: a listener of the payment may have read the plots, which replaces the array.
    BuildingRepository.readPlotLevels()[index] = level;
    buildingSection.commit();
    const monthlyYield = getFarmlandPlotMonthlyYield(level);
    return succeed({ plotIndex: index, previousLevel, level, monthlyYield, lingShiCost });
  }

  /** The cost of raising every plot below the cap by one level. */
  static getFarmlandOneClickUpgradeQuote(): {
    upgradeableCount: number;
    lingShiCost: number;
    levelCap: number;
  } {
    // `upgradeAllFarmlandPlotsOneLevel` charges this same sum. With cap 3, levels 1, 3 and 2, and
    // yields of 10 and 20 for levels 1 and 2, two plots cost 100 + 200 = 300.
    const levelCap = BuildingRepository.getFarmlandPlotLevelCap();
    const upgradeable = BuildingRepository.readPlotLevels().filter(level => level < levelCap);
    const lingShiCost = upgradeable.reduce(
      (sum, level) => sum + BuildingRepository.getFarmlandPlotUpgradeLingShiCost(level),
      0,
    );
    return { upgradeableCount: upgradeable.length, lingShiCost, levelCap };
  }

  /** All or nothing. */
  static upgradeAllFarmlandPlotsOneLevel(): AllPlotsUpgradeResult {
    const { upgradeableCount, lingShiCost, levelCap } = BuildingRepository.getFarmlandOneClickUpgradeQuote();
    if (upgradeableCount === 0) return refuse(`全部灵田均已达到${levelCap}级`);
    if (!EconomyRepository.spendLingShi(lingShiCost)) {
      return refuse(`灵石不足，一键升级需要${formatNumber(lingShiCost)}灵石`);
    }
    const levels = BuildingRepository.readPlotLevels();
    levels.forEach((level, index) => {
      // The minimum leaves plots at the cap alone: with cap 3, levels 1, 3 and 2 become 2, 3 and
      // 3.
      levels[index] = Math.min(levelCap, level + 1);
    });
    buildingSection.commit();
    return succeed({ upgradedCount: upgradeableCount, levelCap, lingShiCost });
  }

  // Income

  /** The total yield of all plots at their levels, before bonuses. */
  static getFarmlandBaseMonthlyIncome(): number {
    return BuildingRepository.readPlotLevels().reduce(
      (sum, level) => sum + getFarmlandPlotMonthlyYield(level),
      0,
    );
  }

  static getFarmlandYieldBoostUntilMonth(): number | null {
    const until = buildingSection.state.farmlandYieldBoostUntilMonth ?? 0;
    // The month stays stored after the boost has ended, so a value here doesn't mean that one is
    // running.
    return until > 0 ? until : null;
  }

  static getFarmlandYieldBoostRemainingMonths(month = GameTimeService.totalMonths): number {
    // The end month itself is no longer boosted: with an end at 1230, month 1229 has 1 month left
    // and month 1230 has 0.
    return Math.max(0, (BuildingRepository.getFarmlandYieldBoostUntilMonth() ?? 0) - toWholeNumber(month));
  }

  static applyFarmlandYieldBoost(amount: number, month = GameTimeService.totalMonths): number {
    const isBoosted = BuildingRepository.getFarmlandYieldBoostRemainingMonths(month) > 0;
    const percent = 100 + (isBoosted ? FARMLAND_YIELD_BOOST_PERCENT : 0);
    // Multiplies before it divides and rounds down once: 33 becomes 49 with the boost. A negative
    // amount gives 0.
    return Math.floor((Math.max(0, amount) * percent) / 100);
  }

  /** Returns the month in which the boost ends. A running boost is not extended. */
  static activateFarmlandYieldBoost(month = GameTimeService.totalMonths): number {
    const { state } = buildingSection;
    const running = BuildingRepository.getFarmlandYieldBoostUntilMonth();
    // Begun in month 30, a boost ends in 1230. A call in month 1229 returns 1230 again, while one
    // in month 1230 starts a new boost until 2430.
    if (running !== null && running > toWholeNumber(month)) return running;
    const until = toWholeNumber(month) + FARMLAND_YIELD_BOOST_DURATION_MONTHS;
    state.farmlandYieldBoostUntilMonth = until;
    buildingSection.commit();
    return until;
  }

  private static isBeyondSectLevel(buildingId: string, level: number): boolean {
    // The cap is for the peaks' workshops. Halls and main peak buildings pass here, because they
    // follow the sect's level.
    if (!getProfessionalPeakForBuilding(buildingId) || isProfessionalPeakHall(buildingId)) return false;
    return level > getProfessionalBuildingLevelCap(getCurrentSave()?.sect?.level);
  }

  /** The live list, with one entry per plot and no level above the cap. */
  private static readPlotLevels(): number[] {
    const { state } = buildingSection;
    const levels = syncPlotLevels(
      state.farmlandPlotLevels,
      BuildingRepository.getPlots(FARMLAND),
      BuildingRepository.getFarmlandPlotLevelCap(),
    );
    // The array is new on each call and replaces the stored one, so writes to an array from an
    // earlier call are lost. Added plots start at the lowest level. Nothing is committed here: a
    // caller that changes the list has to do it.
    state.farmlandPlotLevels = levels;
    return levels;
  }

  private static storePlots(state: BuildingsState, buildingId: string, plots: number): void {
    state.plots = { ...state.plots, [buildingId]: plots };
    // Gives added plots their levels at once, so that the caller's commit covers both the count
    // and the list.
    if (buildingId === FARMLAND) BuildingRepository.readPlotLevels();
  }
}
