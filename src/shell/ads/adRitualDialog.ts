/*
 * Builds and opens a popup with a story, its effects, an optional footnote and two buttons.
 * Cancelling only closes it, while confirming closes it and then hands over to the caller, who
 * starts the ad. The dialog itself knows nothing of ads or rewards.
 */
import type { GameNode } from '../../engine';
import { button, column, fixed, grow, Popup, palette, row, text, wash } from '../../ui';
import { rewardedAdButton } from './rewardedAdPieces';

const SIZE = { width: 900, height: 680 };
const FOOTNOTE_HEIGHT = 150;

export interface AdRitual {
  /** The dialog closes with this node. */
  readonly owner: GameNode;
  readonly title: string;
  readonly story: string;
  readonly effects: string;
  /** Under the effects, such as today's ad progress. */
  readonly footnote?: string;
  readonly cancelLabel: string;
  readonly confirmLabel: string;
  /** Called after the dialog has closed. */
  confirm(): void;
}

/** Asks before an ad is shown for a timed boost. */
export function openAdRitualDialog(ritual: AdRitual): Popup {
  const { owner, title, story, effects, footnote } = ritual;
  // The popup is 680 high, or 830 with a footnote. An empty footnote counts as none, here and in
  // the column below, so the two must keep the same test.
  const height = SIZE.height + (footnote ? FOOTNOTE_HEIGHT : 0);
  const popup = new Popup({
    ...SIZE,
    height,
    owner,
    title,
    closesOutside: false,
    escape: () => popup.close(),
  });
  const confirm = () => {
    // Closing comes first, because `confirm` is promised a dialog that has already gone.
    popup.close();
    ritual.confirm();
  };
  column(popup.content, { gap: 24 }, [
    grow(slot => text(slot, story, { wrap: true, height: slot.height, lineHeight: 48 })),
    slot =>
      column(slot, { padding: 20, background: wash(palette.jade) }, [
        slot => text(slot, effects, { style: 'label', color: palette.jade, wrap: true, lineHeight: 46 }),
      ]),
    !!footnote && (slot => text(slot, footnote, { style: 'caption', wrap: true })),
    slot =>
      row(slot, { gap: 32, justify: 'center' }, [
        fixed(260, slot =>
          button(slot, ritual.cancelLabel, () => popup.close(), { name: 'Cancel', kind: 'plain' }),
        ),
        fixed(340, slot =>
          rewardedAdButton(slot, ritual.confirmLabel, confirm, { name: 'Confirm', kind: 'primary' }),
        ),
      ]),
  ]);
  return popup.open();
}
