import { reportError } from '../../base/guard';
import { getCurrentSave } from '../save/currentSave';

/** Shows a notice and calls `done` when the player dismisses it, or immediately when there is nothing to wait for. */
export type NoticePresenter<Notice> = (notice: Notice, done: () => void) => void;

interface Entry<Notice> {
  readonly notice: Notice;
  /** A notice is dropped when another game has been loaded. */
  readonly game: object | null;
}

/** Hands notices to a presenter one at a time. They wait while none is registered, as between two scenes. */
export class NoticeQueue<Notice> {
  private presenter: NoticePresenter<Notice> | null = null;
  private queue: Entry<Notice>[] = [];
  private showing: { readonly entry: Entry<Notice>; readonly release?: () => void } | null = null;

  /** `hold` takes something for as long as a notice is shown, such as a pause, and returns its release. */
  constructor(private readonly hold?: () => () => void) {}

  show(notice: Notice): void {
    this.queue.push({ notice, game: getCurrentSave() });
    this.presentNext();
  }

  /** Each scene registers its own presenter, and unregisters it by passing null. An interrupted notice is shown again. */
  register(presenter: NoticePresenter<Notice> | null): void {
    if (this.showing) this.queue.unshift(this.showing.entry);
    this.presenter = presenter;
    this.advance();
  }

  private advance(): void {
    this.showing?.release?.();
    this.showing = null;
    this.presentNext();
  }

  private presentNext(): void {
    // Also without a presenter, or the notices of old games would keep their records in memory.
    this.queue = this.queue.filter(({ game }) => game === getCurrentSave());
    if (!this.presenter || this.showing) return;
    const entry = this.queue.shift();
    if (!entry) return;
    const showing = { entry, release: this.hold?.() };
    this.showing = showing;
    const done = () => {
      if (this.showing === showing) this.advance();
    };
    try {
      this.presenter(entry.notice, done);
    } catch (error) {
      // A notice that can't be shown must not keep its pause.
      reportError('NoticeQueue', error);
      done();
    }
  }
}
