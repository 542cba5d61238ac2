import type { Color, GameNode } from '../../../engine';
import {
  type Build,
  card,
  column,
  fixed,
  grow,
  type Item,
  measureTextHeight,
  row,
  type SizedItem,
  type TextStyleName,
  tag,
  text,
  windowedList,
} from '../../../ui';

const PADDING = { x: 28, y: 24 };
const GAP = 10;
const TITLE_HEIGHT = 52;
const SUBTITLE_HEIGHT = 32;

export interface ColoredText {
  readonly text: string;
  readonly color?: Color;
}

/** A wrapped text across a card. */
interface Paragraph extends ColoredText {
  readonly style: TextStyleName;
}

/** The cards of both lists are described before they are drawn, so that the list can measure those out of view. */
export interface TaskCard {
  /** The node's name. */
  readonly name: string;
  readonly emblem: Build;
  readonly title: string;
  /** The lines under the title. */
  readonly subtitles: readonly string[];
  readonly tag: ColoredText;
  /** At the ends of the subtitles. */
  readonly notes?: readonly ColoredText[];
  /** Paragraphs, and rows made with `fixed`. */
  readonly body: readonly (Paragraph | SizedItem | false)[];
}

function buildHeader(parent: GameNode, { emblem, title, subtitles, tag: mark, notes = [] }: TaskCard): void {
  const line = (height: number, main: Build, end: Item) =>
    fixed(height, slot => row(slot, { gap: 12 }, [grow(main), end]));
  const buildNote = (note?: ColoredText): Item =>
    note && (slot => text(slot, note.text, { style: 'caption', bold: true, color: note.color }));
  row(parent, { gap: 18 }, [
    emblem,
    grow(slot =>
      column(slot, {}, [
        line(
          TITLE_HEIGHT,
          slot => text(slot, title, { style: 'heading' }),
          slot => tag(slot, mark.text, mark.color),
        ),
        ...subtitles.map((subtitle, index) =>
          line(SUBTITLE_HEIGHT, slot => text(slot, subtitle, { style: 'caption' }), buildNote(notes[index])),
        ),
      ]),
    ),
  ]);
}

function measureParagraph({ text: value, style, color }: Paragraph, width: number): SizedItem {
  return fixed(measureTextHeight(value, style, width), slot =>
    text(slot, value, { style, color, wrap: true }),
  );
}

/** The rows of a card, each with its height. */
function listRows(described: TaskCard, cardWidth: number): SizedItem[] {
  return [
    fixed(TITLE_HEIGHT + described.subtitles.length * SUBTITLE_HEIGHT, slot => buildHeader(slot, described)),
    ...described.body
      .filter(part => part !== false)
      .map(part => ('text' in part ? measureParagraph(part, cardWidth - 2 * PADDING.x) : part)),
  ];
}

/** The list scrolls back to its top when one of the values in `resetOn` changes. */
export function taskCardList(
  parent: GameNode,
  cards: readonly TaskCard[],
  resetOn: readonly unknown[],
): void {
  const rows = cards.map(each => listRows(each, parent.width));
  windowedList(parent, {
    count: cards.length,
    resetOn,
    rowHeight: index => rows[index].reduce((sum, { size = 0 }) => sum + size + GAP, 2 * PADDING.y - GAP),
    drawCell: (cell, index) =>
      card(cell, { name: cards[index].name, padding: PADDING, gap: GAP }, rows[index]),
  });
}
