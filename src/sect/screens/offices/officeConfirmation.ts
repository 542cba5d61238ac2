import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import { type ButtonStyle, button, column, fixed, grow, Popup, palette, row, text, wash } from '../../../ui';

const WIDTH = 920;
const BASE_HEIGHT = 600;
/** A line of text, plus what the title band grows by. */
const HEIGHT_PER_LINE = 56;

/** Two answers side by side: the way back on the left, the action on the right. */
export interface Answers {
  readonly cancelLabel: string;
  readonly confirmLabel: string;
  readonly confirmKind?: ButtonStyle['kind'];
}

export interface OfficeConfirmation extends Answers {
  /** The popup closes with this node. */
  readonly owner: GameNode;
  readonly title: string;
  readonly member: DiscipleRecord;
  readonly question: string;
  /** Muted lines under the question. */
  readonly notes?: readonly string[];
  /** What the decision changes, line by line, on a gold ground. */
  readonly effects: readonly string[];
  /** The popup closes when this returns true. It gets the button, as the anchor for a tip. */
  confirm(button: GameNode): boolean;
}

export function answerRow(
  parent: GameNode,
  answers: Answers,
  cancel: () => void,
  confirm: (button: GameNode) => void,
): GameNode {
  return row(parent, { name: 'Answers', gap: 40, justify: 'center' }, [
    fixed(280, slot => button(slot, answers.cancelLabel, cancel, { name: 'Cancel', kind: 'plain' })),
    fixed(280, slot => {
      const style = { name: 'Confirm', kind: answers.confirmKind };
      const { node } = button(slot, answers.confirmLabel, () => confirm(node), style);
    }),
  ]);
}

/** Centred lines on a gold ground, for what a decision will change. */
export function effectBox(parent: GameNode, lines: readonly string[]): GameNode {
  return column(
    parent,
    { name: 'Effects', padding: { x: 20, y: 16 }, gap: 6, background: wash(palette.gold) },
    lines.map(line => slot => text(slot, line, { color: palette.accent, bold: true })),
  );
}

/** Asks before a member takes or leaves an office. */
export function openOfficeConfirmation(style: OfficeConfirmation): Popup {
  const { owner, title, member, question, notes = [], effects } = style;
  const height = BASE_HEIGHT + (notes.length + effects.length) * HEIGHT_PER_LINE;
  const popup = new Popup({ owner, title, width: WIDTH, height });
  popup.body.name = 'OfficeConfirmation';
  const close = () => popup.close();
  column(popup.content, { gap: 20 }, [
    grow(slot =>
      column(slot, { gap: 8, justify: 'center' }, [
        slot => memberPortrait(slot, member, 140),
        slot => text(slot, question, { style: 'heading' }),
        ...notes.map(
          note => (slot: GameNode) => text(slot, note, { style: 'detail', color: palette.inkSoft }),
        ),
      ]),
    ),
    slot => effectBox(slot, effects),
    slot => answerRow(slot, style, close, anchor => style.confirm(anchor) && close()),
  ]);
  return popup.open();
}
