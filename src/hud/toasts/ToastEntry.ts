export type ToastKind = 'gate' | 'advance' | 'autoRecruit' | 'routine' | 'generic' | 'topic' | 'overflow';

/** One message, or several of one kind that were merged into it. */
export interface ToastEntry {
  text: string;
  readonly kind: ToastKind;
  /** Messages with the same key become one entry. */
  readonly mergeKey: string;
  count: number;
  /** Shown in gold. */
  isEmphasised: boolean;
  /** The members whom the merged messages are about; only the first few. */
  readonly names: string[];
}

export type ToastMessage = Pick<ToastEntry, 'text' | 'kind' | 'mergeKey' | 'isEmphasised'> & {
  name?: string;
};

const NAMES_KEPT = 5;
const RECRUITS_NAMED = 3;

export function createToastEntry({ name, ...message }: ToastMessage): ToastEntry {
  return { ...message, count: 1, names: name ? [name] : [] };
}

export function mergeIntoToast(entry: ToastEntry, { text, isEmphasised, name }: ToastMessage): void {
  if (entry.kind === 'topic') {
    Object.assign(entry, { text, isEmphasised });
    return;
  }
  entry.count++;
  entry.isEmphasised ||= isEmphasised;
  if (name && entry.names.length < NAMES_KEPT && !entry.names.includes(name)) entry.names.push(name);
}

function joinNames({ names, count }: ToastEntry, limit = NAMES_KEPT): string {
  const shown = names.slice(0, limit);
  return shown.join('、') + (count > shown.length ? '等' : '');
}

export function formatToastEntry(entry: ToastEntry): string {
  const { text, kind, count } = entry;
  if (count === 1) return text;
  switch (kind) {
    case 'advance':
      return `${count}名弟子晋级：${joinNames(entry)}`;
    case 'gate':
      return `${count}名弟子已至关隘：${joinNames(entry)}`;
    case 'autoRecruit':
      return `自动收徒成功，收入${count}名弟子：${joinNames(entry, RECRUITS_NAMED)}`;
    case 'overflow':
      return `另有${count}条宗门动态已合并`;
    case 'topic':
    case 'routine':
    case 'generic':
      return `${text} ×${count}`;
  }
}
