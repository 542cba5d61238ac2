import { type GameNode, stopTweens, tween } from '../../engine';
import { palette } from '../palette';
import { shape } from './picture';

const FOLD_SECONDS = 0.18;

/** The state of a part that folds away. It outlives a panel's rebuilds; `onMoved` is called at every animation step. */
export class Fold {
  private current: number;

  constructor(
    private readonly onMoved: () => void,
    private isOpen = false,
  ) {
    this.current = isOpen ? 1 : 0;
  }

  /** From 0 (closed) to 1 (open). */
  get progress(): number {
    return this.current;
  }

  set progress(next: number) {
    this.current = next;
    this.onMoved();
  }

  toggle(): void {
    this.isOpen = !this.isOpen;
    stopTweens(this);
    tween<Fold>(this)
      .to(FOLD_SECONDS, { progress: this.isOpen ? 1 : 0 }, 'quadOut')
      .start();
  }
}

/** Points right while the fold is closed and down while it is open. */
export function foldArrow(parent: GameNode, progress: number): void {
  const { node } = shape(parent, drawing => drawing.polygon([-7, 11, -7, -11, 10, 0]).fill(palette.accent));
  node.angle = -90 * progress;
}
