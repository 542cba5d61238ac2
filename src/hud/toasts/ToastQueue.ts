import { createToastEntry, mergeIntoToast, type ToastEntry, type ToastMessage } from './ToastEntry';

const CAPACITY = 12;

/** The messages that wait for a plaque, oldest first. Messages beyond the capacity are only counted. */
export class ToastQueue {
  private entries: ToastEntry[] = [];

  get isEmpty(): boolean {
    return this.entries.length === 0;
  }

  add(message: ToastMessage): void {
    const same = this.entries.find(({ mergeKey }) => mergeKey === message.mergeKey);
    if (same) mergeIntoToast(same, message);
    else if (this.entries.length < CAPACITY) this.entries.push(createToastEntry(message));
    else this.countOnly();
  }

  takeOldest(): ToastEntry | undefined {
    return this.entries.shift();
  }

  /** One summary waits at a time. With one for each month, years at top speed would leave nothing but summaries. */
  private countOnly(): void {
    const summary = this.entries.find(({ kind }) => kind === 'overflow');
    if (summary) {
      summary.count++;
      return;
    }
    // The summary takes the place of the last message, which is counted too.
    const last = this.entries.pop()!;
    const overflow = createToastEntry({
      text: '宗门动态',
      kind: 'overflow',
      mergeKey: 'overflow',
      isEmphasised: false,
    });
    overflow.count = last.count + 1;
    this.entries.push(overflow);
  }
}
