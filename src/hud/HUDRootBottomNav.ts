import { ToastCenter } from '../core/log/ToastCenter';
import { getCurrentSave } from '../core/save/currentSave';
import { GameSaveService } from '../core/save/GameSaveService';
import { StartSetupData } from '../core/save/StartSetupData';
import { GameTimeService } from '../core/time/GameTimeService';
import { Component, GameNode, SceneDirector, View } from '../engine';
import { GameAudioService } from '../shell/GameAudioService';
import { TapTapLeaderboardService } from '../shell/services/TapTapLeaderboardService';
import { TransitionManager } from '../shell/transition/TransitionManager';
import { type GuideTarget, getHubScale } from '../ui';
import { fitNodeToVisibleSize } from '../ui/ScreenAdapter';
import { WorldMapFocusService, type WorldMapFocusTarget } from '../worldmap/services/WorldMapFocusService';
import { BottomBar } from './bottombar/BottomBar';
import { PendingDots } from './bottombar/PendingDots';
import { TimeControl } from './bottombar/TimeControl';
import { WorldButton } from './bottombar/WorldButton';
import { BuildingTaps } from './grounds/BuildingTaps';
import { BuildingUpgradeLight } from './grounds/BuildingUpgradeLight';
import { SeasonTintLayer } from './grounds/SeasonTintLayer';
import { MainQuestRoute } from './guide/MainQuestRoute';
import { OpeningGuideOverlay } from './guide/OpeningGuideOverlay';
import { OpeningMainQuestTracker } from './guide/OpeningMainQuestTracker';
import { HeadquartersNews } from './HeadquartersNews';
import { ElderComprehensionNotices } from './notices/ElderComprehensionNotices';
import { FallenMemberNotices } from './notices/FallenMemberNotices';
import { SecretRealmRankingCard } from './notices/SecretRealmRankingCard';
import { WorldNotices } from './notices/WorldNotices';
import { WORLD_NOTICES } from './notices/WorldNoticeTable';
import { isSectOrPeakScene, WORLD_SCENE } from './PeakTable';
import { PanelPreview } from './panels/PanelPreview';
import { PeakDrawer } from './peaks/PeakDrawer';
import { startHudServices } from './services/HudServiceTable';
import { TimeCues } from './TimeCues';
import { HudToasts } from './toasts/HudToasts';
import { GameDate } from './topbar/GameDate';
import { SectIdentity } from './topbar/SectIdentity';
import { SectSummary } from './topbar/SectSummary';
import { SettingsButton } from './topbar/SettingsButton';
import { TopBar } from './topbar/TopBar';

const LEADERBOARD_SECONDS = 1;

/**
 * The hub over every scene of the running game: date, speed, sect, stones, navigation and panels. It starts the game's
 * services too; they live on when the scene ends, while the hub is built anew with every scene.
 */
export class HUDRootBottomNav extends Component {
  /** True while a scene change requested by this hub is running. */
  isLoadingScene = false;

  readonly topBar = new TopBar(this);
  readonly bottomBar = new BottomBar(this);
  readonly identity = new SectIdentity(this);
  readonly summary = new SectSummary(this);
  readonly worldButton = new WorldButton(this);
  readonly panels = new PanelPreview(this);
  readonly peaks = new PeakDrawer(this);
  readonly guide = new OpeningGuideOverlay(this);
  private readonly parts = [
    new HudToasts(this),
    this.topBar,
    this.bottomBar,
    this.identity,
    this.summary,
    new GameDate(this),
    new SettingsButton(this),
    new TimeControl(this),
    new PendingDots(this),
    this.worldButton,
    new OpeningMainQuestTracker(this),
    this.panels,
    new BuildingTaps(this),
    new BuildingUpgradeLight(this),
    this.peaks,
    new HeadquartersNews(this),
    new TimeCues(this),
    new FallenMemberNotices(this),
    new ElderComprehensionNotices(this),
    new SecretRealmRankingCard(this),
    new WorldNotices(this, WORLD_NOTICES),
    this.guide,
  ];
  readonly questRoute = new MainQuestRoute(this);
  private stopResizing: (() => void) | null = null;

  static attach(scene: GameNode): HUDRootBottomNav {
    return scene.addChild(new GameNode('HUDRoot')).addComponent(HUDRootBottomNav);
  }

