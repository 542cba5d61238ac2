import {
  createToastEntry,
  mergeIntoToast,
  type ToastEntry,
  type ToastKind,
  type ToastMessage,
} from './ToastEntry';

const CAPACITY = 12;

/** At top speed a large sect has more of these than there is time to show. */
const ROUTINE_KINDS: readonly ToastKind[] = ['advance', 'gate', 'autoRecruit', 'routine', 'overflow'];

const isRoutine = ({ kind }: ToastEntry) => ROUTINE_KINDS.includes(kind);

/** The messages that wait for a plaque, oldest first. Messages beyond the capacity are only counted. */
export class ToastQueue {
  private readonly entries: ToastEntry[] = [];

  get isEmpty(): boolean {
    return this.entries.length === 0;
  }

  add(message: ToastMessage): void {
    const same = this.entries.find(({ mergeKey }) => mergeKey === message.mergeKey);
    if (same) mergeIntoToast(same, message);
    else this.entries.push(createToastEntry(message));
    while (this.entries.length > CAPACITY) this.countNewest();
  }

  /** The oldest message, but news before routine. */
  takeNext(): ToastEntry | undefined {
    const news = this.entries.findIndex(entry => !isRoutine(entry));
    return this.entries.splice(Math.max(0, news), 1)[0];
  }

  /** One summary waits at a time. With one for each month, years at top speed would leave nothing but summaries. */
  private countNewest(): void {
    const messages = this.entries.filter(({ kind }) => kind !== 'overflow');
    const newest = messages.findLast(isRoutine) ?? messages.at(-1)!;
    this.entries.splice(this.entries.indexOf(newest), 1);
    this.getSummary().count += newest.count;
  }

  private getSummary(): ToastEntry {
    const waiting = this.entries.find(({ kind }) => kind === 'overflow');
    if (waiting) return waiting;
    const message = { text: '宗门动态', mergeKey: 'overflow', isEmphasised: false } as const;
    const summary = { ...createToastEntry({ ...message, kind: 'overflow' }), count: 0 };
    this.entries.push(summary);
    return summary;
  }
}
