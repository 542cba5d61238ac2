/*
 * Registers a handler for fallen members once the hub is built, and picks a card, a toast or
 * silence by the current setting. Each way ends in `done`, which frees the next notice.
 */
import { NotificationSettingsService } from '../../core/log/NotificationSettingsService';
import { ToastCenter } from '../../core/log/ToastCenter';
import { type FallenMemberNotice, TaskDeathNoticeCenter } from '../../tasks/TaskDeathNoticeCenter';
import { HudPart } from '../HudPart';
import { openFallenMemberCard } from './openFallenMemberCard';

const NAMES_IN_TOAST = 3;

function describe({ taskTitle, fallenNames }: FallenMemberNotice): string {
  const names = fallenNames.slice(0, NAMES_IN_TOAST).join('、');
  // Four names give the first three and 等4人; exactly three give no count.
  const others = fallenNames.length > NAMES_IN_TOAST ? `等${fallenNames.length}人` : '';
  return `${taskTitle}伤亡汇报：${names}${others}陨落`;
}

/** Announces fallen members according to the player's notification settings. */
export class FallenMemberNotices extends HudPart {
  override bind(): void {
    // Waiting notices are presented at once, so the hub has to be complete first.
    queueMicrotask(() => {
      // The hub may be gone by the time the microtask runs, and a handler registered then would
      // outlive it.
      if (this.hub.isValid) TaskDeathNoticeCenter.register((notice, done) => this.present(notice, done));
    });
  }

  override destroy(): void {
    super.destroy();
    TaskDeathNoticeCenter.register(null);
  }

  private present(notice: FallenMemberNotice, done: () => void): void {
    const mode = NotificationSettingsService.getMode('taskDeath');
    if (mode === 'popup') {
      // The card receives `done` itself, so the next notice waits until this one is dealt with.
      openFallenMemberCard(notice, done);
      return;
    }
    if (mode === 'toast') ToastCenter.show(describe(notice), true);
    done();
  }
}
