import type { GameNode, Label } from '../../engine';
import { type Button, type ButtonStyle, button, palette, text } from '../../ui';
import { getRewardedAdProgressText, type RewardedAdDailyStatus } from '../services/RewardedAdService';

export const REWARDED_AD_ICON = 'textures/common/rewarded_ad';

/** A button with the ad icon. */
export function rewardedAdButton(
  parent: GameNode,
  caption: string,
  action: () => void,
  style: ButtonStyle = {},
): Button {
  return button(parent, caption, action, {
    name: 'RewardedAdButton',
    kind: 'plain',
    icon: REWARDED_AD_ICON,
    ...style,
  });
}

/** The line that says how many more ads make the day ad-free. */
export function rewardedAdProgress(parent: GameNode, status: RewardedAdDailyStatus | null): Label {
  return text(parent, getRewardedAdProgressText(status), {
    name: 'DailyAdFreeProgress',
    style: 'caption',
    align: 'center',
    color: status?.adFreeToday ? palette.jade : palette.accent,
  });
}
