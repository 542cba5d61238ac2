import { Time } from '../../engine';
import {
  buttonRow,
  type Item,
  openColumnPopup,
  type Popup,
  type PopupStyle,
  palette,
  spacer,
  type TextOptions,
  text,
} from '../../ui';
import type { RecallOutcome } from '../dispatch/recall';

/** A double tap on the button that opened the dialog must not give the order. */
const CONFIRM_GUARD_MS = 300;

export interface RecallQuestion extends Pick<PopupStyle, 'owner' | 'pause' | 'onClosed'> {
  readonly title: string;
  /** What is recalled, as a heading above the texts. */
  readonly subject?: string;
  readonly body: string;
  readonly warning: string;
  readonly note?: string;
  /** Left out for a sheet that only reports an outcome. */
  readonly cancelLabel?: string;
  readonly confirmLabel: string;
  /** Called after the dialog has closed. */
  onConfirm?(): void;
}

function line(value: string | undefined, style: TextOptions): Item {
  return !!value && (slot => text(slot, value, { wrap: true, ...style }));
}

/** States the consequences of a recall and asks whether to go ahead. */
export function openRecallDialog(question: RecallQuestion): Popup {
  const { title, owner, pause, onClosed, cancelLabel, confirmLabel, onConfirm } = question;
  const openedAt = Time.now();
  const confirm = () => {
    if (Time.now() - openedAt < CONFIRM_GUARD_MS) return;
    popup.close();
    onConfirm?.();
  };
  const popup = openColumnPopup({ name: 'RecallConfirm', gap: 28, title, owner, pause, onClosed }, [
    line(question.subject && `「${question.subject}」`, { style: 'heading' }),
    line(question.body, {}),
    line(question.warning, { style: 'label', color: palette.cinnabar }),
    line(question.note, { style: 'caption' }),
    spacer(4),
    slot =>
      buttonRow(slot, [
        !!cancelLabel && { label: cancelLabel, name: 'Cancel', kind: 'plain', run: () => popup.close() },
        { label: confirmLabel, name: 'Confirm', kind: cancelLabel ? 'danger' : 'primary', run: confirm },
      ]),
  ]);
  return popup;
}

/** The end of a recall's message: what the envoys bring back undelivered. */
export function describeReturningCargo(outcome: RecallOutcome): string {
  const gift = outcome.diplomacyGiftWillReturn ? '，未交付礼金将在返宗后退回账册' : '';
  const offer = outcome.localNegotiationOfferWillReturn ? '，未交付交涉报价将在返宗后退回账册' : '';
  return gift + offer;
}
