import { mergeIntoToast, type ToastEntry, type ToastMessage } from './ToastEntry';

/** Of the messages that may be folded, this many wait for a plaque. */
const CAPACITY = 12;

/** The messages that wait for a plaque, oldest first. Plain ones beyond the capacity are only counted. */
export class ToastQueue {
  private entries: ToastEntry[] = [];
  private foldedCount = 0;

  get length(): number {
    return this.entries.length + Math.min(1, this.foldedCount);
  }

  get hasReply(): boolean {
    return this.entries.some(({ isReply }) => isReply);
  }

  add(message: ToastMessage): void {
    const same = this.entries.find(({ mergeKey }) => mergeKey === message.mergeKey);
    if (same) mergeIntoToast(same, message);
    else this.entries.push({ ...message, count: 1 });
    this.foldSurplus();
  }

  /** Takes back a message that had to make room, to be shown next. */
  putBack(entry: ToastEntry): void {
    this.entries.unshift(entry);
  }

  withdraw(topic: string): void {
    this.entries = this.entries.filter(entry => entry.topic !== topic);
  }

  /** The oldest message, but replies first, and then what stands out. The count of those that were folded comes last. */
  takeNext(): ToastEntry | undefined {
    const first =
      this.entries.find(({ isReply }) => isReply) ?? this.entries.find(({ isEmphasised }) => isEmphasised);
    const [next] = this.entries.splice(first ? this.entries.indexOf(first) : 0, 1);
    if (next || this.foldedCount === 0) return next;
    const text = `另有${this.foldedCount}条宗门动态已合并`;
    this.foldedCount = 0;
    return { text, mergeKey: 'overflow', count: 1, isEmphasised: false };
  }

  /** Emphasised messages and replies are never folded, however many wait. */
  private foldSurplus(): void {
    const plain = this.entries.filter(({ isEmphasised, isReply }) => !isEmphasised && !isReply);
    // The summary takes a place of its own.
    const isFull = this.foldedCount > 0 || plain.length > CAPACITY;
    const surplus = plain.slice(isFull ? CAPACITY - 1 : CAPACITY);
    for (const { count } of surplus) this.foldedCount += count;
    this.entries = this.entries.filter(entry => !surplus.includes(entry));
  }
}
