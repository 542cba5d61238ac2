/*
 * Builds the farmland panel from repository state and redraws it whenever that state changes. A
 * tap changes a repository or an ad offer and leaves the drawing to the subscriptions, so no
 * action here touches a node. Both ad buttons and the progress line read the daily status held by
 * `plotAd`, which therefore has to be reloaded after either ad. Plot levels are read once per
 * build and passed to the title and the list, so the two agree on the number of plots.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { Assets, type GameNode } from '../../../engine';
import { RewardedAdOffer } from '../../../shell/ads/RewardedAdOffer';
import { getRewardIcon, rewardedAdProgress } from '../../../shell/ads/rewardedAdPieces';
import {
  button,
  column,
  formatNumber,
  grow,
  LEVEL_BADGE_PATH,
  PanelView,
  picture,
  row,
  summaryStrip,
  text,
  windowedList,
} from '../../../ui';
import { BuildingRepository } from '../../buildings/BuildingRepository';
import { EconomyRepository } from '../../economy/EconomyRepository';
import { ResourceProductionService } from '../../economy/ResourceProductionService';
import { SectStewardService } from '../../SectStewardService';
import { FARMLAND_STEWARD_BONUS_PERCENT } from '../../SectStewardTable';
import { buildingPage } from '../buildingPage';
import { stewardCard } from '../stewardCard';
import { adPlotButton, yieldBoostButton } from './farmlandAds';
import { FIELD_TILE, PLOT_CARD_HEIGHT, plotCard } from './plotCard';

const RICE_ICON = 'textures/lingtian/jingsuidao';
const CAPTION_HEIGHT = 44;

/**
 * Raises the upgradeable plots by one level each, or none of them if the stones fall short of the
 * whole price. A refusal has already been shown when `succeededOrToast` returns false.
 */
function upgradeAllPlots(): void {
  const result = BuildingRepository.upgradeAllFarmlandPlotsOneLevel();
  if (!succeededOrToast(result)) return;
  const { lingShiCost, upgradedCount } = result.value;
  ToastCenter.show(`消耗${formatNumber(lingShiCost)}灵石，${upgradedCount}块灵田各提升1级`, true);
}

/**
 * Office and talent percentages are added together: 10 for the office and a talent of 5 would read
 * +15%, with both sources named. With no steward the text promises the office bonus alone, since
 * the talent depends on who is appointed.
 */
function describeStewardBonus(): string {
  const steward = SectStewardService.getSteward('farmland');
  const office = FARMLAND_STEWARD_BONUS_PERCENT;
  if (!steward) return `任命后晶穗收成 +${office}%`;
  const talent = SectStewardService.getFarmlandTalentYieldBonusPercent(steward);
  const sources = talent > 0 ? `岗位 +${office}%，灵植妙法 +${talent}%` : '岗位加成';
  return `晶穗收成 +${office + talent}%（${sources}）`;
}

/** The farmland: its plots and their upgrades, the two daily rewards, the monthly total and the steward. */
export class FarmlandPanelView extends PanelView {
  /**
   * Holds the daily status that the whole panel displays.
   */
  private readonly plotAd = new RewardedAdOffer('farmland_plot', this.requestRefresh);
  /**
   * A change in this offer reloads the other one, because an ad watched for the boost also moves
   * the shared daily ad count shown from `plotAd.status`.
   */
  private readonly boostAd = new RewardedAdOffer('farmland_yield_boost', () => void this.plotAd.reload());

  /**
   * The daily counts may have moved on while the panel was covered, for instance past midnight.
   */
  override onShownAgain(): void {
    void this.plotAd.reload();
  }

  protected override async load(): Promise<void> {
    const pictures = [LEVEL_BADGE_PATH, FIELD_TILE, RICE_ICON, getRewardIcon()];
    // The status and the pictures load side by side. The arrow around `loadFrame` keeps the index
    // that `map` also passes from reaching it as a second argument.
    await Promise.all([this.plotAd.reload(), ...pictures.map(path => Assets.loadFrame(path))]);
  }

  /**
   * Stones decide which buttons are enabled, the steward changes the total, and a passing month
   * shortens the boost, so each of these has to redraw the panel.
   */
  protected override subscribe(): void {
    this.watch(
      BuildingRepository.onChanged(this.requestRefresh),
      EconomyRepository.onChanged(this.requestRefresh),
      SectStewardService.onChanged(this.requestRefresh),
      GameTimeService.onMonthPassed(this.requestRefresh, { label: 'FarmlandPanelView', phase: 'ui' }),
    );
  }

  protected override build(): void {
    // One snapshot serves the title and the list for the whole build.
    const levels = BuildingRepository.getFarmlandPlotLevels();
    buildingPage(this.node, 'lingtian', slot => this.buildTitle(slot, levels.length), [
      slot => this.buildAds(slot),
      grow(slot => this.buildPlots(slot, levels)),
      slot => summaryStrip(slot, [`月总产出 ${ResourceProductionService.getMonthlyFarmlandIncome()} 灵石`]),
      slot => stewardCard(slot, this.node, 'farmland', describeStewardBonus()),
    ]);
  }

  private buildTitle(parent: GameNode, plotCount: number): void {
    // The quote covers one level for each plot below the cap: three plots at level 1 give a count
    // of 3 and a price of 4,500.
    const { upgradeableCount, lingShiCost } = BuildingRepository.getFarmlandOneClickUpgradeQuote();
    // Separates "nothing left to raise" from "too expensive": the first changes the caption and
    // drops the price, the second keeps both and just disables the button.
    const canRise = upgradeableCount > 0;
    row(parent, { gap: 10 }, [
      slot => picture(slot, RICE_ICON, { width: 68, height: 68 }),
      grow(slot => text(slot, `灵田 · ${plotCount} 块`, { style: 'heading' })),
      slot =>
        button(slot, canRise ? `一键升级 · ${upgradeableCount}块` : '已全部满级', upgradeAllPlots, {
          name: 'UpgradeAllPlots',
          width: 330,
          height: 96,
          size: 30,
          note: canRise ? `消耗 ${formatNumber(lingShiCost)} 灵石` : undefined,
          enabled: canRise && EconomyRepository.getLingShi() >= lingShiCost,
        }),
    ]);
  }

  private buildAds(parent: GameNode): void {
    // Passed to the boost button as well, whose own offer is used for its pending state and its
    // request.
    const { status } = this.plotAd;
    column(parent, { gap: 10 }, [
      slot =>
        row(slot, { gap: 16 }, [
          grow(slot => yieldBoostButton(slot, this.node, this.boostAd, status)),
          grow(slot => adPlotButton(slot, this.node, this.plotAd)),
        ]),
      rewardedAdProgress(status),
    ]);
  }

  /** The last row of the list is the caption. */
  private buildPlots(parent: GameNode, levels: readonly number[]): void {
    // Read once for all cards. A change in stones triggers a new build, so the cells do not go on
    // with an old amount.
    const stock = EconomyRepository.getLingShi();
    windowedList(parent, {
      count: levels.length + 1,
      // Must split at the same index as `drawCell`: with 3 plots there are 4 rows, 0 to 2 as cards
      // and 3 as the lower caption.
      rowHeight: index => (index < levels.length ? PLOT_CARD_HEIGHT : CAPTION_HEIGHT),
      drawCell: (cell, index) =>
        index < levels.length
          ? plotCard(cell, index, levels[index], stock)
          : text(cell, '晶穗稻随灵脉灵气自然凝结，到月自动收成', { style: 'caption' }),
    });
  }
}
