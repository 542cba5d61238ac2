import { once } from '../../base/once';
import { Time } from '../../engine/Time';
import { ToastCenter } from '../log/ToastCenter';
import { FrameSlices } from '../time/FrameSlices';
import { GameTimeService } from '../time/GameTimeService';
import { onPageAboutToClose, onPageVisibilityChanged } from '../time/PageVisibility';
import { getCurrentSave } from './currentSave';
import { GameSaveService } from './GameSaveService';
import { SaveLoadError } from './SaveLoadError';
import { OPTIONAL_SECTIONS, SECTIONS } from './sectionTable';

const AUTOSAVE_INTERVAL_MS = 60_000;
const NOTE_INTERVAL_MS = 5000;

function repeat(work: () => void, intervalMs: number): void {
  const timer: { unref?: () => void } | number = setInterval(work, intervalMs);
  // The timer must not keep a Node process alive.
  if (typeof timer === 'object') timer.unref?.();
}

/** Coalesces requests for one kind of write: those made before it starts share it, later ones share the next. */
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
    // Never start synchronously: the caller may still be changing the game.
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

/** Saves the running game every minute, when the page is hidden, and on request. */
export class RuntimeSaveSync {
  private static isFailureReported = false;
  private static isPageHidden = false;
  private static notedMoment = '';

  private static readonly writes = new WriteRequests(async takeRequiresSync => {
    await GameTimeService.waitForMonthSettlementComplete();
    const sync = takeRequiresSync() ? RuntimeSaveSync.syncToCachedSave : () => {};
    await GameSaveService.persistCurrentSave(sync, { atWrittenMoment: true });
    RuntimeSaveSync.isFailureReported = false;
  });

  private static readonly writesAfterFrame = new WriteRequests(async takeRequiresSync => {
    await Time.drawn();
    await RuntimeSaveSync.writes.request(takeRequiresSync());
  });

  /** Called for every game and in every scene. */
  static ensureStarted(): void {
    RuntimeSaveSync.listen();
    if (GameSaveService.isFileOutdated()) RuntimeSaveSync.saveAutomatically();
  }

  private static readonly listen = once(() => {
    repeat(RuntimeSaveSync.saveOnTimer, AUTOSAVE_INTERVAL_MS);
    repeat(RuntimeSaveSync.noteProgress, NOTE_INTERVAL_MS);
    onPageVisibilityChanged(isHidden => {
      RuntimeSaveSync.isPageHidden = isHidden;
      FrameSlices.setHurried(isHidden);
      if (isHidden) RuntimeSaveSync.saveAtOnce();
    });
    onPageAboutToClose(RuntimeSaveSync.storeChanges);
    // The toast view doesn't exist until the first frame is drawn.
    void Time.drawn().then(RuntimeSaveSync.warnIfStorageUnavailable);
  });

  /** Copies into the record the live state that some sections keep outside it. */
  static syncToCachedSave(): void {
    const save = getCurrentSave();
    if (!save) return;
    for (const section of [...SECTIONS, ...OPTIONAL_SECTIONS]) section.collectInto(save);
  }

  /** Resolves when all changes so far are stored. */
  static flushToDiskImmediately(): Promise<void> {
    return RuntimeSaveSync.writes.request(true);
  }

  /** Like `flushToDiskImmediately`, but draws a frame first, so that the player sees the result of a tap at once. */
  static flushToDiskAfterFrameImmediately(requiresSync = true): Promise<void> {
    return RuntimeSaveSync.writesAfterFrame.request(requiresSync);
  }

  /** A run of storage failures is reported once. A refusal is repeated, because playing on would be in vain. */
  static reportAutomaticSaveFailure(error: unknown): void {
    console.warn('[RuntimeSaveSync] 自动保存未完成，当前内存进度保留，后续保存重试。', error);
    if (RuntimeSaveSync.isFailureReported && !(error instanceof SaveLoadError)) return;
    RuntimeSaveSync.isFailureReported = true;
    const fallback = '保存未完成，请检查存储空间并手动保存后再退出。';
    ToastCenter.show(GameSaveService.getLoadErrorMessage(error, fallback), true);
  }

  private static warnIfStorageUnavailable(): void {
    const warning = GameSaveService.getStorageWarning();
    if (warning) ToastCenter.show(warning, true);
  }

  private static readonly saveOnTimer = (): void => {
    if (!getCurrentSave()) return;
    // A hidden game stands still and was saved on hiding. Writing it again would lock out a newer tab on the same slot.
    if (RuntimeSaveSync.isPageHidden && !RuntimeSaveSync.isFailureReported) return;
    RuntimeSaveSync.saveAutomatically();
  };

  private static readonly noteProgress = (): void => {
    // A note counts only for the stored state that it names, so every save calls for a new one.
    const moment = `${GameSaveService.getStoredAt()}/${GameTimeService.totalMonths}`;
    if (moment !== RuntimeSaveSync.notedMoment) GameSaveService.noteProgress();
    RuntimeSaveSync.notedMoment = moment;
  };

  private static saveAutomatically(): void {
    RuntimeSaveSync.flushToDiskAfterFrameImmediately().catch(RuntimeSaveSync.reportAutomaticSaveFailure);
  }

  /** Finishes the open month and synchronously stores what changed. Returns false when that isn't possible. */
  private static storeChanges(): boolean {
    GameTimeService.finishMonthSettlementImmediately();
    return GameSaveService.persistOnLeaving(RuntimeSaveSync.syncToCachedSave);
  }

  /** A hidden page may be killed without notice, so the open month and the write are both finished at once. */
  private static saveAtOnce(): void {
    if (!getCurrentSave()) return;
    const isKept = RuntimeSaveSync.storeChanges();
    // The full write follows if the page lives on. Started now, it would use up the moment that a closing page has.
    // If they weren't kept, the deltas of other games may have left no room.
    const write = isKept
      ? RuntimeSaveSync.flushToDiskAfterFrameImmediately()
      : RuntimeSaveSync.flushToDiskImmediately().then(GameSaveService.foldDeltas);
    write.catch(RuntimeSaveSync.reportAutomaticSaveFailure);
  }
}
