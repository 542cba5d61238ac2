/*
 * Shows the title, description and benefit of one option, stacked on a plate. The owner passes the
 * current option to show, or undefined to hide the panel. Each call with an option refills the
 * texts, then recentres them by their new heights, and fades the panel in only if the title has
 * changed.
 */
import { GameNode, type Label, stopTweens, tween } from '../../../engine';
import { palette, plate, text } from '../../../ui';
import { breakAtPauses } from '../breakAtPauses';
import type { StartSetupOption } from '../founding/StartSetupOptions';

const WIDTH = 940;
const HEIGHT = 330;
const TEXT_WIDTH = WIDTH - 96;
const TEXT_SIZE = 29;
const GAP = 20;
const FADE_SECONDS = 0.2;

/** The description and benefit of the chosen card. */
export class BenefitPanel {
  static readonly HEIGHT = HEIGHT;
  readonly node: GameNode;
  private readonly title: Label;
  private readonly description: Label;
  private readonly benefit: Label;

  constructor(parent: GameNode) {
    this.node = parent.addChild(new GameNode('BenefitPanel')).setSize(WIDTH, HEIGHT);
    plate(this.node, 'section', WIDTH, HEIGHT);
    const lines = { width: TEXT_WIDTH, wrap: true, size: TEXT_SIZE, lineHeight: 42 };
    this.title = text(this.node, '', { style: 'heading', width: TEXT_WIDTH });
    this.description = text(this.node, '', { ...lines, color: palette.inkSoft });
    this.benefit = text(this.node, '', { ...lines, color: palette.jadeDeep, bold: true });
    this.node.active = false;
  }

  show(option: StartSetupOption | undefined): void {
    // Read before the title is overwritten, to tell a new choice from a mere refresh. Hiding
    // leaves the title in place, so showing the same option again brings no fade.
    const before = this.title.text;
    this.node.active = option !== undefined;
    if (!option) return;
    this.title.text = option.title;
    this.description.text = breakAtPauses(option.description, TEXT_SIZE, TEXT_WIDTH);
    this.benefit.text = breakAtPauses(option.benefit, TEXT_SIZE, TEXT_WIDTH);
    this.center();
    if (option.title === before) return;
    stopTweens(this.node);
    this.node.opacity = 100;
    tween(this.node).to(FADE_SECONDS, { opacity: 255 }, 'quadOut').start();
  }

  /** Centres the three texts as a block, however many lines they have. */
  private center(): void {
    const parts = [this.title.node, this.description.node, this.benefit.node];
    // Heights of 50, 84 and 42 with two gaps of 20 make 216, so the block starts at 108 and the
    // centres fall at 83, -4 and -87.
    let top = (parts.reduce((sum, { height }) => sum + height, 0) + GAP * (parts.length - 1)) / 2;
    for (const part of parts) {
      part.y = top - part.height / 2;
      top -= part.height + GAP;
    }
  }
}
