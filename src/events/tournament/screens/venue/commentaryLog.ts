import { type GameNode, type Label, tween } from '../../../../engine';
import { palette, scroller, text } from '../../../../ui';

const LINE_GAP = 8;
/** A reader who is this close to the end follows the new lines. */
const FOLLOW_DISTANCE = 8;
const APPEAR_SECONDS = 0.25;

/** A scrolling log that fills `parent`. Returns a function that takes all lines so far and appends the new ones. */
export function commentaryLog(
  parent: GameNode,
  lines: readonly string[],
): (lines: readonly string[]) => void {
  const { view, content, setContentHeight } = scroller(parent, {});
  const labels: Label[] = [];
  let height = 0;
  const append = (line: string): GameNode => {
    const previous = labels.at(-1);
    if (previous) previous.color = palette.inkSoft;
    const { width } = content;
    const style = { style: 'detail', align: 'left', wrap: true, color: palette.jade } as const;
    const label = text(content, line, { ...style, width, x: -width / 2 });
    label.node.y = -height - label.node.height / 2;
    height += label.node.height + LINE_GAP;
    labels.push(label);
    setContentHeight(height);
    return label.node;
  };
  lines.forEach(append);
  view.scrollToBottom();
  return allLines => {
    const isFollowing =
      (view.getMotion().glide?.toY ?? view.getOffset().y) >= view.getMaxOffset().y - FOLLOW_DISTANCE;
    for (const line of allLines.slice(labels.length)) {
      const node = append(line);
      node.opacity = 0;
      tween(node).to(APPEAR_SECONDS, { opacity: 255 }).start();
    }
    if (isFollowing) view.scrollToBottom(APPEAR_SECONDS);
  };
}
