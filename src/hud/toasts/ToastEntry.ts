/** One message, or several equal ones. */
export interface ToastEntry {
  text: string;
  /** Messages with the same key become one entry. */
  readonly mergeKey: string;
  /** The entry tells how one matter goes on: a later message replaces it. */
  readonly isTopic?: boolean;
  /** Answers the player's own tap, so it is shown before all others. */
  isReply?: boolean;
  count: number;
  /** Shown in gold. */
  isEmphasised: boolean;
  /** No longer true: it isn't shown again if it has to make room. */
  isOver?: boolean;
}

export type ToastMessage = Omit<ToastEntry, 'count'>;

export function mergeIntoToast(entry: ToastEntry, { text, isEmphasised, isReply }: ToastMessage): void {
  entry.isReply ||= isReply;
  if (entry.isTopic) {
    Object.assign(entry, { text, isEmphasised });
    return;
  }
  entry.count++;
  entry.isEmphasised ||= isEmphasised;
}

export function formatToastEntry({ text, count }: ToastEntry): string {
  return count === 1 ? text : `${text} ×${count}`;
}
