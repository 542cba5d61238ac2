/** One message, or several equal ones. */
export interface ToastEntry {
  text: string;
  /** Messages with the same key become one entry. */
  readonly mergeKey: string;
  /** The matter whose latest stage the entry tells: a later message replaces it. */
  readonly topic?: string;
  /** Answers the player's own tap, so it is shown before all others. */
  isReply?: boolean;
  count: number;
  /** Shown in gold. */
  isEmphasised: boolean;
  /** What it tells is out of date, so it isn't shown again if it has to make room. */
  isOver?: boolean;
}

export type ToastMessage = Omit<ToastEntry, 'count'>;

export function mergeIntoToast(entry: ToastEntry, { text, isEmphasised, isReply }: ToastMessage): void {
  entry.isReply ||= isReply;
  if (entry.topic) {
    Object.assign(entry, { text, isEmphasised });
    return;
  }
  entry.count++;
  entry.isEmphasised ||= isEmphasised;
}

export function formatToastEntry({ text, count }: ToastEntry): string {
  return count === 1 ? text : `${text} ×${count}`;
}
