import { ListenerSet } from '../../base/ListenerSet';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { BlockInput, GameNode, Graphics, stopTweens, tween, View } from '../../engine';
import {
  backdrop,
  closeButton,
  getPageScale,
  isWideWindow,
  type PanelView,
  PopupAnchor,
  palette,
  picture,
  plate,
  releaseWith,
} from '../../ui';
import type { BuildingId } from '../BuildingTable';
import { getBarPlace } from '../barPlace';
import { HudPart } from '../HudPart';
import { OpeningGuideService } from '../services/OpeningGuideService';
import { TapPace } from '../TapPace';
import { getPanelRow, type PanelId, type PanelRow } from './PanelTable';
import { PanelViews } from './PanelViews';
import { getTitleY, panelTitle } from './panelTitle';

const WIDTH = 900;
const HEIGHT = 1600;
const LARGEST_SHARE = { width: 0.92, height: 0.75 };
/** The frame's centre lies slightly above the window's. */
const MAX_Y = 20;
/** The gap between the frame and the bars or the window's edge, in a wide window. */
const GAP = 24;
const TITLE_Y = getTitleY(HEIGHT);
const DIM = 150 / 255;
const OPEN = { seconds: 0.28, fadeSeconds: 0.25, fromScale: 0.85, rise: 24 };
const CLOSE = { seconds: 0.16, toScale: 0.95 };
const ACTION_GAP_MS = 300;

/**
 * The one frame in which the hub shows its panels, over the scene and under the bars. While it is open the clock
 * stands still. At most one panel is chosen.
 */
export class PanelPreview extends HudPart {
  private chosen: PanelRow | null = null;
  private readonly selection = new ListenerSet<PanelId | null>('PanelPreview');
  private releasePause = () => {};
  private readonly pace = new TapPace(ACTION_GAP_MS);

  private mask!: GameNode;
  private frame!: GameNode;
  private heading!: GameNode;
  private views!: PanelViews;

  /** The panel that is shown; nothing while the frame is closed. */
  get selected(): PanelId | null {
    return this.chosen?.id ?? null;
  }

  /** The view of the `selected` panel; null while none is open or it is still being built. */
  get view(): PanelView | null {
    return this.views.shown;
  }

  onSelected(listener: (panel: PanelId | null) => void): () => void {
    return this.selection.add(listener);
  }

  /** Whether a tap may change panels now. */
  consumePanelAction(): boolean {
    return this.pace.accept();
  }

  /** For buttons: the second tap closes what the first one opened. */
  toggle(id: PanelId): void {
    if (this.selected === id) this.hidePanelPreview();
    else this.open(id);
  }

  /** Shows a panel; one that is open already stays open. */
  open(id: PanelId): void {
    const row = getPanelRow(id);
    const wasOpen = this.chosen !== null;
    this.choose(row);
    if (wasOpen) return;
    // A frame that is just closing would be hidden at the end of its fade.
    this.stopMoving();
    this.setShown(true);
    this.releasePause = releaseWith(this.frame, GameTimeService.acquirePause('PanelPreview'));
    const { scale, x, y } = this.fit();
    this.frame.setScale(scale * OPEN.fromScale).setPosition(x, y - OPEN.rise);
    this.frame.opacity = 0;
    tween(this.mask).to(OPEN.fadeSeconds, { opacity: 255 }).start();
    tween(this.frame).to(OPEN.fadeSeconds, { opacity: 255 }).start();
    tween(this.frame).to(OPEN.seconds, { scaleX: scale, scaleY: scale, y }, 'backOut').start();
  }

  openBuildingPanel(buildingId: BuildingId): void {
    this.open(buildingId);
  }

  /** The open panel once it is built; null when none is open or its build failed. */
  whenBuilt(): Promise<PanelView | null> {
    return this.views.whenBuilt();
  }

  hidePanelPreview(): void {
    if (!this.chosen) return;
    this.choose(null);
    this.releasePause();
    this.stopMoving();
    const scale = this.fit().scale * CLOSE.toScale;
    tween(this.frame).to(CLOSE.seconds, { opacity: 0, scaleX: scale, scaleY: scale }, 'quadIn').start();
    tween(this.mask)
      .to(CLOSE.seconds, { opacity: 0 })
      .call(() => this.setShown(false))
      .start();
  }

