import { GameSaveService } from '../core/save/GameSaveService';
import { GameTimeService } from '../core/time/GameTimeService';

export interface FallenMemberNotice {
  taskTitle: string;
  locationName: string;
  fallenNames: string[];
}

/** Shows a notice and calls `done` when the player is through with it; at once when there is nothing to show. */
export type FallenMemberPresenter = (notice: FallenMemberNotice, done: () => void) => void;

interface Entry {
  readonly notice: FallenMemberNotice;
  /** Another game must not mourn them. */
  readonly game: object | null;
}

interface Showing {
  readonly entry: Entry;
  readonly releasePause: () => void;
}

/** Tells of members who fell on a commission: one notice after the other, and time stands while one is read. */
export class TaskDeathNoticeCenter {
  private static presenter: FallenMemberPresenter | null = null;
  private static queue: Entry[] = [];
  private static showing: Showing | null = null;

  static show(notice: FallenMemberNotice): void {
    if (notice.fallenNames.length === 0) return;
    TaskDeathNoticeCenter.queue.push({ notice, game: GameSaveService.getCachedCurrentSave() });
    TaskDeathNoticeCenter.presentNext();
  }

  /** Each scene brings its own presenter, and takes it away again with none. */
  static register(presenter: FallenMemberPresenter | null): void {
    const { showing } = TaskDeathNoticeCenter;
    if (showing) {
      // It was cut short: the next presenter shows it again.
      TaskDeathNoticeCenter.queue.unshift(showing.entry);
      TaskDeathNoticeCenter.showing = null;
      showing.releasePause();
    }
    TaskDeathNoticeCenter.presenter = presenter;
    TaskDeathNoticeCenter.presentNext();
  }

  private static presentNext(): void {
    const present = TaskDeathNoticeCenter.presenter;
    if (!present || TaskDeathNoticeCenter.showing) return;
    const game = GameSaveService.getCachedCurrentSave();
    TaskDeathNoticeCenter.queue = TaskDeathNoticeCenter.queue.filter(entry => entry.game === game);
    const entry = TaskDeathNoticeCenter.queue.shift();
    if (!entry) return;
    const showing: Showing = { entry, releasePause: GameTimeService.acquirePause('TaskDeathNoticeCenter') };
    TaskDeathNoticeCenter.showing = showing;
    present(entry.notice, () => {
      if (TaskDeathNoticeCenter.showing !== showing) return;
      TaskDeathNoticeCenter.showing = null;
      showing.releasePause();
      TaskDeathNoticeCenter.presentNext();
    });
  }
}
