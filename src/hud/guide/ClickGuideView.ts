import { ToastCenter } from '../../core/log/ToastCenter';
import { type GameNode, Input, View } from '../../engine';
import {
  button,
  findInPopups,
  type GuideTarget,
  getHubScale,
  isWideWindow,
  isWindowOpen,
  revealGuideNode,
} from '../../ui';
import { getBarPlace } from '../barPlace';
import type { HUDRootBottomNav } from '../HUDRootBottomNav';
import { MainQuestGuide } from '../services/MainQuestGuide';
import { getColumnX } from '../topbar/topBarText';
import type { GuideView } from './GuideView';
import { HintBox } from './HintBox';
import { getLitArea, Spotlight } from './Spotlight';

const SEARCH_SECONDS = 0.12;
const LONGEST_MISS_SECONDS = 10;
const MARGIN = 8;
const SKIP = { width: 224, height: 100, inset: 20 };
/** Between the skip button and a hint below it. A wider one would leave the upper half of the resources in view. */
const BANNER_GAP = 4;
/** How far the skip button reaches beyond the start of a date that it covers. */
const DATE_OVERLAP = 8;

/** The height that the skip button takes from the window's upper edge, with this margin below it. */
const getSkipDepth = (margin = SKIP.inset) => (SKIP.inset + SKIP.height + margin) * getHubScale();

/** The child of the scene that holds the node: the hub, the map or a popup. */
function getSceneLayer(node: GameNode, scene: GameNode): GameNode | null {
  let layer: GameNode | null = node;
  while (layer && layer.parent !== scene) layer = layer.parent;
  return layer;
}

/**
 * Shows the main quest's next tap: a spotlight on the control, or else only a hint that blocks nothing. The player can
 * always skip it.
 */
export class ClickGuideView implements GuideView {
  private readonly spotlight: Spotlight;
  private readonly banner: HintBox;
  private readonly skip: GameNode;
  private target: GuideTarget = { node: null, hint: '正在打开任务界面……' };
  private secondsToSearch = 0;
  private missingSeconds = 0;
  private hadWindow = false;

  constructor(
    private readonly parent: GameNode,
    private readonly hub: HUDRootBottomNav,
  ) {
    this.spotlight = new Spotlight(parent);
    this.banner = new HintBox(parent, 'MainQuestHint');
    this.skip = button(parent, '跳过引导', () => MainQuestGuide.stop(), {
      ...SKIP,
      name: 'SkipMainQuestGuide',
    }).node;
  }

  update(deltaSeconds: number): void {
    this.secondsToSearch -= deltaSeconds;
    // A rebuilt panel has replaced the node, or the first window has opened or the last one closed. Searching at once keeps
    // the guide from flickering.
    const isOutdated = this.target.node?.activeInHierarchy === false || isWindowOpen() !== this.hadWindow;
    if (this.secondsToSearch <= 0 || isOutdated) this.search();
    const hasWindow = isWindowOpen();
    this.hadWindow = hasWindow;
    const { node, hint, free, waiting } = this.target;
    const isInView = node !== null && getLitArea(node, MARGIN) !== null;
    this.missingSeconds = isInView || free ? 0 : this.missingSeconds + deltaSeconds;
    const isLit = isInView && !free && !this.isCovered(node);
    this.spotlight.node.active = isLit;
    // A wait can last years, in which the player goes on using the panels. A popup that the player opens freely says itself
    // what is to be done in it.
    this.skip.active = hint !== '' && !(waiting && hasWindow) && !(free && findInPopups(() => true));
    this.banner.node.active = !isLit && this.skip.active;
    const headroom = isWideWindow() ? 0 : getSkipDepth();
    if (isLit) this.spotlight.follow({ node, margin: MARGIN, hint, headroom }, deltaSeconds);
    else if (this.skip.active) this.showBanner(hint, hasWindow);
    this.placeSkip(Boolean(free) && !hasWindow && !isWideWindow());
  }

  /** On a phone its usual place would hide the title and the close button of an open panel. */
  private showBanner(hint: string, hasWindow: boolean): void {
    const isLost = this.missingSeconds > LONGEST_MISS_SECONDS;
    const words = isLost ? '目标暂未就绪，可跳过引导后重新点击主线任务重试' : hint;
    if (!hasWindow || isWideWindow()) this.banner.showBelowTopBar(words, this.hub);
    else this.banner.showAtDepth(words, getSkipDepth(BANNER_GAP));
  }

  /** In the corner it covers no target, but on a phone it covers the date, which a waiting player watches. */
  private placeSkip(isBelowBanner: boolean): void {
    const scale = getHubScale();
    const reachX = (SKIP.width / 2 + SKIP.inset) * scale;
    const reachY = (SKIP.height / 2 + SKIP.inset) * scale;
    this.skip.setScale(scale);
    if (isBelowBanner) this.skip.setPosition(0, this.banner.node.worldBounds().y - reachY);
    else this.skip.setPosition(this.findCornerX(reachX), View.visibleHeight / 2 - reachY);
  }

  /** Moved inwards where it would leave the first characters of the date in view. */
  private findCornerX(reachX: number): number {
    const bar = getBarPlace();
    const cornerX = View.visibleWidth / 2 - reachX;
    const dateX = bar.x + (getColumnX(2) - DATE_OVERLAP + SKIP.width / 2) * bar.scale;
    return cornerX - dateX < SKIP.width * bar.scale ? dateX : cornerX;
  }

  private search(): void {
    this.secondsToSearch = SEARCH_SECONDS;
    try {
      const target = this.hub.getMainQuestGuideTarget();
      this.target = { ...target, node: revealGuideNode(target.node) };
    } catch (error) {
      console.error('[OpeningGuideOverlay] 主线操作引导失败:', error);
      MainQuestGuide.stop();
      ToastCenter.show('引导暂未就绪，已恢复自由操作，请重新点击主线任务重试');
    }
  }

  /** A popup that the search doesn't know, such as a notice, must stay usable while it lies over the target. */
  private isCovered(node: GameNode): boolean {
    const { x, y, width, height } = node.worldBounds();
    const hit = Input.nodeAt(x + width / 2, y + height / 2);
    if (!hit || hit.isDescendantOf(this.parent)) return false;
    const scene = this.hub.root.parent!;
    const [front, own] = [getSceneLayer(hit, scene), getSceneLayer(node, scene)];
    return front !== null && own !== null && front.siblingIndex > own.siblingIndex;
  }
}
