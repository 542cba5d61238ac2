import { type GameNode, tween } from '../engine';
import { palette, text } from '../ui';

const PATIENCE_SECONDS = 0.8;

/** While the land is on its way the scene is empty paper: says so when it takes longer than a moment. */
export function showWaiting(parent: GameNode): GameNode {
  const { node } = text(parent, '天下舆图，徐徐展开……', { size: 40, bold: true, color: palette.inkSoft });
  node.opacity = 0;
  tween(node).delay(PATIENCE_SECONDS).to(0.4, { opacity: 255 }).start();
  return node;
}
