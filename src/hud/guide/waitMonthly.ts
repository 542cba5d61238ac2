import { GameTimeService } from '../../core/time/GameTimeService';
import { type GuideTarget, waitWith } from '../../ui';

/** How a long wait ends. */
export const MEANWHILE = '让时间继续';

/**
 * A wait that is weighed anew only once a month: the guide looks several times a second, which would cost a phone too
 * much time. `weigh` gets the last hint and returns the new one, or null when there is something to do.
 */
export function waitMonthly(
  firstHint: string,
  weigh: (lastHint: string | null) => string | null,
): GuideTarget {
  let [month, hint]: [number, string | null] = [GameTimeService.totalMonths, firstHint];
  return waitWith(() => {
    // During the settlement some members haven't cultivated yet.
    if (month !== GameTimeService.totalMonths && !GameTimeService.isMonthSettlementInProgress()) {
      month = GameTimeService.totalMonths;
      hint = weigh(hint);
    }
    return hint;
  });
}
