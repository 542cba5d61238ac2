import { withDeadline } from '../../base/withDeadline';
import { GameTimeService } from '../../core/time/GameTimeService';
import { GameNode, Input, SceneDirector, Time, View } from '../../engine';
import { BlockingWork, type BlockingWorkHandle } from './BlockingWork';
import { CloudCover } from './CloudCover';
import { GameResourcePreloader, type PreloadOptions } from './GameResourcePreloader';

interface Stage {
  root: GameNode;
  cover: CloudCover;
  work: BlockingWork;
}

interface Change {
  sceneName: string;
  /** Resolves when the new scene reports that it is ready. */
  ready: Promise<void>;
  signalReady(): void;
}

const MAX_LOAD_SECONDS = 12;
const MAX_READY_WAIT_MS = 3000;
/** The bar's progress after preloading and while the scene is built. */
const PRELOAD_SHARE = 0.82;
const ENTER_SHARE = 0.84;

const log = (message: string) => console.info(`[TransitionManager] ${message}`);

/** Changes scenes behind a cover of clouds, and shows the progress card of blocking work. */
export class TransitionManager {
  private static stage: Stage | null = null;
  private static change: Change | null = null;
  private static hasShownLoading = false;

  static init(): void {
    TransitionManager.getStage();
  }

  /**
   * Changes the scene. False when nothing changes because another change or blocking work runs or the scene is there
   * already; rejects when the new scene can't be opened. Time stands still afterwards.
   */
  static async closeThenLoadScene(sceneName: string, options: PreloadOptions = {}): Promise<boolean> {
    const { cover, work } = TransitionManager.getStage();
    if (TransitionManager.change || work.isOpen) {
      console.warn(`[TransitionManager] 已有转场进行中，忽略重复请求: ${sceneName}`);
      return false;
    }
    if (SceneDirector.sceneName === sceneName) {
      console.warn(`[TransitionManager] 已处于目标场景，忽略重复请求: ${sceneName}`);
      return false;
    }
    log(`开始转场: ${sceneName}`);
    const change = expectScene(sceneName);
    TransitionManager.change = change;
    const releasePause = GameTimeService.acquirePause('TransitionManager');
    GameTimeService.pause();
    Input.cancel();
    try {
      await cover.close();
      log('云层闭合动画完成。');
      await Time.drawn();
      await TransitionManager.loadBehindCover(cover, change, options);
      log('新场景已就绪，开始播放打开动画。');
      await cover.open();
      log('云层打开动画完成。');
      return true;
    } finally {
      TransitionManager.change = null;
      cover.hide();
      releasePause();
      log('转场结束，遮罩已隐藏。');
    }
  }

  /** Called by a scene when it is ready to be shown. Ignored unless a transition is waiting for that scene. */
  static notifySceneReady(sceneName: string): void {
    if (TransitionManager.change?.sceneName !== sceneName) return;
    log('收到新场景就绪通知。');
    TransitionManager.change.signalReady();
  }

  /** Whether the screen is covered; animations that should be seen wait for it. */
  static isActive(): boolean {
    const { stage, change } = TransitionManager;
    return change !== null || (stage !== null && (stage.work.isOpen || stage.cover.isShown));
  }

  /** Blocks all input under a progress card until the handle is called. The caller pauses the clock. */
  static beginBlockingWork(title: string): BlockingWorkHandle {
    const { root, work } = TransitionManager.getStage();
    root.setSiblingIndex(Number.POSITIVE_INFINITY);
    return work.begin(title);
  }

  private static async loadBehindCover(
    cover: CloudCover,
    change: Change,
    options: PreloadOptions,
  ): Promise<void> {
    const { sceneName } = change;
    const showsLoading = !TransitionManager.hasShownLoading;
    const report = (fraction: number, status: string) => {
      if (showsLoading) cover.showLoading(fraction, status);
    };
    report(0, '准备加载资源');
    if (showsLoading) await Time.drawn();
    await GameResourcePreloader.preloadForScene(
      sceneName,
      (fraction, status) => report(PRELOAD_SHARE * fraction, status),
      options,
    );
    log(`公共资源预加载完成: ${sceneName}`);
    report(ENTER_SHARE, '进入场景');
    await openScene(sceneName);
    log(`场景加载完成: ${sceneName}`);
    await waitUntilReady(change);
    report(1, '加载完成');
    if (showsLoading) await Time.drawn();
    cover.hideLoading();
    TransitionManager.hasShownLoading = true;
  }

  private static getStage(): Stage {
    if (TransitionManager.stage?.root.isValid) return TransitionManager.stage;
    const root = SceneDirector.overlay.addChild(new GameNode('TransitionManagerRoot'));
    const made = { root, cover: new CloudCover(root), work: new BlockingWork(root) };
    TransitionManager.stage = made;
    View.onResized(() => made.root.isValid && made.cover.layout());
    keepInFront(root);
    return made;
  }
}

function expectScene(sceneName: string): Change {
  let signalReady = () => {};
  const ready = new Promise<void>(resolve => {
    signalReady = resolve;
  });
  return { sceneName, ready, signalReady };
}

/** Keeps the cover above nodes that are added while it is closed. */
function keepInFront(root: GameNode): void {
  const stop = Time.on('afterUpdate', () => {
    if (!root.isValid) stop();
    else if (TransitionManager.isActive()) root.setSiblingIndex(Number.POSITIVE_INFINITY);
  });
}

async function openScene(sceneName: string): Promise<void> {
  const begunAt = Time.now();
  if (await SceneDirector.load(sceneName, { timeoutSeconds: MAX_LOAD_SECONDS })) return;
  const isLate = Time.now() - begunAt >= MAX_LOAD_SECONDS * 1000;
  throw new Error(`${isLate ? '场景加载超时' : '场景加载失败'}: ${sceneName}`);
}

function waitUntilReady({ ready }: Change): Promise<void> {
  return withDeadline(ready, MAX_READY_WAIT_MS, () =>
    console.warn('[TransitionManager] 等待新场景就绪超时，将强制播放打开动画。'),
  );
}
