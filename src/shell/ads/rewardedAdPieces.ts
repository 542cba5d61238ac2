import type { GameNode } from '../../engine';
import { type Build, type Button, type ButtonStyle, button, palette, text } from '../../ui';
import {
  adOrGift,
  getRewardedAdProgressText,
  type RewardedAdDailyStatus,
  RewardedAdService,
} from '../services/RewardedAdService';

const FILM_ICON = 'textures/common/rewarded_ad';
const GIFT_ICON = 'textures/common/daily_gift';

export const getRewardIcon = (): string => adOrGift(FILM_ICON, GIFT_ICON);

/** Whether the player has to watch an ad for the next reward. */
export function needsAd(status: RewardedAdDailyStatus | null): boolean {
  return RewardedAdService.hasAds && !status?.adFreeToday;
}

/** What the next reward costs the player today. */
export const describeRewardPrice = (status: RewardedAdDailyStatus | null): string =>
  adOrGift(getRewardedAdProgressText(status), '今日赠礼，即刻可领');

/** A button that offers a reward, with the icon of an ad or a gift. */
export function rewardedAdButton(
  parent: GameNode,
  caption: string,
  action: () => void,
  style: ButtonStyle = {},
): Button {
  return button(parent, caption, action, {
    name: 'RewardedAdButton',
    kind: 'plain',
    icon: getRewardIcon(),
    ...style,
  });
}

/** The line that says how many more ads make the day ad-free; nothing on platforms without ads. */
export function rewardedAdProgress(status: RewardedAdDailyStatus | null): Build | false {
  if (!RewardedAdService.hasAds) return false;
  return parent =>
    text(parent, getRewardedAdProgressText(status), {
      name: 'DailyAdFreeProgress',
      style: 'caption',
      align: 'center',
      color: status?.adFreeToday ? palette.jade : palette.accent,
    });
}
