/*
 * Draws a portrait card with a caption band below the picture, and reports taps without selecting
 * itself. The owner supplies the picture through setPortrait once it has loaded, and calls
 * setSelected to give the card its look. Until the first call of setSelected the frame is empty.
 */
import { type Frame, GameNode, type Graphics, type Label, Sprite } from '../../../engine';
import { onTap, palette, shape, sinkWhilePressed, text } from '../../../ui';

const WIDTH = 380;
const HEIGHT = 490;
const BAND = 76;
const PORTRAIT_SIDE = 396;
const SELECTED_SCALE = 1.035;
const DIMMED_TINT = 0xc9c0ae;

/** A framed portrait that selects a gender. */
export class GenderCard {
  static readonly HEIGHT = HEIGHT;
  readonly node: GameNode;
  /**
   * Holds all that is drawn, so that the selection scale leaves the outer node, which takes the
   * taps, at its own size.
   */
  private readonly inner: GameNode;
  private readonly frame: Graphics;
  private readonly portrait: Sprite;
  private readonly label: Label;

  constructor(
    parent: GameNode,
    name: string,
    caption: string,
    x: number,
    y: number,
    tapped: (card: GameNode) => void,
  ) {
    this.node = parent.addChild(new GameNode(name)).setPosition(x, y).setSize(WIDTH, HEIGHT);
    this.inner = this.node.addChild(new GameNode('Card'));
    this.frame = shape(this.inner, () => {});
    const bust = this.inner.addChild(new GameNode('RulerPortrait')).setSize(PORTRAIT_SIDE, PORTRAIT_SIDE);
    // The portrait stands on the band: its lower edge is at -245 + 76 = -169 and its centre at 29.
    // At 396 wide it reaches 8 beyond the card on either side.
    bust.y = -HEIGHT / 2 + BAND + PORTRAIT_SIDE / 2;
    this.portrait = bust.addComponent(Sprite);
    this.label = text(this.inner, caption, { y: -HEIGHT / 2 + BAND / 2 + 2, style: 'heading' });
    onTap(this.node, () => tapped(this.node), { sound: false });
    sinkWhilePressed(this.node);
  }

  /**
   * Lets a late picture be refused only where the card already shows one.
   */
  get hasPortrait(): boolean {
    return this.portrait.frame !== null;
  }

  setPortrait(frame: Frame): void {
    this.portrait.frame = frame;
  }

  setSelected(selected: boolean): void {
    const left = -WIDTH / 2;
    const bottom = -HEIGHT / 2;
    // The frame is redrawn whole on each change, so the old shapes must be cleared first. The
    // outline comes last, to lie over the fill and the line above the band.
    this.frame
      .clear()
      .roundRect(left, bottom, WIDTH, HEIGHT, 18)
      .fill(selected ? 0xfbeac4 : palette.paperShade)
      .rect(left + 4, bottom + BAND, WIDTH - 8, 2)
      .fill(palette.gold, selected ? 0.9 : 0.4)
      .roundRect(left, bottom, WIDTH, HEIGHT, 18)
      .stroke(selected ? palette.gold : palette.inkFaint, selected ? 7 : 2);
    this.portrait.tint = selected ? palette.white : DIMMED_TINT;
    this.label.color = selected ? palette.accent : palette.inkFaint;
    this.inner.setScale(selected ? SELECTED_SCALE : 1);
  }
}
