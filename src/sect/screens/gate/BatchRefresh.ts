/*
 * Replaces the gate's candidates on demand and obtains further refreshes when none are left. A tap
 * first asks before matching candidates are lost, then either spends a stored refresh or requests
 * an ad or gift, whose grant is stored and partly spent at once. Both ways meet in `replaceBatch`,
 * which counts the batch, reports it and has the panel redrawn.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { RewardedAdOffer } from '../../../shell/ads/RewardedAdOffer';
import { getRewardIcon } from '../../../shell/ads/rewardedAdPieces';
import { adOrGift, type RewardedAdResult } from '../../../shell/services/RewardedAdService';
import { button, confirm } from '../../../ui';
import { ShanmenRepository } from '../../gate/ShanmenRepository';
import { SHANMEN_REFRESH_GRANT_SIZE } from '../../gate/ShanmenSection';

/**
 * `ad` is null when a stored refresh was used. The order matters: an ad already waived today is
 * told first, then an ordinary grant, so the last line is left for the very ad that reached the
 * day's threshold.
 */
function describeRefresh(ad: RewardedAdResult | null): string {
  if (!ad) return '已换一批，新的求道者陆续来投';
  const granted = `已获得${SHANMEN_REFRESH_GRANT_SIZE}次刷新机会，并换了一批求道者`;
  if (ad.reason === 'daily_ad_free') return adOrGift('今日已免广告，已补充刷新次数并换了一批', granted);
  if (!ad.adFreeToday) return granted;
  return adOrGift(`今日已看满${ad.threshold}次，后续广告已免除；新的求道者已来投`, granted);
}

/** The gate panel's button that replaces the candidates, with the ad or gift that brings more refreshes. */
export class BatchRefresh {
  readonly offer: RewardedAdOffer;
  /** Changes with every batch, so that the list can return to its top. */
  batchCount = 0;

  /**
   * The panel is fetched through a function when it is needed, which can be after a long wait for
   * an ad.
   */
  constructor(
    private readonly getPanel: () => GameNode,
    private readonly onChanged: () => void,
  ) {
    this.offer = new RewardedAdOffer('shanmen_refresh', onChanged);
  }

  build(parent: GameNode): void {
    // The same count decides in `request` between spending and refilling, so note and icon
    // announce what the tap will do.
    const remaining = ShanmenRepository.getManualRefreshesRemaining();
    const refill = `${adOrGift('观看广告 · 获得', '今日赠礼 · 补充')} ${SHANMEN_REFRESH_GRANT_SIZE} 次`;
    button(parent, '换一批', () => void this.request(), {
      name: 'SwapBatchButton',
      height: 104,
      note: remaining > 0 ? `剩余刷新 ${remaining} 次` : refill,
      icon: remaining > 0 ? undefined : getRewardIcon(),
      enabled: !this.offer.isPending,
    });
  }

  private async request(): Promise<void> {
    // Stops a second tap from starting over while an ad or gift is still under way.
    if (this.offer.isPending) return;
    const matchCount = ShanmenRepository.getAutoRecruitMatches().length;
    if (matchCount > 0 && !(await this.confirmLoss(matchCount))) return;
    // The count is read again after the question, because it may have changed while the popup was
    // open.
    if (ShanmenRepository.getManualRefreshesRemaining() > 0) this.replaceBatch(null);
    else await this.offer.request(result => this.settleAd(result));
  }

  private confirmLoss(matchCount: number): Promise<boolean> {
    // The question names the price of going on, either one stored refresh or an ad or gift, along
    // with the loss of the list.
    const remaining = ShanmenRepository.getManualRefreshesRemaining();
    const price =
      remaining > 0
        ? `将使用 1 次刷新机会（当前剩余 ${remaining} 次）`
        : `${adOrGift('观看广告可获得', '将领取今日赠礼，获得')} ${SHANMEN_REFRESH_GRANT_SIZE} 次刷新机会`;
    return confirm({
      owner: this.getPanel(),
      title: '发现符合条件的弟子',
      text: `有 ${matchCount} 名求道者符合你设置的收徒条件。\n${price}\n继续更换会放弃当前名单，可先返回招收。`,
      no: '返回招收',
      yes: '仍要更换',
      recommendsNo: true,
    });
  }

  /** The refreshes are granted even if the panel was destroyed meanwhile, but then no batch is drawn. */
  private settleAd(result: RewardedAdResult): void {
    // Must precede `replaceBatch`, which spends one of the refreshes granted here.
    if (result.granted) ShanmenRepository.grantManualRefreshes();
    // Without a panel there is nobody to see a batch or a toast, so the refreshes stay in store.
    if (!this.getPanel().isValid) return;
    if (result.granted) this.replaceBatch(result);
    else if (result.reason === 'cancelled') ToastCenter.show('未完整观看广告，未获得刷新次数');
    else ToastCenter.show('广告暂时不可用，请稍后再试');
  }

  private replaceBatch(ad: RewardedAdResult | null): void {
    const result = ShanmenRepository.replaceBatchUsingManualRefresh();
    // Raised before `onChanged`, so the redraw it causes already sees the new number. A refused
    // replacement leaves it as it was, and the list keeps its position.
    if (result.ok) this.batchCount++;
    if (succeededOrToast(result)) ToastCenter.show(describeRefresh(ad));
    // Runs after a refusal as well, since granted refreshes may have changed the button's note.
    this.onChanged();
  }
}
