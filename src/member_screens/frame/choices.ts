import { type Build, type ButtonStyle, button, buttonRow, grid, ruledHeading } from '../../ui';
import type { MemberScreen } from '../MemberScreen';

export const ACTION_WIDTH = 320;

/** One option of a dialog, jade while it is chosen or in effect. It takes taps either way. */
export function choiceButton(
  caption: string,
  isChosen: boolean,
  choose: () => void,
  style?: ButtonStyle,
): Build {
  return slot => button(slot, caption, choose, { isChosen, size: 30, ...style });
}

/** The heading over a group of options. */
export function choiceHeading(title: string): Build {
  return slot => ruledHeading(slot, title);
}

/** The two buttons at the foot of a popup in the screen's slot. */
export function cancelAndConfirm(screen: MemberScreen, caption: string, confirm: () => void): Build {
  return slot =>
    buttonRow(slot, [
      { label: '取 消', run: () => screen.closePopup(), name: 'Cancel', kind: 'plain' },
      { label: caption, run: confirm, name: 'Confirm' },
    ]);
}

export function choiceGrid(columns: number, choices: readonly Build[]): Build {
  return slot => grid(slot, { columns, gap: 12 }, choices);
}
