import { createToastEntry, mergeIntoToast, type ToastEntry, type ToastMessage } from './ToastEntry';

const LONGEST = 12;

/** The messages that wait for a plaque, oldest first. What finds no place any more is only counted. */
export class ToastQueue {
  private entries: ToastEntry[] = [];

  get isEmpty(): boolean {
    return this.entries.length === 0;
  }

  /** `month` is the one that the message belongs to. */
  add(message: ToastMessage, month: number): void {
    const same = this.entries.find(({ mergeKey }) => mergeKey === message.mergeKey);
    if (same) mergeIntoToast(same, message);
    else if (this.entries.length < LONGEST) this.entries.push(createToastEntry(message));
    else this.countOnly(`overflow:${month}`);
  }

  takeOldest(): ToastEntry | undefined {
    return this.entries.shift();
  }

  private countOnly(mergeKey: string): void {
    const summary = this.entries.find(entry => entry.mergeKey === mergeKey);
    if (summary) {
      summary.count++;
      return;
    }
    // The last one gives up its place and is counted too.
    const last = this.entries.pop()!;
    const made = createToastEntry({ text: '宗门动态', kind: 'overflow', mergeKey, isEmphasised: false });
    made.count = last.count + 1;
    this.entries.push(made);
  }
}
