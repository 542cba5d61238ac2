import { type GameNode, View } from '../../engine';
import { palette } from '../../ui';
import { getBarPlace } from '../barPlace';
import { HudPart } from '../HudPart';
import { hudBar } from '../hudBar';

const WIDTH = 1080;
const HEIGHT = 264;
/** The painting's upper edge lies above the window, so that no gap shows when the window is a hair taller. */
const RISE = 14;
/** From the middle of the bar. */
const HANGING_DEPTH = 212;
/** The bar's height in design units, including the flag and the gear that hang from it. */
const DEPTH = HEIGHT / 2 - RISE + HANGING_DEPTH;

/** The highest y that stays clear of the bar, for something whose left edge is at `left`. */
export function getCeiling(left: number): number {
  const { scale, right } = getBarPlace();
  return View.visibleHeight / 2 - (left < right ? DEPTH * scale : 0);
}

/** The paper at the top of the screen, on which sect, wealth and date stand. */
export class TopBar extends HudPart {
  node!: GameNode;
  private ends!: GameNode;

  get depth(): number {
    return DEPTH * getBarPlace().scale;
  }

  /** Without what hangs from it. */
  get paperDepth(): number {
    return (HEIGHT - RISE) * getBarPlace().scale;
  }

  override create(): void {
    const bar = hudBar(this.hub.root, {
      name: 'TopBar',
      picture: 'textures/sect_base/mud/top_bar',
      width: WIDTH,
      height: HEIGHT,
      fill: palette.paper,
      lineY: -HEIGHT / 2,
    });
    this.node = bar.node;
    this.ends = bar.ends;
  }

  override layout(width: number, height: number): void {
    const { scale, x } = getBarPlace();
    this.node.setScale(scale).setPosition(x, height / 2 + (RISE - HEIGHT / 2) * scale);
    this.ends.active = width > WIDTH * scale;
  }
}
