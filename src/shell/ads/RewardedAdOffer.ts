import { getCurrentSave } from '../../core/save/currentSave';
import {
  type RewardedAdPlacement,
  type RewardedAdPlacementStatus,
  type RewardedAdResult,
  RewardedAdService,
} from '../services/RewardedAdService';

/** One ad placement as a screen sees it: today's status, and at most one request at a time. */
export class RewardedAdOffer {
  private lastStatus: RewardedAdPlacementStatus | null = null;
  private pending = false;

  /** `onChanged` is called whenever `status` or `isPending` may have changed; a panel passes `requestRefresh`. */
  constructor(
    private readonly placement: RewardedAdPlacement,
    private readonly onChanged: () => void,
  ) {}

  /** Null until the first `reload` has ended. */
  get status(): RewardedAdPlacementStatus | null {
    return this.lastStatus;
  }

  get isPending(): boolean {
    return this.pending;
  }

  /** For a panel's `load` and `onShownAgain`. */
  async reload(): Promise<void> {
    this.lastStatus = await RewardedAdService.getPlacementDailyStatus(this.placement);
    this.onChanged();
  }

  /**
   * Shows the ad and hands the result to `settle`, which grants the reward even if the screen has gone meanwhile. The
   * service checks the daily limit, so a stale status never refuses. Does nothing while a request is running, and
   * doesn't settle once another game is loaded.
   */
  async request(settle: (result: RewardedAdResult) => void): Promise<void> {
    if (this.pending) return;
    this.pending = true;
    this.onChanged();
    const save = getCurrentSave();
    try {
      const result = await RewardedAdService.showRewardedAd(this.placement);
      // The grant has been counted, so the reward must not depend on reading the counters again.
      if (getCurrentSave() === save) settle(result);
      await this.reload();
    } finally {
      this.pending = false;
      this.onChanged();
    }
  }
}
