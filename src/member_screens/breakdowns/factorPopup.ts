import type { GameNode } from '../../engine';
import {
  type ButtonStyle,
  button,
  column,
  divider,
  grow,
  type Item,
  type Painter,
  type Popup,
  type PopupHost,
  palette,
  row,
  text,
  wash,
} from '../../ui';
import { ACTION_WIDTH } from '../frame/choices';
import type { FactorRow, FactorSheet } from './FactorSheet';
import { openFittedPopup } from './fittedPopup';

/** Without `run` the button closes the popup; otherwise `run` decides whether to. */
export interface FactorButton extends Pick<ButtonStyle, 'kind' | 'icon' | 'enabled' | 'size'> {
  label: string;
  run?(): void;
}

export interface FactorPopupOptions extends FactorSheet {
  /** Shows the note in red: it says why the action is refused. */
  isNoteWarning?: boolean;
  /** The prominent button, on the right. One with `run` makes the popup a question. */
  action?: FactorButton;
  /** The plain button, on the left. */
  cancel?: FactorButton;
}

function factorRow(
  parent: GameNode,
  { name, value, detail, color }: FactorRow,
  background: Painter | undefined,
  style: 'body' | 'label' = 'body',
): void {
  const nameText = (slot: GameNode) => text(slot, name, { style });
  const valueText = (slot: GameNode) => text(slot, value, { style: 'label', align: 'right', color });
  // The longer of the two texts is the one that shrinks.
  const line = name.length > value.length ? [grow(nameText), valueText] : [nameText, grow(valueText)];
  // In a row without a value, the detail is what the row has to say.
  const detailColor = value ? palette.inkSoft : palette.ink;
  column(parent, { name: 'FactorRow', padding: { x: 20, y: 9 }, gap: 2, align: 'start', background }, [
    slot => row(slot, { gap: 20 }, line),
    !!detail && (slot => text(slot, detail, { style: 'detail', color: detailColor, wrap: true })),
  ]);
}

function factorButton(slot: GameNode, { label, run, ...style }: FactorButton, close: () => void): void {
  button(slot, label, run ?? close, { name: `Action_${label}`, width: ACTION_WIDTH, ...style });
}

/** The member screen's general dialog: named rows, a total, a note and up to two buttons. */
export function openFactorPopup(screen: PopupHost, options: FactorPopupOptions): Popup {
  const { title, rows, total, note, action, cancel } = options;
  const noteAlign = note?.includes('\n') ? 'left' : 'center';
  const noteColor = options.isNoteWarning ? palette.cinnabar : palette.inkSoft;
  const close = () => screen.closePopup();
  // The main quest's guide keeps silent over a popup with answers.
  const name = action?.run && 'Answers';
  const items: Item[] = [
    slot =>
      column(
        slot,
        {},
        rows.map((each, index) => slot => factorRow(slot, each, index % 2 ? undefined : wash(palette.gold))),
      ),
    divider(),
    slot => factorRow(slot, { color: palette.accent, ...total }, wash(palette.goldBright, 0.4), 'label'),
    !!note && (slot => text(slot, note, { style: 'detail', color: noteColor, align: noteAlign, wrap: true })),
    (action || cancel) &&
      (slot =>
        row(slot, { name, gap: 48, justify: 'center', padding: { top: 6 } }, [
          cancel && (slot => factorButton(slot, { kind: 'plain', ...cancel }, close)),
          action && (slot => factorButton(slot, action, close)),
        ])),
  ];
  return openFittedPopup(screen, 'FactorPopup', title, items, { escape: cancel?.run });
}
