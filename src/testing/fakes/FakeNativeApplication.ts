import { NativeApplication } from '../../shell/services/native/NativeBridge';

type Answer = (...texts: string[]) => unknown;

/** A fake Android host that records every call and replies from `answers`. */
export class FakeNativeApplication {
  readonly calls: string[][] = [];
  readonly answers: Record<string, Answer> = {};

  constructor() {
    NativeApplication.isAndroid = true;
    NativeApplication.callStaticMethod = (_classPath, method, _signature, ...texts) => {
      this.calls.push([method, ...texts]);
      return this.answers[method]?.(...texts);
    };
  }

  countCalls(method: string): number {
    return this.calls.filter(([name]) => name === method).length;
  }

  /** Calls one of the game's global callbacks, as the Android host does. */
  send(callbackName: string, answer: unknown): void {
    const callback = (globalThis as unknown as Record<string, (json: string) => void>)[callbackName]!;
    callback(typeof answer === 'string' ? answer : JSON.stringify(answer));
  }

  leave(): void {
    NativeApplication.isAndroid = false;
    NativeApplication.callStaticMethod = null;
  }
}
