/*
 * Joins a captioned edit box and a button for a random name in one centred row. The field neither
 * stores nor draws names: typing is reported through changed, a press of the button through
 * drawRandomly, and the owner puts a drawn name back with setText.
 */
import { type EditBox, GameNode } from '../../../engine';
import { addEditBox, type Button, button, FINGER_HEIGHT, palette, picture, text } from '../../../ui';
import { MAX_NAME_LENGTH } from '../founding/StartNames';
import { OPTION_CARD_PATH } from './StoryCard';

const FIELD_WIDTH = 560;
const FIELD_HEIGHT = 124;
const BUTTON_WIDTH = 200;
const GAP = 28;
/**
 * Left edge of the row, -(560 + 28 + 200) / 2 = -394. From it the box is centred at -114 and the
 * button at 294, which ends at 394.
 */
const LEFT = -(FIELD_WIDTH + GAP + BUTTON_WIDTH) / 2;

interface Handlers {
  changed(text: string): void;
  drawRandomly(control: GameNode): void;
}

/** A name input with a button for a random name. */
export class NameField {
  readonly node: GameNode;
  private readonly box: EditBox;
  private readonly random: Button;

  constructor(parent: GameNode, caption: string, y: number, handlers: Handlers) {
    this.node = parent.addChild(new GameNode('NameField')).setPosition(0, y);
    const middle = LEFT + FIELD_WIDTH / 2;
    text(this.node, caption, { x: middle, y: FIELD_HEIGHT / 2 + 32, style: 'body', color: palette.inkSoft });
    picture(this.node, OPTION_CARD_PATH, {
      x: middle,
      width: FIELD_WIDTH,
      height: FIELD_HEIGHT,
      sliced: true,
      fallback: drawing =>
        drawing
          .roundRect(-FIELD_WIDTH / 2, -FIELD_HEIGHT / 2, FIELD_WIDTH, FIELD_HEIGHT, 12)
          .fill(palette.paper)
          .stroke(palette.gold, 2),
    });
    const field = this.node.addChild(new GameNode('NameInput')).setPosition(middle, 0);
    // The input is smaller than the picture behind it, which leaves 30 at each side and 14 above
    // and below for the border.
    field.setSize(FIELD_WIDTH - 60, FIELD_HEIGHT - 28);
    this.box = addEditBox(field, 54);
    this.box.maxLength = MAX_NAME_LENGTH;
    this.box.align = 'center';
    this.box.bold = true;
    this.box.color = palette.inkDeep;
    field.on('textChanged', () => handlers.changed(this.box.text));
    this.random = button(this.node, '随机', () => handlers.drawRandomly(this.random.node), {
      name: 'RandomNameButton',
      x: LEFT + FIELD_WIDTH + GAP + BUTTON_WIDTH / 2,
      width: BUTTON_WIDTH,
      height: FINGER_HEIGHT,
      kind: 'plain',
      sound: false,
    });
  }

  /**
   * Owners store a drawn name and call their own changed handler themselves, rather than count on
   * this to report it.
   */
  setText(value: string): void {
    this.box.text = value;
  }
}
