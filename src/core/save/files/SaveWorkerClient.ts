import { ListenerSet } from '../../../base/ListenerSet';
import { FrameSlices } from '../../time/FrameSlices';
import { SaveLoadError } from '../SaveLoadError';
import type { EncodedText } from './SaveText';
import type { SaveWriterAnswer, SaveWriterRequest, WriterOptions } from './saveWriter';

/** The thread that stores long texts: a Web Worker in the browser, or a tool's worker thread. */
export interface SaveWriterThread {
  send(request: SaveWriterRequest): void;
  onAnswer(listener: (answer: SaveWriterAnswer) => void): void;
  onFailure(listener: () => void): void;
}

export type SaveWriterOutcome = 'stored' | 'needsValidation' | 'unavailable';

/**
 * An idle worker never collects its garbage, so it would keep several copies of the last save (some 40 MB).
 * It is therefore replaced after each answer. Writes come one at a time, so none is under way at that point.
 */
function startBrowserThread(): SaveWriterThread {
  const answers = new ListenerSet<SaveWriterAnswer>('GameSaveService');
  const failures = new ListenerSet('GameSaveService');
  const startWorker = (): Worker => {
    const started = new Worker(new URL('./saveWorker.ts', import.meta.url), { type: 'module' });
    started.addEventListener('error', () => failures.notify());
    started.addEventListener('message', event => {
      answers.notify(event.data);
      started.terminate();
      worker = startWorker();
    });
    return started;
  };
  let worker = startWorker();
  return {
    send: request => worker.postMessage(request),
    onAnswer: listener => answers.add(listener),
    onFailure: listener => failures.add(listener),
  };
}

/** Sends long texts to the writer thread. When none is available it reports that, and the caller stores them itself. */
export class SaveWorkerClient {
  private readonly waiters = new Map<number, (answer: SaveWriterAnswer | null) => void>();
  private nextId = 1;
  private thread: SaveWriterThread | null = null;

  constructor(startThread: () => SaveWriterThread = startBrowserThread) {
    try {
      this.thread = startThread();
      this.thread.onAnswer(answer => this.settle(answer.id, answer));
      this.thread.onFailure(() => this.giveUp());
    } catch (error) {
      console.warn('[GameSaveService] 存档线程无法启动，改由主线程写入。', error);
    }
  }

  /** Rejects with the store's own error. */
  async store(
    path: string,
    parts: EncodedText,
    { keepsBackup, ownMarks }: WriterOptions,
  ): Promise<SaveWriterOutcome> {
    const slices = new FrameSlices();
    for (const part of parts) {
      if (slices.isSpent) await slices.rest();
      this.thread?.send({ part });
    }
    if (!this.thread) return 'unavailable';
    const id = this.nextId++;
    const answered = new Promise<SaveWriterAnswer | null>(resolve => this.waiters.set(id, resolve));
    this.thread.send({ id, path, keepsBackup, ownMarks });
    const answer = await answered;
    if (!answer) return 'unavailable';
    if (answer.needsValidation) return 'needsValidation';
    if (answer.error !== undefined)
      throw answer.isForPlayer ? new SaveLoadError(answer.error) : new Error(answer.error);
    return 'stored';
  }

  private settle(id: number, answer: SaveWriterAnswer | null): void {
    this.waiters.get(id)?.(answer);
    this.waiters.delete(id);
  }

  private giveUp(): void {
    console.warn('[GameSaveService] 存档线程已停止，改由主线程写入。');
    this.thread = null;
    for (const id of [...this.waiters.keys()]) this.settle(id, null);
  }
}
