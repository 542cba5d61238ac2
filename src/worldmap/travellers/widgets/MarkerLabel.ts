/*
 * Draws one line of text on a rounded plate, in a paper or a dark style. `show` shortens the
 * words, measures them and repaints the plate when its stepped width changes. The resulting
 * `width` is what a caller can lay out by, and `contains` tests against the same rectangle.
 */
import { type Color, GameNode, type Graphics, type Label, TextLayout } from '../../../engine';
import { palette, shape, text } from '../../../ui';

export const LABEL_HEIGHT = 38;
const FONT_SIZE = 28;
const MAX_TEXT_WIDTH = 17 * FONT_SIZE;
const PADDING = 10;
/** Widths are rounded up to this step, so that a changing number rarely repaints the plate. */
const WIDTH_STEP = 8;

export interface MarkerLabelStyle {
  readonly plate: Color;
  readonly ink: Color;
  readonly edge: Color;
}

export const paperLabel = (ink: Color): MarkerLabelStyle => ({
  plate: palette.paper,
  ink,
  edge: ink,
});

export const darkLabel = (plate: Color): MarkerLabelStyle => ({
  plate,
  ink: palette.paper,
  edge: palette.goldBright,
});

function shorten(words: string): string {
  // Splitting by code point keeps a surrogate pair whole when the end is cut off. The ellipsis is
  // measured too, so the result fits with it.
  const characters = [...words];
  let shown = words;
  while (TextLayout.measure(shown, FONT_SIZE) > MAX_TEXT_WIDTH) {
    characters.pop();
    shown = `${characters.join('')}…`;
  }
  return shown;
}

/** One line of text on a plate that fits it. It makes no nodes until it has a text. */
export class MarkerLabel {
  /** 0 while there is no text. */
  width = 0;
  private words = '';
  private parts: { readonly node: GameNode; readonly plate: Graphics; readonly label: Label } | null = null;

  constructor(
    private readonly parent: GameNode,
    private readonly name: string,
    private readonly style: MarkerLabelStyle,
  ) {}

  show(words: string | undefined = ''): void {
    // The words start out empty, so a label that is never given a text returns here and builds
    // nothing.
    if (words === this.words) return;
    this.words = words;
    this.parts ??= this.build();
    const { node, plate, label } = this.parts;
    node.active = words !== '';
    label.text = shorten(words);
    const needed = TextLayout.measure(label.text, FONT_SIZE) + 2 * PADDING;
    // A text 101 wide needs 121 with its padding and gets a plate of 128; so does one of 108.
    const width = words ? Math.ceil(needed / WIDTH_STEP) * WIDTH_STEP : 0;
    if (width === this.width) return;
    this.width = width;
    plate
      .clear()
      .roundRect(-width / 2, -LABEL_HEIGHT / 2, width, LABEL_HEIGHT, 10)
      .fill(this.style.plate, 0.95)
      .stroke(this.style.edge, 1.5, 0.8);
  }

  moveTo(x: number, y: number): void {
    // Does nothing before the first text, so call `show` before `moveTo`.
    this.parts?.node.setPosition(x, y);
  }

  contains(x: number, y: number): boolean {
    // The point is in the parent's units, as is the node's position; a hidden label is never hit.
    const node = this.parts?.node;
    return (
      !!node?.active && Math.abs(x - node.x) <= this.width / 2 && Math.abs(y - node.y) <= LABEL_HEIGHT / 2
    );
  }

  private build() {
    const node = this.parent.addChild(new GameNode(this.name));
    const plate = shape(node, () => {});
    return { node, plate, label: text(node, '', { size: FONT_SIZE, color: this.style.ink, bold: true }) };
  }
}
