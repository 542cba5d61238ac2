import { once } from '../../base/once';
import { Time } from '../../engine/Time';
import { ToastCenter } from '../log/ToastCenter';
import { FrameSlices } from '../time/FrameSlices';
import { GameTimeService } from '../time/GameTimeService';
import { onPageVisibilityChanged } from '../time/PageVisibility';
import { GameSaveService } from './GameSaveService';
import { listOptionalSections, listSections } from './sectionTable';

const AUTOSAVE_INTERVAL_MS = 60_000;

/** Requests for one kind of write: those that come before it begins share it, later ones share the next. */
class WriteRequests {
  private isRequested = false;
  private requiresSync = false;
  private running: Promise<void> | null = null;

  constructor(private readonly serve: (takeRequiresSync: () => boolean) => Promise<void>) {}

  request(requiresSync: boolean): Promise<void> {
    this.isRequested = true;
    this.requiresSync ||= requiresSync;
    this.running ??= this.drain();
    return this.running;
  }

  private async drain(): Promise<void> {
    // Never within the step that asks: it may still be changing the game.
    await null;
    try {
      while (this.isRequested) await this.serve(this.take);
    } finally {
      this.running = null;
    }
  }

  private readonly take = (): boolean => {
    const { requiresSync } = this;
    this.isRequested = false;
    this.requiresSync = false;
    return requiresSync;
  };
}

/** Writes the running game: every minute, when the page is hidden, and whenever somebody asks for it. */
export class RuntimeSaveSync {
  private static isFailureTold = false;

  private static readonly writes = new WriteRequests(async takeRequiresSync => {
    await GameTimeService.waitForMonthSettlementComplete();
    const sync = takeRequiresSync() ? RuntimeSaveSync.syncToCachedSave : () => {};
    await GameSaveService.persistCurrentSave(sync, { atWrittenMoment: true });
    RuntimeSaveSync.isFailureTold = false;
  });

  private static readonly writesAfterFrame = new WriteRequests(async takeRequiresSync => {
    await Time.drawn();
    await RuntimeSaveSync.writes.request(takeRequiresSync());
  });

  static readonly ensureStarted = once(() => {
    const timer: { unref?: () => void } | number = setInterval(
      RuntimeSaveSync.saveOnTimer,
      AUTOSAVE_INTERVAL_MS,
    );
    // A tool that has played its years may end.
    if (typeof timer === 'object') timer.unref?.();
    onPageVisibilityChanged(isHidden => {
      FrameSlices.setHurried(isHidden);
      if (isHidden) RuntimeSaveSync.saveAtOnce();
    });
    // The toast view doesn't exist until the first frame is drawn.
    void Time.drawn().then(RuntimeSaveSync.tellIfNothingIsKept);
  });

  /** Brings into the record the live state that some sections keep outside it. */
  static syncToCachedSave(): void {
    const save = GameSaveService.getCachedCurrentSave();
    if (!save) return;
    for (const section of [...listSections(), ...listOptionalSections()]) section.collectInto(save);
  }

  /** Ends when everything up to now is stored. */
  static flushToDiskImmediately(): Promise<void> {
    return RuntimeSaveSync.writes.request(true);
  }

  /** The same, but the frame is drawn first, so that the player sees the answer to his tap at once. */
  static flushToDiskAfterFrameImmediately(requiresSync = true): Promise<void> {
    return RuntimeSaveSync.writesAfterFrame.request(requiresSync);
  }

  /** Tells the player once in a row of failures, not every minute. */
  static reportAutomaticSaveFailure(error: unknown): void {
    console.warn('[RuntimeSaveSync] 自动保存未完成，当前内存进度保留，后续保存重试。', error);
    if (RuntimeSaveSync.isFailureTold) return;
    RuntimeSaveSync.isFailureTold = true;
    ToastCenter.show('保存未完成，请检查存储空间并手动保存后再退出。', true);
  }

  private static tellIfNothingIsKept(): void {
    const notice = GameSaveService.consumeStorageNotice();
    if (notice) ToastCenter.show(notice, true);
  }

  private static readonly saveOnTimer = (): void => {
    if (!GameSaveService.getCachedCurrentSave()) return;
    RuntimeSaveSync.flushToDiskAfterFrameImmediately().catch(RuntimeSaveSync.reportAutomaticSaveFailure);
  };

  /** A hidden page may be ended without another word, so everything is done at once: the open month and the write. */
  private static saveAtOnce(): void {
    if (!GameSaveService.getCachedCurrentSave()) return;
    GameTimeService.finishMonthSettlementImmediately();
    if (GameSaveService.persistOnLeaving(RuntimeSaveSync.syncToCachedSave)) return;
    RuntimeSaveSync.flushToDiskImmediately().catch(RuntimeSaveSync.reportAutomaticSaveFailure);
  }
}