  /** The `HUDRoot` node, which contains all parts of the hub. */
  get root(): GameNode {
    return this.node;
  }

  get sceneName(): string {
    return SceneDirector.sceneName;
  }

  /** How much larger than designed bars and panels are shown. */
  get scale(): number {
    return getHubScale();
  }

  protected override start(): void {
    const { sceneName } = this;
    GameAudioService.init();
    if (sceneName === WORLD_SCENE) GameAudioService.playWorldTheme();
    else GameAudioService.playMainTheme();
    // Attached before the parts, so that those outside the hub's root are not tinted either.
    SeasonTintLayer.attach(this.node.parent, this.node);
    for (const part of this.parts) part.create();
    this.applyResponsiveLayout();
    this.stopResizing = View.onResized(() => this.applyResponsiveLayout());

    GameTimeService.ensureStarted();
    startHudServices();
    for (const part of this.parts) part.bind();
    for (const part of this.parts) part.refresh();
    if (!getCurrentSave() && !StartSetupData.result) void this.loadRecentGame();
    this.scheduleOnce(() => void TapTapLeaderboardService.syncCurrentLeaderboards(), LEADERBOARD_SECONDS);
    // The world map reports readiness itself, once its tiles are visible.
    if (isSectOrPeakScene(sceneName)) TransitionManager.notifySceneReady(sceneName);
  }

  protected override update(deltaSeconds: number): void {
    for (const part of this.parts) part.update(deltaSeconds);
  }

  protected override onDestroy(): void {
    this.stopResizing?.();
    for (const part of this.parts) part.destroy();
  }

  /** The next tap of the main quest's step. The first call of a run also opens the place where it is done. */
  getMainQuestGuideTarget(): GuideTarget {
    return this.questRoute.getTarget();
  }

  /** All scene changes from the hub go through here, one at a time. */
  async changeScene(
    sceneName: string,
    title = sceneName,
    failure = `前往${title}的路暂时不通，请再试一次`,
  ): Promise<void> {
    if (this.isLoadingScene || sceneName === this.sceneName) return;
    this.isLoadingScene = true;
    // A month that ends meanwhile could begin blocking work, which refuses the change.
    const releasePause = GameTimeService.acquirePause('HUDRootBottomNav');
    try {
      await this.closeThenLoadScene(sceneName);
    } catch (error) {
      console.error(`[HUDRootBottomNav] 切换到 ${title} 失败:`, error);
      ToastCenter.show(failure, true);
    } finally {
      releasePause();
      this.isLoadingScene = false;
      // The panels are already disposed, so the frame must close if the scene stayed.
      if (this.isValid) this.panels.hidePanelPreview();
    }
  }

  /** Panels are taken down first, one a frame, so that the change itself has less to do. */
  async closeThenLoadScene(sceneName: string): Promise<void> {
    await this.panels.disposePanelViewsBeforeSceneSwitch();
    const hasChanged = await TransitionManager.closeThenLoadScene(sceneName);
    if (!hasChanged) throw new Error(`the way to ${sceneName} is closed`);
  }

  /** Moves the world map to a point, or opens it there. */
  async showOnWorldMap(target: WorldMapFocusTarget): Promise<void> {
    this.panels.hidePanelPreview();
    if (this.sceneName !== WORLD_SCENE) {
      if (this.isLoadingScene) return;
      WorldMapFocusService.queuePending(target);
      await this.changeScene(WORLD_SCENE, '大世界');
      // The hub survives only a refused change, whose target must not wait for the next visit to the map.
      if (this.isValid) WorldMapFocusService.consumePending();
    } else if (!WorldMapFocusService.focusTarget(target, true)) {
      ToastCenter.show('大世界镜头尚未就绪');
    }
  }

  /** Needed when a scene was opened directly, without the menu. */
  private async loadRecentGame(): Promise<void> {
    try {
      if (!(await GameSaveService.loadRecentSave({ syncTime: true })) || !this.isValid) return;
      startHudServices();
      for (const part of this.parts) part.refresh();
    } catch (error) {
      console.warn('[HUDRootBottomNav] 读取宗门信息失败，使用默认宗门名与等级。', error);
    }
  }

  private applyResponsiveLayout(): void {
    fitNodeToVisibleSize(this.node);
    for (const part of this.parts) part.layout(this.node.width, this.node.height);
  }
}
