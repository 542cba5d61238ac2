/*
 * Draws a card from a background picture, a title, an optional caption and a frame that marks
 * selection. A tap only calls the given callback with the card; the owner decides whether it
 * counts and then calls setSelected on its cards. That keeps the rule of a single selection with
 * the owner.
 */
import { GameNode, type Label, type Sprite } from '../../../engine';
import { onTap, palette, picture, shape, sinkWhilePressed, text } from '../../../ui';

export const OPTION_CARD_PATH = 'textures/start/textBox';

const SELECTED_TINT = 0xffe2a6;
const SELECTED_TEXT = 0x7a4a12;

export interface StoryCardStyle {
  name: string;
  x: number;
  y: number;
  width: number;
  height: number;
  /**
   * The title's size, 38 if left out; the caption's size and the offsets of both lines derive from
   * it.
   */
  size?: number;
  /** A smaller second line. */
  caption?: string;
}

/** A selectable card with a title; the selected one has a gold frame. */
export class StoryCard {
  readonly node: GameNode;
  private readonly ground: Sprite;
  private readonly frame: GameNode;
  private readonly title: Label;

  constructor(parent: GameNode, title: string, style: StoryCardStyle, tapped: (card: StoryCard) => void) {
    const { width, height, size = 38, caption } = style;
    this.node = parent
      .addChild(new GameNode(style.name))
      .setPosition(style.x, style.y)
      .setSize(width, height);
    this.ground = picture(this.node, OPTION_CARD_PATH, {
      width,
      height,
      sliced: true,
      fallback: drawing =>
        drawing
          .roundRect(-width / 2, -height / 2, width, height, 12)
          .fill(palette.paper)
          .stroke(palette.gold, 2),
    });
    // Drawn once, 3 and 6 units outside the card's edge, and afterwards only shown or hidden.
    this.frame = shape(this.node, drawing =>
      drawing
        .roundRect(-width / 2 - 3, -height / 2 - 3, width + 6, height + 6, 14)
        .stroke(palette.goldBright, 6)
        .roundRect(-width / 2 - 6, -height / 2 - 6, width + 12, height + 12, 16)
        .stroke(palette.accent, 2),
    ).node;
    // With a caption the title moves up to make room: at size 38 it sits at about 17, and the
    // caption, at about size 26, at -27.
    this.title = text(this.node, title, {
      size,
      bold: true,
      width: width - 56,
      y: caption ? size * 0.46 : 0,
    });
    if (caption) {
      text(this.node, caption, {
        size: size * 0.68,
        width: width - 56,
        y: -size * 0.72,
        color: palette.inkSoft,
      });
    }
    onTap(this.node, () => tapped(this), { sound: false });
    sinkWhilePressed(this.node);
    // The frame has just been drawn, so this hides it and sets the unselected colours.
    this.setSelected(false);
  }

  setTitle(title: string): void {
    this.title.text = title;
  }

  setSelected(selected: boolean): void {
    this.frame.active = selected;
    this.ground.tint = selected ? SELECTED_TINT : palette.white;
    this.title.color = selected ? SELECTED_TEXT : palette.ink;
  }
}
