import { ListenerSet } from '../../base/ListenerSet';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { BlockInput, GameNode, Graphics, type Sprite, stopTweens, tween, View } from '../../engine';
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
  setPlate,
} from '../../ui';
import type { BuildingId } from '../BuildingTable';
import { getBarPlace } from '../barPlace';
import { getQuestClearance, getQuestOverhang } from '../guide/OpeningMainQuestTracker';
import { HudPart } from '../HudPart';
import { OpeningGuideService } from '../services/OpeningGuideService';
import { OpeningMainQuestService } from '../services/OpeningMainQuestService';
import { TapPace } from '../TapPace';
import { getPanelRow, type PanelId, type PanelRow } from './PanelTable';
import { PanelViews } from './PanelViews';
import { getTitleY, panelTitle } from './panelTitle';

/** The frame in a wide window. Elsewhere it takes the shape of the place between the bars, within these limits. */
const WIDTH = 900;
const HEIGHT = 1600;
const HEIGHTS = { least: 1480, most: 1700 };
/** The share of a tablet's width that the frame takes. */
const TABLET_SHARE = 0.78;
/** The gap between the frame and the bars or the window's edge. */
const GAP = { narrow: 10, wide: 24 };
const CROSS_INSET = 56;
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
  /** As it was when the frame was placed. */
  private questOverhang = 0;
  private readonly pace = new TapPace(ACTION_GAP_MS);

  private mask!: GameNode;
  private frame!: GameNode;
  private ground!: Sprite;
  private heading!: GameNode;
  private cross!: GameNode;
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
    const { scale, x, y } = this.fit();
    this.choose(row);
    if (wasOpen) return;
    // A frame that is just closing would be hidden at the end of its fade.
    this.stopMoving();
    this.setShown(true);
    this.releasePause = releaseWith(this.frame, GameTimeService.acquirePause('PanelPreview'));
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
    const scale = this.frame.scaleX * CLOSE.toScale;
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
    const close = () => this.hidePanelPreview();
    backdrop(this.mask, () => this.consumePanelAction() && close(), close);

    // In front of the bars: on a phone it covers what hangs from the upper one and the time control on the lower one.
    this.frame = root.addChild(new GameNode('PanelPreview')).setSize(WIDTH, HEIGHT);
    this.frame.addComponent(PopupAnchor);
    this.frame.addComponent(BlockInput);
    this.ground = plate(this.frame, 'page', WIDTH, HEIGHT);
    const titleY = getTitleY(HEIGHT);
    this.heading = this.frame.addChild(new GameNode('PanelHeading')).setPosition(0, titleY);
    this.cross = closeButton(this.frame, () => this.hidePanelPreview(), WIDTH / 2 - CROSS_INSET, titleY);
    this.views = new PanelViews(this.hub, this.frame, {
      shown: row => row.id === 'chengyuan' && OpeningGuideService.notifyMembersNavigationAccepted(),
      failed: row => this.handleFailure(row),
    });
    this.setShown(false);
  }

  override bind(): void {
    this.watch(
      OpeningMainQuestService.onChanged(() => getQuestOverhang() !== this.questOverhang && this.placeAgain()),
    );
  }

  override layout(width: number, height: number): void {
    this.mask.setSize(width, height);
    this.mask.getComponent(Graphics)!.cover(width, height, palette.black, DIM);
    this.placeAgain();
  }

  private placeAgain(): void {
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

  /**
   * Places the frame where it leaves the bars free: between them on a phone, beside them in a wide window. The panels'
   * design takes any size near the usual one, so the frame is shaped to fill the place.
   */
  private fit(): { scale: number; x: number; y: number } {
    const { topBar, bottomBar } = this.hub;
    const { visibleWidth, visibleHeight } = View;
    if (isWideWindow()) {
      const left = getBarPlace().right + GAP.wide;
      const scale = Math.min(getPageScale(WIDTH, HEIGHT), (visibleWidth / 2 - GAP.wide - left) / WIDTH);
      this.resize(WIDTH, HEIGHT);
      return { scale, x: Math.max(0, left + (WIDTH / 2) * scale), y: 0 };
    }
    const top = visibleHeight / 2 - topBar.paperDepth - GAP.narrow;
    this.questOverhang = getQuestOverhang();
    const questTop = bottomBar.getDepth(getQuestClearance() > 0) + this.questOverhang * getBarPlace().scale;
    const bottom = questTop + GAP.narrow - visibleHeight / 2;
    const scale = Math.min((visibleWidth - 2 * GAP.narrow) / WIDTH, (top - bottom) / HEIGHTS.least);
    this.resize(
      Math.max(WIDTH, (TABLET_SHARE * visibleWidth) / scale),
      Math.min(HEIGHTS.most, (top - bottom) / scale),
    );
    return { scale, x: 0, y: (top + bottom) / 2 };
  }

  private resize(width: number, height: number): void {
    const { frame, ground, heading, cross } = this;
    if (frame.width === width && frame.height === height) return;
    frame.setSize(width, height);
    setPlate(ground, 'page', width, height);
    const titleY = getTitleY(height);
    heading.setPosition(0, titleY);
    cross.setPosition(width / 2 - CROSS_INSET, titleY);
    this.views.resize(width, height);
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
