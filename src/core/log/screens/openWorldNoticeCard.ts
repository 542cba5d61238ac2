import { buttonRow, divider, type Item, openColumnPopup, type Popup, palette, text } from '../../../ui';
import { GameTimeService } from '../../time/GameTimeService';

export interface WorldNoticeCard {
  /** The node name of the card, and the owner of its pause. */
  readonly name: string;
  readonly title: string;
  readonly illustration?: Item;
  /** One entry for each line. */
  readonly summary: readonly string[];
  readonly detail?: string;
  readonly hint: string;
  readonly acknowledgeLabel?: string;
  /** Called by either button, after the card has closed. */
  onAcknowledge(): void;
  /** A second button, which leads to the event. */
  readonly view?: { readonly label: string; run(): void };
}

/** Announces an event of the world. Time stands still until the player answers with a button. */
export function openWorldNoticeCard(card: WorldNoticeCard): Popup {
  const { name, title, detail, acknowledgeLabel = '知晓', view } = card;
  const answer = (next?: () => void) => () => {
    popup.close();
    card.onAcknowledge();
    next?.();
  };
  const popup = openColumnPopup(
    {
      name,
      title,
      gap: 30,
      opensUnasked: true,
      closesOutside: false,
      escape: answer(),
      pause: () => GameTimeService.acquirePause(name),
    },
    [
      card.illustration,
      slot =>
        text(slot, card.summary.join('\n'), {
          style: 'title',
          color: palette.cinnabar,
          wrap: true,
          lineHeight: 70,
        }),
      divider(),
      detail !== undefined &&
        (slot => text(slot, detail, { style: 'heading', bold: false, wrap: true, lineHeight: 54 })),
      slot => text(slot, card.hint, { style: 'detail', color: palette.inkSoft, wrap: true }),
      slot =>
        buttonRow(slot, [
          {
            name: 'AcknowledgeButton',
            label: acknowledgeLabel,
            kind: view ? 'plain' : 'primary',
            run: answer(),
          },
          view !== undefined && {
            name: 'ViewButton',
            label: view.label,
            kind: 'primary',
            run: answer(view.run),
          },
        ]),
    ],
  );
  return popup;
}
