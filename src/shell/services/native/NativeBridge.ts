import { isPlainObject } from '../../../base/fields';

/** Calls a static method of the Android application by class path, name and type signature, with text arguments. */
type StaticMethodCall = (
  classPath: string,
  method: string,
  signature: string,
  ...texts: readonly string[]
) => unknown;

/** Filled in by the Android application before the game starts; a browser keeps the defaults. */
export const NativeApplication: {
  isAndroid: boolean;
  callStaticMethod: StaticMethodCall | null;
  quit: (() => void) | null;
} = { isAndroid: false, callStaticMethod: null, quit: null };

const TEXT = 'Ljava/lang/String;';

/** One class of the Android application. A call throws when there is no native side or the native method throws. */
export class NativeBridge {
  constructor(private readonly classPath: string) {}

  get isAvailable(): boolean {
    return NativeApplication.isAndroid && NativeApplication.callStaticMethod !== null;
  }

  isTrue(method: string): boolean {
    const answer = this.invoke(method, '()Z');
    return answer === true || answer === 1;
  }

  readNumber(method: string): number {
    return Number(this.invoke(method, '()I'));
  }

  readText(method: string): string {
    const answer = this.invoke(method, `()${TEXT}`);
    return typeof answer === 'string' ? answer : '';
  }

  call(method: string, ...texts: readonly string[]): void {
    this.invoke(method, `(${TEXT.repeat(texts.length)})V`, ...texts);
  }

  private invoke(method: string, signature: string, ...texts: readonly string[]): unknown {
    const { callStaticMethod } = NativeApplication;
    if (!callStaticMethod) throw new Error(`unavailable: ${this.classPath}.${method}`);
    return callStaticMethod(this.classPath, method, signature, ...texts);
  }
}

export const tapTapBridge = new NativeBridge('com/cocos/game/TapTapBridge');
export const tapAdnBridge = new NativeBridge('com/cocos/game/TapAdnBridge');

/** The application answers by calling global functions, each with one JSON text. */
export function installNativeCallback(name: string, handle: (json: string) => void): void {
  Object.assign(globalThis, { [name]: (json: unknown) => handle(String(json)) });
}

/** The fields of an answer; none when the text is no JSON object. */
export function parseNativeAnswer(json: string): Record<string, unknown> {
  const answer: unknown = JSON.parse(json);
  if (!isPlainObject(answer)) throw new SyntaxError('an answer must be an object');
  return answer;
}

export function readMessage(answer: Record<string, unknown>): string {
  return typeof answer.message === 'string' ? answer.message : '';
}
