/*
 * Shows a page's title and stacks its lines below it, with one label per line so that `tell` can
 * fade them separately. `show` has to run before `tell`, because it creates those labels.
 */
import { GameNode, type Label, stopTweens, tween } from '../../engine';
import { palette, text } from '../../ui';
import { breakAtPauses } from './breakAtPauses';
import type { StoryLayout } from './StoryLayout';

const WIDTH = 960;
const GAP = 36;
/**
 * A little longer than the fade itself, so a line is complete before the next begins.
 */
const LINE_DELAY_SECONDS = 0.65;
const LINE_SECONDS = 0.6;

/** The title of a page with the lines under it; its origin is the middle of the title. */
export class StoryWords {
  readonly node: GameNode;
  private readonly title: Label;
  private readonly body: GameNode;
  private text = '';

  constructor(parent: GameNode) {
    this.node = parent.addChild(new GameNode('StoryWords'));
    this.title = text(this.node, '', { bold: true, width: WIDTH, color: palette.inkDeep, name: 'PageTitle' });
    this.body = this.node.addChild(new GameNode('PageBody'));
  }

  show(title: string, body: string, layout: StoryLayout): void {
    const { titleSize, bodySize, lineHeight } = layout;
    this.title.text = title;
    this.title.fontSize = titleSize;
    this.title.lineHeight = titleSize * 1.3;
    // Keeps the labels when the text is unchanged, so a resize does not break off a running fade.
    if (this.text === body && this.body.children.length > 0) return;
    this.text = body;
    this.body.destroyChildren();
    // With a title size of 48 the first line begins at -60; if it is 50 high, its centre is at -85
    // and the next begins at -110.
    let top = -titleSize / 2 - GAP;
    for (const line of breakAtPauses(body, bodySize, WIDTH).split('\n')) {
      const { node } = text(this.body, line, { size: bodySize, lineHeight, width: WIDTH });
      node.y = top - node.height / 2;
      top -= node.height;
    }
  }

  /** Fades the lines in one after another. */
  tell(afterSeconds: number): void {
    this.body.children.forEach((line, index) => {
      // Ends an earlier fade, which would otherwise go on changing the opacity.
      stopTweens(line);
      line.opacity = 0;
      tween(line)
        .delay(afterSeconds + index * LINE_DELAY_SECONDS)
        .to(LINE_SECONDS, { opacity: 255 }, 'quadOut')
        .start();
    });
  }
}
