import type { Grade } from '../../base/Grade';
import type { GameNode } from '../../engine';
import { type Build, column, gradeColor, grow, onTap, type Painter, palette, row, tag, text } from '../../ui';

export const CHOICE_ICON_SIZE = 88;

/** A line of small text, with an optional remark at its right end. */
export type ChoiceLine = readonly [text: string, remark?: string];

export interface ChoiceRow {
  /** The node's name. */
  name: string;
  icon?: Build;
  title: string;
  grade: Grade;
  /** At the right of the title, in the colour of the grade. */
  meta: string;
  lines: readonly ChoiceLine[];
  /** Highlights the row and stands as a tag in front of the title. */
  mark?: string;
  choose(): void;
}

export function getChoiceRowHeight(lineCount: number): number {
  return 76 + 34 * lineCount;
}

function smallLine(parent: GameNode, [line, remark]: ChoiceLine): void {
  row(parent, { gap: 12 }, [
    grow(slot => text(slot, line, { style: 'caption' })),
    !!remark && (slot => text(slot, remark, { style: 'caption', bold: true, color: palette.accent })),
  ]);
}

/** A technique or an item that the player can pick from a popup's list. */
export function choiceRow(parent: GameNode, choice: ChoiceRow): void {
  const { name, icon, title, grade, meta, lines, mark } = choice;
  const background: Painter = (drawing, width, height) =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, 14)
      .fill(mark ? palette.goldBright : palette.white, 0.4)
      .stroke(mark ? palette.accent : palette.gold, 2, 0.7);
  const height = getChoiceRowHeight(lines.length);
  const node = row(parent, { name, height, padding: { x: 18 }, gap: 16, background }, [
    icon,
    grow(slot =>
      column(slot, { height: 0, gap: 2 }, [
        slot =>
          row(slot, { gap: 12 }, [
            !!mark && (slot => tag(slot, mark)),
            grow(slot => text(slot, title, { style: 'label' })),
            slot => text(slot, meta, { style: 'detail', bold: true, color: gradeColor(grade) }),
          ]),
        ...lines.map(line => (slot: GameNode) => smallLine(slot, line)),
      ]),
    ),
  ]);
  onTap(node, choice.choose);
}
