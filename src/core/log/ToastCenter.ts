type ToastView = (text: string, emphasis: boolean, topic?: string) => void;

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

  /**
   * Emphasis marks a message that should stand out, shown in gold. Messages with the same topic tell how one matter goes
   * on: the latest takes the place of one that is still shown or waiting.
   */
  static show(text: string, emphasis = false, topic?: string): void {
    showImpl?.(text, emphasis, topic);
  }
}
