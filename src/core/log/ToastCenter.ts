export interface ToastOptions {
  /** Messages with the same topic tell how one matter goes on: the latest replaces one still shown or waiting. */
  readonly topic?: string;
  /** For what happens every month in a large sect. Such messages let all others go first. */
  readonly isRoutine?: boolean;
}

type ToastView = (text: string, emphasis: boolean, options: ToastOptions) => void;

let showImpl: ToastView | null = null;
const holds = new Set<symbol>();

/** Passes short messages to the toast view. They are dropped while no view is registered. */
export class ToastCenter {
  static register(impl: ToastView | null): void {
    showImpl = impl;
  }

  /** Makes new messages wait, so that they don't give away the end of an animation. Returns the release function. */
  static hold(): () => void {
    const hold = Symbol();
    holds.add(hold);
    return () => holds.delete(hold);
  }

  static get isHeld(): boolean {
    return holds.size > 0;
  }

  /** Emphasis marks a message that should stand out, shown in gold. */
  static show(text: string, emphasis = false, options: ToastOptions = {}): void {
    showImpl?.(text, emphasis, options);
  }
}
