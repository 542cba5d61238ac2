/*
 * Hides a scene change behind mist and two pictures of cloud that slide in from the sides. A
 * caller awaits `close`, changes what lies behind, awaits `open` and then calls `hide`, since
 * `open` leaves the cover active and still catching input. Both movements run through `play`,
 * which feeds an eased share from 0 to 1 to a step function. `openness` records where the clouds
 * stand, so that a new layout can put them back in the same relative place.
 */
import { clamp } from '../../base/rounding';
import { Assets, BlockInput, GameNode, Graphics, type Label, Sprite, tween, View } from '../../engine';
import { getPageScale, isWideWindow, text } from '../../ui';
import { LoadingBar } from './LoadingBar';

const TALL_CLOUDS = 'textures/common/cloud_reveal';
const WIDE_CLOUDS = 'textures/common/cloud_reveal_wide';
const CLOSE_SECONDS = 0.72;
const OPEN_SECONDS = 1.6;
const MIST = 0xe8f8fa;
/** The mist is opaque before the clouds meet. */
const MIST_SHARE = 0.7;
/** Multiples of the visible size, so that a closed cloud's soft edges lie off screen. */
const CLOUD_WIDTH = 1.25;
const CLOUD_HEIGHT = 1.08;
/** The offset of an open cloud, as a multiple of the visible width. */
const CLOUD_TRAVEL = 1.2;
/**
 * Extra mist on each side: a view 1000 wide gets mist 1128 wide.
 */
const MARGIN = 64;

/** Two banks of cloud that close over the screen while scenes change behind them. */
export class CloudCover {
  private readonly node: GameNode;
  private readonly blocker: BlockInput;
  private readonly mist: Graphics;
  private readonly left: GameNode;
  private readonly right: GameNode;
  private readonly panel: GameNode;
  private readonly label: Label;
  private readonly bar: LoadingBar;
  /** 0: the clouds lie over each other; 1: they are out of sight. */
  private openness = 1;
  private path = '';

  constructor(parent: GameNode) {
    this.node = parent.addChild(new GameNode('TransitionCover'));
    this.node.active = false;
    this.blocker = this.node.addComponent(BlockInput);
    this.mist = this.node.addChild(new GameNode('TransitionFog')).addComponent(Graphics);
    this.left = this.node.addChild(new GameNode('TransitionCloudLeft'));
    this.right = this.node.addChild(new GameNode('TransitionCloudRight'));
    this.left.addComponent(Sprite);
    this.right.addComponent(Sprite).flipX = true;
    this.panel = this.node.addChild(new GameNode('TransitionLoadingPanel')).setSize(760, 180);
    this.panel.active = false;
    const style = { y: 42, width: 720, height: 48, style: 'label', lineHeight: 38 } as const;
    this.label = text(this.panel, '准备加载资源 0%', { ...style, name: 'LoadingLabel' });
    this.bar = new LoadingBar(this.panel, 704, -18);
    this.layout();
  }

  get isShown(): boolean {
    return this.node.active;
  }

  layout(): void {
    const { visibleWidth: width, visibleHeight: height } = View;
    this.node.setSize(width, height);
    const [mistWidth, mistHeight] = [width + MARGIN * 2, height + MARGIN * 2];
    this.mist.cover(mistWidth, mistHeight, MIST);
    for (const cloud of [this.left, this.right]) cloud.setSize(width * CLOUD_WIDTH, height * CLOUD_HEIGHT);
    this.panel.setPosition(0, -0.22 * height).setScale(getPageScale(this.panel.width, this.panel.height));
    this.placeClouds(this.openness);
    // Not awaited, so a slow picture delays neither the layout nor the closing.
    void this.loadClouds(isWideWindow() ? WIDE_CLOUDS : TALL_CLOUDS);
  }

  async close(): Promise<void> {
    this.show();
    await this.play(CLOSE_SECONDS, share => {
      this.placeClouds(1 - share);
      // Fully opaque from a share of 0.7 on; at 0.35 the opacity is 127.5.
      this.mist.node.opacity = 255 * Math.min(1, share / MIST_SHARE);
    });
  }

  async open(): Promise<void> {
    this.show();
    await this.play(OPEN_SECONDS, share => {
      this.placeClouds(share);
      this.mist.node.opacity = 255 * (1 - share);
    });
  }

  hide(): void {
    this.hideLoading();
    this.node.active = false;
    this.blocker.enabled = false;
  }

  /**
   * The panel is a child of the cover, so it can be seen only while the cover itself is shown.
   * Text and bar use the same clamped share: 0.414 reads as 41%.
   */
  showLoading(fraction: number, status: string): void {
    const share = clamp(fraction, 0, 1);
    this.panel.active = true;
    this.label.text = `${status} ${Math.round(share * 100)}%`;
    this.bar.fraction = share;
  }

  hideLoading(): void {
    this.panel.active = false;
  }

  private show(): void {
    // The window may have changed while the cover was hidden, so sizes are taken anew before it
    // appears.
    this.layout();
    this.node.active = true;
    this.blocker.enabled = true;
  }

  private placeClouds(openness: number): void {
    this.openness = openness;
    // At a visible width of 1000, a cloud is 1250 wide and an open one has its centre 1200 away,
    // which leaves 75 between its inner edge and the edge of the screen.
    const offset = openness * View.visibleWidth * CLOUD_TRAVEL;
    this.left.x = -offset;
    this.right.x = offset;
  }

  private play(seconds: number, step: (share: number) => void): Promise<void> {
    let now = 0;
    // The tween animates `share` like a plain field, and the setter passes each new value on to
    // `step`.
    const motion = {
      get share() {
        return now;
      },
      set share(share: number) {
        now = share;
        step(share);
      },
    };
    // Applies the starting state at once; otherwise the cover could appear for a moment in the
    // state it was last left in.
    motion.share = 0;
    return tween(motion).to(seconds, { share: 1 }, 'quadInOut').start().finished();
  }

  /** Without its picture the mist alone covers the screen. */
  private async loadClouds(path: string): Promise<void> {
    if (path === this.path) return;
    // Set before the wait, so that further layouts do not load the same picture again.
    this.path = path;
    const frame = await Assets.loadFrame(path);
    if (!frame) {
      console.warn(`[TransitionManager] 加载云层贴图失败: ${path}`);
      return;
    }
    // The window changed shape during the loading, and a later call wants the other picture.
    if (path !== this.path) return;
    for (const cloud of [this.left, this.right]) {
      // The cloud may have been destroyed during the loading.
      const sprite = cloud.isValid && cloud.getComponent(Sprite);
      if (sprite) sprite.frame = frame;
    }
  }
}
