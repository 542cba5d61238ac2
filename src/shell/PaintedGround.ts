import { Assets, Component, GameNode, Graphics, Sprite, tween, View } from '../engine';
import { palette } from '../ui';
import { fitSpriteCover } from '../ui/ScreenAdapter';

const TALL_PATH = 'textures/start/start_setup_bg';
const WIDE_PATH = 'textures/start/start_setup_bg_wide';
const MIST_PATH = 'textures/start/menu_mist';
/** Above this aspect ratio the tall painting is cropped so much that the title would cover its halls. */
const WIDE_ASPECT = 0.68;
/** The painting overlaps the window a little, so that no edge shows while the menu scales up. */
const BLEED = 1.02;

/** Banks of mist: offset from the window's centre, width, opacity and the seconds for one crossing. */
const MISTS = [
  { y: -0.3, width: 1500, opacity: 190, seconds: 90 },
  { y: -0.42, width: 1900, opacity: 220, seconds: 64 },
  { y: 0.08, width: 1300, opacity: 120, seconds: 110 },
];

/** Draws three ridges as a fallback while the painting is missing. */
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

/** The mountain background of the main menu and the opening story, in a tall and a wide version, with drifting mist. */
export class PaintedGround extends Component {
  private readonly painting = this.node.addChild(new GameNode('Painting')).addComponent(Sprite);
  private readonly ridges = this.node.addChild(new GameNode('Ridges')).addComponent(Graphics);
  private readonly mists = this.node.addChild(new GameNode('Mists'));
  private stopResizing: (() => void) | null = null;
  private shownPath = '';
  /** Resolves when the painting has loaded or failed. */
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
    // On a phone mostly the sky is cropped, so the mountains at the bottom stay visible. A very wide window keeps the
    // sky, or the title would cover the halls.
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

  /** Loops across the window; the first pass starts part of the way along. */
  private drift(mist: GameNode, y: number, seconds: number, from: number): void {
    const reach = (View.visibleWidth + mist.width) / 2;
    mist.setPosition(reach * (2 * from - 1), y * View.visibleHeight);
    tween(mist)
      .to(seconds * (1 - from), { x: reach })
      .call(() => this.drift(mist, y, seconds, 0))
      .start();
  }
}
