/*
 * Collects requests in a flag and starts at most one write at a time; nothing is written until
 * `saveIfDue` is called.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import { getCurrentSave } from '../../core/save/currentSave';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import { Time } from '../../engine/Time';

const RETRY_AFTER_MS = 60_000;

/** Writes the game after the automation has used talent pills, whose results are too rare to wait for the autosave. */
export class TalentPillSaver {
  private isPending = false;
  private isSaving = false;
  private nextAttemptAt = 0;

  request(): void {
    this.isPending = true;
  }

  saveIfDue(): void {
    if (this.isPending && !this.isSaving && Time.now() >= this.nextAttemptAt) void this.save();
  }

  private async save(): Promise<void> {
    const save = getCurrentSave();
    // Cleared before the wait, so a request that arrives during the write survives and causes
    // another one.
    this.isPending = false;
    this.isSaving = true;
    try {
      await RuntimeSaveSync.flushToDiskAfterFrameImmediately();
    } catch (error) {
      console.warn('[MemberAutoBreakthroughService] 天赋用丹结果保存未完成', error);
      // Another game is loaded by now, so neither the retry nor the warning would concern it.
      if (getCurrentSave() !== save) return;
      this.isPending = true;
      this.nextAttemptAt = Time.now() + RETRY_AFTER_MS;
      ToastCenter.show('天赋用丹已生效，保存未完成，请手动保存后再退出。', true);
    } finally {
      this.isSaving = false;
    }
  }
}