  /** Disposes the panels, one per frame, before the scene changes. */
  disposePanelViewsBeforeSceneSwitch(): Promise<void> {
    return this.views.disposeAll();
  }

  override create(): void {
    const { root } = this.hub;
    this.mask = root.addChild(new GameNode('PanelPreviewMask'));
    this.mask.addComponent(BlockInput);
    this.mask.addComponent(Graphics);
    this.mask.setSiblingIndex(0);
    backdrop(this.mask, () => this.consumePanelAction() && this.hidePanelPreview());

    this.frame = root.addChild(new GameNode('PanelPreview')).setSize(WIDTH, HEIGHT);
    this.frame.addComponent(PopupAnchor);
    this.frame.addComponent(BlockInput);
    this.frame.setSiblingIndex(1);
    plate(this.frame, 'page', WIDTH, HEIGHT);
    this.heading = this.frame.addChild(new GameNode('PanelHeading')).setPosition(0, TITLE_Y);
    closeButton(this.frame, () => this.hidePanelPreview(), WIDTH / 2 - 56, TITLE_Y);
    this.views = new PanelViews(this.hub, this.frame, {
      shown: row => row.id === 'chengyuan' && OpeningGuideService.notifyMembersNavigationAccepted(),
      failed: row => this.handleFailure(row),
    });
    this.setShown(false);
  }

  override layout(width: number, height: number): void {
    this.mask.setSize(width, height);
    this.mask.getComponent(Graphics)!.cover(width, height, palette.black, DIM);
    if (!this.chosen) return;
    this.stopMoving();
    this.show();
  }

  private choose(row: PanelRow | null): void {
    if (row === this.chosen) return;
    this.chosen = row;
    if (row) this.writeHeading(row);
    this.views.show(row);
    this.selection.notify(row?.id ?? null);
  }

  private writeHeading({ title, logo }: PanelRow): void {
    this.heading.destroyChildren();
    if (logo) picture(this.heading, logo, { name: 'PanelLogo', height: 78 });
    if (title) panelTitle(this.heading, title);
  }

  /** The panel could not be built: the closed frame takes the next tap as another try. */
  private handleFailure(row: PanelRow): void {
    if (this.chosen !== row) return;
    this.hidePanelPreview();
    if (row.id === 'chengyuan') OpeningGuideService.restoreMembersNavigation();
    ToastCenter.show(`${row.name}面板加载失败，请重新点击${row.name}重试`);
  }

  /** Where the frame leaves the bars free: between them on a phone, beside them in a wide window. */
  private fit(): { scale: number; x: number; y: number } {
    const { topBar, bottomBar, scale: hubScale } = this.hub;
    const { visibleWidth, visibleHeight } = View;
    if (isWideWindow()) {
      const left = getBarPlace().right + GAP;
      const scale = Math.min(getPageScale(WIDTH, HEIGHT), (visibleWidth / 2 - GAP - left) / WIDTH);
      return { scale, x: Math.max(0, left + (WIDTH / 2) * scale), y: 0 };
    }
    const scale = Math.min(
      hubScale,
      (LARGEST_SHARE.width * visibleWidth) / WIDTH,
      (LARGEST_SHARE.height * visibleHeight) / HEIGHT,
      (visibleHeight - topBar.depth - bottomBar.depth) / HEIGHT,
    );
    const reach = (visibleHeight - HEIGHT * scale) / 2;
    const y = Math.max(bottomBar.depth - reach, Math.min(MAX_Y, reach - topBar.depth));
    return { scale, x: 0, y };
  }

  private show(): void {
    this.setShown(true);
    this.mask.opacity = 255;
    this.frame.opacity = 255;
    const { scale, x, y } = this.fit();
    this.frame.setScale(scale).setPosition(x, y);
  }

  private setShown(isShown: boolean): void {
    this.mask.active = isShown;
    this.frame.active = isShown;
    if (!isShown) this.mask.opacity = 0;
  }

  private stopMoving(): void {
    stopTweens(this.mask);
    stopTweens(this.frame);
  }
}
