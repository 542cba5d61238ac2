import { installNativeCallback, parseNativeAnswer, readMessage, tapTapBridge } from './NativeBridge';

export interface NativeAnswer {
  readonly ok: boolean;
  /** Shown to the player; may be empty. */
  readonly message: string;
  readonly [field: string]: unknown;
}

export interface NativeRequestStyle {
  /** Names the service in logs. */
  owner: string;
  /** The name of the operation in logs and messages. */
  subject: string;
  callbackName: string;
  timeoutMs: number;
  unavailableMessage: string;
  /** Receives answers that arrive after the timeout. */
  dropLateAnswer?: (answer: Record<string, unknown>) => void;
}

interface Pending {
  resolve: (answer: NativeAnswer) => void;
  timer: ReturnType<typeof setTimeout>;
}

/** Requests matched to their answers by id. Each one ends with an answer, a timeout or a refusal. */
export class NativeRequests {
  private sequence = 0;
  private isInstalled = false;
  private readonly pending = new Map<string, Pending>();
  private readonly timedOut = new Set<string>();

  constructor(private readonly style: NativeRequestStyle) {}

  request(method: string, ...texts: readonly string[]): Promise<NativeAnswer> {
    const { owner, subject, callbackName, timeoutMs, unavailableMessage } = this.style;
    if (!this.isInstalled) {
      this.isInstalled = true;
      installNativeCallback(callbackName, json => this.handleAnswer(json));
    }
    const id = String(++this.sequence);
    return new Promise(resolve => {
      const timer = setTimeout(() => {
        this.timedOut.add(id);
        this.finish(id, { ok: false, message: `${subject}请求超时，请检查网络后重试` });
      }, timeoutMs);
      this.pending.set(id, { resolve, timer });
      try {
        tapTapBridge.call(method, id, ...texts);
      } catch (error) {
        console.warn(`[${owner}] 原生${subject}调用失败`, error);
        this.finish(id, { ok: false, message: unavailableMessage });
      }
    });
  }

  private finish(id: string, answer: NativeAnswer): void {
    const request = this.pending.get(id);
    if (!request) return;
    this.pending.delete(id);
    clearTimeout(request.timer);
    request.resolve(answer);
  }

  private handleAnswer(json: string): void {
    let answer: Record<string, unknown>;
    try {
      answer = parseNativeAnswer(json);
    } catch (error) {
      console.warn(`[${this.style.owner}] ${this.style.subject}回调解析失败`, error);
      return;
    }
    const { requestId } = answer;
    if (typeof requestId !== 'string') return;
    // A duplicate answer is ignored without cleanup, because the files that it names are still in use.
    if (this.timedOut.delete(requestId)) this.style.dropLateAnswer?.(answer);
    else this.finish(requestId, { ...answer, ok: answer.ok === true, message: readMessage(answer) });
  }
}
