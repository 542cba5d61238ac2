import { ListenerSet } from '../../../base/ListenerSet';
import { SaveLoadError } from '../SaveLoadError';
import type { EncodedText } from './SaveText';
import type { SaveWriterAnswer, SaveWriterRequest, WriterOptions } from './saveWriter';

/** The thread that stores long texts: a Web Worker in the browser, or a tool's worker thread. */
export interface SaveWriterThread {
  send(request: SaveWriterRequest, options: { transfer: ArrayBuffer[] }): void;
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
    send: (request, options) => worker.postMessage(request, options),
    onAnswer: listener => answers.add(listener),
    onFailure: listener => failures.add(listener),
  };
}

function throwErrorOf({ error, isForPlayer }: SaveWriterAnswer): void {
  if (error !== undefined) throw isForPlayer ? new SaveLoadError(error) : new Error(error);
}

/** Lends long texts to the writer thread. When none is available it reports that, and the caller stores them itself. */
export class SaveWorkerClient {
  private thread: SaveWriterThread | null = null;
  private settle: (answer: SaveWriterAnswer | null) => void = () => {};

  constructor(startThread: () => SaveWriterThread = startBrowserThread) {
    try {
      this.thread = startThread();
      this.thread.onAnswer(answer => this.settle(answer));
      this.thread.onFailure(() => this.giveUp());
    } catch (error) {
      console.warn('[GameSaveService] 存档线程无法启动，改由主线程写入。', error);
    }
  }

  /** Rejects with the store's own error. */
  async store(
    path: string,
    text: EncodedText,
    { keepsBackup, ownMarks }: WriterOptions,
  ): Promise<SaveWriterOutcome> {
    const { bytes } = text;
    const answer = await this.ask({ path, bytes, keepsBackup, ownMarks }, [bytes.buffer]);
    if (!answer) {
      if (bytes.length === 0) throw new Error('The text was lost with the thread.');
      return 'unavailable';
    }
    if (answer.bytes) text.bytes = answer.bytes;
    text.offsets = answer.offsets;
    if (answer.needsValidation) return 'needsValidation';
    throwErrorOf(answer);
    return 'stored';
  }

  /** The result of `foldDelta`, or null when no thread is available. */
  async fold(slotId: string, delta: string): Promise<boolean | null> {
    const answer = await this.ask({ slotId, delta }, []);
    if (!answer) return null;
    throwErrorOf(answer);
    return answer.isFolded === true;
  }

  /** Null when no thread is available. Call it for one request at a time. */
  private async ask(request: SaveWriterRequest, transfer: ArrayBuffer[]): Promise<SaveWriterAnswer | null> {
    if (!this.thread) return null;
    const answered = new Promise<SaveWriterAnswer | null>(resolve => {
      this.settle = resolve;
    });
    this.thread.send(request, { transfer });
    return answered;
  }

  private giveUp(): void {
    console.warn('[GameSaveService] 存档线程已停止，改由主线程写入。');
    this.thread = null;
    this.settle(null);
  }
}
