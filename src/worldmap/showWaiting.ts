import { type GameNode, tween } from '../engine';
import { palette, text } from '../ui';

const SHOW_DELAY_SECONDS = 0.8;

/** Shows a loading message if the map takes more than a moment, since the scene is blank until then. */
export function showWaiting(parent: GameNode): GameNode {
  const { node } = text(parent, '天下舆图，徐徐展开……', { size: 40, bold: true, color: palette.inkSoft });
  node.opacity = 0;
  tween(node).delay(SHOW_DELAY_SECONDS).to(0.4, { opacity: 255 }).start();
  return node;
}
