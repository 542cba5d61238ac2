import { Assets, Component, GameNode, Graphics, Sprite, tween, View } from '../engine';
import { palette } from '../ui';
import { fitSpriteCover } from '../ui/ScreenAdapter';

const TALL_PATH = 'textures/start/start_setup_bg';
const WIDE_PATH = 'textures/start/start_setup_bg_wide';
const MIST_PATH = 'textures/start/menu_mist';
/** From here on so little of the tall painting is seen that the title would lie over its halls. */
const WIDE_ASPECT = 0.68;
/** A little is painted beyond the window, so that no edge shows while the menu swells up. */
const BLEED = 1.02;

/** Height from the middle of the window, width and opacity of a bank of mist, and how long it takes to drift by. */
const MISTS = [
  { y: -0.3, width: 1500, opacity: 190, seconds: 90 },
  { y: -0.42, width: 1900, opacity: 220, seconds: 64 },
  { y: 0.08, width: 1300, opacity: 120, seconds: 110 },
];

/** Three ridges in thinning ink, in the painting's place while it is missing. */
function drawRidges(drawing: Graphics): void {
  const { visibleWidth: width, visibleHeight: height } = View;
  for (const [index, alpha] of [0.07, 0.1, 0.16].entries()) {
    const foot = -height / 2;
    const middle = foot + height * (0.22 - index * 0.07);
    const points = [-width / 2, foot];
    for (let x = -width / 2; x <= width / 2 + 20; x += 20) {
      const slope = Math.abs(Math.sin(x / 310 + index * 2.1)) * 130 + Math.abs(Math.sin(x / 97 + index)) * 44;
      points.push(x, middle + slope + Math.sin(x / 23 + index * 5) * 7);
    }
    points.push(width / 2 + 20, foot);
    drawing.polygon(points).fill(palette.ink, alpha);
  }
}

/** The mountains behind the launch menu and the opening story, painted tall and wide; mist drifts before them. */
export class PaintedGround extends Component {
  private readonly painting = this.node.addChild(new GameNode('Painting')).addComponent(Sprite);
  private readonly ridges = this.node.addChild(new GameNode('Ridges')).addComponent(Graphics);
  private readonly mists = this.node.addChild(new GameNode('Mists'));
  private stopResizing: (() => void) | null = null;
  private shownPath = '';
  /** Resolves when the painting is there or given up. */
  readonly ready = this.fit();

  protected override onLoad(): void {
    this.stopResizing = View.onResized(() => void this.fit());
    void this.raiseMist();
  }

  protected override onDestroy(): void {
    this.stopResizing?.();
  }

  private async fit(): Promise<void> {
    const isWide = View.visibleWidth / View.visibleHeight >= WIDE_ASPECT;
    const path = isWide ? WIDE_PATH : TALL_PATH;
    if (path !== this.shownPath) {
      this.shownPath = path;
      const frame = (await Assets.loadFrame(path)) ?? (isWide ? await Assets.loadFrame(TALL_PATH) : null);
      if (!this.isValid || path !== this.shownPath) return;
      this.painting.frame = frame;
    }
    const { frame, node } = this.painting;
    this.ridges.clear();
    if (!frame) {
      drawRidges(this.ridges);
      return;
    }
    fitSpriteCover(node, frame.width, frame.height);
    node.setScale(node.scaleX * BLEED);
    // Of what doesn't fit a phone, the sky gives more: the mountains at the foot are always seen. In a very wide window the
    // title needs the sky, or it would lie over the halls.
    const spare = frame.height * node.scaleY - View.visibleHeight * BLEED;
    node.y = isWide ? -spare / 3 : spare / 4;
  }

  private async raiseMist(): Promise<void> {
    const frame = await Assets.loadFrame(MIST_PATH);
    if (!frame || !this.isValid) return;
    MISTS.forEach(({ y, width, opacity, seconds }, index) => {
      const bank = this.mists.addChild(new GameNode('Mist')).addComponent(Sprite);
      bank.frame = frame;
      bank.flipX = index % 2 === 1;
      bank.node.setSize(width, (width * frame.height) / frame.width);
      bank.node.opacity = opacity;
      this.drift(bank.node, y, seconds, (index + 1) / (MISTS.length + 1));
    });
  }

  /** Right across the window and again from the other side; the first time from somewhere on the way. */
  private drift(mist: GameNode, y: number, seconds: number, from: number): void {
    const reach = (View.visibleWidth + mist.width) / 2;
    mist.setPosition(reach * (2 * from - 1), y * View.visibleHeight);
    tween(mist)
      .to(seconds * (1 - from), { x: reach })
      .call(() => this.drift(mist, y, seconds, 0))
      .start();
  }
}
