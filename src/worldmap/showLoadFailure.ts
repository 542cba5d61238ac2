import { GameNode } from '../engine';
import { button, getHubScale, plate, text } from '../ui';

const WIDTH = 640;
const HEIGHT = 290;
const BUTTON_WIDTH = 250;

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
  text(node, detail, { y: 24, width: WIDTH - 80, style: 'detail' });
  const tryAgain = () => {
    node.destroy();
    retry();
  };
  const shift = dismissal ? BUTTON_WIDTH / 2 + 14 : 0;
  button(node, '再试一次', tryAgain, { x: shift, y: -68, width: BUTTON_WIDTH, name: 'TryAgain' });
  if (!dismissal) return;
  button(node, dismissal, () => node.destroy(), { x: -shift, y: -68, width: BUTTON_WIDTH, kind: 'plain' });
}
