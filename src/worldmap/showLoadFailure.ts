import { GameNode } from '../engine';
import { button, FINGER_HEIGHT, getHubScale, plate, text } from '../ui';

const WIDTH = 640;
const HEIGHT = 290;
const BUTTON = { y: -68, width: 250, height: FINGER_HEIGHT };

export interface LoadFailure {
  readonly title: string;
  readonly detail: string;
  readonly retry: () => void;
  /** The label of the button that continues without the missing part. */
  readonly dismissal?: string;
}

/** Shows that part of the map failed to load and offers a retry. The rest of the scene stays usable. */
export function showLoadFailure(
  parent: GameNode,
  y: number,
  { title, detail, retry, dismissal }: LoadFailure,
): void {
  parent.getChild('LoadFailure')?.destroy();
  const node = parent.addChild(new GameNode('LoadFailure')).setPosition(0, y).setScale(getHubScale());
  plate(node, 'card', WIDTH, HEIGHT);
  text(node, title, { y: 78, width: WIDTH - 80, style: 'heading' });
  text(node, detail, { y: 24, width: WIDTH - 80 });
  const tryAgain = () => {
    node.destroy();
    retry();
  };
  const shift = dismissal ? BUTTON.width / 2 + 14 : 0;
  button(node, '再试一次', tryAgain, { ...BUTTON, x: shift, name: 'TryAgain' });
  if (!dismissal) return;
  button(node, dismissal, () => node.destroy(), { ...BUTTON, x: -shift, kind: 'plain' });
}
